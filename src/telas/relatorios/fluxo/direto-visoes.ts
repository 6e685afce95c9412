/*
 * Draws the screen of the second model: the head with periods and filters, the line that says what
 * the figures are of, and the view that the person chose. The state says what was chosen and the
 * answer says what is known, and the two can differ while a question runs or after one failed.
 * Movements are the case that matters: without an answer that has them, a placeholder takes the
 * place of the view.
 */
import { ficha, segmento } from '../../../kit/ficha';
import { linhaDoErro, semLista } from '../../../kit/lista';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { plural } from '../../../kit/quantidade';
import { botaoOlho, svg } from '../../../kit/visoes';
import { formDatas, ocupada, PERIODOS_RECENTES, periodoCurto, situacao } from '../comum-visoes';
import type { PeriodoDeHoje } from '../periodo';
import { porCaixa } from './caixas-visoes';
import type { FluxoModelo2 } from './contrato';
import { porDia } from './dias-visoes';
import type { EstadoDoFluxo, VisaoDoFluxo } from './estado';
import { listados, marcados } from './filtro';
import { lancamentos } from './lancamentos-visoes';
import { resumo } from './resumo-visoes';

/** The name that a period has in the actions of the second model. */
export const argDo = (periodo: PeriodoDeHoje): string => (periodo === '15' ? 'QUINZE' : periodo);

/**
 * The order is that of the buttons. The controller looks a tapped view up in this list too, so a
 * view that is missing here can't be opened by a tap.
 */
export const VISOES: readonly { visao: VisaoDoFluxo; rotulo: Marcacao }[] = [
  { visao: 'resumo', rotulo: html`Resumo` },
  { visao: 'caixa', rotulo: html`Caixas` },
  { visao: 'dia', rotulo: html`Dias` },
  { visao: 'lanc', rotulo: html`Lançam.` },
];

/**
 * The `Record` type makes the compiler ask for a drawing function when a view is added to
 * `VisaoDoFluxo`.
 */
const VISTAS: Readonly<Record<VisaoDoFluxo, (view: FluxoModelo2, ocultar: boolean) => Marcacao>> = {
  resumo,
  caixa: porCaixa,
  dia: porDia,
  lanc: lancamentos,
};

export const telaFluxoDiretoApp = (e: EstadoDoFluxo, view: FluxoModelo2, ocultar: boolean): Marcacao => {
  const { visao, loading, erro, detalhada } = e;
  // The movements are only in an answer that was asked for with them.
  const falta = visao === 'lanc' && !detalhada;
  // While the movements are missing, the line names the period in the state, since the answer at
  // hand belongs to an earlier question. Otherwise it names the period of the answer, which stays
  // true for old figures after a failure.
  return html`
  <div class="lista relatorio"${ocupada(loading)}>
    ${visao !== 'resumo' && html`<div class="segmentos visoes-do-fluxo" role="group" aria-label="Ver por">${VISOES.map(v => segmento(`fd-visao:${v.visao}`, v.rotulo, v.visao === visao))}</div>`}
    ${(visao === 'resumo' || visao === 'dia') && topo(e, view)}
    ${situacao(loading && !falta, falta ? periodoCurto(e) : deQue(view, visao), botaoOlho(ocultar, true))}
    ${falta ? semLista(erro, html`fx-atualizar`) : html`${linhaDoErro(erro, html`fx-atualizar`)}${VISTAS[visao](view, ocultar)}`}
  </div>`;
};

// ---- head ----

const deQue = ({ from, to, totals, truncated, direct }: FluxoModelo2, visao: VisaoDoFluxo) => {
  // Only the list of movements suffers from a cut, so the other views don't mention it.
  const cortada = visao === 'lanc' && (truncated || direct.billsTruncated);
  return html`${periodoCurto({ de: from, ate: to })} · ${plural(totals.stations, html`caixa`)}${cortada && html` · lista cortada: encurte o período`}`;
};

const topo = (e: EstadoDoFluxo, view: FluxoModelo2) => html`
  <div class="fichas">
    ${PERIODOS_RECENTES.map(p => ficha(`fd-periodo:${argDo(p.periodo)}`, p.rotulo, p.periodo === e.periodo))}
    ${ficha('fx-periodo:DATAS', svg('calendario'), e.periodo === 'DATAS', html`Escolher as datas`)}
  </div>
  ${e.periodo === 'DATAS' && formDatas(html`fx-datas`, e, e.falta)}
  <div class="filtros-do-fluxo">
    ${filtro(html`CAIXAS`, e.caixas, listados(view).caixas)}
    ${filtro(html`OPERADORES`, e.operadores, listados(view).operadores)}
  </div>`;

/**
 * An empty choice stands for all. Chosen ids that the answer doesn't list are not counted: two
 * chosen, of which one is among three listed, reads "1 de 3".
 */
const filtro = (rotulo: Marcacao, escolhidos: readonly string[], todos: readonly string[]) => html`
  <button type="button" class="cartao toca numero" data-acao="fd-filtro"><small>${rotulo}</small><b>${quantos(escolhidos.length ? marcados(todos, escolhidos) : todos, todos)}</b></button>`;

/**
 * Compares lengths only, so the first list has to be a part of the second, without duplicates.
 */
export const quantos = ({ length: k }: readonly string[], { length: n }: readonly string[]): Marcacao =>
  k === n ? html`Todos (${esc(n)})` : html`${esc(k)} de ${esc(n)}`;
