/*
 * Checks on a faked clock which endings of a call mark the store as silent, and for how long.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { comPrazo, houveSilencio } from './prazo';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('after a call that ran out of time the store counts as silent for a minute, after one that was given up not', async () => {
  // Never answers and fails only when aborted, as a fetch to a silent store does.
  const calada = comPrazo(
    (_, pedido) => new Promise((_, falhar) => pedido?.signal?.addEventListener('abort', () => falhar(new Error()))),
  );
  const fim = new AbortController();
  const largada = calada('', { prazoMs: 15_000, signal: fim.signal }).catch(() => {});
  fim.abort();
  await largada;
  // Must come before the timeout below, because the mark is shared by all calls of the module.
  expect(houveSilencio()).toBe(false);
  const esperada = calada('', { prazoMs: 15_000 }).catch(() => {});
  await vi.advanceTimersByTimeAsync(15_000);
  await esperada;
  expect(houveSilencio()).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(houveSilencio()).toBe(false);
});
