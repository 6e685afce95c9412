/*
 * Draws the view by day of the second model: a table with what came in, went out and was left, and
 * above it, when the period is long enough, a calendar of tinted squares. Both parts work on the
 * same list of days, which has to run from the oldest to the newest: the table turns it round, and
 * the squares count their weeks from its first entry.
 */
import { type Dia, diaDaSemana, diasEntre } from '../../../kit/dia';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { plural } from '../../../kit/quantidade';
import { ddmmDoDia } from '../../../kit/visoes';
import type { DiaDoFluxo, FluxoModelo2 } from './contrato';
import { curto, emCentavos, somar, type Valor } from './valores';

/** The longest bar, in pixels. */
const BARRA_DO_DIA = 44;

export const porDia = ({ direct: { days } }: FluxoModelo2, ocultar: boolean) => {
  // The 1 keeps the divisions below away from zero when no day had a result, and gives a finite
  // number for an empty list.
  const maior = Math.max(1, ...days.map(d => Math.abs(emCentavos(d.result))));
  const valor = (v: Valor) => html`<td>${curto(v, ocultar)}</td>`;
  const linha = (d: DiaDoFluxo) => {
    const sobrou = emCentavos(d.result);
    // The day with the largest result, of either sign, gets the full 44 pixels and one with half
    // of it gets 22. Small results keep 3 pixels so that the bar can still be seen.
    const largura = esc(Math.max(3, Math.round((BARRA_DO_DIA * Math.abs(sobrou)) / maior)));
    return html`
    <tr>
      <th scope="row"><b>${ddmmDoDia(d.date)}</b> ${SEMANA[diaDaSemana(d.date)]}</th>
      ${valor(d.entries)}${valor(d.outflows)}
      <td${sobrou < 0 && html` class="negativo"`}>${d.result !== null && html`<svg width="${largura}" height="7" aria-hidden="true"><rect width="${largura}" height="7" rx="3.5"/></svg>`}${curto(d.result, ocultar)}</td>
    </tr>`;
  };
  // The foot adds up the listed days themselves, so it agrees with the rows above it.
  const total = (campo: 'entries' | 'outflows' | 'result') => valor(somar(...days.map(d => d[campo])));
  return html`
  ${semanas(days)}
  <div class="cartao"><table class="tabela">
    <thead><tr><th scope="col">Dia</th><th scope="col">Entrou</th><th scope="col">Saiu</th><th scope="col">Sobrou</th></tr></thead>
    <tbody>${days.length ? days.toReversed().map(linha) : html`<tr><td colspan="4">Nenhum movimento.</td></tr>`}</tbody>
    <tfoot><tr><th scope="row">${plural(days.length, html`dia`)}</th>${total('entries')}${total('outflows')}${total('result')}</tr></tfoot>
  </table></div>`;
};

/**
 * Indexed by `diaDaSemana`, so Sunday has to stay first.
 */
const SEMANA = [html`dom`, html`seg`, html`ter`, html`qua`, html`qui`, html`sex`, html`sáb`];

// ---- the days as squares ----

/** The least number of days that get squares. With fewer the table below shows as much. */
const MINIMO = 15;
/** The width of a square with the gap after it. */
const PASSO = 16;

/** The days as squares, a column a week, tinted by what was left. */
const semanas = (days: readonly DiaDoFluxo[]): Marcacao | null => {
  const [primeiro] = days;
  if (!primeiro || days.length < MINIMO) return null;
  const maior = Math.max(1, ...days.map(d => Math.abs(emCentavos(d.result))));
  // Columns break on Sundays, not every seven days from the first. If the first day is a Thursday
  // (4), two days later is (4 + 2) / 7, column 0, and three days later is 7 / 7, column 1.
  const semana = (dia: Dia) => Math.floor((diaDaSemana(primeiro.date) + diasEntre(primeiro.date, dia)) / 7);
  const largura = PASSO * (1 + Math.max(...days.map(d => semana(d.date))));
  const quadrado = ({ date, result }: DiaDoFluxo) => {
    const sobrou = emCentavos(result);
    // Runs from 0.15, so that a day with nothing left still shows, up to 1. A fifth of the largest
    // result gives 0.15 + 0.17 = 0.32.
    const forca = (0.15 + (0.85 * Math.abs(sobrou)) / maior).toFixed(2);
    return html`<rect${sobrou < 0 && html` class="negativo"`} x="${esc(PASSO * semana(date))}" y="${esc(PASSO * diaDaSemana(date))}" width="13" height="13" rx="3" fill-opacity="${esc(forca)}"/>`;
  };
  // Days with a null result get no square, which leaves a gap at their place.
  return html`
  <figure class="cartao semanas">
    <svg viewBox="0 0 ${esc(largura)} ${esc(7 * PASSO)}" width="${esc(largura)}" role="img" aria-label="O que sobrou em cada dia, por semana">${days.filter(d => d.result !== null).map(quadrado)}</svg>
    <figcaption>Cada quadrado é um dia, cada coluna uma semana. Quanto mais escuro, mais sobrou; em vermelho, saiu mais do que entrou.</figcaption>
  </figure>`;
};
