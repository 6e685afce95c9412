import type { PedidoDeAprovacao } from '../../porta/contrato';

export interface TelaDeAprovar {
  t: 'pedido';
  id: string;
}

/** One request being decided. */
interface Decidindo<T> {
  t: T;
  id: string;
  /** As it was when the sheet opened: decided elsewhere meanwhile, it stays in sight until the person answers. */
  pedido: PedidoDeAprovacao;
  /** The owner is being confirmed, or the decision is on its way to the store. */
  lendo: boolean;
  erro: string | null;
}
export type FolhaDeAprovar = Decidindo<'confirmar'> | Decidindo<'recusar'>;
