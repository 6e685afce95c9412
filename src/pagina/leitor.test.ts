/*
 * Feeds timed keys to the reader and compares both the codes it reports and the keys it swallows.
 */
import { expect, test } from 'vitest';
import { criarLeitorUsb } from './leitor';

const EAN = '7891000100103';

// Only a pause above 50 ms clears the burst, so 50 still reads; at 80 each key starts afresh and
// Enter finds nothing to deliver.
test.each<[string, string[], number, string[]]>([
  ['a burst that ends with Enter', [...EAN, 'Enter'], 10, [EAN]],
  ['a burst that ends with Tab, at the largest gap', [...EAN, 'Tab'], 50, [EAN]],
  ['a person, who types more slowly', [...EAN, 'Enter'], 80, []],
  ['a short code with capitals, and two keys at its end', ['Shift', 'A', '1', 'Tab', 'Enter'], 2, ['A1']],
  ['Enter alone', ['Enter'], 10, []],
  ['a key that writes nothing', [...EAN, 'ArrowDown', 'Enter'], 10, []],
])('%s: %j, a key each %d ms, reads %j', (_, teclas, ms, lidas) => {
  const codigos: string[] = [];
  // `push` returns the new length, so this callback accepts every burst as a code.
  const leitor = criarLeitorUsb(codigo => codigos.push(codigo) > 0);
  const respostas = teclas.map((key, i) => leitor.tecla(key, 1000 + i * ms));
  expect(codigos).toEqual(lidas);
  // The Enter or Tab that ends a code presses nothing; every other key does its own work.
  expect(respostas).toEqual(teclas.map(key => lidas.length > 0 && (key === 'Enter' || key === 'Tab')));
});
