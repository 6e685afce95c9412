/*
 * Checks how a reading of the offers gets its age, and for how long its prices may be shown.
 * `lida` sends one fixed answer through `lerOfertas` and `memorizar` with the TV's clock standing
 * at `AGORA`, so each case changes only the fields it is about. The results then go on to
 * `podeMostrarPreco`, `maisNova` and the round trip through storage.
 */
import { expect, test } from 'vitest';
import { escreverMemoria, lerMemoria, type MemoriaDaTv, maisNova, memorizar, podeMostrarPreco } from './memoria';
import { lerOfertas } from './resposta';

const AGORA = Date.parse('2026-12-04T18:00:00Z');
const HORA = 3_600_000;

const resposta = { config: {}, store: {}, offers: [], backgrounds: [], serverTime: '2026-12-04T18:05:00Z' };
const lida = (mais: object, data: string | null = null, antes: MemoriaDaTv | null = null) => {
  const view = lerOfertas({ ...resposta, ...mais });
  if (!view) throw new Error('ilegível');
  return memorizar(view, AGORA, data, antes);
};

test.each([
  ['two hours later, to the millisecond', 2 * HORA, true],
  ['a millisecond after that', 2 * HORA + 1, false],
  ['on a clock that was set back a little', -5000, true],
  ['on one that was set back further', -5001, false],
])('whether prices may be shown: %s', (_, depois, mostra) => {
  expect(podeMostrarPreco(AGORA, AGORA + depois)).toBe(mostra);
});

// No HTTP date and no earlier reading are given, so the difference stays 0. A time in the future
// is cut back to `AGORA`, while 'ontem' parses to NaN and gets an age one millisecond past the
// limit.
test.each([
  ['an hour ago', '2026-12-04T17:00:00Z', true],
  ['too long ago', '2026-12-04T15:59:59Z', false],
  ['in the future', '2026-12-05T17:00:00Z', true],
  ['nobody knows when', 'ontem', false],
])('an answer that the cloud had kept, read from the store %s', (_, staleSince, mostra) => {
  const { lidoTv, diferenca } = lida({ staleSince });
  expect([podeMostrarPreco(lidoTv, AGORA), diferenca]).toEqual([mostra, 0]);
  expect(lidoTv).toBeLessThanOrEqual(AGORA);
});

test('on a clock that is an hour slow, the age of a kept answer goes by the date of the HTTP answer', () => {
  const staleSince = '2026-12-04T18:30:00Z';
  // The cloud says 19:00 when the TV says 18:00, so 18:30 in the cloud is 17:30 here: half an hour
  // old. The next call has no date and must borrow the hour from `comData`.
  const comData = lida({ staleSince }, 'Fri, 04 Dec 2026 19:00:00 GMT');
  expect([AGORA - comData.lidoTv, comData.diferenca]).toEqual([HORA / 2, HORA]);
  expect(lida({ staleSince }, null, comData)).toEqual(comData);
});

test('an answer is newer when the cloud read it after this TV did, whatever its serverTime', () => {
  const { view } = lida({});
  // `serverTime` is later than both readings on purpose: `staleSince` has to win over it.
  const guardada = (staleSince: string) => lida({ staleSince, serverTime: '2026-12-04T19:00:00Z' }).view;
  expect(maisNova(guardada('2026-12-04T18:05:00Z'), view)).toBe(false);
  expect(maisNova(guardada('2026-12-04T18:05:01Z'), view)).toBe(true);
});

test('a reading from storage keeps the time when it was made; one that cannot be parsed counts as none', () => {
  const nova = lida({});
  expect(nova.diferenca).toBe(5 * 60_000);
  // The raw answer is written, not the parsed view, so `lerMemoria` has to parse it again.
  const texto = escreverMemoria(resposta, nova);
  expect(lerMemoria(texto)).toEqual(nova);
  const partes = JSON.parse(texto);
  for (const ruim of [{ view: { ...resposta, store: null } }, { lidoTv: null }, { view: 1 }])
    expect(lerMemoria(JSON.stringify({ ...partes, ...ruim }))).toBeNull();
  expect(lerMemoria('{"view":')).toBeNull();
});
