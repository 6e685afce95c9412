/*
 * The tests check the pure rules on small invoices: the badges of an item, how a decision spreads
 * over the lines of one product, what counts as done, and what remains of the decisions when the
 * store has changed. `decidir` returns a new map, so a test can go on from the same earlier
 * decisions in several directions. `conferir` then compares such a map with a newer reading of the
 * invoice.
 */
import { expect, test } from 'vitest';
import type { Decisoes } from './estado';
import { itemDeTeste, notaDeTeste } from './nota-de-teste';
import { conferir, decidir, decisaoPara, filtrar, marcadores, precoMantido, resumoDecisoes } from './regras';

const CAIXA = { presentationId: 'cx', name: 'CX', factor: '12', price: '90.00' };
const produto = (currentCost: string | null, currentPrice: string | null) => ({
  product: { productId: 'p', currentCost, currentPrice },
});

// The rows sit on the limits. From 1.00 to 1.03 is exactly 3% and already counts as a rise, while
// 2% is still the same cost. A price of 1.00 over a cost of 0.85 leaves a margin of exactly 15%,
// which is not below the lowest. Without a product the other badges are not worked out, so the
// factor of 12 gives none.
test.each<[string, object, string[]]>([
  ['no product', { product: null, factor: '12' }, ['sem vínculo']],
  [
    'cost up 3%, price at the cost',
    { unitCost: '1.03', ...produto('1.00', '1.03') },
    ['subiu o custo +3,0%', 'margem abaixo da mínima (15%)'],
  ],
  [
    'cost up 2%, below the cost',
    { unitCost: '1.02', ...produto('1.00', '1.01') },
    ['custo igual', 'venda abaixo do custo'],
  ],
  ['cost down 3%, margin at the lowest', { unitCost: '0.85', ...produto('1.00', '1.00') }, ['custo caiu -15,0%']],
  ['no cost on the invoice', { unitCost: null, ...produto('1.00', '0.10') }, []],
  [
    'a box',
    { unit: '<CX>', factor: '12.5', unitCost: null, ...produto(null, null) },
    ['&lt;CX&gt; c/ 12,5 → por unidade'],
  ],
])('%s is marked', (_, item, textos) => {
  expect(marcadores(itemDeTeste(1, 'p', item), '15').map(m => m.texto)).toEqual(textos);
});

const nove = { price: '9.00', presentations: {} };
/**
 * A null price means that today's price is kept, which is a decision too and not the same as no
 * decision.
 */
const mantido = { price: null, presentations: {} };

test('a product on several lines has one price, the last one decided, and each line is reviewed by itself', () => {
  const nota = notaDeTeste([itemDeTeste(1, 'fita'), itemDeTeste(2, 'cabo'), itemDeTeste(3, 'fita')]);
  const [primeira, cabo, segunda] = nota.items;
  if (!primeira || !cabo || !segunda) throw new Error();
  const umaVez = decidir(nota, new Map(), primeira, nove);
  expect(filtrar(nota, 'PENDENTES', umaVez)).toEqual([cabo, segunda]);
  // The third line has no decision of its own, but its form begins with the 9.00 decided on the
  // first, since both have the same product.
  expect(decisaoPara(umaVez, segunda)).toMatchObject(nove);
  const precos = (decisoes: Decisoes) => [...decisoes].map(([n, d]) => [n, d.price]);
  expect(precos(decidir(nota, umaVez, segunda, { ...nove, price: '10.00' }))).toEqual([
    [1, '10.00'],
    [3, '10.00'],
  ]);
  // "Manter preço" on the undecided second line keeps the price of the first, which its field shows. On a line that is
  // decided already it goes back to today's price.
  const duas = decidir(nota, umaVez, segunda, precoMantido(umaVez, segunda));
  expect(precos(duas)).toEqual([
    [1, '9.00'],
    [3, '9.00'],
  ]);
  expect(precoMantido(duas, segunda)).toEqual(mantido);
  expect(resumoDecisoes(nota, decidir(nota, umaVez, cabo, mantido))).toMatchObject({
    mantidos: 1,
    pulados: 1,
    sobem: 1,
  });
});

test('an item that was reviewed before counts as done, and is sent again only with a new price of its product', () => {
  const review = { price: '7.00', priceBefore: '6.00', kept: false, at: '' };
  const revisado = (n: number, productId: string | null) => itemDeTeste(n, productId, { review });
  const nota = notaDeTeste([revisado(1, 'fita'), revisado(2, null), itemDeTeste(3, 'fita'), revisado(4, 'cabo')]);
  const [, semProduto, outraFita] = nota.items;
  if (!outraFita) throw new Error();
  expect(filtrar(nota, 'PENDENTES', new Map())).toEqual([semProduto, outraFita]);
  expect(resumoDecisoes(nota, new Map())).toMatchObject({ alterados: [], mantidos: 0, pulados: 2 });
  expect([...decidir(nota, new Map(), outraFita, nove).keys()]).toEqual([1, 3]);
  expect([...decidir(nota, new Map(), outraFita, mantido).keys()]).toEqual([3]);
});

// A changed price keeps the decision and is told. A changed product or a missing package drops it.
// '9' and '9.00' are compared in cents, so a store that already has the decided price is no
// change.
test.each<[string, object | null, string | undefined, string[]]>([
  ['nothing', {}, '9.00', []],
  ['its price', { currentPrice: '12.00' }, '9.00', ['fita: hoje R$ 12,00']],
  ['its price to what was decided, perhaps by a save without an answer', { currentPrice: '9' }, '9.00', []],
  ['the price of its box', { presentations: [{ ...CAIXA, price: '85.00' }] }, '9.00', ['fita, CX: hoje R$ 85,00']],
  ['its packages', { presentations: [] }, undefined, ['I1: o produto mudou, decida de novo']],
  ['its link', { productId: 'cabo' }, undefined, ['I1: o produto mudou, decida de novo']],
  ['its link, taken away', null, undefined, ['I1: o produto mudou, decida de novo']],
])('of a decided product somebody has changed %s', (_, mudanca, preco, mudou) => {
  const product = { productId: 'fita', description: 'fita', currentPrice: '8.00', presentations: [CAIXA] };
  const nota = notaDeTeste([itemDeTeste(1, null, { product })]);
  const [item] = nota.items;
  if (!item) throw new Error();
  // The decision remembers two prices of today, 8.00 and 90.00 for the box. Without the box the
  // new reading yields one, and that difference in number is what drops the decision.
  const decisoes = decidir(nota, new Map(), item, { price: '9.00', presentations: { cx: '95.00' } });
  const agora = notaDeTeste([itemDeTeste(1, null, { product: mudanca && { ...product, ...mudanca } })]);
  const conferidas = conferir(agora, decisoes);
  expect([conferidas.decisoes.get(1)?.price, conferidas.mudou]).toEqual([preco, mudou]);
  // The same change is told only once.
  expect(conferir(agora, conferidas.decisoes).mudou).toEqual([]);
});
