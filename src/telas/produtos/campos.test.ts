/*
 * Pins down how the product form turns typed text into money, quantities, markups and code types,
 * with tables of input and expected result. One table calls acompanharPreco once on a full set of
 * fields; the next sends a series of entries through digitarNaFicha over one draft, so that it
 * also covers what an earlier entry leaves behind. The remaining tests call the small readers
 * directly.
 */
import { expect, test } from 'vitest';
import type { Campo } from '../../casca/contrato';
import { dinheiroContrato } from '../../kit/dinheiro';
import {
  acompanharPreco,
  type CampoDoPreco,
  type CamposDoPreco,
  dinheiroDoCadastro,
  fatorContrato,
  margem,
  markupDe,
  quantidadeAjuste,
  tipoDoCodigo,
} from './campos';
import { digitarNaFicha } from './digitar';

// toBe tells null from undefined, so an empty field cannot pass for an unreadable one. "1.500"
// must be refused, neither 1.50 nor 1500, while the comma in "1.234,5" settles that its point
// groups thousands.
test.each<[string, string | null | undefined]>([
  ['', null],
  ['1.234,5', '1234.50'],
  ['19.9', '19.90'],
  ['0', '0.00'],
  ['1.500', undefined],
  ['0789', undefined],
  ['x', undefined],
])('"%s" typed as a new product’s price is %s', (texto, valor) => expect(dinheiroDoCadastro(texto)).toBe(valor));

// What is typed, where, and what the other fields then say.
test.each<[CamposDoPreco, CampoDoPreco, Partial<CamposDoPreco>]>([
  [{ custo: '10,00', markup: '40', preco: '' }, 'custo', { preco: '14,00' }],
  [{ custo: '0,35', markup: '30', preco: '' }, 'markup', { preco: '0,46' }],
  [{ custo: '1.000', markup: '40', preco: '1,40' }, 'custo', { preco: '1400,00' }],
  [{ custo: '10', markup: '', preco: '9,00' }, 'markup', { preco: '10,00' }],
  // A price that stands there before its cost is known.
  [{ custo: '10', markup: '', preco: '14,00' }, 'custo', {}],
  // A product that is sold below its cost stays below it.
  [{ custo: '12', markup: '-20', preco: '8,00' }, 'custo', { preco: '9,60' }],
  [{ custo: '10', markup: '4o', preco: '14,00' }, 'custo', {}],
  [{ custo: '10', markup: '-', preco: '14,00' }, 'markup', {}],
  [{ custo: '10', markup: '-100', preco: '14,00' }, 'markup', {}],
  [{ custo: '10', markup: '40', preco: '8' }, 'preco', { markup: '-20' }],
  [{ custo: '3', markup: '40', preco: '4' }, 'preco', { markup: '33,3' }],
  [{ custo: '', markup: '40', preco: '4' }, 'preco', {}],
])('%j with %s typed makes %j', (campos, digitado, segue) =>
  expect(acompanharPreco(dinheiroContrato, campos, digitado)).toEqual(segue),
);

// Key by key, as in a new product's form.
test.each<[string, [CampoDoPreco, string][], Partial<CamposDoPreco>]>([
  [
    'before its cost stays',
    [
      ['preco', '15'],
      ['custo', '1'],
      ['custo', '10'],
    ],
    { preco: '15', markup: '50' },
  ],
  [
    'where there is no markup stays, and makes one',
    [
      ['preco', '15'],
      ['markup', ''],
      ['custo', '1'],
      ['custo', '10'],
    ],
    { preco: '15', markup: '50' },
  ],
  [
    'before its cost, and then a markup',
    [
      ['preco', '15'],
      ['custo', '10'],
      ['markup', '40'],
      ['custo', '20'],
    ],
    { preco: '28,00' },
  ],
  [
    'after its cost follows when that is corrected',
    [
      ['custo', '8'],
      ['preco', '12'],
      ['custo', '18'],
    ],
    { preco: '27,00' },
  ],
  [
    'and taken out again is made from the cost',
    [
      ['preco', '15'],
      ['preco', ''],
      ['custo', '10'],
    ],
    { preco: '14,00' },
  ],
])('a price typed %s', (_, teclas, esperado) => {
  const campos: CamposDoPreco = { custo: '', markup: '40', preco: '' };
  // One draft goes through all the entries and must be changed in place, because the assertion
  // reads this same object. With price 15 typed first, the half-typed cost "1" must not move it;
  // cost "10" then gives (15 - 10) / 10, a markup of 50.
  for (const [name, value] of teclas) digitarNaFicha(campos, { name, value } as Campo, dinheiroDoCadastro);
  expect(campos).toMatchObject(esperado);
});

test('there is no markup and no margin without both a cost and a price', () => {
  // Cost comes first, then price. Equal amounts give "0", a real markup, while a zero cost gives
  // the empty text because nothing can be divided by it.
  expect([markupDe('10.00', '14.00'), markupDe('10', '10'), markupDe('0', '5')]).toEqual(['40', '0', '']);
  // Margin divides by the price, markup by the cost: 10 and 14 make a margin of 4/14, 28,6%, but a
  // markup of 40.
  expect([margem('10', '14'), margem('10', '8'), margem(null, '8'), margem('0', '8')]).toEqual([
    '28,6%',
    '-25,0%',
    '—',
    '—',
  ]);
});

// "1.234,5" is no factor, since its comma becomes a second point, yet in stock it is 1234.5.
// "2,000" passes for whole units because its zeros are dropped before the check for a point.
test.each([
  // typed, a package's units, a quantity in stock, the same in whole units
  ['12', '12', '12', '12'],
  ['007,5', '7.5', '7.5', null],
  ['2,000', '2', '2', '2'],
  ['1.000', '1', '1', '1'],
  ['1.234,5', null, '1234.5', null],
  ['0,050', '0.05', '0.05', null],
  ['100', '100', '100', '100'],
  ['0', null, '0', '0'],
  ['1,2345', null, null, null],
  [',5', null, null, null],
  ['-5', null, null, null],
])('"%s" as a factor, in stock, and in whole units', (texto, ...lidas) =>
  expect([fatorContrato(texto), quantidadeAjuste(texto, true), quantidadeAjuste(texto, false)]).toEqual(lidas),
);

// A wrong check digit, as in the second row, makes a code INTERNAL instead of refusing it. Twelve
// digits are INTERNAL too, since just 8 or 13 can become an EAN type.
test.each([
  ['7891000100103', 'EAN13'],
  ['7891000100104', 'INTERNAL'],
  [' 96385074 ', 'EAN8'],
  ['012345678905', 'INTERNAL'],
  ['CX-12', 'INTERNAL'],
  ['-12', 'OTHER'],
  ['CX 12', 'OTHER'],
])('a package’s code "%s" is %s', (codigo, tipo) => expect(tipoDoCodigo(codigo)).toBe(tipo));
