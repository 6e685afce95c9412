import { qrSeguro } from '../../kit/desenho-da-loja';
import { diaBR } from '../../kit/dia';
import { emFolha } from '../../kit/folha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { arquivoOrcamento, mensagemOrcamento, qtd } from '../../kit/orcamento';
import { reais } from '../../kit/visoes';
import type { Orcamento } from '../../porta/orcamento';
import type { FolhaDoCancelar, TelaDoSalvo } from './estado';
import { podeCancelar, podeCompartilhar, seloDoEstado } from './situacao';
import { quantosItens } from './textos';

/**
 * The screen of a saved quote. It is shown to the customer and to the register: what they read stands out from all the
 * rest.
 */
export const telaSalvo = ({ q, novo, pdf, compartilhando }: TelaDoSalvo): Marcacao => {
  // Governs the QR, the sentence about it and both buttons: a quote that cannot be shared shows
  // none of them.
  const vale = podeCompartilhar(q);
  // Falsy in two cases: the quote cannot be shared, or it has no usable QR. The lines below test
  // `vale` again to tell them apart.
  const qr = vale && qrSeguro(q.qrSvg);
  // Disables the button while the PDF is being made and while the share sheet is open. With
  // 'falhou' the button stays active, so the person can tap again.
  const fazendo = compartilhando || pdf === 'fazendo';
  /** The quote came without its QR, and is being read again. */
  const qrVem = vale && !qr && pdf === 'fazendo';
  // Right after saving, the state badge, the items and the cancel button are left out, and the way
  // to the next quote is offered instead. A quote opened later has it the other way round.
  return html`
  <section class="cartao orcamento-salvo">
    ${qr && html`<div class="qr" data-inteiro role="img" aria-label="QR do orçamento">${qr}</div>`}
    ${qrVem && html`<div class="qr espera"></div>`}
    <h2>${esc(q.number)}</h2>
    ${!novo && seloDoEstado(q)}
    <p>${esc(ateQuando(q))}</p>
    ${vale && html`<small>${qr || qrVem ? html`Mostre este QR no caixa, ou o cliente diz o número.` : html`O QR não veio: o cliente diz o número no caixa.`}</small>`}
  </section>
  ${!novo && itens(q)}
  ${
    vale &&
    html`
    <button type="button" class="b largo" data-acao="orc-compartilhar:${esc(q.quoteId)}"${fazendo && html` disabled aria-busy="true"`}>${fazendo ? html`Preparando o PDF…` : html`Compartilhar (PDF no WhatsApp)`}</button>
    <button type="button" class="b claro largo" data-acao="orc-imprimir">Imprimir num caixa</button>`
  }
  ${
    novo
      ? html`
    <div class="botoes">
      <button type="button" class="b claro" data-acao="orc-novo">Novo orçamento</button>
      <button type="button" class="b claro" data-acao="vender-meus">Meus orçamentos</button>
    </div>`
      : podeCancelar(q) &&
        html`<button type="button" class="b claro perigo largo" data-acao="orc-cancelar:${esc(q.quoteId)}">Cancelar orçamento</button>`
  }`;
};

/**
 * Brings its own leading space, so that without a station the sentence ends cleanly: "Virou
 * venda", or "Virou venda no Caixa 2" for a station called "Caixa 2".
 */
const noCaixa = ({ sale }: Orcamento) => (sale?.station ? ` no ${sale.station}` : '');

/**
 * A quote has two limits: until when its prices hold, and until when the store keeps it. Between
 * the two it can still be used, but at the prices of the day, so that case names both dates.
 */
