/*
 * Runs the same typed texts through five money readers side by side, so a change to one rule shows
 * up as a changed cell in a row. After the table come the steps they lean on: `centavos` turns
 * decimal text into whole cents, `deCentavos` turns cents back, and `campoDinheiro` gives the text
 * for a field.
 */
import { expect, test } from 'vitest';
import {
  campoDinheiro,
  centavos,
  deCentavos,
  decimal,
  dinheiroContrato,
  lerValorApp,
  precoDigitado,
  reaisNum,
} from './dinheiro';

// Null or undefined: nothing is read. Only `dinheiroContrato` tells a wrong amount (undefined) from an empty field
// (null).
test.each([
  // typed, decimal, precoDigitado, lerValorApp, dinheiroContrato, reaisNum
  ['19,90', '19.90', '19.90', 1990, '19.90', '19.90'],
  ['12.5', '12.5', '12.5', 1250, '12.50', '12.5'],
  ['1.234', '1.234', null, 123400, '1234.00', null],
  ['1.234,56', '1234.56', '1234.56', 123456, '1234.56', '1234.56'],
  ['1.234.567', null, null, 123456700, '1234567.00', null],
  ['1.2345', '1.2345', null, null, '12345.00', null],
  ['10,999', '10.999', null, null, undefined, null],
  ['1 234,5', '1234.5', '1234.5', 123450, '1234.50', '1234.5'],
  ['R$ 1.320,00', null, null, 132000, '1320.00', '1320.00'],
  ['r$5', null, null, 500, undefined, null],
  ['000301', '000301', null, 30100, '301.00', '000301'],
  ['0,5', '0.5', '0.5', 50, '0.50', '0.5'],
  ['0', '0', null, 0, '0.00', '0'],
  ['12345678', null, null, 1234567800, '12345678.00', '12345678'],
  ['1234567890123', null, null, null, undefined, '1234567890123'],
  ['1,2,3', null, null, null, undefined, null],
  ['-5', null, null, null, undefined, null],
  ['', null, null, null, null, null],
])('"%s" typed as money, by each rule', (texto, ...lido) => {
  // The readers stand in the order of the table's columns, since the results are compared by
  // position. For '1.234', `decimal` keeps the point, `precoDigitado` refuses the three decimals,
  // and `lerValorApp` drops the point: 1234 reais, 123400 cents.
  expect([decimal, precoDigitado, lerValorApp, dinheiroContrato, reaisNum].map(ler => ler(texto))).toEqual(lido);
});

// `toBe` compares as `Object.is` does: NaN matches NaN, but -0 would not pass for 0, so '-0.00'
// must not count as negative. '1.005' gives 101, where 1.005 * 100 in floating point falls just
// under 100.5 and would round to 100.
test.each([
  ['16.9', 1690],
  ['1.005', 101],
  ['-1.5', -150],
  ['-0.00', 0],
  ['12345678901234.56', 1234567890123456],
  ['1e3', Number.NaN],
])('%s is %s whole cents', (valor, quantos) => expect(centavos(valor)).toBe(quantos));

test('cents go back to decimal text and into a field', () => {
  // Padding to three digits keeps a zero before the point: 5 becomes '005', then '0.05'. The sign
  // is added after the padding.
  expect([0, 5, 1234, -150].map(deCentavos)).toEqual(['0.00', '0.05', '12.34', '-1.50']);
  expect(['1250', '19.9', null].map(campoDinheiro)).toEqual(['1250,00', '19,90', '']);
});
