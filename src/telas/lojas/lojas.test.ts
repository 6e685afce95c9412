/*
 * Runs the controller of several stores against mocked ones on a faked clock, and checks what is
 * asked of each store, what is drawn and why a request is missing. montar builds the context,
 * enters and moves the clock on by 200 ms, so that the list and the first readings are in before a
 * test goes on. It hands back the mocks of Norte and Sul, whose answers a test swaps before it
 * starts the next round.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { comFuncoes, contextoDeTeste, painelDeTeste, pedidoAberto } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { naoDeu } from '../../kit/aviso';
import type { LojaPareada, PedidoDeAprovacao, PortaDaLoja } from '../../porta/contrato';
import type { FonteDosPedidos } from '../../porta/fonte-dos-pedidos';
import { FalhaDaLoja } from '../../porta/resultado';
import { criarControleLojas } from './lojas';

const pedido = (requestId: string, pedidoEm = '2026-03-07T14:00:00Z'): PedidoDeAprovacao => ({
  requestId,
  acao: 'ITEM_REMOVE',
  caixa: 'Caixa 1',
  operador: 'Davi',
  valor: null,
  motivo: '',
  pedidoEm,
  venceEm: '2026-03-07T15:00:00Z',
  assunto: { descricao: null, itens: null, maisLinhas: 0, linhas: [] },
  pedidosHojeDoOperador: 1,
});

/**
 * Status 0 lies outside 400 to 499, so the controller takes this for silence and keeps the list it
 * had; a 404 counts as a refusal.
 */
const SILENCIO = new FalhaDaLoja('Sem resposta.', 0, 'STORE_OFFLINE');

const criarLoja = () => ({
  painel: vi.fn(async () => painelDeTeste()),
  pedidos: vi.fn(async () => [pedido('norte-1')]),
  decidir: vi.fn<PortaDaLoja['decidir']>(async () => ({ ok: true, data: null })),
  abastecimento: () => Promise.reject(new Error()),
});

const listada = (id: string, atual = false): LojaPareada => ({ id, nome: id, online: true, atual, legado: false });

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-07T14:30:00Z') });
  // Vitest runs the function that the hook returns after each test, so the real clock comes back
  // even when a test fails.
  return () => vi.useRealTimers();
});

/** The open store is Centro; Norte and Sul are read beside it. */
const montar = async (
  estado: Parameters<typeof contextoDeTeste>[0] = {},
  mesmaPessoa = true,
  semLista?: FalhaDaLoja,
  deOutraEmpresa: LojaPareada[] = [],
) => {
  const ctx = contextoDeTeste({
    painel: painelDeTeste(),
    pedidos: [pedido('centro-1', '2026-03-07T13:00:00Z')],
    ...estado,
  });
  const outras = { Norte: criarLoja(), Sul: criarLoja() };
  outras.Sul.pedidos.mockResolvedValue([]);
  const daLoja = vi.fn((id: string) => (id === 'Norte' || id === 'Sul' ? outras[id] : null));
  const listar = vi.fn(async () => [listada('Centro', true), listada('Norte'), listada('Sul')]);
  // Only the first listing fails; a later one gets the three stores.
  if (semLista) listar.mockRejectedValueOnce(semLista);
  const lojas = criarControleLojas({
    ...ctx,
    porta: {
      lojas: {
        listar,
        salvas: { listar: async () => deOutraEmpresa, abrir: async () => false },
        selecionar: async () => false,
        descartar() {},
        mesmaPessoa: async () => mesmaPessoa,
        daLoja,
      },
    },
    inicio: { podePainel: () => true, recusa: () => null, atualizarPainel() {} },
    podeAprovar: () => ctx.ligada('aprovar'),
  });
  // This source finds no request by its id, so each search goes on to the other stores and to the
  // reasons for an absence.
  const daqui: FonteDosPedidos = {
    lista: () => ctx.casca.pedidos,
    achar: () => 'acabou',
  };
  const passar = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  lojas.entrar();
  // Has to be read before the clock moves: once the listing is in, the Home no longer waits and
  // this would be false.
  const esperandoTodas = lojas.esperandoTodas();
  await passar(200);
  return { esperandoTodas, ctx, lojas, fonte: lojas.comOutras(daqui), listar, daLoja, passar, ...outras };
};

