/*
 * Checks how a code is sorted by its length and check digit, once trimmed.
 */
import { expect, test } from 'vitest';
import { classificarLeitura } from './leituras';

/**
 * 43 digits: each row adds the 44th.
 */
const CHAVE = '3520011420016600018755001000000001512345678';

test.each([
  [`${CHAVE}5`, 'CHAVE'],
  [`${CHAVE}6`, 'OUTRO'],
  ['78910009', 'EAN'],
  ['17891000100100', 'EAN'],
  ['178910001001001', 'OUTRO'],
])('%s is read as %s', (codigo, tipo) => {
  expect(classificarLeitura(` ${codigo} `)).toEqual({ tipo, codigo });
});
