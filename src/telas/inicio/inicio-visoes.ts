/*
 * Turns the day's panel into markup for the two halves of the Home, the summary with its figures
 * and the list of registers. `partesInicio` draws a panel that has come, and `inicioLendo` fills
 * the same places while it is awaited; both build the small cards through `cartoesDoDia`. The
 * person's `InicioVisivel` flags choose the pieces, and a figure that came as null is left out
 * even where its flag is on. Nothing is remembered between calls, so the hour and the hiding of
 * amounts are passed in.
 */
import { cartaoDeVendas, type PartesDoInicio, pontoDoCaixa, variacao, vendasPorExtenso } from '../../kit/dia-da-loja';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { A_CAMINHO, cartaoNumero } from '../../kit/numeros';
import { quadroSangria, seloDaSangria } from '../../kit/sangria';
import { haQuanto, hhmm, reaisOu, svg } from '../../kit/visoes';
import type { CaixaAoVivo, PainelDoDia } from '../../porta/contrato';
import { caixasDaSangria, INICIO_COMPLETO, type InicioVisivel } from '../../porta/funcoes';

/** The two halves of the Home. What the store does not let the person see came as null and is not drawn. */
export const partesInicio = (p: PainelDoDia, agora: Date, ocultar: boolean, v: InicioVisivel): PartesDoInicio => ({
  resumo: html`
  ${numerosDoDia(p, ocultar, v)}
  ${quadroSangria(caixasDaSangria(p), v.sangria, v.resumoCaixa)}
  ${v.alertas && p.alertas.length > 0 && html`<p class="alertas">${svg('atencao')}<span>${esc(p.alertas.join(' · '))}</span></p>`}`,
  caixas: v.caixas ? caixasAoVivo(p.caixas, agora, ocultar, v) : VAZIO,
});

/**
 * Heads the four placeholders when the person may see registers, and goes into the summary half
 * when not, so that the wait is named either way.
 */
const BUSCANDO = html`<h2 class="titulo">Buscando os caixas…</h2>`;

/** The Home before the first panel has come: every figure and register has its place already. */
export const inicioLendo = (ocultar: boolean, v: InicioVisivel): PartesDoInicio => ({
  resumo: html`
  ${v.valores && cartaoDeVendas(html`Vendas hoje`, A_CAMINHO, html`<p class="variacao">&nbsp;</p>`, ocultar)}
  ${cartoesDoDia(v.qtdVendas && A_CAMINHO, v.valores && A_CAMINHO)}
  ${!v.caixas && BUSCANDO}`,
  caixas: v.caixas ? html`${BUSCANDO}${Array<Marcacao>(4).fill(html`<div class="espera"></div>`)}` : VAZIO,
});

/**
 * Figures are compared with null, not tested for truth: a day with 0 sales still gets its card.
 */
const numerosDoDia = (p: PainelDoDia, ocultar: boolean, v: InicioVisivel) => html`
  ${v.valores && p.vendasHoje !== null && cartaoDeVendas(html`Vendas hoje`, reaisOu(p.vendasHoje, ocultar), variacao(p.variacao), ocultar)}
  ${cartoesDoDia(
    v.qtdVendas && p.numeroVendas !== null && esc(p.numeroVendas),
    v.valores && p.ticketMedio !== null && reaisOu(p.ticketMedio, ocultar),
  )}`;

/**
 * With both cards missing the result is false, not an empty box: `corpo` tells a Home with nothing
 * on it by its blank summary.
 */
const cartoesDoDia = (quantas: Marcacao | false, ticket: Marcacao | false) =>
  (quantas || ticket) &&
  html`<div class="numeros">${quantas && cartaoNumero(html`Nº de vendas`, quantas)}${ticket && cartaoNumero(html`Ticket médio`, ticket)}</div>`;

/**
 * Whatever is not 'FECHADO' counts as open: two open registers and a closed one read "2 de 3
 * abertos".
 */
const caixasAoVivo = (caixas: readonly CaixaAoVivo[], agora: Date, ocultar: boolean, v: InicioVisivel) => html`
  <h2 class="titulo">Caixas ao vivo <small>${esc(caixas.filter(c => c.estado !== 'FECHADO').length)} de ${esc(caixas.length)} abertos</small></h2>
  ${caixas.map(c => caixa(c, agora, ocultar, v))}`;

export const caixa = (c: CaixaAoVivo, agora: Date, ocultar = false, v: InicioVisivel = INICIO_COMPLETO): Marcacao => {
  const dentro = html`
    <span class="linha">${pontoDoCaixa(c.estado)}
      <span class="meio"><b>Caixa ${esc(c.numero)}${c.operador && html` · ${esc(c.operador)}`}</b><small>${estadoEscrito(c, v)}</small></span>
      <span class="fim">${v.valores && c.total !== null && html`<b>${reaisOu(c.total, ocultar)}</b>`}${c.ultimaVenda && html`<small>última ${haQuanto(c.ultimaVenda, agora)}</small>`}</span>
    </span>
    ${seloDaSangria(c, v.sangria)}`;
  // Without the right to the summary the card is no button, so a tap has nothing to open.
  if (!v.resumoCaixa) return html`<div class="cartao caixa">${dentro}</div>`;
  // A screen reader reads only the label, which says what a tap opens. As the button's description the figures are read
  // too.
  const id = esc(c.cashSessionId);
  // Session `s1` gives the action `caixa:s1` and the element id `caixa-s1`, which
  // `aria-describedby` has to match.
  return html`<button type="button" class="cartao toca caixa" data-acao="caixa:${id}" aria-label="Resumo do caixa ${esc(c.numero)}" aria-describedby="caixa-${id}"><span id="caixa-${id}">${dentro}</span></button>`;
};

/**
 * The order decides: closed comes before a pending matter, and that replaces the opening hour and
 * the sales count.
 */
const estadoEscrito = (c: CaixaAoVivo, v: InicioVisivel) => {
  if (c.estado === 'FECHADO') return html`fechado`;
  if (c.pendencia) return esc(c.pendencia);
  return html`aberto ${c.abertoEm && hhmm(c.abertoEm)}${v.qtdVendas && c.vendas !== null && html` · ${vendasPorExtenso(c.vendas)}`}`;
};
