/**
 * What the status line says. Colour and icon tell how it went before a word is read, so there is no
 * text without its kind: whoever writes one says `deuCerto`, `naoDeu` or `recado`.
 */
export interface Aviso {
  readonly tipo: 'certo' | 'erro' | 'recado';
  readonly texto: string;
  /** Only a new page helps: the status line has a button that opens one. */
  readonly recarregar?: boolean;
}

/** What the person asked for is done. */
export const deuCerto = (texto: string): Aviso => ({ tipo: 'certo', texto });

/** What the person asked for is not done: refused, failed, or without an answer. */
export const naoDeu = (texto: string): Aviso => ({ tipo: 'erro', texto });

/** Neither a success nor a failure, but something to know. */
export const recado = (texto: string): Aviso => ({ tipo: 'recado', texto });
