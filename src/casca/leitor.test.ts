/*
 * Types keys into the USB reader at a fixed gap and compares the codes it hands over with the ones
 * expected.
 */
import { expect, test } from 'vitest';
import { criarLeitorUsb } from './leitor';

const EAN = '7891000100103';

// Only a gap above 50 ms empties the buffer, so 50 keeps a burst together and 80 leaves each key
// alone.
test.each<[string, string, number, string, string[]]>([
  ['a burst that ends with Enter', EAN, 10, 'Enter', [EAN]],
  ['or with Tab, at the largest gap', EAN, 50, 'Tab', [EAN]],
  ['a person', EAN, 80, 'Enter', []],
  ['seven digits', '1234567', 10, 'Enter', []],
  ['a key between', `1234567x${EAN.slice(0, 7)}`, 10, 'Enter', []],
])('%s: %s, a key each %d ms and %s', (_, teclas, ms, fim, lidas) => {
  const codigos: string[] = [];
  const leitor = criarLeitorUsb(codigo => codigos.push(codigo));
  let em = 1000;
  const tecla = (key: string) => {
    em += ms;
    return leitor.tecla(key, em);
  };
  expect([...teclas].some(tecla)).toBe(false);
  expect(tecla(fim)).toBe(lidas.length > 0);
  // The same Enter again reads nothing.
  expect(tecla(fim)).toBe(false);
  expect(codigos).toEqual(lidas);
});
