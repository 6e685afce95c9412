/*
 * Checks that phone numbers gain the country code where they lack it, and that a notice's link
 * survives only if it leads to the chat service.
 */
import { expect, test } from 'vitest';
import { soDigitos } from '../../kit/so-digitos';
import { linkDaConversa, urlDaConversa } from './contato';

// The second number begins with area code 55 but has ten digits, so 55 is still added.
test.each([
  ['(92) 99123-4567', '5592991234567'],
  ['55 3222-1234', '555532221234'],
  ['+55 92 99123-4567', '5592991234567'],
])('%s is written to as %s', (telefone, numero) => {
  expect(urlDaConversa(soDigitos(telefone))).toBe(`https://wa.me/${numero}`);
});

test('a notice leads to the chat and nowhere else', () => {
  const bom = 'https://wa.me/5592991234567?text=Ol%C3%A1';
  const maus = [
    'http://wa.me/55',
    'https://wa.me.example/55',
    'https://eu@wa.me/55',
    'https://:x@wa.me/55',
    'javascript:alert(1)',
    'wa.me/55',
  ];
  expect([bom, ...maus].map(linkDaConversa)).toEqual([bom, ...maus.map(() => null)]);
});
