/*
 * Adds a set of icon drawings to the shared `ICONE` table as soon as the module is loaded. Each
 * drawing is a piece of markup with only the shapes in it, without an `<svg>` around them. Some
 * are written out here, some come from `./tracos`, and two shapes are constants because more than
 * one icon is built on them. The same object that fills the table also gives the type of the
 * names, so the names are kept in one place.
 */
import { html } from './marcacao';
import { ATENCAO, CELULAR, CERTO, OLHO, OLHO_FECHADO, RELOGIO } from './tracos';
import { ICONE } from './visoes';

/*
 * The icons that only the inside of the app draws. All have one style: strokes of 2 with round ends on a
 * grid of 24, a margin of 2 to 3, corners of about 2. A module's icon has the module's code as its name.
 */
const SINO = html`<path d="M12 3a6 6 0 0 0-6 6v4.2L4.4 16a.7.7 0 0 0 .6 1h14a.7.7 0 0 0 .6-1L18 13.2V9a6 6 0 0 0-6-6z"/>`;
/**
 * The frame that `calendario` and `periodo` share: the first puts five dots in it, the second a
 * line across at y = 11. A change here alters both, as a change to `SINO` alters `sino` and
 * `ALERTAS`. Both constants must stand above `DE_DENTRO`, whose templates read them at once while
 * the module loads.
 */
const CALENDARIO = html`<rect x="4" y="5" width="16" height="16" rx="2"/><path d="M8.5 3v4M15.5 3v4"/>`;

/**
 * The key is the name under which an icon enters `ICONE`; one with a hyphen needs quotes. A stroke
 * such as `h.01` is almost without length: its round ends make it a dot as wide as the stroke, so
 * `mais` sets a width of 3 for larger dots. `play` is the one that is filled, with `currentColor`,
 * so it takes the colour of the text around it. `certo` has a path of its own, while `APROVAR`
 * uses `CERTO` from `./tracos`, so a change to one leaves the other as it is.
 */
