import type { Lido } from './estado';

/** What becomes of the shelf label of an increase; `salvar` where there is nothing to choose. */
export type Saida = 'imprimir' | 'trocada' | 'depois' | 'salvar';

/** The sheet that changes the price of the product read. */
export interface FolhaDoPreco {
  t: 'preco';
  /** What the sheet was opened for: a collector may be reading the next product behind it. */
  alvo: Lido;
  /** `gravando` alone cannot be left: the store is changing the price. */
  fase: 'digitar' | 'conferir' | 'aguardando' | 'gravando';
  /** As typed; kept across the steps. */
  valor: string;
  /** The way out that was tapped last. */
  saida?: Saida;
  erro: string | null;
}
