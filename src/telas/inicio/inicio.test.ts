/*
 * Runs the Home's controller against a mocked store and checks what it leaves in the shared
 * `casca`, how often it draws and which questions it asks. `montar` builds a controller with its
 * own context and mocks; a test then queues answers or failures and calls `atualizarPainel`,
 * `clique` or `abrir`. Much depends on the order of readings, because the controller remembers its
 * last complaint, the registers already announced and the one being looked for. Timers are fake,
 * so polling and slow answers move on when a test advances the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { comFuncoes, contextoDeTeste, painelDeTeste } from '../../casca/contexto-de-teste';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import type { CaixaAoVivo, PainelDoDia, ResumoDoCaixa, Sangria } from '../../porta/contrato';
import { FalhaDaLoja } from '../../porta/resultado';
import { criarControleInicio } from './inicio';

/**
 * An open register with no withdrawal data, so it raises no toast unless `mudanca` adds some. Its
 * session id follows from its number: '1' becomes `s1`, the id that the expectations look for.
 */
const caixa = (numero: string, mudanca: Partial<CaixaAoVivo> = {}): CaixaAoVivo => ({
  cashSessionId: `s${numero}`,
  numero,
  operador: null,
  estado: 'ABERTO',
  total: '10.00',
  vendas: 1,
  abertoEm: null,
  ultimaVenda: null,
  pendencia: null,
  ...mudanca,
});
/**
 * 412.50 in cash against a limit of 400 puts a register over it. The toast writes the same amount
 * as R$ 412,50.
 */
const noLimite: { sangria: Sangria } = { sangria: { limite: '400', dinheiro: '412.50' } };

/**
 * The mocks answer well by default. A test that queues one failure with a `Once` method therefore
 * gets a good panel on the reading after it.
 */
const montar = (estado: Parameters<typeof contextoDeTeste>[0] = {}) => {
  const ctx = contextoDeTeste(estado);
  const porta = {
    painel: vi.fn<() => Promise<PainelDoDia>>(async () => painelDeTeste()),
    resumoCaixa: vi.fn<(id: string) => Promise<ResumoDoCaixa | null>>(async () => null),
    reconectar: vi.fn(async () => ({ ok: true, motivo: 'A loja respondeu.' })),
  };
  // `comLoja` gives the text back unchanged, so toasts can be compared word for word.
  // `avisamOutras` has to be true for the notice about a register of another store to appear.
  const inicio = criarControleInicio({ ...ctx, porta, comLoja: caixa => caixa, avisamOutras: () => true });
  return { ctx, porta, casca: ctx.casca, inicio };
};

