/*
 * Checks that the demo camera keeps a separate place in each list of codes, and that purposes
 * without a list of their own share one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ParaQueLer } from '../aparelho/contrato';
import { criarCameraDemonstracao } from './camera';
import { LEITURAS_DEMO } from './estoque';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('the camera goes on in the codes of each purpose, whatever it read in between', async () => {
  const camera = criarCameraDemonstracao();
  const ler = async (para?: ParaQueLer, salvo?: string) => {
    // Not awaited yet: the camera's wait ends when the fake timers run.
    const codigo = camera.ler(para, salvo);
    await vi.runAllTimersAsync();
    return codigo;
  };
  const lidos = [];
  for (const para of ['CONTAGEM', undefined, 'ENTREGA', 'CONTAGEM', undefined, 'CONTAGEM'] as const) {
    lidos.push(await ler(para));
    await ler('VENDER');
  }
  expect(lidos).toEqual([...LEITURAS_DEMO, LEITURAS_DEMO[0]]);
  expect([await ler('VENDER'), await ler('PROMOCAO')]).toEqual(['2000001000137', '2000002000011']);
  // Six reads have brought the shared list to index 1, which is salvo, so index 2 comes.
  expect(await ler('CONTAGEM', LEITURAS_DEMO[1])).toBe(LEITURAS_DEMO[2]);
});
