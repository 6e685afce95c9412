import type { PedidoAchado } from '../../porta/fonte-dos-pedidos';

export interface TelaDeAprovar {
  t: 'pedido';
  id: string;
}

/** One request being decided, as it was when the sheet opened: decided elsewhere meanwhile, it stays in sight. */
interface Decidindo<T> extends PedidoAchado {
  t: T;
  id: string;
  /** The owner is being confirmed, or the decision is on its way to the store. */
  lendo: boolean;
  erro: string | null;
}
export type FolhaDeAprovar = Decidindo<'confirmar'> | Decidindo<'recusar'>;
