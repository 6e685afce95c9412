/*
 * Checks which links and notice data name a place in the app, and which give null.
 */
import { expect, test } from 'vitest';
import { destinoDe } from './avisos-destino';

test.each([
  ['aruve://entregas', 'entregas', ''],
  ['#entregas', 'entregas', ''],
  ['aruve://crediario/atraso', 'crediario', 'atraso'],
  ['https://nuvem.aruve.example/app/#sangria/caixa%201', 'sangria', 'caixa 1'],
  [{ deepLink: 'aruve://ajuda/a1', tipo: 'APROVAR', pedidoId: 'p1' }, 'ajuda', 'a1'],
  [{ tipo: 'FOTO-CLIENTE', pedidoId: 'c1' }, 'foto-cliente', 'c1'],
])('%j leads to %s', (link, tipo, id) => {
  expect(destinoDe(link)).toEqual({ tipo, id });
});

// The lengths are one past the limits of 30 and 128. `%E0%A4` fits the pattern, but is cut-off
// UTF-8 that cannot be decoded.
test.each([
  null,
  '',
  'aruve://alerta/',
  '#Aprovar/p1',
  `#${'a'.repeat(31)}/p1`,
  `#aprovar/${'1'.repeat(129)}`,
  '#aprovar/p 1',
  '#aprovar/p1/2',
  '#aprovar/%E0%A4',
  { tipo: 'APROVAR', pedidoId: '' },
])('%j leads nowhere', link => {
  expect(destinoDe(link)).toBeNull();
});
