declare const marca: unique symbol;
/** Text that is safe to put into a page. Only `esc` and `html` make it. */
export type Marcacao = string & { readonly [marca]: true };

const TROCAS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/**
 * Makes a text safe to put into a page: for every text from outside. Characters that turn the direction of writing are
 * left out: one in a product's name would show the amount beside it backwards.
 */
export const esc = (valor: string | number): Marcacao =>
  String(valor).replace(/[&<>"'\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g, c => TROCAS[c] ?? '') as Marcacao;

/** What may stand in a template. */
export type Parte = Marcacao | readonly Marcacao[] | '' | false | null | undefined;

export const html = (textos: TemplateStringsArray, ...partes: readonly Parte[]): Marcacao =>
  String.raw({ raw: textos }, ...partes.map(p => (Array.isArray(p) ? p.join('') : p || ''))) as Marcacao;

export const VAZIO = html``;

/** The value of `aria-pressed`, `aria-checked` and `aria-expanded`. */
export const verdade = (sim: boolean): Marcacao => (sim ? html`true` : html`false`);
