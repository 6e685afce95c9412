import type { Decidido, Decisao, PedidoDeAprovacao } from './contrato';
import type { ResultadoDaPorta } from './resultado';

/** A request and the store where it waits: the decision goes to that store only. */
export interface PedidoAchado {
  readonly pedido: PedidoDeAprovacao;
  decidir(decisao: Decisao, motivo: string | null): Promise<ResultadoDaPorta<Decidido>>;
  /** Takes out a request that was decided. A list that was asked for before does not bring it back. */
  tirar(): void;
}

/**
 * Why a request cannot be shown. `desconhecido`: no list ever had it, but this device also has stores that this login
 * can't ask.
 */
export type Ausencia = 'buscando' | 'sem-resposta' | 'acabou' | 'desconhecido';

/** Where the requests come from. */
export interface FonteDosPedidos {
  /** The requests, in the order in which the list shows them. */
  lista(): readonly PedidoDeAprovacao[];
  /** Finds a request, also one that the list leaves out, for a notice may lead to it. */
  achar(id: string): PedidoAchado | Ausencia;
}
