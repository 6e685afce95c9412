/*
 * Words an age in rounded minutes, or whole hours from 60 on: 119 minutes give 1 h.
 */
import { esc, html, type Marcacao } from './marcacao';

/**
 * A future instant counts as zero minutes.
 */
export const haQuanto = (instante: string, agora: Date): Marcacao => {
  const minutos = Math.max(0, Math.round((agora.getTime() - Date.parse(instante)) / 60_000));
  if (!minutos) return html`agora`;
  return minutos < 60 ? html`há ${esc(minutos)} min` : html`há ${esc(Math.floor(minutos / 60))} h`;
};
