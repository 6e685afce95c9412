/*
 * Drives the polls with fake timers to show that a slow reading delays its own kind alone.
 */
import { expect, test, vi } from 'vitest';
import { criarRelogios } from './relogios';

type Partes = Parameters<typeof criarRelogios>;

test('every poll reads at once; a slow one holds back the next of its own kind', async () => {
  vi.useFakeTimers();
  const atualizarPainel = vi.fn(() => new Promise(pronto => setTimeout(pronto, 14_000)));
  const atualizar = vi.fn(async () => {});
  const c = { opcoes: {}, porta: {}, raiz: { querySelectorAll: () => [] }, agora: () => new Date() };
  const controles = {
    inicio: { atualizarPainel, parar() {} },
    aprovar: { atualizar },
    ajudas: { atualizar },
    lojas: { atualizar() {}, listar() {} },
  };
  const relogios = criarRelogios(c as unknown as Partes[0], controles as unknown as Partes[1]);
  void relogios.comecar();
  expect(atualizar).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(14_000);
  expect(atualizarPainel).toHaveBeenCalledTimes(1);
  // Two first readings, then one every 2 s up to 14 s (7) and those at 3, 6, 9 and 12 s (4).
  expect(atualizar).toHaveBeenCalledTimes(2 + 7 + 4);
  await vi.advanceTimersByTimeAsync(1000);
  // The ticks at 5 and 10 s were skipped; the reading ended at 14 s, so the tick at 15 s reads
  // again.
  expect(atualizarPainel).toHaveBeenCalledTimes(2);
  relogios.parar();
  vi.useRealTimers();
});
