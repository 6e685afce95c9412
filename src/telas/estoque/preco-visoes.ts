/*
 * Draws the price of the product read: two lines for the count screen and the sheet that changes
 * the price. The functions compute markup from what they are given and change no state; taps find
 * their way back through `data-acao`, `data-form` and `data-saida`, so those names must match the
 * code that handles them. Two prices run through it all: `produto.preco` is what the register
 * charges, and `precoDeHoje` gives today's price, which may still wait for its label on the shelf.
 */
import { AVISO_AGUARDANDO } from '../../kit/aguardando';
import { decimal } from '../../kit/dinheiro';
import { emFolha } from '../../kit/folha';
import { soDepoisDeLer } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ajuda, comValores, ddmm, hhmm, reais, svg } from '../../kit/visoes';
import type { ProdutoLido } from '../../porta/produto-lido';
import { precoDeHoje } from './contrato';
import type { Lido } from './estado';
import type { FolhaDoPreco, Saida } from './preco-estado';

const AJUDA_AUMENTO = html`O caixa nunca cobra mais do que a etiqueta que pode estar na gôndola (Lei 10.962/2004). Ex.: café de R$ 19,90 para R$ 21,90 — o caixa segue em 19,90 até a etiqueta nova estar lá; com etiquetadora, imprima e confirme; sem, escreva o preço na etiqueta e toque em “trocada à mão”. A redução vale na hora.`;

// ---- on the count screen ----

const noCaixa = ({ preco, semPreco }: ProdutoLido) => (semPreco || preco === null ? html`Não definido` : reais(preco));

/**
 * `podeVerPrecos` governs the button and the note, not the price itself. With it,
 * `podeAlterarPreco` chooses between the two.
 */
export const linhaPreco = (produto: ProdutoLido, podeVerPrecos: boolean): Marcacao => html`
  <div class="preco">
    <span>Preço <b>${noCaixa(produto)}</b> / ${esc(produto.unidade)}</span>
    ${
      podeVerPrecos &&
      (produto.podeAlterarPreco
        ? html`<button type="button" class="b claro pequeno" data-acao="ajustar-preco">Ajustar</button>`
        : html`<small>só quem tem a permissão ajusta</small>`)
    }
  </div>`;

export const linhaEtiqueta = ({ etiqueta, produto }: Lido): Marcacao => {
  const hoje = precoDeHoje(produto);
  // Prices are text and must be compared as numbers: as text, "9.90" would be above "10.00". With
  // 21.90 today and 19.90 at the register a label is awaited; a lower price of today awaits none.
  const espera = hoje !== null && Number(hoje) > Number(produto.preco);
  const enviando = etiqueta === 'enviando';
  // Null and 'enviando' have to be dealt with first, since what is left is the store's answer,
  // whose fields are read below. While the confirmation is on its way the same block stays, with
  // its button disabled.
  if (!etiqueta || enviando)
    return html`
      <div class="etiqueta">
        ${espera && html`<p>Aguarda a etiqueta: <b class="inteiro">${reais(hoje)}</b></p>`}
        <button type="button" class="b claro" data-acao="etiqueta-trocada"${enviando && html` disabled aria-busy="true"`}>${svg('etiqueta')}${enviando ? html`Confirmando a etiqueta…` : html`Etiqueta trocada`}</button>
        <small>A etiqueta nova já está na gôndola? Confirme: o preço novo passa a valer no caixa.</small>
      </div>`;
  if (!etiqueta.confirmed)
    return html`<p class="etiqueta">Nada a confirmar: este produto não tem etiqueta pendente.</p>`;
  const { priceNow, inForceAt, pending } = etiqueta;
  return html`<p class="etiqueta trocada">✓ Etiqueta trocada. O caixa cobra <span class="inteiro">${reais(priceNow ?? '0')}</span>${
    !inForceAt || inForceAt === 'AGORA' ? html` agora` : html` a partir de ${ddmm(inForceAt)} ${hhmm(inForceAt)}`
  }.${pending > 0 ? html` Faltam ${esc(pending)}.` : html` Nenhuma pendente.`}</p>`;
};

// ---- the sheet ----

export const folhaPreco = (produto: ProdutoLido, f: FolhaDoPreco, impressora: boolean): Marcacao => {
  // The steps `conferir`, `aguardando` and `gravando` share one body, so the two prices stay in
  // view while a manager or the store is awaited.
  const [rotulo, corpo] =
    f.fase === 'digitar'
      ? [html`Ajustar preço`, primeiroPasso(produto, f)]
      : [html`Conferir alteração de preço`, segundoPasso(produto, f, impressora)];
  return emFolha(
    { rotulo, ...(f.fase !== 'aguardando' && { fechar: html`fechar-folha` }) },
    html`
      <form class="alterar-preco" data-form="preco" data-de="${esc(produto.productId)}">${corpo}</form>`,
  );
};

