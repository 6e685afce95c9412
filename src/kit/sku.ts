import { esc, html, type Marcacao, VAZIO } from './marcacao';
import { comValores, reais } from './visoes';

/** Leading zeros are part of a SKU. */
export const skuCurto = (sku: string): string => sku.trim();

/** A product's number, and a button that copies it alone. */
export const linhaSku = (sku: string, detalhe = ''): Marcacao => {
  const numero = esc(skuCurto(sku));
  return numero
    ? html`
  <div class="linha">
    <p class="meio"><b>SKU ${numero}</b>${detalhe && html`<small>${esc(detalhe)}</small>`}</p>
    <button type="button" class="b claro pequeno" data-acao="copiar-sku:${numero}" aria-label="Copiar o número ${numero}">Copiar</button>
  </div>`
    : VAZIO;
};

/** The product that already has the barcode which somebody wants to give to another. */
export interface CodigoEmUso {
  productId: string;
  sku: string;
  descricao: string | null;
  preco: string | null;
  /** The person may open the product that has the code. */
  podeAbrir: boolean;
}

export const avisoCodigoEmUso = ({ productId, sku, descricao, preco, podeAbrir }: CodigoEmUso): Marcacao => {
  const produto = [`SKU ${skuCurto(sku)}`, descricao, preco && reais(preco)].filter(Boolean).join(' · ');
  return html`
  <section class="atencao lista" role="alert">
    <p class="meio"><small>Este código já é do produto</small><b>${comValores(produto)}</b></p>
    <div class="botoes">
      ${podeAbrir && html`<button type="button" class="b" data-acao="uso-abrir:${esc(productId)}">Abrir o produto</button>`}
      <button type="button" class="b claro" data-acao="uso-fechar">Fechar</button>
    </div>
  </section>`;
};
