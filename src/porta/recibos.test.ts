/*
 * Checks when a repeated write keeps its `operationId` and when it gets a new one. Each test opens
 * one or more pages over a stubbed `localStorage`, queues the store's answers and compares the ids
 * that were sent. Pages in one test share the storage and the clock `agora`, which moves only when
 * a test moves it, so a second page stands for a reload.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { armazemDeTeste } from '../kit/armazem-de-teste';
import type { Objeto } from '../kit/objeto';
import type { OpcoesDeEscrita } from './nuvem';
import { criarRecibos, digital, RECIBO_ESPERA_MS } from './recibos';
import { FalhaDaLoja } from './resultado';

const REGISTRO = { nuvem: 'https://n', organizacao: 'o', deviceId: 'd', loja: '', pessoa: '', pareadoEm: '' };
const HORA = 60 * 60_000;
/**
 * The reason makes `desfecho` answer 'talvez-feita', so the receipt stays.
 */
const SEM_RESPOSTA = new FalhaDaLoja('sem resposta', 0, 'STORE_OFFLINE');
const ESPERE = /A confirmação anterior não chegou/;

/** A page of the app, and a store that answers what the test queues: an error, or else success. */
const abrirPagina = () => {
  const enviados: Objeto[] = [];
  const respostas: (Error | null)[] = [];
  const { escrever } = criarRecibos({
    agora: () => new Date(agora),
    registro: async () => REGISTRO,
    chamar: async <T>(_metodo: string, _rota: string, corpo: Objeto = {}) => {
      enviados.push(corpo);
      // An empty queue gives undefined and counts as success. The second send that `escrever`
      // makes by itself after a refused approval relies on this.
      const erro = respostas.shift();
      if (erro) throw erro;
      return 'feito' as T;
    },
  });
  return {
    enviados,
    ids: () => enviados.map(e => e.operationId),
    /** Writes, and answers what the person would be told. */
    escrever: (dados: Objeto, resposta: Error | null = null, opcoes: Partial<OpcoesDeEscrita> = {}) => {
      // One answer is queued for each write. A write that is held back never reaches `chamar`, so
      // its answer stays in the queue for the next one.
      respostas.push(resposta);
      return escrever('/r', dados, { visto: null, ...opcoes }).catch((e: Error) => e.message);
    },
  };
};

let agora = 0;
beforeEach(() => {
  // A fixed start makes the age of each receipt exact.
  agora = Date.UTC(2026, 2, 7);
  vi.stubGlobal('localStorage', armazemDeTeste());
});
afterEach(() => vi.unstubAllGlobals());

test('a repeat after a lost answer is the same operation, also after a reload', async () => {
  const antes = abrirPagina();
  expect(await antes.escrever({ q: 1 }, SEM_RESPOSTA)).toBe('sem resposta');
  // Another action waits for the first one's fate, but not for ever.
  expect(await antes.escrever({ q: 2 })).toMatch(ESPERE);
  const depois = abrirPagina();
  expect(await depois.escrever({ q: 1 })).toBe('feito');
  expect(depois.enviados).toEqual(antes.enviados);
  // Settled: the same action is now a new one, for the first page too.
  await antes.escrever({ q: 1 });
  expect(new Set(antes.ids()).size).toBe(2);
  expect(localStorage).toEqual({});
});

const recusa = (status: number, reason: string | null = null) => new FalhaDaLoja('não', status, reason);

