import type { Lido } from './estado';

/** The sheet that changes the price of the product read. */
export interface FolhaDoPreco {
  t: 'preco';
  /** What the sheet was opened for: a collector may be reading the next product behind it. */
  alvo: Lido;
  /** `gravando` alone cannot be left: the store is changing the price. */
  fase: 'digitar' | 'conferir' | 'aguardando' | 'gravando';
  /** As typed; kept across the steps. */
  valor: string;
  erro: string | null;
}
