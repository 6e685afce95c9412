import type { Lugar } from '../../casca/contrato';
import type { PedidoAchado } from '../../porta/fonte-dos-pedidos';

/** A request, or the list of calls for help, opened for one of them. */
interface PorCima<T> {
  t: T;
  id: string;
  /** What was open: whoever goes back, or has answered the register, stands there again. */
  sobre: Lugar;
  /** The person uses something else over this one: what was open waits until they are back. */
  parado?: true;
}
export type TelaDeAprovar = PorCima<'pedido'> | PorCima<'ajudas'>;

/** One request being decided, as it was when the sheet opened: decided elsewhere meanwhile, it stays in sight. */
interface Decidindo<T> extends PedidoAchado {
  t: T;
  id: string;
  /** The owner is being confirmed, or the decision is on its way to the store. */
  lendo: boolean;
  erro: string | null;
}
export type FolhaDeAprovar = Decidindo<'confirmar'> | Decidindo<'recusar'>;