// 'fica' keeps the receipt, 'sai' deletes it, and 'como estava' puts back what was there before
// this try: nothing for a new write, the older receipt for a repeat.
test.each([
  ['no answer', SEM_RESPOSTA, 'fica'],
  ['a fault of the device', new Error('cofre'), 'fica'],
  ['a fault of the store', recusa(503), 'fica'],
  ['a late store, whatever the status', recusa(409, 'STORE_TIMEOUT'), 'fica'],
  ['a final refusal', recusa(409, 'FIELD_INVALID'), 'sai'],
  ['an expired login', recusa(401, 'SESSION_EXPIRED'), 'como estava'],
  ['a rate limit', recusa(429, 'RATE_LIMITED'), 'como estava'],
  ['a refusal for the hour', new FalhaDaLoja('não', 403, 'FORBIDDEN', { access: 'OUT_OF_HOURS' }), 'como estava'],
  ['somebody on the way', recusa(403), 'como estava'],
])('what becomes of the receipt after %s', async (_, erro, destino) => {
  const nova = abrirPagina();
  await nova.escrever({ q: 1 }, erro);
  // The write is new here, so 'como estava' leaves no receipt either.
  expect(Object.keys(localStorage).length).toBe(destino === 'fica' ? 1 : 0);

  localStorage.clear();
  const repetida = abrirPagina();
  await repetida.escrever({ q: 1 }, SEM_RESPOSTA);
  await repetida.escrever({ q: 1 }, erro);
  await repetida.escrever({ q: 1 });
  // Three sends: the second repeats the first one's id in each case. The third has a new id only
  // if `erro` settled the write, which makes two ids instead of one.
  expect(new Set(repetida.ids()).size).toBe(destino === 'sai' ? 2 : 1);
});

test('an older receipt comes back when the store never looked at the write that took its place', async () => {
  const pagina = abrirPagina();
  await pagina.escrever({ q: 1 }, SEM_RESPOSTA);
  // The wait ends at exactly this age, because `abrir` compares with `<`. One millisecond less and
  // the next write would be held back.
  agora += RECIBO_ESPERA_MS;
  await pagina.escrever({ q: 2 }, recusa(401, 'SESSION_EXPIRED'));
  // The 401 gave the first receipt back. It is two minutes old, well within its day, so its id is
  // used again.
  await pagina.escrever({ q: 1 });
  const [primeira, outra, repetida] = pagina.ids();
  expect(outra).not.toBe(primeira);
  expect(repetida).toBe(primeira);
});

// A receipt of exactly 24 hours is already too old. An hour is past the wait, but the wait
// concerns different actions only. The year back counts as a distance, so it is too old as well.
test.each([
  ['a day later', 24 * HORA, 2],
  ['an hour later', HORA, 1],
  ['after the clock was set back by a year', -365 * 24 * HORA, 2],
])('whether a repeat is a new operation: %s', async (_, passou, operacoes) => {
  const pagina = abrirPagina();
  await pagina.escrever({ q: 1 }, SEM_RESPOSTA);
  agora += passou;
  await pagina.escrever({ q: 1 });
  expect(new Set(pagina.ids()).size).toBe(operacoes);
});

test('a late answer leaves the receipt of the write that came after it', async () => {
  const pagina = abrirPagina();
  let responder = () => {};
  const { escrever } = criarRecibos({
    agora: () => new Date(agora),
    registro: async () => REGISTRO,
    chamar: <T>() => new Promise<T>(feito => (responder = () => feito('feito' as T))),
  });
  const lenta = escrever('/r', { q: 1 }, { visto: null });
  // The receipt takes its time from the clock after `registro` has answered, so the clock must not
  // move earlier. Once the receipt is stored, `chamar` has been called too and `responder` is set.
  await vi.waitFor(() => expect(Object.keys(localStorage).length).toBe(1));
  agora += RECIBO_ESPERA_MS;
  await pagina.escrever({ q: 2 }, SEM_RESPOSTA);
  // The stored receipt now has the id of the second write, so the late success must not delete it.
  responder();
  await lenta;
  await pagina.escrever({ q: 2 });
  expect(new Set(pagina.ids()).size).toBe(1);
});

