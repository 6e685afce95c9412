/*
 * Checks the cart's arithmetic and its reading of typed quantities with tables of cases. One
 * catalogue item lends its fields to the totals, and each case puts its own price over that
 * item's.
 */
import { expect, test } from 'vitest';
import { quantidadeMais, quantidadeValida, totalDaLinha } from './carrinho';
import { CATALOGO_VENDER_DEMO } from './demonstracao-catalogo';

const [qualquer] = CATALOGO_VENDER_DEMO;

// 1.25 at 6.98 is 1250 thousandths times 698 cents, 872500, which divided by 1000 and cut gives
// 872. The last case multiplies beyond Number.MAX_SAFE_INTEGER, so it fails if the product is not
// a BigInt.
test.each([
  ['1.25', '6.98', 872],
  ['1.2', '8.99', 1078],
  ['3', '0.1', 30],
  ['1.005', '1', 100],
  ['999999.999', '99999.99', 9_999_998_990_000],
])('%s at %s is cut to the cent: %d', (quantidade, price, total) => {
  if (!qualquer) throw new Error('the catalogue is empty');
  expect(totalDaLinha({ item: { ...qualquer, price }, quantidade })).toBe(total);
});

test.each([
  ['1.25', 1, '2.25'],
  ['0.1', 1, '1.1'],
  ['1', -1, null],
  ['0.5', -1, null],
])('%s and %d more: %s', (quantidade, n, soma) => expect(quantidadeMais(quantidade, n)).toBe(soma));

test.each([
  [' 1,250 ', '1.25', null],
  ['1.250', '1.25', null],
  ['2,0', '2', '2'],
  ['1,000', '1', '1'],
  // With "1.000" some people mean a thousand, others one.
  ['1.000', '1', null],
  ['007', '7', '7'],
  ['0', null, null],
  ['0,0001', null, null],
  ['1234567', null, null],
  ['1,2,3', null, null],
  ['', null, null],
])('typed %j: %s by weight, %s by the unit', (texto, porPeso, porUnidade) => {
  expect([quantidadeValida(texto, true), quantidadeValida(texto, false)]).toEqual([porPeso, porUnidade]);
});
