import { linhaDoErro } from './lista';
import { esc, html, type Marcacao } from './marcacao';
import { reais } from './visoes';

interface Achado {
  sku: string;
  descricao: string;
  preco: string | null;
  codigo?: string | null;
}

/** A search for a product by its name, in the sheet that was opened for it. */
export type BuscaDeProduto<P extends Achado> = { termo: string } & (
  | { fase: 'digitar' | 'buscando' }
  | { fase: 'pronta'; itens: readonly P[] }
  | { fase: 'falhou'; motivo: string }
);

interface Como<P> {
  /** What the sheet says before anything was searched. */
  dica: Marcacao;
  /** What to try where nothing was found. */
  conselho?: Marcacao;
  /** The action that chooses a product. */
  escolher(produto: P): Marcacao;
}

export const achadosDaBusca = <P extends Achado>(b: BuscaDeProduto<P>, { dica, conselho, escolher }: Como<P>) => {
  switch (b.fase) {
    case 'digitar':
      return html`<p class="nota">${dica}</p>`;
    case 'buscando':
      return html`<p class="nota" role="status">Procurando…</p>`;
    case 'falhou':
      return linhaDoErro(b.motivo);
    case 'pronta':
      return b.itens.length
        ? html`<div class="lista">${b.itens.map(p => achado(p, escolher(p)))}</div>`
        : html`<p class="nota" role="status">Nada encontrado para “${esc(b.termo)}”.${conselho && html` ${conselho}`}</p>`;
  }
};

const achado = ({ sku, descricao, codigo, preco }: Achado, acao: Marcacao) => html`
  <button type="button" class="cartao toca" data-acao="${acao}">
    <span class="linha"><span class="meio"><b>${esc(descricao)}</b><small>Cód. ${esc(sku)}${codigo && html` · ${esc(codigo)}`}</small></span><b class="fim">${preco === null ? html`sem preço` : reais(preco)}</b></span>
  </button>`;