test('a change approved twice after a lost answer is done once', async () => {
  const pagina = abrirPagina();
  await pagina.escrever({ q: 1, approvalId: 'a' }, SEM_RESPOSTA);
  await pagina.escrever({ q: 1, approvalId: 'b' });
  // The approval does not count when the two changes are compared, and the stored body goes out
  // again, still with approval 'a'.
  expect(pagina.enviados[1]).toEqual(pagina.enviados[0]);

  // The store refuses the first approval: so nothing was done, and the write goes out again with the second one.
  await pagina.escrever({ q: 2, approvalId: 'a' }, SEM_RESPOSTA);
  // The refusal meets the stored body with approval 'a'. The receipt is deleted and `escrever`
  // starts over with 'b', so this one call sends twice.
  expect(await pagina.escrever({ q: 2, approvalId: 'b' }, recusa(403, 'APPROVAL_INVALID'))).toBe('feito');
  const [velha, repetida, nova] = pagina.enviados.slice(2);
  expect(repetida).toEqual(velha);
  expect(nova).toEqual({ q: 2, approvalId: 'b', operationId: expect.not.stringMatching(String(velha?.operationId)) });
});

test('personal data stays off the device, and a new approval is still the same change', async () => {
  const pagina = abrirPagina();
  const semDados = { semDados: true };
  await pagina.escrever({ name: 'Maria', approvalId: 'a' }, SEM_RESPOSTA, semDados);
  expect(Object.values(localStorage).join()).not.toContain('Maria');
  await pagina.escrever({ name: 'Maria', approvalId: 'b' }, null, semDados);
  // The receipt holds a fingerprint reckoned without the approval, so both tries match. It has no
  // body to send again: the caller's own goes out, with approval 'b'.
  expect(pagina.enviados[1]).toEqual({ name: 'Maria', approvalId: 'b', operationId: pagina.ids()[0] });
});

test('actions on different subjects do not wait for each other', async () => {
  const pagina = abrirPagina();
  await pagina.escrever({ code: 'A' }, SEM_RESPOSTA, { assunto: 'codigo:A' });
  expect(await pagina.escrever({ code: 'B' }, null, { assunto: 'codigo:B' })).toBe('feito');
  // The answered write for 'B' has removed its receipt, and the one for 'A' is untouched.
  expect(Object.keys(localStorage)).toEqual(['aruve-command:o:d:/r:codigo:A']);
});

test('once the person has seen the record change, the same change is a new operation and waits for none', async () => {
  const pagina = abrirPagina();
  await pagina.escrever({ novo: 20 }, SEM_RESPOSTA, { visto: '12' });
  await pagina.escrever({ novo: 20 }, SEM_RESPOSTA, { visto: '12' });
  // Another `visto` sets the waiting receipt aside, so this write is neither taken for a repeat
  // nor held back.
  expect(await pagina.escrever({ novo: 12 }, null, { visto: '20' })).toBe('feito');
  // Body and `visto` are those of the first write, but its receipt was replaced and then settled,
  // so a third id is made.
  expect(await pagina.escrever({ novo: 20 }, null, { visto: '12' })).toBe('feito');
  const [primeira, repetida, ...novas] = pagina.ids();
  expect(repetida).toBe(primeira);
  expect(new Set([primeira, ...novas]).size).toBe(3);
});

test('without storage the receipts last as long as the page', async () => {
  vi.stubGlobal('localStorage', undefined);
  const pagina = abrirPagina();
  await pagina.escrever({ q: 1 }, SEM_RESPOSTA);
  await pagina.escrever({ q: 1 });
  // The second try succeeded and settled the receipt in memory, so this one is a new operation.
  await pagina.escrever({ q: 1 });
  const [primeira, repetida, nova] = pagina.ids();
  expect(repetida).toBe(primeira);
  expect(nova).not.toBe(primeira);
});

test('a text has a fingerprint even where the platform cannot digest', async () => {
  expect(await digital('abc')).toMatch(/^ba7816bf[0-9a-f]{56}$/);
  vi.stubGlobal('crypto', {});
  // Without the platform's digest `digital` falls back to `fnv1a`, whose text ends in the length:
  // 3 for 'abc'.
  expect(await Promise.all(['', 'abc'].map(digital))).toEqual(['f811c9dc5-0', 'f1a47e90b-3']);
});
