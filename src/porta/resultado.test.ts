/*
 * Checks which failures `fraseDaFalha` tells in their own words and which get the caller's phrase.
 */
import { expect, test } from 'vitest';
import { FalhaDaLoja, fraseDaFalha } from './resultado';

// A `TypeError` does not have the name 'Error', so its message is held back.
test.each([
  [new FalhaDaLoja('Fora do horário.', 403), 'Fora do horário.'],
  [new Error('A leitura foi interrompida.'), 'A leitura foi interrompida.'],
  [new TypeError("Cannot destructure property 'rotulo'"), 'Tente de novo.'],
  [undefined, 'Tente de novo.'],
])('what the person reads after a failure was written for people: %s', (falha, frase) =>
  expect(fraseDaFalha(falha, 'Tente de novo.')).toBe(frase),
);
