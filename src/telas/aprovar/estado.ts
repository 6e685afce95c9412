export interface TelaDeAprovar {
  t: 'pedido';
  id: string;
}

/** One request being decided. */
interface Decidindo<T> {
  t: T;
  id: string;
  /** The owner is being confirmed, or the decision is on its way to the store. */
  lendo: boolean;
  erro: string | null;
}
export type FolhaDeAprovar = Decidindo<'confirmar'> | Decidindo<'recusar'>;
