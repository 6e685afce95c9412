declare const marca: unique symbol;
/** Text that is safe to put into a page. Only `esc` and `html` make it. */
export type Marcacao = string & { readonly [marca]: true };

const TROCAS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

export const esc = (valor: string | number): Marcacao =>
  String(valor).replace(/[&<>"']/g, c => TROCAS[c] ?? c) as Marcacao;

type Parte = Marcacao | readonly Marcacao[] | '' | false | null | undefined;

export const html = (textos: TemplateStringsArray, ...partes: readonly Parte[]): Marcacao =>
  String.raw({ raw: textos }, ...partes.map(p => (Array.isArray(p) ? p.join('') : p || ''))) as Marcacao;

export const VAZIO = html``;
