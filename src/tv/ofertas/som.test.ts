/*
 * Drives the voice player with a fake audio element and fake timers, so that refusals, errors and
 * the 45 s limit can be set off at will.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { criarSomDaTv } from './som';

/** An audio element that plays only while the test lets it. */
class Elemento {
  src = '';
  muted = false;
  volume = 1;
  onended = () => {};
  onerror = () => {};
  pause = vi.fn();
  play = async () => {
    if (recusa) throw Object.assign(new Error(), { name: 'NotAllowedError' });
  };
  constructor() {
    // Lets the tests reach the element that `criarSomDaTv` creates for itself.
    audio = this;
  }
}
let audio: Elemento;
let recusa = false;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('Audio', Elemento);
  recusa = false;
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

test('a newer clip ends the wait for the older one, and the time limit of the older one does not cut it off', async () => {
  const som = criarSomDaTv();
  const primeiro = som.tocar('1', 50);
  await vi.advanceTimersByTimeAsync(40_000);
  const segundo = som.tocar('2', 150);
  expect(await primeiro).toBe(false);
  // Dropping the first clip has paused the element once; from here only a wrong pause would count.
  // The first limit would fall at 45 s, 5 s into the second clip.
  audio.pause.mockClear();
  await vi.advanceTimersByTimeAsync(44_000);
  expect([audio.src, audio.volume, audio.pause.mock.calls.length]).toEqual(['2', 1, 0]);
  // 40 + 44 + 1 = 85 s: the second clip's own limit, which counts as played.
  await vi.advanceTimersByTimeAsync(1000);
  expect(await segundo).toBe(true);
});

test('a clip that cannot be played is skipped; one that the browser refuses waits for a key', async () => {
  const som = criarSomDaTv();
  const ruim = som.tocar('ruim', 50);
  audio.onerror();
  expect([await ruim, som.bloqueado()]).toEqual([true, false]);
  recusa = true;
  expect([await som.tocar('a', 50), som.bloqueado()]).toEqual([false, true]);
  await som.destravar();
  // Unlocking fails while the browser still refuses, and may be tried again.
  expect(som.bloqueado()).toBe(true);
  recusa = false;
  await som.destravar();
  expect([som.bloqueado(), audio.muted]).toEqual([false, false]);
});