const resumo = (m: { lojas: Awaited<ReturnType<typeof montar>>['lojas'] }) => String(m.lojas.partes(false)?.resumo);

test('who has had several stores before is shown, while these are listed, nothing that the Home of all would take away', async () => {
  vi.stubGlobal('localStorage', armazemDeTeste());
  // The first login finds no stored view, but stores one as soon as three stores are listed; the
  // second login reads it.
  const logins = [await montar(), await montar()];
  vi.unstubAllGlobals();
  expect(logins.map(m => m.esperandoTodas)).toEqual([false, true]);
});

test('a silent store delays no other, and one that refuses says why', async () => {
  const m = await montar();
  m.Norte.painel.mockReturnValue(new Promise(() => {}));
  m.Sul.painel.mockRejectedValue(new FalhaDaLoja('Fora do seu horário.', 403, null, { access: 'OUT_OF_HOURS' }));
  for (let i = 0; i < 3; i++) {
    m.lojas.atualizar();
    await m.passar(5000);
  }
  // One reading of each came from montar. Norte's second never settles and no third is started
  // beside it, while Sul is asked in all three rounds: 1 + 3 = 4.
  expect([m.Norte.painel, m.Sul.painel].map(p => p.mock.calls.length)).toEqual([2, 4]);
  expect(resumo(m)).toContain('Fora do seu horário.');
  expect(resumo(m)).not.toContain('offline');
});

test('what waits in a store that falls silent can be decided no longer than its figures are live', async () => {
  const m = await montar();
  const calar = () => new Promise<never>((_, falhar) => setTimeout(falhar, 8000, SILENCIO));
  m.Norte.painel.mockImplementation(calar);
  m.Norte.pedidos.mockImplementation(calar);
  m.lojas.atualizar();
  await m.passar(8000);
  // Norte has listed this request before, so it counts as its owner. As its last answer was not a
  // good one, the request is neither offered for a decision nor called gone.
  expect(m.fonte.achar('norte-1')).toBe('sem-resposta');
});

test('a round of readings is drawn once, and waits for no silent store', async () => {
  const m = await montar();
  const { desenhar } = m.ctx;
  vi.mocked(desenhar).mockClear();
  m.Sul.pedidos.mockImplementation(() => new Promise(pronto => setTimeout(pronto, 600, [])));
  m.lojas.atualizar();
  await m.passar(2000);
  // Sul's requests come after 600 ms, within the 2000 ms for which answers are gathered, so the
  // earlier ones wait for them.
  expect(desenhar).toHaveBeenCalledTimes(1);

  m.Sul.painel.mockRejectedValueOnce(SILENCIO).mockReturnValue(new Promise(() => {}));
  m.lojas.atualizar();
  await m.passar(2000);
  vi.mocked(desenhar).mockClear();
  m.lojas.atualizar();
  await m.passar(0);
  // The clock has not moved, so the 2000 ms timer can't have fired: Sul, silent in the round
  // before, is not waited for.
  expect(desenhar).toHaveBeenCalledTimes(1);
});

test('a store that leaves the list leaves the open picker too, or a tap would open its neighbour', async () => {
  const m = await montar();
  m.lojas.clique('lojas-seletor');
  vi.mocked(m.ctx.desenhar).mockClear();
  m.listar.mockResolvedValue([listada('Centro', true), listada('Sul')]);
  void m.lojas.listar();
  await m.passar(1000);
  expect(m.ctx.desenhar).toHaveBeenCalled();
  expect(m.lojas.loja(1)?.nome).toBe('Sul');
});

test('each request is decided by its own store, and no older answer brings it back', async () => {
  const m = await montar();
  expect(m.fonte.lista().map(p => p.caixa)).toEqual(['Centro · Caixa 1', 'Norte · Caixa 1']);
  const achado = m.fonte.achar('norte-1');
  if (typeof achado === 'string') throw new Error(achado);
  // This reading sets out before the decision, so its answer still holds norte-1. tirar enters the
  // id in decididos, or the late answer would list it again.
  m.lojas.atualizar();
  expect(await achado.decidir('APROVAR', null)).toMatchObject({ ok: true });
  achado.tirar();
  await m.passar(1000);
  expect(m.Norte.decidir.mock.calls).toEqual([['norte-1', 'APROVAR', null]]);
  expect(m.fonte.achar('norte-1')).toBe('acabou');

  // The store is no longer in the list: the decision is refused, and sent to no store.
  m.daLoja.mockReturnValue(null);
  expect(await achado.decidir('APROVAR', null)).toMatchObject({ ok: false });
});

