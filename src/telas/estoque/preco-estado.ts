import type { Lido } from './estado';

/**
 * The label of a price that goes up is printed, was already changed by hand, or is changed later. For any other price
 * there is nothing to choose, only `salvar`.
 */
export type Saida = 'imprimir' | 'trocada' | 'depois' | 'salvar';

/** The sheet that changes the price of the product read. */
export interface FolhaDoPreco {
  t: 'preco';
  /** The reading for which the sheet was opened. Behind it a barcode reader may be reading the next product. */
  alvo: Lido;
  /** The sheet can be closed in every step but `gravando`: there the store is changing the price. */
  fase: 'digitar' | 'conferir' | 'aguardando' | 'gravando';
  /** The new price as typed; kept across the steps. */
  valor: string;
  /** The save button that was tapped last: it shows that it is at work. */
  saida?: Saida;
  erro: string | null;
}
