import { html, type Marcacao, type Parte, VAZIO } from './marcacao';

// Icons that both the app and the TV page draw.

/** The parser keeps the first of two attributes with one name, so `extra` stands before the defaults. */
export const moldura = (tracos: Parte, extra: Marcacao = VAZIO): Marcacao =>
  html`<svg ${extra} viewBox="0 0 24 24" width="24" height="24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${tracos}</svg>`;

export const CERTO = html`<circle cx="12" cy="12" r="9"/><path d="m8 12.3 2.7 2.7L16 9.5"/>`;
export const OLHO = html`<path d="M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12z"/><circle cx="12" cy="12" r="2.8"/>`;
export const OLHO_FECHADO = html`${OLHO}<path d="M4.5 19.5l15-15"/>`;
export const CELULAR = html`<rect x="6.5" y="2.5" width="11" height="19" rx="2.5"/><path d="M11 18h2"/>`;
export const RELOGIO = html`<circle cx="12" cy="12" r="9"/><path d="M12 7v5.2l3.4 2"/>`;
export const ATENCAO = html`<path d="M10.6 4.6 2.9 18a1.6 1.6 0 0 0 1.4 2.5h15.4a1.6 1.6 0 0 0 1.4-2.5L13.4 4.6a1.6 1.6 0 0 0-2.8 0zM12 9.5v4M12 17h.01"/>`;
