import type { Lugar } from '../../casca/contrato';
import type { PedidoAchado } from '../../porta/fonte-dos-pedidos';

/** A screen that opens over any other: an approval request, or the help requests with one of them highlighted. */
interface PorCima<T> {
  t: T;
  id: string;
  /** What was open before. The person comes back to it by the back key, or once the register has its answer. */
  sobre: Lugar;
}
export type TelaDeAprovar = PorCima<'pedido'> | PorCima<'ajudas'>;

/** The sheet that decides a request. It keeps the request, which may leave the list while the sheet is open. */
interface Decidindo<T> extends PedidoAchado {
  t: T;
  id: string;
  /** The phone is checking the fingerprint, or the decision is on its way to the store. */
  lendo: boolean;
  erro: string | null;
}
export type FolhaDeAprovar = Decidindo<'confirmar'> | Decidindo<'recusar'>;
