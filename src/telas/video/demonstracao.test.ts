/*
 * Tests the demo's store through the same methods that the screen uses, with the clock held at a
 * chosen instant so that days and themes can be foretold. Each `abrir` makes a new store, so no
 * voice or video carries over between tests. `dados` unwraps an answer and throws on a refusal;
 * tests of refusals look at the raw answer instead.
 */
import { expect, test } from 'vitest';
import { criarVideoOfertasDemo, type OpcoesDoVideoDemo } from './demonstracao';

const OPCOES = { theme: 'AUTO', voice: 'SEM_VOZ', music: 'SEM_MUSICA', showFrom: true, showAddress: true };
const abrir = (agora = '2026-12-07T12:00:00Z', opcoes: OpcoesDoVideoDemo = {}) =>
  criarVideoOfertasDemo(() => new Date(agora), opcoes);
const dados = <T>(r: { ok: true; data: T } | { ok: false; motivo: string }): T => {
  if (!r.ok) throw new Error(r.motivo);
  return r.data;
};
/**
 * `outro` is no product of the demo and must drop out of the plan. Product 3 stands before 0 to
 * show that the request's order is kept.
 */
const comLeite = (voice = 'SEM_VOZ') => ({ ...OPCOES, voice, productIds: ['demo-video-3', 'outro', 'demo-video-0'] });

test.each([
  // At 2 h UTC it is still the day before in the store.
  ['2026-12-05T02:00:00Z', '2026-12-04', '2026-12-24', 'festival-de-dezembro'],
  ['2026-12-25T12:00:00Z', '2026-12-25', '2027-01-14', 'feliz-natal'],
  ['2027-01-02T12:00:00Z', '2027-01-02', '2027-01-22', null],
])('on %s it is %s, the offers end on %s and the theme is %s', async (agora, today, endsOn, autoTheme) => {
  const demo = abrir(agora);
  const situacao = dados(await demo.estado());
  // The rows lie before the fixed last day, just after it and in the next year. The filled array
  // demands all seven offers with the same end.
  expect(situacao).toMatchObject({ today, autoTheme, offers: Array(7).fill({ endsOn }) });
  expect(dados(await demo.previa(comLeite()))).toMatchObject({ until: endsOn, theme: { galleryId: autoTheme } });
});

test('a plan has the chosen offers in their order, and what the law wants shown', async () => {
  const { scenes } = dados(await abrir().previa(comLeite()));
  const ofertas = scenes.flatMap(c => (c.kind === 'OFERTA' ? [c.offer] : []));
  expect(ofertas).toMatchObject([
    { productId: 'demo-video-3', banner: { kind: 'LEITE' }, fromText: '6,49', toInt: '4', toDec: '99' },
    { productId: 'demo-video-0', banner: null },
  ]);
});

test('the demo counts a voice against the quota, but cannot speak', async () => {
  const demo = abrir(undefined, { video: 'voz' });
  const pedido = { ...comLeite('FRANCISCA'), accepted: true, expected: [] } as const;
  const { videoId } = dados(await demo.preparar(pedido));
  // One of 12 voices is spent. The new video comes first, before the one that the demo starts
  // with.
  expect(dados(await demo.estado())).toMatchObject({ voice: { remaining: 11 }, videos: [{ status: 'PREPARADO' }, {}] });
  expect(await demo.voz({ videoId, scene: 0 })).toMatchObject({ codigo: 'CLOUD_UNAVAILABLE' });
});

test.each([
  [{ video: 'semperm' }, comLeite(), 'NOT_ALLOWED'],
  [{}, comLeite('PEDRO'), 'VOICE_DISABLED'],
  [{}, { ...comLeite(), music: 'GALERIA', galleryTrack: 'x' }, 'MUSIC_NOT_ALLOWED'],
  [{ video: 'musica' }, { ...comLeite(), music: 'GALERIA', galleryTrack: 'x' }, 'MUSIC_NOT_FOUND'],
  [{}, { ...comLeite(), galleryTrack: 'x' }, 'FIELD_INVALID'],
  [{}, { ...OPCOES, productIds: ['outro'] }, 'OFFER_NOT_ELIGIBLE'],
] as const)('with %o the request %o is refused: %s', async (opcoes, pedido, codigo) => {
  // `expected` is empty, so no request here can fail for a changed offer.
  const r = await abrir(undefined, opcoes).preparar({ ...pedido, accepted: true, expected: [] });
  expect(r).toMatchObject({ ok: false, codigo });
});

test('a video is refused when the price of an offer has changed', async () => {
  // The last day is right and the real price is 2490 cents, so the price alone causes the refusal.
  const expected = [{ productId: 'demo-video-0', toCents: 1, fromCents: null, endsOn: '2026-12-24' }] as const;
  expect(await abrir().preparar({ ...comLeite(), accepted: true, expected })).toMatchObject({
    codigo: 'OFFERS_CHANGED',
  });
});