test('a request that the open store lacks is gone only when the others have said so', async () => {
  const m = await montar();
  // With one store shown, atualizar asks the others only while a request is looked for, so the
  // readings below hang on the search that montar starts.
  m.lojas.verSoUma();
  const abrir = async (id: string) => {
    m.ctx.casca.sub = pedidoAberto(id);
    m.lojas.montar();
    const antes = m.fonte.achar(id);
    await m.passar(1000);
    return [antes, m.fonte.achar(id)];
  };
  // Only an answer to a question asked after the search began counts, so the empty list that Sul
  // gave earlier leaves sul-7 at buscando.
  expect(await abrir('sul-7')).toEqual(['buscando', 'acabou']);
  m.Sul.pedidos.mockResolvedValue([pedido('sul-8')]);
  expect(await abrir('sul-8')).toMatchObject(['buscando', { pedido: { caixa: 'Sul · Caixa 1' } }]);
  m.Sul.pedidos.mockRejectedValue(SILENCIO);
  m.lojas.atualizar();
  await m.passar(1000);
  expect(m.fonte.achar('sul-8')).toBe('sem-resposta');
  expect(await abrir('sul-9')).toEqual(['buscando', 'sem-resposta']);
});

test('while the list of stores has not come, a request that the open store lacks is not gone', async () => {
  // Silence leaves the list null, so other stores may still turn up; a 404 makes it empty, and
  // nobody is left to ask.
  for (const [falha, ausencia] of [
    [SILENCIO, 'buscando'],
    [new FalhaDaLoja('Sem lista.', 404), 'acabou'],
  ] as const) {
    const m = await montar({ sub: pedidoAberto('sul-7') }, true, falha);
    expect(m.fonte.achar('sul-7')).toBe(ausencia);
  }
});

test.each([
  ['asks all stores of the device', true, [], 'acabou'],
  ['is not the owner’s', false, [], 'desconhecido'],
  ['is at one of two companies', true, [listada('Outra')], 'desconhecido'],
])('a request that no list ever had, while the login %s', async (_, mesma, deOutraEmpresa, ausencia) => {
  const m = await montar({ avisados: new Set(['centro-0']) }, mesma, undefined, deOutraEmpresa);
  await m.lojas.verAparelho();
  // centro-0 is in avisados, so the open store's own word is enough. x was in no list, so it
  // depends on whether the device has stores that this login can't ask.
  expect([m.fonte.achar('centro-0'), m.fonte.achar('x')]).toEqual(['acabou', ausencia]);
});

test.each([
  ['while somebody else than the paired person is in', {}, false],
  ['for a person who may not see the whole Home', { pessoa: comFuncoes({ 'inicio.valores': false }) }, true],
  ['for whom the stores are switched off', { pessoa: comFuncoes({ 'lojas.minhas': false }) }, true],
])('no other store is asked for anything %s', async (_, estado, mesma) => {
  const m = await montar(estado, mesma);
  m.lojas.atualizar();
  // An open request that the open store lacks would start a search, but not here: the first case
  // ends with an empty list, the others are not permitted to list.
  m.ctx.casca.sub = pedidoAberto('x');
  m.lojas.montar();
  await m.passar(1000);
  expect(m.daLoja).not.toHaveBeenCalled();
  expect(m.lojas.partes(false)).toBeNull();
});

test('without the function to approve, only figures are asked for', async () => {
  const m = await montar({ pessoa: comFuncoes({ aprovar: false }), pedidos: [] });
  expect([m.Norte.painel.mock.calls.length, m.Norte.pedidos.mock.calls.length]).toEqual([1, 0]);
  expect(resumo(m)).not.toContain('aba:aprovar');
});

test('what went wrong with one store is not told over the Home of all', async () => {
  const { ctx, lojas } = await montar({ aviso: naoDeu('A loja não foi confirmada. Atualize a lista.') });
  // Choosing the view goes through verInicio, which clears the notice together with the sheet and
  // the screen on top.
  lojas.clique('lojas-vista');
  expect(ctx.casca.aviso).toBeNull();
});
