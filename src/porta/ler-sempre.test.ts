/*
 * Checks, on fake time, how many readings `criarLerSempre` lets go out at once. `montar` stands in
 * for the store: it counts the readings it holds and remembers their peak, which the tests then
 * read, while `responder` changes how it answers.
 */
import { string } from 'valibot';
import { beforeEach, expect, test, vi } from 'vitest';
import { criarLerSempre } from './ler-sempre';
import type { Nuvem } from './nuvem';
import { FalhaDaLoja } from './resultado';

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

/** A store that answers after the time that `responder` sets, or not within 15 s where that is null. */
const montar = () => {
  let responde: number | null = null;
  let presas = 0;
  let maisPresas = 0;
  const ler = async () => {
    maisPresas = Math.max(maisPresas, ++presas);
    // `responde` is read here for the wait and again after it, so a reading that is held when the
    // store recovers still lasts its 15 s, but then succeeds.
    await new Promise(r => setTimeout(r, responde ?? 15_000));
    presas--;
    if (responde === null) throw new FalhaDaLoja('', 0, 'STORE_OFFLINE');
    return '';
  };
  const sempre = criarLerSempre(ler as Nuvem['ler']);
  const feitas = vi.fn();
  return {
    feitas,
    perguntar: () => void sempre('/v1/r', string()).then(feitas, () => {}),
    responder: (ms: number | null) => {
      responde = ms;
    },
    // Reading the peak starts a new one from the readings still held, not from zero.
    maisPresas: () => {
      const eram = maisPresas;
      maisPresas = presas;
      return eram;
    },
  };
};

test('a silent store holds one connection, however much is asked, and once it answers all of it goes out', async () => {
  const loja = montar();
  for (let s = 0; s < 60; s++) {
    loja.perguntar();
    await vi.advanceTimersByTimeAsync(1000);
    // Drops the peak of the first 21 seconds, which includes the readings sent before the store
    // counted as silent.
    if (s === 20) loja.maisPresas();
  }
  expect(loja.maisPresas()).toBe(1);
  loja.responder(100);
  await vi.advanceTimersByTimeAsync(16_000);
  expect(loja.feitas.mock.calls.length).toBeGreaterThan(40);
});

test('a slow store is asked for several things at once', async () => {
  const loja = montar();
  loja.responder(3000);
  for (let i = 0; i < 10; i++) {
    loja.perguntar();
    loja.perguntar();
    await vi.advanceTimersByTimeAsync(2000);
  }
  // The pairs asked at 0 s and 2 s overlap until 3 s, which makes four; the first pair is gone
  // when the third comes at 4 s.
  expect(loja.maisPresas()).toBe(4);
});
