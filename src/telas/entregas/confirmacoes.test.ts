import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { COMPROVANTE } from './comprovante-de-teste';
import { criarConfirmacoes } from './confirmacoes';
import type { Esperando, FilaDeEntregas, PortaDasEntregas } from './contrato';
import { andamentoInicial } from './estado';
import { projetarRota } from './modelo';
import { rotaDeTeste } from './rota-de-teste';

beforeEach(() => void vi.stubGlobal('navigator', { onLine: true }));
afterEach(() => void vi.unstubAllGlobals());

const abrir = (status: string, esperam: Esperando[] = []) => {
  const casca = contextoDeTeste();
  let registro = rotaDeTeste([], { status });
  let naLoja = registro;
  const fila: Partial<FilaDeEntregas> = { sincronizar: async () => {}, esperam: () => esperam };
  const conferir = vi.fn(async () => registro);
  const encerrar = vi.fn(async () => registro);
  const aplicar = vi.fn(async () => {});
  const sua = { result: 'ENTROU', reason: null, stop: 1, approvalRequestId: null, customerName: null };
  const pegar = async () => ({ ...sua, route: { ...registro, routeId: 'a da tarde' } });
  const confirmacoes = criarConfirmacoes({
    ...casca,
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
      casca.estado.aviso = aviso;
    },
    onde: async () => null,
    tudoNaFila: async () => {},
  });
  const incluir = (deliveryId: string) => {
    naLoja = rotaDeTeste([{ deliveryId }], { status });
  };
  return { confirmacoes, conferir, encerrar, aplicar, incluir, estado: casca.estado };
};

const comprovante = (recusa: string | null): Esperando => {
  return { tipo: 'comprovante', de: 'p', corpo: COMPROVANTE, operationId: 'o', recusa };
};

test('a proof that the store has refused keeps no van at the door, but a day open', async () => {
  const recusado = comprovante('Não.');
  const deManha = abrir('LIBERADA', [recusado]);
  await deManha.confirmacoes.terminar();
  expect(deManha.conferir).toHaveBeenCalledOnce();
  const aNoite = abrir('CONFERIDA', [recusado]);
  await aNoite.confirmacoes.encerrar();
  expect(aNoite.encerrar).not.toHaveBeenCalled();
});

test('what has to be sent before a day ends is asked for until it has gone', async () => {
  const esperam = [comprovante(null)];
  const { confirmacoes, encerrar, estado } = abrir('CONFERIDA', esperam);
  await confirmacoes.encerrar();
  expect(encerrar).not.toHaveBeenCalled();
  expect(confirmacoes.jaEnviou(estado.aviso)).toBe(false);
  esperam.pop();
  expect(confirmacoes.jaEnviou(estado.aviso)).toBe(true);
});

test.each([
  ['LIBERADA', 1],
  ['CONFERIDA', 0],
])('a package that comes into the next route takes nobody off one that is out: %s', async (status, vezes) => {
  const { confirmacoes, aplicar } = abrir(status);
  confirmacoes.digitar('AE1:12345678');
  await confirmacoes.pegar();
  expect(aplicar).toHaveBeenCalledTimes(vezes);
});

test.each([
  ['terminar', 'LIBERADA', 'conferir'],
  ['encerrar', 'CONFERIDA', 'encerrar'],
] as const)(
  'nobody leaves or closes a day with a customer whom they have never seen: %s',
  async (tocar, status, faz) => {
    const { confirmacoes, incluir, ...porta } = abrir(status);
    incluir('nova');
    await confirmacoes[tocar]();
    expect(porta[faz]).not.toHaveBeenCalled();
    await confirmacoes[tocar]();
    expect(porta[faz]).toHaveBeenCalledOnce();
  },
);
