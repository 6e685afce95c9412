/*
 * Checks how selling prices follow from costs and percentages, how percentages are rounded for
 * display, and when a new price is reported as suspicious.
 */
import { expect, test } from 'vitest';
import {
  apresentacaoAcompanhando,
  campoPct,
  margemPct,
  markupPct,
  pct,
  precoPelaMargem,
  precoPeloMarkupNota,
  quedaSuspeita,
  variacaoPct,
} from './margens';

// 1.50 with 45% over it is exactly 217.5 cents, which round up to 2.18. A margin of 100% would
// divide by zero, so it gives no price, and neither does a cost of zero.
test.each([
  // cost, markup, its price, margin, its price
  ['6.49', 40, '9.09', 28.6, '9.09'],
  ['1.50', 45, '2.18', 33.333, '2.25'],
  ['6.4893', 0, '6.49', 0, '6.49'],
  ['10', -20, '8.00', -25, '8.00'],
  ['10', 900, '100.00', 100, null],
  ['0', 40, null, 40, null],
  [null, 40, null, 40, null],
])('a cost of %s with %s%% over it sells at %s, and with a margin of %s%% at %s', (custo, markup, a, margem, b) => {
  expect([precoPeloMarkupNota(custo, markup), precoPelaMargem(custo, margem)]).toEqual([a, b]);
});

test('percentages are exact at their limits, and none where a figure is missing', () => {
  expect([variacaoPct('3.00', '3.09'), variacaoPct('1.00', '1.03'), variacaoPct('1', '0.97')]).toEqual([3, 3, -3]);
  expect([margemPct('9.09', '6.49'), markupPct('9.09', '6.49')].map(pct)).toEqual(['28,6%', '40,1%']);
  // A cost of zero leaves the whole price as margin, but no markup can be reckoned on it.
  expect([margemPct('5', '0'), margemPct('5', null), markupPct('5', '0')].map(campoPct)).toEqual(['100,0', '', '']);
  // As binary fractions 1.15 and 2.25 do not lie exactly halfway.
  expect([1.15, 2.25, -6.25, -0.04].map(pct)).toEqual(['1,2%', '2,3%', '-6,2%', '0,0%']);
});

// 849 × 9000 / 799 is 9563.2 cents, so the package keeps its discount. Without today's unit price
// the units are multiplied, and an empty count stands for one.
test.each([
  ['8.49', '7.99', '90.00', '12', '95.63'],
  ['8.49', null, '90.00', '12', '101.88'],
  ['8.49', '7.99', null, '', '8.49'],
])(
  'with the unit at %s, before at %s, a package of %s with %s units sells at %s',
  (novo, hoje, pacote, fator, preco) => {
    expect(apresentacaoAcompanhando(novo, hoje, pacote, fator)).toBe(preco);
  },
);

test('a new price of half the old one, or equal to the cost, does not look mistyped yet', () => {
  // The answers come in the order grande, abaixoDoCusto.
  const queda = (novo: string) => Object.values(quedaSuspeita(novo, '10.00', '4.50'));
  expect([queda('5.00'), queda('4.99'), queda('4.49')]).toEqual([
    [false, false],
    [true, false],
    [true, true],
  ]);
});
