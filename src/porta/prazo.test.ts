import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { comPrazo, houveSilencio } from './prazo';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a call that runs into its deadline is a silence for a minute, one that was given up is none', async () => {
  const calada = comPrazo(
    (_, pedido) => new Promise((_, falhar) => pedido?.signal?.addEventListener('abort', () => falhar(new Error()))),
  );
  const fim = new AbortController();
  const largada = calada('', { prazoMs: 15_000, signal: fim.signal }).catch(() => {});
  fim.abort();
  await largada;
  expect(houveSilencio()).toBe(false);
  const esperada = calada('', { prazoMs: 15_000 }).catch(() => {});
  await vi.advanceTimersByTimeAsync(15_000);
  await esperada;
  expect(houveSilencio()).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(houveSilencio()).toBe(false);
});
