/*
 * Checks the timeline of a video and the volume curve of its music with exact numbers. Small plans
 * are built from one opening, one closing and offers that differ in a field or two. Speech is
 * replaced by clips that have a length but no sound, so each expected time can be worked out by
 * hand from the lengths and the fixed pauses.
 */
import { expect, test } from 'vitest';
import { duracaoPrevista, instanteDaPrevia, linhaDoTempo } from './linha.ts';
import type { CenaDoVideo, OfertaDaCena, ParteDaVoz, PlanoDoVideo } from './plano.ts';
import { curvaDaMusica } from './som.ts';

const oferta = (campos: Partial<OfertaDaCena> = {}): CenaDoVideo => ({
  kind: 'OFERTA',
  index: 1,
  total: 1,
  offer: {
    productId: 'p',
    name: 'CAFÉ 500 G',
    sub: '',
    fromText: '9,99',
    fromCents: 999,
    toInt: '7',
    toDec: '99',
    toCents: 799,
    perKg: false,
    validity: '',
    banner: null,
    photoSha256: null,
    illustrative: false,
    ...campos,
  },
});
/**
 * The banner is what asks for the longer minimum, 9 s in the tests below.
 */
const comAviso = oferta({ banner: { kind: 'ALCOOL', text: 'BEBA COM MODERAÇÃO' } });
const abertura: CenaDoVideo = { kind: 'ABERTURA', title: ['OFERTAS', 'DA SEMANA'], validityBadge: '' };
const fecho: CenaDoVideo = {
  kind: 'FECHO',
  validityLine1: '',
  validityLine2: '',
  validityLine3: '',
  address: null,
  place: null,
  aiNotice: null,
};
const plano = (voice: string, ...scenes: CenaDoVideo[]): PlanoDoVideo => ({
  videoId: 'v',
  store: { name: 'Mercado', initials: 'M', color: '#B3141C', place: null },
  theme: { galleryId: null, title: ['', ''] },
  voice,
  music: 'ANIMADA_1',
  until: null,
  lastEndsOn: '2026-12-07',
  footer: '',
  scenes,
});

/** A clip of which only the length counts. */
const fala = (mark: string, duration: number): ParteDaVoz => ({
  mark,
  audio: {
    duration,
    length: 0,
    numberOfChannels: 1,
    sampleRate: 48_000,
    copyFromChannel() {},
    copyToChannel() {},
    getChannelData: () => new Float32Array(),
  },
});

// The offer without an old price has no `de` mark, yet its price still comes at 2. Its 6.52 s are
// that 2 plus the reading time of the price; the banner lifts the other offer to 9.
test('a silent video gives each scene the time to be read', () => {
  const plan = plano('SEM_VOZ', abertura, oferta({ fromText: null }), comAviso, fecho);
  const linha = linhaDoTempo(plan, null);
  expect(linha).toEqual({
    cenas: [
      { inicio: 0, duracao: 4.6, marcas: { tit: 0.8 } },
      { inicio: 4.6, duracao: 6.52, marcas: { por: 2 } },
      { inicio: 11.12, duracao: 9, marcas: { de: 1.4, por: 2 } },
      { inicio: 20.12, duracao: 7.5, marcas: { val: 0.8, end: 3.4 } },
    ],
    total: 27.62,
    falas: [],
  });
  // The preview is taken in the first offer, 1.4 s after its price: 4.6 + 2 + 1.4 = 8.
  expect([duracaoPrevista(plan), instanteDaPrevia(linha, plan)]).toEqual([27.62, 8]);
});

test('the voice sets the pace, but no price goes before it was read', () => {
  const partes = [fala('de', 0.46), fala('por', 2)];
  // The late price starts at 0.4 + 2.46 + 0.14 = 3. The speech is over at 3.2, but the scene lasts
  // 7.52 so that the price can be read.
  const tarde = [fala('de', 2.46), fala('por', 0.2)];
  const plan = plano('FRANCISCA', abertura, oferta(), comAviso, oferta(), oferta(), fecho);
  // The empty list is an offer without speech: it falls back to the silent marks and 6.52 s.
  const vozes = [[fala('tit', 3)], partes, partes, tarde, [], [fala('val', 2), fala('end', 3)]];
  const { cenas, falas, total } = linhaDoTempo(plan, vozes);
  expect(cenas.map(c => [c.duracao, c.marcas])).toEqual([
    [4.25, { tit: 0.7 }],
    [6, { de: 0.4, por: 1 }],
    [9, { de: 0.4, por: 1 }],
    [7.52, { de: 0.4, por: 3 }],
    [6.52, { de: 1.4, por: 2 }],
    [7.94, { val: 0.4, end: 2.54 }],
  ]);
  // These times count from the start of the video: the second scene begins at 4.25, so its first
  // clip is at 4.65.
  expect(falas.map(f => Number(f.em.toFixed(3)))).toEqual([0.7, 4.65, 5.25, 10.65, 11.25, 19.65, 22.25, 33.69, 35.83]);
  expect(total).toBe(41.23);
  // The estimate does not look at the clips: it gives 47 s where the real timeline has 41.23.
  expect(duracaoPrevista(plan)).toBeCloseTo(5.5 + 3 * 7.3 + 9.4 + 10.2);
  expect(instanteDaPrevia(linhaDoTempo(plano('', abertura), null), plano('', abertura))).toBe(1.5);
});

test('the music goes down under the voice, and up only where there is time', () => {
  const ganhos = { entre: 0.25, sob: 0.16 };
  const falas = (...quando: [number, number][]) => quando.map(([em, dura]) => ({ em, audio: fala('', dura).audio }));
  // The curve has 100 values per second. A moment outside it gives NaN, which equals no expected
  // number.
  const em = (curva: Float32Array, ...instantes: number[]) =>
    instantes.map(t => Number((curva[Math.round(t * 100)] ?? Number.NaN).toFixed(4)));
  const uma = curvaDaMusica({ total: 20, falas: falas([2, 1]) }, ganhos);
  expect(em(uma, 0, 0.3, 0.6, 1.75, 2, 2.5, 3, 3.35, 18.2, 19.1, 20)).toEqual([
    0, 0.125, 0.25, 0.25, 0.16, 0.16, 0.16, 0.25, 0.25, 0.125, 0,
  ]);
  // Neighbouring values on both sides of the middle of each ramp: down in 0.25 s before the
  // speech, up in 0.35 s after it.
  expect(em(uma, 1.87, 1.88, 3.17, 3.18)).toEqual([0.2068, 0.2032, 0.2037, 0.2063]);
  // The clips are out of order on purpose. The pause from 3.5 to 4 is too short for both ramps and
  // stays low; the one from 5 to 5.7 is long enough to come up.
  const juntas = curvaDaMusica({ total: 20, falas: falas([4, 1], [2, 1.5], [5.7, 1]) }, ganhos);
  expect(em(juntas, 3.75, 5.4)).toEqual([0.16, 0.25]);
  expect(curvaDaMusica({ total: 0, falas: [] }, ganhos)).toHaveLength(2);
});