const erro = ({ erro }: FolhaDoPreco) => erro !== null && html`<p class="erro" role="alert">${comValores(erro)}</p>`;

/**
 * The field is filled from `valor` exactly as typed, so a refused text is still there to correct.
 * The price shown is the register's, while the next step compares with today's.
 */
const primeiroPasso = (produto: ProdutoLido, f: FolhaDoPreco) => html`
  <h2>Ajustar preço</h2>
  <p class="nota">${esc(produto.descricao)} · ${esc(produto.unidade)}</p>
  <p class="numero"><small>Preço atual</small><b>${noCaixa(produto)}</b></p>
  <div class="campo">
    <label for="preco">Novo preço</label>
    <input id="preco" name="preco" class="valor" value="${esc(f.valor)}" inputmode="decimal" maxlength="14" placeholder="0,00" autocomplete="off" enterkeyhint="next">
  </div>
  <p class="nota">A mudança fica registrada na auditoria da loja com o seu nome.</p>
  ${erro(f)}
  <div class="botoes">
    <button type="button" class="b claro" data-acao="fechar-folha">Cancelar</button>
    <button type="submit" class="b">Conferir alteração</button>
  </div>`;

const segundoPasso = (produto: ProdutoLido, f: FolhaDoPreco, impressora: boolean) => {
  // The typed "21,90" becomes "21.90" here. Text that is no number becomes '', which counts as 0
  // below and so is never an increase.
  const novo = decimal(f.valor) ?? '';
  const hoje = precoDeHoje(produto);
  // An increase is measured against today's price, waiting against the register's. With 21.90
  // today, 19.90 at the register and 20.90 typed, there is no increase, so one save button; yet
  // the register stays at 19.90 until the label is changed. A first price has nothing to rise from
  // and is no increase.
  const aumento = hoje !== null && Number(novo) > Number(hoje);
  // Today's price may itself still wait for its label: the register charges less.
  const espera = aumento || (!produto.semPreco && produto.preco !== null && Number(novo) > Number(produto.preco));
  // From the tap until the answer every save button is disabled, and the one named in `f.saida` is
  // marked busy.
  const ocupada = f.fase !== 'conferir';
  // `data-saida` says which button submitted the form. `principal` marks the main one: printing
  // where there is a printer, otherwise the label changed by hand.
  const saida = (nome: Saida, rotulo: Marcacao, principal: boolean) => html`
    <button type="submit" class="b largo${!principal && html` claro`}" data-saida="${esc(nome)}"${soDepoisDeLer(f.erro)}${ocupada && html` disabled`}${ocupada && f.saida === nome && html` aria-busy="true"`}>${rotulo}</button>`;
  return html`
    ${
      aumento
        ? html`<div class="com-ajuda"><h2>Aumento: a etiqueta da gôndola</h2>${ajuda(AJUDA_AUMENTO)}</div>`
        : html`<h2>Conferir alteração</h2>`
    }
    <p class="nota">${esc(produto.descricao)} · ${esc(produto.codigo)}</p>
    <div class="numeros">
      <p class="numero"><small>${hoje === null ? html`Preço atual` : html`Preço de hoje`}</small><b>${hoje === null ? html`Não definido` : reais(hoje)}</b></p>
      <p class="numero novo"><small>Novo preço</small><b>${reais(novo)}</b></p>
    </div>
    <p>${
      espera
        ? html`No caixa continua <b class="inteiro">${noCaixa(produto)}</b> até a etiqueta nova estar na gôndola.`
        : html`Vale no caixa no próximo lançamento.`
    }</p>
    ${erro(f)}
    ${f.fase === 'aguardando' && AVISO_AGUARDANDO}
    ${
      aumento
        ? html`
          ${impressora && saida('imprimir', html`Salvar e imprimir etiqueta`, true)}
          ${saida('trocada', html`Salvar: etiqueta trocada à mão`, !impressora)}
          ${saida('depois', html`Salvar e trocar depois`, false)}`
        : saida('salvar', f.fase === 'gravando' ? html`Salvando…` : html`Salvar preço`, true)
    }
    <button type="button" class="b texto largo" data-acao="fechar-folha"${f.fase === 'gravando' && html` disabled`}>Cancelar</button>`;
};
