import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import type { HorasDoSino } from './contrato';
import { HORA, minutosDoDia } from './regras';

const DIA = 24 * 60;
const pct = (minutos: number) => esc(`${Math.round((1000 * minutos) / DIA) / 10}%`);

/**
 * Draws the day as a line, with the quiet hours as a band and the summary as a point. Quiet hours that run past midnight
 * are two bands: one up to the right end, one from the left.
 */
export const diaDoSilencio = ({ quiet, summaryAt }: HorasDoSino): Marcacao => {
  if (![quiet.start, quiet.end, summaryAt].every(h => HORA.test(h))) return VAZIO;
  const [de, ate] = [minutosDoDia(quiet.start), minutosDoDia(quiet.end)];
  const trechos = de <= ate ? [[de, ate] as const] : [[0, ate] as const, [de, DIA] as const];
  return html`
  <figure class="ma-dia">
    <svg width="100%" height="20" role="img" aria-label="Silêncio das ${esc(quiet.start)} às ${esc(quiet.end)}, resumo às ${esc(summaryAt)}">
      <rect class="fundo" y="4" width="100%" height="12" rx="6"/>
      ${trechos.map(([a, b]) => html`<rect class="silencio" x="${pct(a)}" y="4" width="${pct(b - a)}" height="12" rx="6"/>`)}
      <circle cx="${pct(minutosDoDia(summaryAt))}" cy="10" r="7"/>
    </svg>
    <figcaption>${[0, 6, 12, 18, 24].map(h => html`<span>${esc(h)}h</span>`)}</figcaption>
  </figure>`;
};
