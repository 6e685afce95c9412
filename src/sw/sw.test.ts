/*
 * Checks the pure functions behind push notices: what a notice contains, which window may receive
 * a tap, and which address a support ticket opens.
 */
import { expect, test } from 'vitest';
import { avisoDoPush } from './aviso';
import { abreAvisos, painelDoAviso } from './toque';

test('any push message makes a notice that opens nothing but the app', () => {
  expect(avisoDoPush({})).toMatchObject({
    titulo: 'ARUVÉ',
    opcoes: { body: '', tag: 'aruve', requireInteraction: false, data: { url: './' } },
  });
  // Both texts are longer than their limits, so 100 characters are cut to 80 and 300 to 240.
  const { titulo, opcoes } = avisoDoPush({
    title: 't'.repeat(100),
    body: 'b'.repeat(300),
    alertId: 'a1',
    tipo: 'APROVAR',
  });
  expect([titulo.length, opcoes.body?.length, opcoes.tag, opcoes.requireInteraction]).toEqual([80, 240, 'a1', true]);
  // Only the first fits the pattern: the second has no id after a slash, the third leaves the app,
  // and the fourth has a `?`, which an id may not contain.
  const destinos = ['./#aprovar/p1', './#entregas', 'https://outra.example/#aprovar/p1', './#aprovar/p1?x'];
  expect(destinos.map(url => avisoDoPush({ url }).opcoes.data.url)).toEqual(['./#aprovar/p1', './', './', './']);
});

test('a tap goes to a window of the app, past the TV and the demo', () => {
  const escopo = 'https://loja.example/app/';
  const janelas = ['', 'index.html#x', '?demo=1', '?demo=1&novo=4000', 'tv/', 'tv/?demo=1'];
  expect(janelas.filter(j => abreAvisos(escopo + j, escopo))).toEqual(['', 'index.html#x', '?demo=1']);
  expect(abreAvisos('https://loja.example/outra/', escopo)).toBe(false);
});

test('a support ticket opens in the panel', () => {
  // The id must be in lower case and complete, as the two refusals below show.
  const id = '0b9f2f0e-1c2d-4e3f-8a9b-0c1d2e3f4a5b';
  expect(painelDoAviso(`./#suporte/${id}`)).toMatch(new RegExp(`^https://.*/${id}$`));
  expect([painelDoAviso(`./#suporte/${id.toUpperCase()}`), painelDoAviso('./#suporte/12')]).toEqual([null, null]);
});