beforeEach(() => {
  // Vitest runs the returned function after the test, which gives the real clock back.
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

const SEM_RESPOSTA = naoDeu('Sem resposta da loja agora. Tentando de novo…');
// The columns are a name, the failure of the first reading, the state it leaves, and how often the
// panel has been asked for after two attempts. The FORBIDDEN row expects 1: that refusal is final,
// so `podePainel` stops the second attempt before it reaches the store.
test.each([
  ['no answer', new FalhaDaLoja('x', 0), { lojaFora: 'fora', aviso: SEM_RESPOSTA }, 2],
  ['store server off', new FalhaDaLoja('x', 503), { lojaFora: 'fora', aviso: SEM_RESPOSTA }, 2],
  ['not for this person', new FalhaDaLoja('x', 403, 'FORBIDDEN'), { lojaFora: 'nao', aviso: null }, 1],
  [
    'out of hours',
    new FalhaDaLoja('Fora do horário.', 403, null, { access: 'OUT_OF_HOURS' }),
    { lojaFora: 'nao', aviso: naoDeu('Fora do horário.') },
    2,
  ],
  [
    'not from here',
    new FalhaDaLoja('Só na loja.', 403, 'DEVICE_IN_STORE_ONLY'),
    { lojaFora: 'nao', aviso: naoDeu('Só na loja.') },
    2,
  ],
  [
    'a clock that the person has to set',
    new FalhaDaLoja('Acerte a hora.', 401, 'CLOCK_SKEW'),
    { lojaFora: 'nao', aviso: naoDeu('Acerte a hora.') },
    2,
  ],
  [
    'device revoked',
    new FalhaDaLoja('Celular bloqueado.', 403, 'DEVICE_REVOKED'),
    { lojaFora: 'nao', aviso: naoDeu('Celular bloqueado.') },
    2,
  ],
])('a panel that fails with %s', async (_, falha, esperado, leituras) => {
  const { porta, casca, inicio } = montar();
  porta.painel.mockRejectedValueOnce(falha);
  await inicio.atualizarPainel();
  expect(casca).toMatchObject(esperado);
  await inicio.atualizarPainel();
  expect(porta.painel).toHaveBeenCalledTimes(leituras);
  expect(casca).toMatchObject({ lojaFora: 'nao', aviso: null });
});

test('a store that refuses each reading for the same reason says so once', async () => {
  const { porta, casca, inicio } = montar();
  porta.painel.mockRejectedValue(new FalhaDaLoja('Fora do horário.', 403, null, { access: 'OUT_OF_HOURS' }));
  await inicio.atualizarPainel();
  // The object itself is kept, for the check below is on identity: `queixar` returns early while
  // its own complaint with the same words is still on the line.
  const { aviso } = casca;
  await inicio.atualizarPainel();
  expect(aviso?.texto).toBe('Fora do horário.');
  // The same notice, for a new one would be read out again.
  expect(casca.aviso).toBe(aviso);
});

test('a store that answers again is no longer called silent, whatever screen is open', async () => {
  const { ctx, porta, inicio } = montar({ aba: 'mais' });
  porta.painel.mockRejectedValueOnce(new FalhaDaLoja('x', 0));
  await inicio.atualizarPainel();
  // A store that falls silent is drawn at once on Aprovar or the Home, but not on 'mais'.
  expect(ctx.desenhar).not.toHaveBeenCalled();
  await inicio.atualizarPainel();
  await inicio.atualizarPainel();
  // The second reading draws because the first figures came and the complaint went. The third
  // changes neither, so the count stays at 1.
  expect(ctx.desenhar).toHaveBeenCalledTimes(1);
});

test('a panel that comes back leaves newer news on the status line', async () => {
  const { porta, casca, inicio } = montar();
  porta.painel.mockRejectedValueOnce(new FalhaDaLoja('x', 0));
  await inicio.atualizarPainel();
  // The line now holds another object than the controller's complaint, so `respondeu` forgets the
  // complaint and leaves this notice alone.
  casca.aviso = deuCerto('Aprovado.');
  await inicio.atualizarPainel();
  expect(casca).toMatchObject({ lojaFora: 'nao', aviso: deuCerto('Aprovado.') });
});

test('a slow old failure does not undo a newer panel', async () => {
  const { porta, casca, inicio } = montar();
  porta.painel.mockImplementationOnce(async () => {
    await new Promise(r => setTimeout(r, 6000));
    throw new FalhaDaLoja('x', 0);
  });
  const velha = inicio.atualizarPainel();
  // This reading takes a newer turn, so `vale()` is false for the older one when it fails after 6
  // seconds, and `falhar` is not reached.
  await inicio.atualizarPainel();
  await vi.advanceTimersByTimeAsync(6000);
  await velha;
  expect(casca.lojaFora).toBe('nao');
});

test('figures asked for by whoever was in before are not shown to the next person', async () => {
  const { porta, casca, inicio } = montar();
  let responder = (_: PainelDoDia) => {};
  // The answer is held back until `responder` is called, which lets the person change while it is
  // on its way.
  porta.painel.mockReturnValueOnce(new Promise(r => (responder = r)));
  const daDona = inicio.atualizarPainel();
  Object.assign(casca, { pessoa: { ...casca.pessoa, painel: false } });
  // `entrar` discards the turns already given out, so the late panel is dropped instead of stored.
  inicio.entrar();
  responder(painelDeTeste());
  await daDona;
  expect(casca.painel).toBeNull();
});

test('each register warns once for each time it reaches its limit', async () => {
  const { ctx, porta, casca, inicio } = montar({ aba: 'mais', folha: { t: 'sair' } });
  // Reads one panel with these registers and returns the toast as action and text, or null. The
  // toast is cleared so that the next reading cannot return it again.
  const ler = async (...caixas: CaixaAoVivo[]) => {
    porta.painel.mockResolvedValueOnce(painelDeTeste({ caixas }));
    await inicio.atualizarPainel();
    const { toast } = casca;
    casca.toast = null;
    return toast && `${toast.acao} ${toast.corpo}`;
  };
  // A failed reading brings no panel, so the next one still counts as the first.
  porta.painel.mockRejectedValueOnce(new FalhaDaLoja('x', 0));
  await inicio.atualizarPainel();
  // The first panel is drawn even behind a sheet. A register that it already finds over its limit is no news: no toast.
  expect(await ler(caixa('1', noLimite), caixa('2'))).toBeNull();
  expect(ctx.desenhar).toHaveBeenCalledTimes(1);

  expect(await ler(caixa('1', noLimite), caixa('2'))).toBeNull();
  // Two registers cross the limit together. The toast names the first, `s2`, but `marcarSangrias`
  // notes `s3` as well, so the next reading says nothing about it.
  expect(await ler(caixa('1', noLimite), caixa('2', noLimite), caixa('3', noLimite))).toBe(
    'sangria-caixa:s2 Caixa 2 — efetuar sangria — dinheiro em caixa R$ 412,50. O caixa continua vendendo.',
  );
  expect(await ler(caixa('1'), caixa('2', noLimite), caixa('3', noLimite))).toBeNull();
  // Register 1 was under its limit in the reading before and so left the noted set; over it again,
  // it counts as new.
  expect(await ler(caixa('1', noLimite))).toContain('sangria-caixa:s1');
  // One draw for the first panel and one for each of the two toasts. Behind the open sheet the
  // quiet readings draw nothing.
  expect(ctx.desenhar).toHaveBeenCalledTimes(3);
});

test.each([
  [{ sangriaPct: 94 }, null],
  [{ sangriaPct: 96 }, 'Caixa 1 · 96% do limite · atenção'],
  [{ sangria: { limite: null, dinheiro: null } }, 'Caixa 1 chegou ao limite. O caixa continua vendendo.'],
])('in the percentage mode a register with %o says %s, without money', async (dados, corpo) => {
  // A panel has to be there already: otherwise this reading would be the first, and the register
  // would be noted without a toast.
  const { porta, casca, inicio } = montar({ pessoa: comFuncoes({ sangria: 'PERCENTUAL' }), painel: painelDeTeste() });
  porta.painel.mockResolvedValue(painelDeTeste({ caixas: [caixa('1', dados)] }));
  await inicio.atualizarPainel();
  expect(casca.toast?.corpo ?? null).toBe(corpo);
  expect(`${inicio.corpo()}${inicio.quadro()}`).not.toMatch(/412|sangria — /);
});

test('what the person may not see is not drawn, neither as zero nor as a way in', async () => {
  const { porta, inicio } = montar({ pessoa: comFuncoes({ 'inicio.valores': false, 'inicio.qtdVendas': false }) });
  const oculto = { vendasHoje: null, numeroVendas: null, ticketMedio: null };
  porta.painel.mockResolvedValue(painelDeTeste({ ...oculto, caixas: [caixa('1', { total: null, vendas: null })] }));
  await inicio.atualizarPainel();
  expect(inicio.corpo()).toContain('Caixa 1');
  // `data-acao` is among the forbidden words because a register whose summary the person may not
  // open is drawn as a plain card.
  expect(inicio.corpo()).not.toMatch(/R\$|Vendas hoje|vendas|data-acao/);
});

test('a Home with everything switched off says so', () => {
  const nada = { 'inicio.valores': false, 'inicio.qtdVendas': false, 'inicio.caixas': false, sangria: 'NAO' } as const;
  // The panel is there, so the sentence comes from both halves being blank, not from a refusal.
  expect(montar({ pessoa: comFuncoes(nada), painel: painelDeTeste() }).inicio.corpo()).toContain('não aparece');
});

test('a register’s summary is asked for only while its sheet is open, and outlives a failure', async () => {
  const { porta, casca, inicio } = montar({ painel: painelDeTeste({ caixas: [caixa('1'), caixa('2')] }) });
  inicio.clique('caixa', 's1');
  await vi.advanceTimersByTimeAsync(0);
  expect(casca.folha).toMatchObject({ t: 'caixa', numero: '1', r: null, erro: false });
  porta.resumoCaixa.mockRejectedValueOnce(new FalhaDaLoja('x', 0));
  await vi.advanceTimersByTimeAsync(10_000);
  // A failure sets `erro` and leaves the last summary in place.
  expect(casca.folha).toMatchObject({ r: null, erro: true });

  inicio.clique('caixa', 's2');
  await vi.advanceTimersByTimeAsync(10_000);
  casca.folha = null;
  // Taking the sheet away does not end the polling by itself; `montar` does, once it finds no
  // register sheet open.
  inicio.montar();
  await vi.advanceTimersByTimeAsync(60_000);
  // Two questions for each register, one on opening and one 10 seconds later. Opening `s2` ended
  // the polling of `s1`, and the last 60 seconds add none.
  expect(porta.resumoCaixa.mock.calls.map(([id]) => id)).toEqual(['s1', 's1', 's2', 's2']);
});

test('a notice opens its register over the open screen, or with the first panel that has it while the person waits', async () => {
  const { porta, casca, inicio } = montar({ aba: 'mais', painel: painelDeTeste() });
  porta.painel.mockResolvedValue(painelDeTeste({ caixas: [caixa('1', noLimite)] }));
  // The reading that `abrir` starts stays unanswered, so it is the next one that opens the sheet.
  porta.painel.mockReturnValueOnce(new Promise(() => {}));
  inicio.abrir('s1');
  await inicio.atualizarPainel();
  // The register is over its limit, yet there is no toast: it is the one the person is being led
  // to.
  expect(casca).toMatchObject({ aba: 'inicio', folha: { t: 'caixa', cashSessionId: 's1' }, toast: null });

  inicio.abrir('s1');
  casca.aba = 'mais';
  // The person has left the Home, so `montar` gives up the search and the panel that follows opens
  // nothing.
  inicio.montar();
  await inicio.atualizarPainel();
  expect(casca.folha).toBeNull();

  // A form may be half filled in.
  const sub = { t: 'etiquetas' } as const;
  casca.sub = sub;
  // The register is in the panel already, so `abrir` returns before it would close the form.
  inicio.abrir('s1');
  expect(casca).toMatchObject({ sub, folha: { t: 'caixa' } });

  // This id is not in the panel, so `abrir` goes to the Home and reads again. That panel lacks it
  // too, and the search ends with a notice.
  inicio.abrir('de-outra-loja');
  await vi.advanceTimersByTimeAsync(0);
  expect(casca.aviso).toEqual(recado('Este caixa já fechou ou é de outra loja.'));
});

test('what has just been told is read before a silent store takes its place', async () => {
  const aprovado = deuCerto('Aprovado.');
  const { porta, casca, inicio } = montar({ aviso: aprovado });
  porta.painel.mockRejectedValue(new FalhaDaLoja('x', 0));
  await inicio.atualizarPainel();
  expect(casca.aviso).toBe(aprovado);
  // The first failure noted "Aprovado." as already told. It is no longer news, so this one may
  // replace it.
  await inicio.atualizarPainel();
  expect(casca.aviso).toEqual(SEM_RESPOSTA);
});

test('whoever waits for requests sees that the store is silent, also after going elsewhere and back', async () => {
  const { ctx, porta, casca, inicio } = montar({ aba: 'aprovar', painel: painelDeTeste() });
  porta.painel.mockRejectedValue(new FalhaDaLoja('x', 0));
  await inicio.atualizarPainel();
  await inicio.atualizarPainel();
  expect(ctx.desenhar).toHaveBeenCalledTimes(1);
  // Clearing the line stands for going elsewhere. The next failure finds its complaint gone and
  // makes a new one, which is drawn; the second failure changed nothing and was not.
  casca.aviso = null;
  await inicio.atualizarPainel();
  expect(ctx.desenhar).toHaveBeenCalledTimes(2);
  // Every later panel may name other registers that are over their limit.
  porta.painel.mockImplementation(async () => painelDeTeste());
  await inicio.atualizarPainel();
  await inicio.atualizarPainel();
  expect(ctx.desenhar).toHaveBeenCalledTimes(4);
});

test('reconnecting runs once, says why it failed and keeps the offer', async () => {
  const { porta, casca, inicio } = montar({ lojaFora: 'fora', aviso: SEM_RESPOSTA });
  porta.reconectar.mockResolvedValueOnce({ ok: false, motivo: 'Sem internet.' });
  inicio.clique('reconectar-loja');
  // The first tap has already set `lojaFora` to 'reconectando', so this one is ignored.
  inicio.clique('reconectar-loja');
  await vi.advanceTimersByTimeAsync(0);
  expect(porta.reconectar).toHaveBeenCalledTimes(1);
  // The store is already 'fora' and the reason stands on the line, so this failure does not put
  // the general sentence over it.
  porta.painel.mockRejectedValueOnce(new FalhaDaLoja('x', 0));
  await inicio.atualizarPainel();
  expect(casca).toMatchObject({ lojaFora: 'fora', aviso: naoDeu('Sem internet.') });
  inicio.clique('reconectar-loja');
  await vi.advanceTimersByTimeAsync(0);
  // Success also reads the panel again. Its answer leaves the good news standing, for that is not
  // a complaint.
  expect(casca).toMatchObject({ lojaFora: 'nao', aviso: deuCerto('A loja respondeu.') });
});
