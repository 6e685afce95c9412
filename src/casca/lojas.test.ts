/*
 * Picks a store from a sheet opened with `soUma` and checks that the Home is told to show one
 * store alone only once `selecionar` has answered true.
 */
import { expect, test, vi } from 'vitest';
import type { Casca } from './casca';
import { assentar } from './contexto-de-teste';
import { criarLojas } from './lojas';

test.each([
  ['opens', true, 1],
  ['refuses this device', false, 0],
])(
  'where a tapped card leads by the list of stores, the Home shows one alone only if that one %s',
  async (_, abre, vezes) => {
    const soUma = vi.fn();
    const estado = {
      fase: 'app',
      esperando: null,
      sub: null,
      folha: { t: 'lojas', lista: [], salvas: [], soUma: true, ocupada: false },
      aviso: null,
    };
    const c = {
      estado,
      desenhar() {},
      completar: async () => ({ lojas: { selecionar: async () => abre } }),
      recomecar: async () => {},
      porta: { lojas: {} },
      pareamento: { desistir() {} },
      dentro: { terminar: async () => {}, perderia() {}, controles: { lojas: { soUma } } },
    } as unknown as Casca;
    // With both lists empty, 'distrito' is neither the current store nor a saved one, so the
    // choice goes through `lojas.selecionar`.
    await criarLojas(c).escolher('distrito');
    await assentar();
    expect(soUma).toHaveBeenCalledTimes(vezes);
  },
);
