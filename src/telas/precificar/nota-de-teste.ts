import * as v from 'valibot';
import { type ItemDaNota, type NotaParaPrecificar, notaParaPrecificar } from './contrato';

/** An item as the store sends one, with default values for all that is not in `resto`. */
export const itemDeTeste = (itemNumber: number, productId: string | null, resto: object = {}): ItemDaNota => {
  const product = productId && { productId, currentCost: '4.00', currentPrice: '8.00', description: productId };
  const [item] = notaDeTeste([
    { itemNumber, description: `I${itemNumber}`, unitCost: '5.00', product, ...resto },
  ]).items;
  if (!item) throw new Error('item');
  return item;
};

export const notaDeTeste = (items: readonly object[], documentId = 'nota-a'): NotaParaPrecificar =>
  v.parse(notaParaPrecificar, { documentId, number: '1', minimumMarginPercent: '15', items });
