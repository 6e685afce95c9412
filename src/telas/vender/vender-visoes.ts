/*
 * Builds the markup of the product search screen from the draft quote alone, without changing it.
 * The screen holds the search form, the way to the cart and the result area, where each product
 * found is matched to its cart line by presentationId. The cart summary and the quantity text are
 * separate exported functions that return plain strings, so they are escaped where they enter the
 * markup.
 */
import { deCentavos } from '../../kit/dinheiro';
import { emBlocos, listaBuscando } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { qtd } from '../../kit/orcamento';
import { reais, svg } from '../../kit/visoes';
import { totalDoCarrinho } from './carrinho';
import type { ItemParaVender } from './contrato';
import type { Carrinho, LinhaDoOrcamento, RascunhoDoOrcamento } from './estado';
import { precoUn, qtdUn, quantosItens } from './textos';

/**
 * "Ver orçamento" is seen below the products found, but comes before them in the markup: with a keyboard or a screen
 * reader it is reached without going through them all.
 */
export const telaVender = (v: RascunhoDoOrcamento): Marcacao => html`
  <form class="campo com-botao" data-form="vender-busca" role="search">
    <input name="q" type="search" data-leitor value="${esc(v.busca)}" maxlength="120" placeholder="Buscar produto ou código" aria-label="Buscar produto ou código" enterkeyhint="search" autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false">
    <button type="submit" class="b claro" aria-label="Buscar">${v.buscando ? html`…` : svg('busca')}</button>
  </form>
  <button type="button" class="b texto meus" data-acao="vender-meus">Meus orçamentos ›</button>
  <div class="ao-alcance"${!v.carrinho.size && html` hidden`}>
    <button type="button" class="b largo ver-orcamento" data-acao="vender-ver"><span data-r="carrinho">${esc(resumoDoCarrinho(v.carrinho))}</span><span>Ver orçamento ›</span></button>
  </div>
  ${v.lendo && html`<p class="atencao" role="status">Aponte para o código de barras…</p>`}
  ${resultado(v)}`;

/**
 * Counts cart lines, not units: two coffees at 16.90 on one line give "1 item · R$ 33,80". The
 * non-breaking space keeps the currency sign and the amount on the same line.
 */
export const resumoDoCarrinho = (carrinho: Carrinho): string =>
  `${quantosItens(carrinho.size)} · ${reais(deCentavos(totalDoCarrinho(carrinho))).replace(' ', '\u00a0')}`;

const resultado = ({ buscando, resultado, carrinho }: RascunhoDoOrcamento) => {
  // The waiting list shows only when there is no earlier result; otherwise the old products stay
  // on screen while the next search runs.
  if (!resultado && buscando) return listaBuscando(html`Procurando…`);
  if (!resultado)
    return html`<p class="nota por-onde">Busque pelo nome ou pelo código, ou toque no SCANNER e bipe o produto. Cada toque soma um.</p>`;
  const { termo, itens, trocada } = resultado;
  if (!itens.length) return html`<p class="nota por-onde" role="status">Nada encontrado para “${esc(termo)}”.</p>`;
  return html`
    <h2 class="titulo">Resultado <small role="status">${esc(itens.length)} ${itens.length === 1 ? html`produto` : html`produtos`}</small></h2>
    <div class="cartao achados" data-de="${esc(termo)}" data-sem-foco${trocada && html` data-na-hora`}>${emBlocos(itens, i => achado(i, carrinho.get(i.presentationId)))}</div>`;
};

/**
 * Only a null stock hides the "tem" text; a stock of '0' is still written, because the test is
 * against null and not for truth.
 */
const achado = (item: ItemParaVender, linha: LinhaDoOrcamento | undefined) => html`
  <li><button type="button" class="achado${linha && html` tem`}" data-acao="vender-mais:${esc(item.presentationId)}">
    <b>${esc(item.description.toUpperCase())}</b>
    <span class="linha"><small class="meio">${item.onHand !== null && html`tem ${esc(qtd(item.onHand))} · `}<b class="inteiro">${esc(precoUn(item))}</b></small><span class="fim" data-r="quanto" data-dito>${esc(quantoTem(linha))}</span></span>
  </button></li>`;

/**
 * Without a cart line the text is "+ 1", what a tap adds; with one, it is the quantity already in
 * the quote.
 */
export const quantoTem = (linha: LinhaDoOrcamento | undefined): string =>
  linha ? `no orçamento · ${qtdUn(linha)}` : '+ 1';