const DE_DENTRO = {
  inicio: html`<path d="M4 10.5 12 4l8 6.5V19a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1z"/><path d="M9.5 20v-6h5v6"/>`,
  vender: html`<rect x="3" y="4" width="18" height="12" rx="2"/><path d="M12 16v4M8 20h8"/>`,
  mais: html`<path d="M5 12h.01M12 12h.01M19 12h.01" stroke-width="3"/>`,
  sino: html`${SINO}<path d="M9.8 20.5a2.5 2.5 0 0 0 4.4 0"/>`,
  scanner: html`<path d="M4 8V6a2 2 0 0 1 2-2h2M16 4h2a2 2 0 0 1 2 2v2M20 16v2a2 2 0 0 1-2 2h-2M8 20H6a2 2 0 0 1-2-2v-2"/><path d="M8 9v6M12 9v6M16 9v6"/>`,
  voltar: html`<path d="m15 5-7 7 7 7"/>`,
  fechar: html`<path d="m6.5 6.5 11 11M17.5 6.5l-11 11"/>`,
  sair: html`<path d="M14 4H6a2 2 0 0 0-2 2v12a2 2 0 0 0 2 2h8"/><path d="M10 12h11M17.5 8.5 21 12l-3.5 3.5"/>`,
  tv: html`<rect x="2.5" y="5" width="19" height="13" rx="2"/><path d="M8 21h8"/>`,
  lapis: html`<path d="m4 20 1.2-4.6L16.4 4.2a1.9 1.9 0 0 1 2.7 0l.7.7a1.9 1.9 0 0 1 0 2.7L8.6 18.8zM14 6.6 17.4 10"/>`,
  desligar: html`<path d="M12 3v8M7 6.4a8 8 0 1 0 10 0"/>`,
  calendario: html`${CALENDARIO}<path d="M8 12h.01M12 12h.01M16 12h.01M8 16.5h.01M12 16.5h.01"/>`,
  celular: CELULAR,
  contar: html`<path d="M3 6v12M6.6 6v12M10.2 6v12M13.8 6v12M17.4 6v12M21 6v12"/>`,
  etiqueta: html`<path d="M11.8 3.5H5A1.5 1.5 0 0 0 3.5 5v6.8a2 2 0 0 0 .6 1.4l6.9 6.9a2 2 0 0 0 2.8 0l6.3-6.3a2 2 0 0 0 0-2.8l-6.9-6.9a2 2 0 0 0-1.4-.6z"/><path d="M8 8h.01"/>`,
  novo: html`<rect x="4" y="4" width="16" height="16" rx="3"/><path d="M12 8.5v7M8.5 12h7"/>`,
  assistente: html`<path d="M12 3c1 5.3 3.7 8 9 9-5.3 1-8 3.7-9 9-1-5.3-3.7-8-9-9 5.3-1 8-3.7 9-9z"/>`,
  enviar: html`<path d="M12 20V4M5.5 10.5 12 4l6.5 6.5"/>`,
  busca: html`<circle cx="11" cy="11" r="7"/><path d="m20.5 20.5-4.5-4.5"/>`,
  compartilhar: html`<circle cx="18" cy="5.5" r="2.5"/><circle cx="6" cy="12" r="2.5"/><circle cx="18" cy="18.5" r="2.5"/><path d="m8.2 10.8 7.6-4.1M8.2 13.2l7.6 4.1"/>`,
  relogio: RELOGIO,
  subir: html`<path d="M12 19V5.5M6 11.5l6-6 6 6"/>`,
  telefone: html`<path d="M8.6 3.5H5.5a2 2 0 0 0-2 2.2A16.5 16.5 0 0 0 18.3 20.5a2 2 0 0 0 2.2-2v-3.1l-4.6-1.8-1.8 2.2a13 13 0 0 1-5.9-5.9l2.2-1.8z"/>`,
  conversa: html`<path d="M20.5 11.7a8.3 8.3 0 0 1-12 7.4L3.5 20.5l1.4-4.8a8.3 8.3 0 1 1 15.6-4z"/>`,
  camera: html`<path d="M4.5 7.5h3L9 5h6l1.5 2.5h3a1.5 1.5 0 0 1 1.5 1.5v9a1.5 1.5 0 0 1-1.5 1.5h-15A1.5 1.5 0 0 1 3 18V9a1.5 1.5 0 0 1 1.5-1.5z"/><circle cx="12" cy="13" r="3.5"/>`,
  'virar-camera': html`<path d="M4.5 10.5a8 8 0 0 1 14.2-3L21 10M21 5v5h-5M19.5 13.5a8 8 0 0 1-14.2 3L3 14M3 19v-5h5"/>`,
  video: html`<rect x="2.5" y="6" width="13" height="12" rx="2"/><path d="m15.5 13.5 6 3.5V7l-6 3.5"/>`,
  play: html`<path d="M8 5.2v13.6a.6.6 0 0 0 .9.5l10.6-6.8a.6.6 0 0 0 0-1L8.9 4.7a.6.6 0 0 0-.9.5z" fill="currentColor"/>`,
  pausa: html`<path d="M8.5 6v12M15.5 6v12" stroke-width="4"/>`,
  baixar: html`<path d="M12 4v11.5M6.5 10l5.5 5.5 5.5-5.5M5 20h14"/>`,
  certo: html`<path d="m5 12.5 4.5 4.5L19 7.5"/>`,
  lanterna: html`<path d="M7 3h10v3.5l-2.5 4V20a1 1 0 0 1-1 1h-3a1 1 0 0 1-1-1v-9.5L7 6.5zM7 6.5h10M12 13v2"/>`,
  local: html`<path d="M12 21.5s7-6.2 7-11.5a7 7 0 0 0-14 0c0 5.3 7 11.5 7 11.5z"/><circle cx="12" cy="10" r="2.5"/>`,
  olho: OLHO,
  'olho-fechado': OLHO_FECHADO,
  vendas: html`<path d="m3 17 6-6 4 4 8-8M15.5 7H21v5.5"/>`,
  top: html`<path d="M7 4h10v6a5 5 0 0 1-10 0zM7 6H3.5v1A3.5 3.5 0 0 0 7 10.5M17 6h3.5v1a3.5 3.5 0 0 1-3.5 3.5M12 15v5M8.5 20h7"/>`,
  resumo: html`<path d="m4 15 5-5 3.5 3.5L20 6M15.5 6H20v4.5M4 20h16"/>`,
  periodo: html`${CALENDARIO}<path d="M4 11h16"/>`,
  fluxo: html`<path d="M3 12h18M6.5 8.5 3 12l3.5 3.5M17.5 8.5 21 12l-3.5 3.5"/>`,
  kardex: html`<rect x="4" y="4" width="16" height="16" rx="2"/><path d="M4 9.5h16M4 14.7h16M10 9.5V20"/>`,
  nota: html`<path d="M14 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V8zM14 3v5h5M9 13h6M9 17h4"/>`,
  crediario: html`<rect x="3" y="5.5" width="18" height="13" rx="2"/><path d="M3 10h18M7 14.5h3"/>`,
  promo: html`<path d="M18.5 5.5l-13 13"/><circle cx="7" cy="7" r="2.5"/><circle cx="17" cy="17" r="2.5"/>`,
  PDV: html`<rect x="4" y="4" width="16" height="12" rx="2"/><path d="M3 20h18"/>`,
  VENDEDOR: html`<path d="M5.8 8h12.4l1 11a1.8 1.8 0 0 1-1.8 2H6.6a1.8 1.8 0 0 1-1.8-2zM8.5 11V6.5a3.5 3.5 0 0 1 7 0V11"/>`,
  CLIENTES: html`<circle cx="10" cy="8" r="4"/><path d="M3 20.5a7 7 0 0 1 14 0M19 8v6M16 11h6"/>`,
  ESTOQUE: html`<path d="m12 3 8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9"/>`,
  PRODUTOS: html`<path d="M3.5 5v14M8 5v14M16 5v14M20.5 5v14"/><path d="M12 5v14" stroke-width="3"/>`,
  FINANCEIRO: html`<path d="M12 2.5v19M17 7.5C16.2 6 14.5 5.2 12 5.2c-2.9 0-5 1.2-5 3.3 0 4.7 10 2.3 10 7 0 2.1-2.1 3.3-5 3.3-2.5 0-4.2-.8-5-2.3"/>`,
  APROVAR: CERTO,
  IMPRIMIR: html`<path d="M7 8.5V3h10v5.5M7 17.5H5a2 2 0 0 1-2-2v-5a2 2 0 0 1 2-2h14a2 2 0 0 1 2 2v5a2 2 0 0 1-2 2h-2"/><path d="M7 14h10v7H7z"/>`,
  ALERTAS: SINO,
  COBRANCA: html`<rect x="3" y="8" width="18" height="12" rx="2"/><path d="M8.5 8V6a2 2 0 0 1 2-2h3a2 2 0 0 1 2 2v2M3 13h18"/>`,
  ENTREGAS: html`<path d="M5 17H2.5V6H14v11H9.5M14 9.5h4l3.5 3.5v4H19M14.5 17H14"/><circle cx="7.2" cy="17.5" r="2.2"/><circle cx="16.8" cy="17.5" r="2.2"/>`,
  INVENTARIO: html`<path d="M9 4.5H7a2 2 0 0 0-2 2V19a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V6.5a2 2 0 0 0-2-2h-2M9 3h6v3.5H9zM9 12l2 2 4-4M9 17.5h6"/>`,
  PEDIDO_COMPRAS: html`<path d="M2.5 4h2.3l2.4 11.5h10.6L19.8 8M13 4v6M10 7h6M9 19.8h.01M16.5 19.8h.01"/>`,
  RELATORIOS: html`<path d="M3.5 20h17M7 16v-4M12 16V5M17 16V9"/>`,
  CONTAS_PAGAR: html`<path d="M5 3.5h14v17l-2.3-1.7-2.4 1.7-2.3-1.7-2.3 1.7-2.4-1.7L5 20.5zM9 8.5h6M9 13h4"/>`,
  recado: html`<circle cx="12" cy="12" r="9"/><path d="M12 11.2v5M12 7.8h.01"/>`,
  atencao: ATENCAO,
};
// Changes the imported object itself, so whoever holds `ICONE` sees the new names, but only after
// this module has run. An import of nothing but the type below is erased and does not run it; a
// plain import is needed for the drawings. A name that `ICONE` already has would be replaced
// without a warning. TypeScript does not widen the type of `ICONE` through this call.
Object.assign(ICONE, DE_DENTRO);

/**
 * The union of the keys above, taken from the object, so a new icon needs no second entry here.
 * Once a key is renamed or removed, code that still uses the old name as this type no longer
 * passes the type check. That works because `DE_DENTRO` has no wider type of its own: annotated as
 * a record of strings, it would let any name through.
 */
export type IconeDeDentro = keyof typeof DE_DENTRO;