const ateQuando = (q: Orcamento): string => {
  const preco = diaBR(q.priceValidUntil);
  const guardado = diaBR(q.validUntil);
  switch (q.state) {
    case 'VALID':
      return `Preços válidos até ${preco}`;
    case 'PRICE_EXPIRED':
      return `O preço venceu em ${preco}: no caixa valem os de hoje (guardado até ${guardado})`;
    case 'EXPIRED':
      return `Venceu em ${guardado}`;
    case 'CONVERTED':
      return `Virou venda${noCaixa(q)}`;
    case 'IN_SALE':
      return `Numa venda aberta${noCaixa(q)}`;
    case 'CANCELLED':
      // The reason may be missing or empty; the colon is written only when words follow it.
      return q.cancellation?.reason ? `Cancelado: ${q.cancellation.reason}` : 'Cancelado';
    case null:
      return '';
  }
};

/**
 * The most item lines that the card lists one by one; the rest are summed up in a single line.
 */
const NO_CARTAO = 6;

const itens = ({ items, totals }: Orcamento) => {
  // With 8 items, six are listed and `resto` is 2, which adds a "+" line for two more. With 6 or
  // fewer it is zero or negative, and that line is left out.
  const resto = items.length - NO_CARTAO;
  // Line totals and the grand total are the store's own figures; nothing is added up here, so the
  // card cannot differ from the store by rounding.
  return html`
  <ul class="cartao itens-salvos">
    ${items.slice(0, NO_CARTAO).map(i => html`<li class="linha"><span class="meio">${esc(`${qtd(i.quantity)} ${i.unit} · ${i.description}`)}</span><span class="fim">${reais(i.lineTotal)}</span></li>`)}
    ${resto > 0 ? html`<li>+ ${esc(quantosItens(resto))}</li>` : VAZIO}
    <li class="linha"><b class="meio">Total · ${esc(quantosItens(totals.itemCount))}</b><b class="fim">${reais(totals.total)}</b></li>
  </ul>`;
};

// ---- sheets ----

export const folhaCancelarOrcamento = ({ q, erro, enviando }: FolhaDoCancelar): Marcacao =>
  emFolha(
    { rotulo: html`Cancelar o orçamento`, fechar: html`fechar-folha` },
    html`
    <form class="lista" data-form="orc-cancelar" data-de="${esc(q.quoteId)}">
      <h2>Cancelar ${esc(q.number)}?</h2>
      <p class="nota">Fica no histórico com o motivo; o caixa não traz mais este orçamento.</p>
      <div class="campo"><label for="motivo">Motivo</label>
        <input id="motivo" name="motivo" maxlength="300" placeholder="Ex.: cliente desistiu" autocomplete="off" enterkeyhint="send"></div>
      ${linhaDoErro(erro)}
      <div class="botoes">
        <button type="button" class="b claro" data-acao="fechar-folha">Voltar</button>
        <button type="submit" class="b perigo"${enviando && html` disabled aria-busy="true"`}>${enviando ? html`Cancelando…` : html`Cancelar orçamento`}</button>
      </div>
    </form>`,
  );

/**
 * File name and message come from the kit's helpers for this quote, so the demo shows its real
 * number and values. "Ver o PDF" carries the id, as the sheet itself holds no file.
 */
export const folhaCompartilhado = (q: Orcamento): Marcacao =>
  emFolha(
    { rotulo: html`Compartilhar (demonstração)`, fechar: html`fechar-folha` },
    html`
    <h2>Compartilhar (demonstração)</h2>
    <p class="nota">No celular, abre o compartilhar do aparelho (WhatsApp, e-mail…) com o PDF; a mensagem abaixo vai copiada — é só colar na conversa.</p>
    <div class="conversa">
      <p class="anexo"><b>PDF</b><span class="meio"><b>${esc(arquivoOrcamento(q))}</b><small>1 página · mesmo conteúdo do papel</small></span></p>
      <p class="balao">${esc(mensagemOrcamento(q))}</p>
    </div>
    <div class="botoes">
      <button type="button" class="b claro" data-acao="orc-pdf:${esc(q.quoteId)}">Ver o PDF</button>
      <button type="button" class="b" data-acao="fechar-folha">Pronto</button>
    </div>`,
  );
