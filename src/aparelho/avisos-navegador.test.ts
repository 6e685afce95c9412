/*
 * Runs the browser's notices against stubbed globals, without a real worker or push service. Each
 * test sets the permission, worker and user agent through `abrirPagina` before it calls
 * `avisosDoNavegador`, which looks at the device and the browser's features as soon as it is
 * called. The answers of `situacao` and `ativar` are then compared.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { avisosDoNavegador } from './avisos-navegador';

const ANDROID = 'Mozilla/5.0 (Linux; Android 14) Chrome/126.0 Mobile';
const subscribe = vi.fn(async () => ({ endpoint: 'https://push.example/1' }));
const pronto = Promise.resolve({ pushManager: { getSubscription: async () => null, subscribe } });
/**
 * `requestPermission` answers with the permission already set, so "default" stands for a question
 * closed without a choice.
 */
const abrirPagina = (permissao: NotificationPermission, ready: Promise<unknown> = pronto, userAgent = ANDROID) => {
  vi.stubGlobal('navigator', { userAgent, serviceWorker: { ready } });
  vi.stubGlobal('Notification', { permission: permissao, requestPermission: async () => permissao });
};
beforeEach(() => {
  subscribe.mockClear();
  vi.stubGlobal('PushManager', class {});
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
});

/**
 * Never settles, so only the 5 ms of `esperaSwMs` can end the wait for the worker.
 */
const nunca = new Promise(() => {});
test.each([
  ['without a key', { chavePublica: async () => null }, pronto, 'ligados na nuvem (HTTP 404).'],
  ['without a worker', {}, nunca, 'ícone da Tela de Início.'],
  ['refused by the cloud', { registrar: async () => false }, pronto, 'este celular para os avisos (HTTP 404).'],
])('the person reads why notices could not be switched on: %s', async (_, opcoes, ready, fim) => {
  abrirPagina('granted', ready);
  const avisos = avisosDoNavegador({
    registrar: async () => true,
    chavePublica: async () => 'BNbx',
    diagnostico: () => 'HTTP 404',
    esperaSwMs: 5,
    ...opcoes,
  });
  const r = await avisos?.ativar();
  // Only the end of the sentence is compared, where the diagnosis stands. A success would yield
  // false here and fail the test.
  expect(r && !r.ok && r.motivo.slice(-fim.length)).toBe(fim);
});

test.each([
  [ANDROID, 'Os avisos ainda não foram ligados'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X)', 'O iPhone não perguntou'],
])('the person closed the question about notices without an answer, on %s', async (aparelho, comeco) => {
  abrirPagina('default', pronto, aparelho);
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  const r = await avisosDoNavegador({ registrar: async () => true, chavePublica: async () => 'BNbx' })?.ativar();
  expect(r && !r.ok && r.motivo).toContain(comeco);
});

test('a subscription that the browser refuses is told with its reason', async () => {
  abrirPagina('granted');
  // Fails one call only; `subscribe` works again afterwards.
  subscribe.mockRejectedValueOnce(new DOMException('push service error', 'AbortError'));
  const avisos = avisosDoNavegador({ registrar: async () => true, chavePublica: async () => 'BNbx' });
  expect(await avisos?.ativar()).toMatchObject({
    codigo: 'INSCRICAO',
    motivo: expect.stringMatching(/tente de novo \(AbortError: push service error\)\.$/),
  });
});

test('a registration is repeated until it holds, and then no more', async () => {
  abrirPagina('granted');
  const registrar = vi.fn(async () => true).mockResolvedValueOnce(false);
  const avisos = avisosDoNavegador({ registrar, chavePublica: async () => 'BNbx' });
  // The cloud refuses the first registration, so the second `situacao` tries again; that one
  // holds, and the third adds no call.
  for (const vezes of [1, 2, 2]) {
    expect(await avisos?.situacao()).toBe('ATIVO');
    // `situacao` answers before its registration is done; a turn of the timer queue lets that
    // finish before the calls are counted.
    await new Promise(r => setTimeout(r));
    expect(registrar).toHaveBeenCalledTimes(vezes);
  }
});

test('an iPhone gives notices only to the app on its Home Screen', async () => {
  abrirPagina('default', pronto, 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X)');
  const opcoes = { registrar: async () => true, chavePublica: async () => 'BNbx' };
  expect(await avisosDoNavegador(opcoes)?.situacao()).toBe('INDISPONIVEL');
  // A new object is needed after this change, since the Home Screen check is made when the object
  // is created.
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  expect(await avisosDoNavegador(opcoes)?.situacao()).toBe('PEDIR');
});
