import { expect, test, vi } from 'vitest';
import type { Casca } from './casca';
import { assentar } from './contexto-de-teste';
import { criarLojas } from './lojas';

test.each([
  ['opens', true, 1],
  ['refuses this device', false, 0],
])('a tapped card has the Home show its store alone only where that store %s', async (_, abre, vezes) => {
  const soUma = vi.fn();
  const estado = { fase: 'app', esperando: null, sub: null, folha: null, aviso: null };
  const c = {
    estado,
    desenhar() {},
    completar: async () => ({ lojas: { selecionar: async () => abre } }),
    recomecar: async () => {},
    dentro: { terminar: async () => {}, perderia() {}, controles: { lojas: { soUma } } },
  } as unknown as Casca;
  await criarLojas(c).escolherDireto('distrito');
  await assentar();
  expect(soUma).toHaveBeenCalledTimes(vezes);
});
