import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste } from '../../casca/contexto-de-teste';
import { criarConfirmacoes } from './confirmacoes';
import type { FilaDeEntregas, PortaDasEntregas } from './contrato';
import { andamentoInicial } from './estado';
import { projetarRota } from './modelo';
import { rotaDeTeste } from './rota-de-teste';

beforeEach(() => void vi.stubGlobal('navigator', { onLine: true }));
afterEach(() => void vi.unstubAllGlobals());

test('what waited for the sends of somebody who has left is not done to the route of the next person', async () => {
  const registro = rotaDeTeste([]);
  const fila: Partial<FilaDeEntregas> = { sincronizar: async () => {}, esperam: () => [] };
  const conferir = vi.fn(async () => registro);
  const confirmacoes = criarConfirmacoes({
    ...contextoDeTeste(),
    e: andamentoInicial(),
    porta: { fila, conferir } as Partial<PortaDasEntregas> as PortaDasEntregas,
    routeId: () => registro.routeId,
    rota: () => projetarRota(registro),
    ficha: () => null,
    fichaMudou() {},
    aplicar: async () => {},
    irPara() {},
    avisar() {},
    onde: async () => null,
    tudoNaFila: async () => {},
  });

  void confirmacoes.terminar();
  confirmacoes.esquecer();
  await assentar();
  expect(conferir).not.toHaveBeenCalled();
  await confirmacoes.terminar();
  expect(conferir).toHaveBeenCalledOnce();
});
