import type { Chamada, Rotas } from './rotas.ts';

/** What a permission asked for: the fields of the request that the write must match. */
export interface Alvo {
  action: string;
  permissionItemId?: string;
  saleId?: string;
  saleItemId?: string;
}

/** What a family of routes may use of its store. */
export interface Loja {
  agora(): Date;
  /**
   * To be called last before a write: a person who needs approval must bring one given for this very
   * change, and it counts once. Refuses with APPROVAL_REQUIRED or APPROVAL_INVALID.
   */
  exigirAprovacao(chamada: Chamada, alvo: Alvo): void;
}

/** A family keeps its data in its closure, so each store has its own. */
export type Familia = (loja: Loja) => Rotas;
