/*
 * Checks the way from the cloud's raw answer to the screen's data. One complete sample serves
 * every test; the first two spread it and spoil single fields, so a changed result comes from that
 * field alone.
 */
import { expect, test } from 'vitest';
import { lerOfertas, telaDaResposta } from './resposta';

const resposta = {
  config: { model: 'V5', color: null, validitySeal: { x: 500, y: 40 } },
  store: { name: 'Mercado Sol', initials: 'MS', color: '#0E4FA8' },
  offers: [{ productId: 'a', name: 'ARROZ 5KG', to: '24.90', endsAt: '2026-12-07T04:00:00Z', photo: 'f1' }],
  backgrounds: [
    { startsAt: '2026-12-01T04:00:00Z', endsAt: '2026-12-26T04:00:00Z', background: { kind: 'GALERIA', id: 'natal' } },
  ],
  serverTime: '2026-12-04T22:00:00Z',
};

test('an answer without what a screen needs counts as none', () => {
  for (const falta of ['config', 'store', 'offers', 'backgrounds', 'serverTime'])
    expect(lerOfertas({ ...resposta, [falta]: undefined }), falta).toBeNull();
  // A stored answer may lack `serverTime` as long as `staleSince` says how old it is; only without
  // both is it null.
  expect(lerOfertas({ ...resposta, serverTime: undefined, staleSince: '2026-12-04T21:00:00Z' })).not.toBeNull();
});

test('an offer whose price or last day cannot be read is left out, the others stand', () => {
  const [boa] = resposta.offers;
  // An unreadable price, an unreadable date and a record that is no object: each drops out alone.
  const offers = [{ ...boa, to: 'R$ 1' }, { ...boa, endsAt: 'amanhã' }, null, boa];
  expect(lerOfertas({ ...resposta, offers })?.offers.map(o => o.name)).toEqual(['ARROZ 5KG']);
});

test('the screen takes the store colour, the day’s background and the photos that have arrived', () => {
  const lida = lerOfertas(JSON.parse(JSON.stringify(resposta)));
  if (!lida) throw new Error('unreadable');
  const em = (dia: string) =>
    telaDaResposta(
      lida,
      Date.parse(`2026-12-${dia}T04:00:00Z`),
      () => null,
      f => ('id' in f ? f.id : null),
    );
  expect(em('25')).toMatchObject({ cor: '#0E4FA8', fundo: 'natal', validade: { x: 500, y: 40 } });
  // The end is exclusive: the period stops at exactly this instant, 04:00Z on the 26th, so the
  // background is gone.
  expect(em('26').fundo).toBeNull();
  expect(em('25').ofertas).toMatchObject([{ fim: Date.parse('2026-12-07T04:00:00Z'), foto: null, de: null }]);
});
