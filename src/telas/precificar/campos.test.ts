/*
 * Plays keystrokes through comCampo, starting from the draft of one item, and checks the fields
 * that follow and the decision or errors that decisaoDoForm makes of them.
 */
import { expect, test } from 'vitest';
import { comCampo, decisaoDoForm } from './campos';
import { itemDeTeste } from './nota-de-teste';
import { rascunhoDe } from './regras';

const BISCOITO = itemDeTeste(1, 'biscoito', {
  unitCost: '6.4900',
  product: {
    productId: 'biscoito',
    currentPrice: '7.99',
    presentations: [
      { presentationId: 'cx', factor: '12', price: '90' },
      { presentationId: 'dp', factor: '6', price: null },
    ],
  },
});

/**
 * Each keystroke gets the form that the one before left, so their order counts: aMao remembers the
 * packages typed so far.
 */
const digitar = (...teclas: [campo: string, texto: string][]) =>
  teclas.reduce((r, [campo, texto]) => comCampo(BISCOITO, r, campo, texto), rascunhoDe(BISCOITO));

// At a cost of 6.49 a price of 8,49 is a markup of 2 / 6.49 = 30,8% and a margin of 2 / 8.49 =
// 23,6%. Package cx follows in proportion, 90 × 8.49 / 7.99 = 95,63; dp has no price yet, so it
// becomes 6 × 8.49 = 50,94.
test.each<[string, string, object]>([
  ['venda', '8,49', { markup: '30,8', margem: '23,6', apres: { cx: '95,63', dp: '50,94' } }],
  ['venda', '8,', { markup: '23,3', margem: '18,9' }],
  ['venda', 'oito', { markup: '', margem: '', apres: { cx: '90,00', dp: '' } }],
  ['markup', '40', { venda: '9,09', markup: '40', margem: '28,6' }],
  ['markup', '', { venda: '6,49', margem: '0,0' }],
  ['markup', 'x', { venda: '7,99', margem: '18,8' }],
  ['margem', '28,6', { venda: '9,09', markup: '40,1' }],
  ['margem', '100', { venda: '7,99', markup: '', apres: { cx: '90,00', dp: '' } }],
])('typing in %s "%s" leads the other fields', (campo, texto, resto) => {
  expect(digitar([campo, texto])).toMatchObject({ [campo]: texto, ...resto });
});

test('a package price typed by hand stays, and only prices that change are decided', () => {
  // Typed as 90,0 the price of cx equals the current 90 in cents, and the empty dp is skipped, so
  // no package is decided.
  const r = digitar(['apres:cx', '90,0'], ['venda', '8,49'], ['apres:dp', '']);
  expect(decisaoDoForm(BISCOITO.product ?? expect.fail(), r)).toEqual({
    decisao: { price: '8.49', presentations: {} },
  });
  const outra = digitar(['venda', '8,49'], ['apres:cx', '94']);
  expect(decisaoDoForm(BISCOITO.product ?? expect.fail(), outra)).toMatchObject({
    decisao: { presentations: { cx: '94', dp: '50.94' } },
  });
});

test('each wrong price is told at its own field', () => {
  const erros = (...teclas: Parameters<typeof digitar>) =>
    Object.keys(Object(decisaoDoForm(BISCOITO.product ?? expect.fail(), digitar(...teclas))).erros ?? {});
  // A refused sale price does not hide a refused package price: both errors come back at once.
  expect(erros(['venda', '000301'], ['apres:cx', '1.090'])).toEqual(['venda', 'apres:cx']);
  expect(erros(['apres:cx', '0'])).toEqual(['apres:cx']);
});
