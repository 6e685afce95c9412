/*
 * Pins down the wording and the rounding that the video screens rely on, with worked values for
 * each helper.
 */
import { expect, test } from 'vitest';
import { fmtBytes } from './palavras';
import { ofertaDeTeste, planoDeTeste, situacaoDeTeste } from './plano-de-teste';
import { dinheiro, duracaoCurta, legendaDoVideo, motivoFora, ofertasDaTela, TEXTOS_VIDEO, venceu } from './textos';

// Sizes never read as 0 KB, and 999 999 bytes still count as KB although they round to 1000.
test('how amounts, lengths and sizes read', () => {
  expect([0, 5, 1290, 987654].map(dinheiro)).toEqual(['0,00', '0,05', '12,90', '9876,54']);
  // Rounding comes before the split into minutes, so 59.5 becomes 1:00 and not 0:60; a negative
  // length becomes 0:00.
  expect([-3, 0.4, 59.5, 65.4, 600].map(duracaoCurta)).toEqual(['0:00', '0:00', '1:00', '1:05', '10:00']);
  expect([null, 400, 999_999, 1_000_000, 1_500_000].map(fmtBytes)).toEqual(['—', '1 KB', '1000 KB', '1 MB', '2 MB']);
});

// A block outranks the rule on alcohol, and `toString` must not be found through the prototype of
// the table.
test.each([
  [{ klass: 'ALCOOL' }, 'FRANCISCA', null],
  [{ klass: 'ALCOOL' }, 'SEM_VOZ', TEXTOS_VIDEO.alcoholNoVoice],
  [{ klass: 'ALCOOL', block: 'ESGOTOU' }, 'FRANCISCA', TEXTOS_VIDEO.soldOut],
  [{ block: 'PUERICULTURA' }, 'FRANCISCA', TEXTOS_VIDEO.t5b],
  [{ block: 'toString' }, 'FRANCISCA', null],
])('an offer %o stays out of a video with %s: %s', (oferta, voz, motivo) => {
  expect(motivoFora(ofertaDeTeste('a', oferta), voz)).toBe(motivo);
});

test('the caption names the last day if all offers share it, and on that day the video still holds', () => {
  const { store } = planoDeTeste();
  expect(legendaDoVideo({ store, until: '2026-12-24' })).toBe(
    'Ofertas válidas até 24/12/2026 ou enquanto durar o estoque desta loja. Mercado · Centro.',
  );
  expect(legendaDoVideo({ store: { ...store, place: null }, until: null })).toBe(
    'Confira a validade de cada oferta no vídeo. Enquanto durar o estoque desta loja. Mercado.',
  );
  expect([venceu('2026-12-24', '2026-12-24'), venceu('2026-12-24', '2026-12-25')]).toEqual([false, true]);
});

test('offers that the store keeps out come last', () => {
  // The defaults fill in what a short entry leaves out: `['b']` becomes an offer without a block.
  const offers = [['a', 'CIGARRO'], ['b'], ['c', 'OUTRO'], ['d']].map(([id = '', block = null]) =>
    ofertaDeTeste(id, { block }),
  );
  // Within both groups the store's order is kept, and a block without a sentence of its own, such
  // as `OUTRO`, still sends the offer to the end.
  expect(ofertasDaTela(situacaoDeTeste({ offers })).map(o => o.productId)).toEqual(['b', 'd', 'a', 'c']);
});
