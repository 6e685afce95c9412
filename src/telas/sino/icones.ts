/*
 * Gives each kind of alert its icon, in two steps: `sinalDoAlerta` turns the kind into a name, and
 * `svgDoSino` turns the name into a framed drawing. Names are looked up in one table that joins
 * the kit's icons with the bell's own. The bare import runs the kit's icon module before that
 * table is built.
 */
import '../../kit/icones';
import { html, type Marcacao } from '../../kit/marcacao';
import { moldura } from '../../kit/tracos';
import { ICONE, type Icone } from '../../kit/visoes';

/**
 * Only the inner shapes; `moldura` puts the frame around them.
 */
const DO_SINO = {
  balanca: html`<path d="M12 4v16M8 20h8M5 7h14M5 7l-2.5 6.5a2.7 2.7 0 0 0 5 0zM19 7l-2.5 6.5a2.7 2.7 0 0 0 5 0z"/>`,
  hora: html`<circle cx="12" cy="12" r="9"/><path d="M12 7v5l3.2 2"/>`,
  cancelado: html`<circle cx="12" cy="12" r="9"/><path d="m9 9 6 6M15 9l-6 6"/>`,
  volta: html`<path d="M8.5 5 4 9.5 8.5 14M4 9.5h10a5.5 5.5 0 0 1 0 11h-3"/>`,
  queda: html`<path d="m3 7 6 6 4-4 8 8M15.5 17H21v-5.5"/>`,
  certificado: html`<circle cx="12" cy="9" r="6"/><path d="m8.5 14-1.3 7.2L12 18.6l4.8 2.6-1.3-7.2"/>`,
  ampulheta: html`<path d="M6 3h12M6 21h12M7.5 3v3.4c0 2.6 4.5 3.6 4.5 5.6s-4.5 3-4.5 5.6V21M16.5 3v3.4c0 2.6-4.5 3.6-4.5 5.6s4.5 3 4.5 5.6V21"/>`,
  copia: html`<path d="M4 12a8 8 0 1 0 2.6-5.9L4 8.5M4 4v4.5h4.5M12 8v4l2.5 2"/>`,
  validade: html`<path d="M5.5 21V4M5.5 4.5h12l-2.6 4 2.6 4h-12"/>`,
  estrela: html`<path d="m12 3.5 2.6 5.4 5.9.8-4.3 4.1 1.1 5.9-5.3-2.9-5.3 2.9 1.1-5.9-4.3-4.1 5.9-.8z"/>`,
  fatia: html`<path d="M12 3a9 9 0 1 0 9 9h-9z"/><path d="M16 3.6A9 9 0 0 1 20.4 8H16z"/>`,
  alerta: html`<circle cx="12" cy="12" r="9"/><path d="M12 7.5v5M12 16.2h.01"/>`,
  ajustes: html`<path d="M4 7h9M17 7h3M4 17h3M11 17h9"/><circle cx="15" cy="7" r="2"/><circle cx="9" cy="17" r="2"/>`,
  seta: html`<path d="m6 9.5 6 6 6-6"/>`,
};
/**
 * A copy made once, at load: an icon added to `ICONE` later is not in it. If both have a name, the
 * bell's drawing wins.
 */
const DESENHOS = { ...ICONE, ...DO_SINO };
export type Desenho = Icone | keyof typeof DO_SINO;

/** Like the kit's `svg`, for icons that only the bell uses. */
export const svgDoSino = (nome: Desenho, extra?: Marcacao): Marcacao => moldura(DESENHOS[nome], extra);

/**
 * Kinds may share an icon, as `A26` and `A27` do, and one left out, as `A03`, gets `alerta`. The
 * lookup asks for an own key because a plain one would find inherited members for a text such as
 * `constructor`.
 */
const SINAIS: Readonly<Record<string, Desenho>> = {
  A01: 'balanca',
  A02: 'FINANCEIRO',
  A04: 'sino',
  A05: 'hora',
  A07: 'FINANCEIRO',
  A08: 'cancelado',
  A09: 'volta',
  A12: 'queda',
  A14: 'atencao',
  A16: 'certificado',
  A17: 'ampulheta',
  A20: 'copia',
  A23: 'hora',
  A24: 'celular',
  A26: 'CONTAS_PAGAR',
  A27: 'CONTAS_PAGAR',
  A28: 'crediario',
  A29: 'promo',
  A31: 'validade',
  A32: 'etiqueta',
  A33: 'estrela',
  A35: 'PEDIDO_COMPRAS',
  A37: 'fatia',
};

/** The icon of a kind of alert. One that this version does not know gets the general one. */
export const sinalDoAlerta = (kind: string): Desenho => (Object.hasOwn(SINAIS, kind) && SINAIS[kind]) || 'alerta';
