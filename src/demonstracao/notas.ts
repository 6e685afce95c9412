import type { ProdutoDoItem } from '../telas/precificar/contrato';

/** The supplier's invoice for the carrier bags, and the bill that pays for it. */
export const NOTA_DAS_SACOLAS = { fornecedor: 'Embalagens Primavera Ltda.', numero: '4581', total: '480.00' } as const;

/**
 * The store's product that an item of a supplier's invoice is. Name, cost and price are filled in whenever somebody reads
 * the invoice; its packages only the invoice knows.
 */
export const produtoDaNota = (
  productId: string,
  presentations: ProdutoDoItem['presentations'] = [],
): ProdutoDoItem => ({
  productId,
  sku: '',
  description: '',
  baseUnit: '',
  currentCost: null,
  currentPrice: null,
  presentations,
});
