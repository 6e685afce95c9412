import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { nadaEmCurso } from '../../kit/em-curso';
import { FalhaDaLoja } from '../../porta/resultado';
import { COMPROVANTE } from './comprovante-de-teste';
import { criarConfirmacoes } from './confirmacoes';
import type { Esperando, FilaDeEntregas, PortaDasEntregas } from './contrato';
import { andamentoInicial } from './estado';
import { projetarRota } from './modelo';
import { rotaDeTeste } from './rota-de-teste';

beforeEach(() => void vi.stubGlobal('navigator', { onLine: true }));
afterEach(() => void vi.unstubAllGlobals());

const abrir = (status: string, esperam: Esperando[] = []) => {
  const ctx = contextoDeTeste();
  let registro = rotaDeTeste([], { status });
  let naLoja = registro;
  const fila: Partial<FilaDeEntregas> = { sincronizar: async () => {}, esperam: () => esperam };
  const conferir = vi.fn(async () => registro);
  const encerrar = vi.fn(async () => registro);
  const aplicar = vi.fn(async () => {});
  const sua = { result: 'ENTROU', reason: null, stop: 1, approvalRequestId: null, customerName: null };
  const pegar = async () => ({ ...sua, route: { ...registro, routeId: 'a da tarde' } });
  const confirmacoes = criarConfirmacoes({
    ...ctx,
    e: andamentoInicial(),
    porta: { fila, conferir, encerrar, pegar } as Partial<PortaDasEntregas> as PortaDasEntregas,
    registro: () => registro,
    rota: () => projetarRota(registro),
    ficha: () => null,
    fichaMudou() {},
    aplicar,
    pegou() {},
    reler: async () => {
      registro = naLoja;
      return { erro: null, aviso: null };
    },
    irPara() {},
    mostrarRecusas() {},
    avisar: aviso => {
      ctx.casca.aviso = aviso;
    },
    onde: async () => null,
    tudoNaFila: async () => {},
  });
  const incluir = (deliveryId: string) => {
    naLoja = rotaDeTeste([{ deliveryId }], { status });
  };
  return { confirmacoes, conferir, encerrar, aplicar, incluir, casca: ctx.casca };
};

const comprovante = (recusa: string | null): Esperando => {
  return { tipo: 'comprovante', de: 'p', corpo: COMPROVANTE, operationId: 'o', recusa };
};

test('with a refused proof the courier can leave the store, but not close the day', async () => {
  const recusado = comprovante('Não.');
  const deManha = abrir('LIBERADA', [recusado]);
  await deManha.confirmacoes.terminar();
  expect(deManha.conferir).toHaveBeenCalledOnce();
  const aNoite = abrir('CONFERIDA', [recusado]);
  await aNoite.confirmacoes.encerrar();
  expect(aNoite.encerrar).not.toHaveBeenCalled();
});

test('an unsent proof keeps the day open, and the notice that says so holds until it has gone', async () => {
  const esperam = [comprovante(null)];
  const { confirmacoes, encerrar, casca } = abrir('CONFERIDA', esperam);
  await confirmacoes.encerrar();
  expect(encerrar).not.toHaveBeenCalled();
  expect(confirmacoes.jaEnviou(casca.aviso)).toBe(false);
  esperam.pop();
  expect(confirmacoes.jaEnviou(casca.aviso)).toBe(true);
});

test('whoever leaves the app right after “Encerrar o dia” is told why the store has not closed it', async () => {
  const { confirmacoes, encerrar } = abrir('CONFERIDA');
  encerrar.mockRejectedValue(new FalhaDaLoja('Fora do seu horário.', 403));
  void confirmacoes.encerrar();
  expect(await nadaEmCurso()).toBe('Fora do seu horário.');
});

test.each([
  ['LIBERADA', 1],
  ['CONFERIDA', 0],
])('a delivery that comes into the next route does not replace a route that is out: %s', async (status, vezes) => {
  const { confirmacoes, aplicar } = abrir(status);
  confirmacoes.digitar('AE1:12345678');
  await confirmacoes.pegar();
  expect(aplicar).toHaveBeenCalledTimes(vezes);
});

test.each([
  ['terminar', 'LIBERADA', 'conferir'],
  ['encerrar', 'CONFERIDA', 'encerrar'],
] as const)(
  'nobody leaves the store or closes the day with a stop that was not on their screen: %s',
  async (tocar, status, faz) => {
    const { confirmacoes, incluir, ...porta } = abrir(status);
    incluir('nova');
    await confirmacoes[tocar]();
    expect(porta[faz]).not.toHaveBeenCalled();
    await confirmacoes[tocar]();
    expect(porta[faz]).toHaveBeenCalledOnce();
  },
);
