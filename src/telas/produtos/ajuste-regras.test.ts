/*
 * Checks the rules of a stock adjustment without any screen: how typed text is read, which balance
 * follows, and what the manager gets to read. The helper makes a sheet that takes 2 from a place
 * holding 12, and each case overrides only the fields it is about.
 */
import { expect, test } from 'vitest';
import { lerAjuste, resumoDoAjuste, saldoDepois } from './ajuste-regras';
import type { FolhaDoAjuste } from './estado';

const folha = (fracionado: boolean, campos: Partial<FolhaDoAjuste>): FolhaDoAjuste => ({
  t: 'estoque',
  info: {
    productId: 'p1',
    descricao: 'CAFÉ',
    unidade: 'UN',
    fracionado,
    permissao: 'DIRETO',
    areas: [{ stockLocationId: 'a1', nome: 'Pátio', saldo: '12', scope: 'LOJA' }],
  },
  area: 0,
  modo: 'REMOVE',
  quantidade: '2',
  motivo: ' Quebrou ',
  fase: 'digitar',
  erro: null,
  talvezFeito: false,
  ...campos,
});

// An expected string is a complaint, an object a reading. The first case has two mistakes, which
// pins the order: quantity before reason.
test.each([
  [false, { quantidade: '12,5', motivo: '' }, 'Digite a quantidade em unidades inteiras (ex.: 12).'],
  [true, { quantidade: '' }, 'Digite a quantidade (ex.: 12 ou 1,250).'],
  [false, { quantidade: '1.000' }, 'O ponto de 1.000 confunde. Escreva 1000 ou 1,000.'],
  [false, { motivo: ' ' }, 'Escreva o motivo do ajuste.'],
  [false, { quantidade: '3,00' }, { quantity: '3', reason: 'Quebrou' }],
])('with fractions %s, %j reads %j', (fracionado, campos, lido) => {
  const ajuste = lerAjuste(folha(fracionado, campos));
  expect(ajuste).toEqual(typeof lido === 'string' ? lido : expect.objectContaining(lido));
});

test('the balance after is exact, also below zero', () => {
  // Plain addition would give 0.30000000000000004 for the first pair, so this fails if the
  // rounding goes.
  expect([saldoDepois('0.1', 'ADD', '0.2'), saldoDepois('2.5', 'REMOVE', '10'), saldoDepois('7', 'SET', '0')]).toEqual([
    0.3, -7.5, 0,
  ]);
});

test('the manager reads the whole change, however long the product’s name is', () => {
  const ajuste = lerAjuste(folha(false, {}));
  if (typeof ajuste === 'string') throw new Error(ajuste);
  expect(resumoDoAjuste('CAFÉ', ajuste)).toBe('Pelo App: CAFÉ · Pátio 12 → −2 · Quebrou');
  const longo = resumoDoAjuste('CAFÉ '.repeat(50), ajuste);
  expect(longo).toMatch(/… {1,2}· Pátio 12 → −2 · Quebrou$|… · Pátio 12 → −2 · Quebrou$/);
  // Here the change takes 26 characters and the opening 10, which leaves 164 for the name: exactly
  // 200 in all.
  expect(longo.length).toBeLessThanOrEqual(200);
});
