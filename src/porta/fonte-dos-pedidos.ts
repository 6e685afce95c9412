import type { Decidido, Decisao, PedidoDeAprovacao } from './contrato';
import type { ResultadoDaPorta } from './resultado';

/** A request where it waits: its decision goes there, or nowhere. */
export interface PedidoAchado {
  readonly pedido: PedidoDeAprovacao;
  decidir(decisao: Decisao, motivo: string | null): Promise<ResultadoDaPorta<Decidido>>;
  /** Decided: no list that was asked for before brings it back. */
  tirar(): void;
}

/** Why a request cannot be shown. */
export type Ausencia = 'buscando' | 'sem-resposta' | 'acabou';

/** Where the requests come from. */
export interface FonteDosPedidos {
  /** In the order of the list. */
  lista(): readonly PedidoDeAprovacao[];
  /** Also one that the list leaves out, for a notice may lead to it. */
  achar(id: string): PedidoAchado | Ausencia;
}
