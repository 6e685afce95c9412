import { expect, test } from 'vitest';
import { itemDeTeste, notaDeTeste } from './nota-de-teste';
import { decidir, decisaoPara, decisoesRevisadas, filtrar, MANTIDO, marcadores, resumoDecisoes } from './regras';

const produto = (currentCost: string | null, currentPrice: string | null) => ({
  product: { productId: 'p', currentCost, currentPrice },
});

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

test('a product on several lines has one price, the last one decided, and each line its own turn', () => {
  const nota = notaDeTeste([itemDeTeste(1, 'fita'), itemDeTeste(2, 'cabo'), itemDeTeste(3, 'fita')]);
  const [primeira, cabo, segunda] = nota.items;
  if (!primeira || !cabo || !segunda) throw new Error();
  const nove = { price: '9.00', presentations: {} };
  const dez = { price: '10.00', presentations: {} };
  const umaVez = decidir(nota, new Map(), primeira, nove);
  expect(filtrar(nota, 'PENDENTES', umaVez)).toEqual([cabo, segunda]);
  expect(decisaoPara(nota, umaVez, segunda)).toBe(nove);
  expect([...decidir(nota, umaVez, segunda, dez)]).toEqual([
    [1, dez],
    [3, dez],
  ]);
  expect(resumoDecisoes(nota, decidir(nota, umaVez, cabo, MANTIDO))).toMatchObject({
    mantidos: 1,
    pulados: 1,
    sobem: 1,
  });
});

test.each([
  // today, reviewed, before, kept, decided as
  ['9.00', '9.00', '8.00', false, '9.00'],
  ['8.0', '9.00', '8.00', false, '9.00'],
  ['7.00', '9.00', '8.00', false, undefined],
  [null, '9.00', null, false, '9.00'],
  ['8.00', null, '8.00', true, null],
  ['9.00', null, '8.00', true, undefined],
])('at %s today a review to %s, before %s, kept %s, opens as %s', (hoje, price, priceBefore, kept, decidido) => {
  const review = { price, priceBefore, kept, at: '' };
  const nota = notaDeTeste([itemDeTeste(1, 'p', { ...produto('4.00', hoje), review })]);
  expect(decisoesRevisadas(nota).get(1)?.price).toBe(decidido);
});

test('what was reviewed has to be decided anew once its product is unlinked', () => {
  const review = { price: '9.00', priceBefore: null, kept: false, at: '' };
  expect(decisoesRevisadas(notaDeTeste([itemDeTeste(1, null, { review })])).size).toBe(0);
});
