/*
 * Checks when a courier may leave the store, close the day, take over a delivery or ask the
 * manager, and when a tap must be held back. Everything runs against a fake port and two copies of
 * the route: `registro` on the phone and `naLoja` at the store. Tests change the store's copy or
 * the waiting sends between taps, then look at the calls made, the notice and vista().
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, pendente } from '../../casca/contexto-de-teste';
import { nadaEmCurso } from '../../kit/em-curso';
import { FalhaDaLoja } from '../../porta/resultado';
import { COMPROVANTE } from './comprovante-de-teste';
import { criarConfirmacoes } from './confirmacoes';
import type { Esperando, FilaDeEntregas, PortaDasEntregas, SituacaoDaAprovacao } from './contrato';
import { andamentoInicial } from './estado';
import { projetarRota } from './modelo';
import { criarPedidos } from './pedidos';
import { rotaDeTeste } from './rota-de-teste';

// The tests run as if the device were online; the stub is taken away after each one.
beforeEach(() => void vi.stubGlobal('navigator', { onLine: true }));
afterEach(() => void vi.unstubAllGlobals());

/**
 * `esperam` is handed on as the same array, so a test can empty it later. `resto` is spread last
 * into the port and so replaces the default answers.
 */
const abrir = (status: string, esperam: Esperando[] = [], resto: Partial<PortaDasEntregas> = {}) => {
  const ctx = contextoDeTeste();
  const e = andamentoInicial();
  let registro = rotaDeTeste([], { status });
  let naLoja = registro;
  const fila: Partial<FilaDeEntregas> = { sincronizar: async () => {}, esperam: () => esperam };
  const conferir = vi.fn(async () => registro);
  const encerrar = vi.fn(async () => registro);
  const aplicar = vi.fn(async () => {});
  const sua = { result: 'ENTROU', reason: null, stop: 1, approvalRequestId: null, customerName: null };
  // The answer carries a route with another id, which stands for the courier's next route.
  const pegar = async () => ({ ...sua, route: { ...registro, routeId: 'a da tarde' } });
  const confirmacoes = criarConfirmacoes({
    ...ctx,
    e,
    pedidos: criarPedidos(ctx),
    porta: { fila, conferir, encerrar, pegar, ...resto } as Partial<PortaDasEntregas> as PortaDasEntregas,
    registro: () => registro,
    rota: () => projetarRota(registro),
    aplicar,
    pegou() {},
    // Only this brings the store's copy to the phone. A stop added by `incluir` stays unseen until
    // the code under test rereads.
    reler: async () => {
      registro = naLoja;
      return { erro: null, aviso: null };
    },
    irPara() {},
    mostrarRecusas() {},
    // Notices land in `casca.aviso`, where a test can pick up the very object; jaEnviou is later
    // asked about it.
    avisar: aviso => {
      ctx.casca.aviso = aviso;
    },
    onde: async () => null,
    tudoNaFila: async () => {},
  });
  const incluir = (deliveryId: string) => {
    naLoja = rotaDeTeste([{ deliveryId }], { status });
  };
  return { confirmacoes, e, conferir, encerrar, aplicar, incluir, casca: ctx.casca };
};

/**
 * A null `recusa` means the proof is still waiting to be sent; a text means the store refused it.
 */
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
  // Emptying the shared array plays the part of a successful send. The notice is the same as
  // before, and only the queue has changed.
  esperam.pop();
  expect(confirmacoes.jaEnviou(casca.aviso)).toBe(true);
});

test('whoever leaves the app right after “Encerrar o dia” is told why the store has not closed it', async () => {
  const { confirmacoes, encerrar } = abrir('CONFERIDA');
  encerrar.mockRejectedValue(new FalhaDaLoja('Fora do seu horário.', 403));
  // Deliberately not awaited: nadaEmCurso has to wait for the running request and hand back its
  // failure as text.
  void confirmacoes.encerrar();
  expect(await nadaEmCurso()).toBe('Fora do seu horário.');
});

// The number is how often the received route is applied: once while the courier has not left,
// never while the current route is out.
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
    // The rest object holds the `conferir` and `encerrar` mocks, so `faz` can pick the one that
    // belongs to the tapped action.
    const { confirmacoes, incluir, ...porta } = abrir(status);
    incluir('nova');
    // The first tap discovers the new stop and must not go through. By the second tap the reread
    // route already contains it, so nothing is new and the call is made.
    await confirmacoes[tocar]();
    expect(porta[faz]).not.toHaveBeenCalled();
    await confirmacoes[tocar]();
    expect(porta[faz]).toHaveBeenCalledOnce();
  },
);

test('a colleague’s delivery is asked for once, and nobody who leaves the app waits for the manager’s decision', async () => {
  const sua = { reason: null, route: null, stop: null, customerName: null };
  const pegar = vi.fn(async () => ({ ...sua, result: 'PEDIU_APROVACAO', approvalRequestId: 'q' }));
  // This decision never arrives. If nadaEmCurso waited for it, the test would hang instead of
  // reaching its last line.
  const { confirmacoes } = abrir('CONFERIDA', [], { pegar, aprovacao: () => new Promise(() => {}) });
  confirmacoes.digitar('AE1:12345678');
  await confirmacoes.pegar();
  // The second tap comes while the first is still busy with 'en-claim', and must not send another
  // request.
  void confirmacoes.pegar();
  expect(confirmacoes.vista().ocupado).toBe('en-claim');
  await nadaEmCurso();
  expect(pegar).toHaveBeenCalledOnce();
});

test('what the manager was asked about a missing stub is found at its stop, though the answer came at the next one', async () => {
  const pedido = { requestId: 'q', state: 'PENDING', approvalId: null };
  const { resposta, responder } = pendente<SituacaoDaAprovacao>();
  const { confirmacoes, e } = abrir('CONFERIDA', [], { pedirAprovacao: () => resposta });
  Object.assign(e, { tela: 'comprovante', paradaId: 'a' });
  void confirmacoes.pedirCanhoto();
  // The courier moves on before the answer is there, so it has to be kept for stop `a`, where the
  // question was asked.
  e.paradaId = 'b';
  responder(pedido);
  await assentar();
  expect(confirmacoes.vista().pedido).toBeNull();
  // Back at `a` the request shows again, even on the other screen: the stop decides, not the
  // screen.
  Object.assign(e, { tela: 'ocorrencia', paradaId: 'a' });
  expect(confirmacoes.vista().pedido).toEqual(pedido);
});

test('a request that the store no longer has can be made again', async () => {
  const { confirmacoes } = abrir('CONFERIDA', [], {
    pedirAprovacao: async () => ({ requestId: 'q', state: 'PENDING', approvalId: null }),
    // With REQUEST_NOT_FOUND the stored request must be dropped; otherwise the courier would keep
    // looking at one that can no longer be decided.
    aprovacao: async () => Promise.reject(new FalhaDaLoja('Não existe mais.', 404, 'REQUEST_NOT_FOUND')),
  });
  await confirmacoes.pedirCarga();
  expect(confirmacoes.vista().pedido).not.toBeNull();
  await confirmacoes.consultar();
  expect(confirmacoes.vista().pedido).toBeNull();
});
