/*
 * Checks when the store's offers video may be shown and how clip lengths stretch its scenes. A raw
 * answer goes through `lerOfertas` and then `videoDaVez`, so reading and choosing are tested
 * together against one fixed clock. The plan and the live offer agree by default, and each case
 * upsets one thing.
 */
import { expect, test } from 'vitest';
import type { CenaDoVideo } from '../../video/plano';
import { lerOfertas } from './resposta';
import { linhaComVoz, videoDaVez } from './video';

const AGORA = Date.parse('2026-12-04T18:00:00Z');
const abertura: CenaDoVideo = { kind: 'ABERTURA', title: ['OFERTAS', 'DA SEMANA'], validityBadge: '' };
const fecho = { kind: 'FECHO', validityLine1: '', validityLine2: '', validityLine3: '' };
const cena = (mudanca: object = {}) => ({
  kind: 'OFERTA',
  offer: {
    ...{ productId: 'a', name: 'CAFÉ', sub: '', fromText: null, toInt: '7', toDec: '99', toCents: 799, validity: '' },
    ...mudanca,
  },
});
const plano = (scenes: object[]) => ({
  footer: '',
  store: { name: 'Mercado', initials: 'M', color: '#B3141C' },
  theme: { galleryId: null, title: ['OFERTAS', 'DA SEMANA'] },
  scenes,
});

/**
 * `oferta` changes the live offer only, not the plan's scene. A `plan` of null stays null, since a
 * default replaces undefined alone.
 */
const daVez = ({ oferta = {}, betweenVideo = 'OFERTAS', plan = plano([abertura, cena(), fecho]) as unknown }) => {
  const view = lerOfertas({
    config: { betweenVideo },
    store: {},
    offers: [{ productId: 'a', name: 'CAFÉ', to: '7.99', ...oferta }],
    backgrounds: [],
    serverTime: new Date(AGORA).toISOString(),
    offerVideo: plan,
  });
  // Without this throw, an unreadable answer could pass for the null that the refusal cases
  // expect.
  if (!view) throw new Error('ilegível');
  return videoDaVez(view, AGORA);
};
const em = (ms: number) => new Date(AGORA + ms).toISOString();

test('a video is shown while each of its prices holds', () => {
  expect(daVez({})).not.toBeNull();
  expect(daVez({ oferta: { to: 7.99, startsAt: em(0), endsAt: em(1) } })).not.toBeNull();
});

// The start is inclusive and the end exclusive. The plan with no offer has three scenes, so that
// it passes the minimum length and fails for want of an offer.
test.each([
  ['another price by a cent', { oferta: { to: '7.98' } }],
  ['an offer that ends now', { oferta: { endsAt: em(0) } }],
  ['one that begins in a moment', { oferta: { startsAt: em(1) } }],
  ['one that is gone', { oferta: { productId: 'b' } }],
  ['no offer in it', { plan: plano([abertura, fecho, fecho]) }],
  ['two scenes', { plan: plano([abertura, cena()]) }],
  ['a scene that cannot be drawn', { plan: plano([abertura, cena({ name: null }), fecho]) }],
  ['a TV that shows none', { betweenVideo: 'NADA' }],
  ['no plan', { plan: null }],
])('no video is shown with %s', (_, caso) => {
  expect(daVez(caso)).toBeNull();
});

test('a scene lasts until its clip has been heard, and the next one waits for it', () => {
  const plan = daVez({});
  if (!plan) throw new Error('sem vídeo');
  const [, oferta, fim] = linhaComVoz(plan, [null, 8, null]).cenas;
  // 0.35 s before the clip + 8 + 0.5 after it = 8.85; the silent opening takes 4.6, so the close
  // begins at 13.45.
  expect([oferta?.duracao, fim?.inicio]).toEqual([8.85, 13.45]);
  // A 3 s clip needs 3.85 s, which the silent scene already covers; NaN and missing lengths count
  // as no clip.
  expect(linhaComVoz(plan, [null, 3, Number.NaN]).cenas).toEqual(linhaComVoz(plan, []).cenas);
});
