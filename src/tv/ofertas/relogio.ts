import { doisDigitos } from '../../kit/dia';
import { esc, html, type Marcacao } from '../../kit/marcacao';

const DIA_S = 86_400;

/** What is left until `fim`, and the share of the offer's time that is gone: null without a known start. */
export const relogio = (fim: number, ini: number | null, agora: number): { caixas: Marcacao; pct: number | null } => {
  const s = Math.floor(Math.max(0, fim - agora) / 1000);
  const partes: [number, string][] =
    s < DIA_S
      ? [
          [Math.floor(s / 3600), 'HORAS'],
          [Math.floor(s / 60) % 60, 'MIN'],
          [s % 60, 'SEG'],
        ]
      : [
          [Math.floor(s / DIA_S), 'DIAS'],
          [Math.floor(s / 3600) % 24, 'HORAS'],
          [Math.floor(s / 60) % 60, 'MIN'],
        ];
  const caixas = html`${partes.map(
    ([n, nome], i) =>
      html`${i > 0 && html`<span class="sep">:</span>`}<span class="cx"><b>${esc(doisDigitos(n))}</b><small>${esc(nome)}</small></span>`,
  )}`;
  const pct = ini !== null && fim > ini ? Math.max(0, Math.min(100, ((agora - ini) / (fim - ini)) * 100)) : null;
  return { caixas, pct };
};
