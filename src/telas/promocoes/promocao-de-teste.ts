/*
 * Builds complete sample products, items and promotions for tests, each with fixed values that a
 * test replaces where it needs others. `detalheDeTeste` joins the other two promotion builders
 * into a full answer of the store.
 */
import type { DetalheDaPromocao, ItemDaLoja, ProdutoDaPromocao, PromocaoDaLoja } from './contrato';

/**
 * `sku` equals `productId`, so a test can search for a product and tap it by the same word.
 */
export const produtoDeTeste = (
  productId: string,
  price: string | null,
  cost: string | null = null,
  outros: Partial<ProdutoDaPromocao> = {},
): ProdutoDaPromocao => ({
  productId,
  sku: productId,
  mainCode: null,
  description: productId.toUpperCase(),
  price,
  cost,
  weighable: false,
  activePromotion: null,
  ...outros,
});

export const promocaoDeTeste = (outros: Partial<PromocaoDaLoja> = {}): PromocaoDaLoja => ({
  promotionId: 'p1',
  code: 'P-0001',
  name: 'Semana do café',
  startsOn: '2027-03-01',
  endsOn: '2027-03-10',
  where: 'AMBOS',
  status: 'ATIVA',
  items: 1,
  labelsToSwap: 0,
  labelsHolding: 0,
  archivedAt: null,
  stockPhrase: true,
  mediaPendingCorrectionId: null,
  ...outros,
});

export const itemDeTeste = (productId: string, to: string, labelEverPrinted: boolean | null = true): ItemDaLoja => ({
  productId,
  description: productId.toUpperCase(),
  from: '20.00',
  to,
  labelEverPrinted,
  labelPrintedAt: null,
  lotEndedAt: null,
});

/**
 * `items.length` comes before `...promocao`, so the count follows the list, two by default, unless
 * a test states another.
 */
export const detalheDeTeste = (
  promocao: Partial<PromocaoDaLoja> = {},
  items: ItemDaLoja[] = [itemDeTeste('cafe', '14.99'), itemDeTeste('arroz', '18.00', false)],
): DetalheDaPromocao => ({
  promotion: promocaoDeTeste({ items: items.length, ...promocao }),
  items,
  corrections: [],
  caller: { fixesActive: true, owner: true },
});
