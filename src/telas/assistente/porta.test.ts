/*
 * Runs the assistant's cloud port against a local store that answers in place of the network. Each
 * test pairs a device through one helper, which also records the questions on their way out, so a
 * test can tell a question that was sent from one that was stopped before. From there the tests
 * cover what is sent, how refusals read, the deadline, the end of a login and a change of store.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../../loja-local/index';
import { cofreEmMemoria } from '../../aparelho/cofre';
import { lerLinkDePareamento } from '../../aparelho/vinculos';
import { criarPortaNuvem } from '../../porta/porta-nuvem';
import type { TurnoDaConversa } from './contrato';

afterEach(() => {
  vi.useRealTimers();
});

/** A phone that was paired for its store's owner. */
const abrir = async () => {
  // Each test gets its own store, so neither the question count nor an arranged failure reaches
  // the next test.
  const local = criarLojaLocal();
  const perguntas: { question: string; history: TurnoDaConversa[] }[] = [];
  const porta = criarPortaNuvem({
    cofre: cofreEmMemoria(),
    fetch: (url, pedido) => {
      // Recorded before it is passed on, so a question counts as sent even if the store then
      // refuses, delays or holds it. The inner `body` is the signed route's content, inside the
      // envelope for the cloud.
      if (url.endsWith('/assistant/ask')) perguntas.push(JSON.parse(String(pedido?.body)).body);
      return local.fetch(new Request(url, pedido));
    },
  });
  // Pairing again on the same port replaces the store, which the last test relies on.
  const parear = async (loja: string) => {
    const link = lerLinkDePareamento(local.controleDe(loja).convite());
    expect(await porta.parear(link?.codigo ?? '', '', link)).toMatchObject({ ok: true });
  };
  await parear('centro');
  const assistente = await porta.familias.assistente?.();
  if (!assistente) throw new Error('the port has no assistant');
  return { ...local.controle, porta, parear, assistente, perguntas };
};

test('the store gets the question and the last turns, none longer than it takes', async () => {
  const { assistente, perguntas } = await abrir();
  // The cart takes two UTF-16 units, at positions 1499 and 1500. A cut at 1500 would keep its
  // first half only; the port drops that half too, which leaves 1499. Of the twelve turns the last
  // eight go out, 4 to 11.
  const conversa = Array.from({ length: 12 }, (_, i): TurnoDaConversa => {
    return { role: i % 2 ? 'assistant' : 'user', content: `${i} `.padEnd(1499, '.').concat('🛒 e mais') };
  });
  // The spaces have to go before the cut: otherwise the two in front would use up room, and only
  // 598 question marks would arrive.
  const r = await assistente.perguntar(`  ${'?'.repeat(700)}  `, conversa);
  expect(r).toMatchObject({ ok: true, data: { limite: 60, restantes: 59 } });
  expect(perguntas[0]?.question).toBe('?'.repeat(600));
  expect(perguntas[0]?.history.map(t => [t.role, t.content.length, t.content.slice(0, 2)])).toEqual(
    [4, 5, 6, 7, 8, 9, 10, 11].map(i => [i % 2 ? 'assistant' : 'user', 1499, `${i} `.slice(0, 2)]),
  );
  expect(await assistente.estado()).toEqual({ ok: true, data: { ligado: true, limite: 60, restantes: 59 } });
});

// The limit in the sentence comes from the refusal, or is 60 without one. A provider's message is
// shown only below 200 characters, so the one of exactly 200 gives way to the general sentence.
// The text `busy` is not shown, for that reason has its own sentence.
test.each([
  [{ reason: 'ASSISTANT_QUOTA_EXHAUSTED', limit: 100 }, undefined, 'Você já usou as 100 perguntas deste mês.'],
  [{ reason: 'ASSISTANT_QUOTA_EXHAUSTED' }, undefined, 'Você já usou as 60 perguntas deste mês.'],
  [{ reason: 'ASSISTANT_PROVIDER_FAILED' }, 'Volto em dez minutos.', 'Volto em dez minutos.'],
  [{ reason: 'ASSISTANT_PROVIDER_FAILED' }, 'x'.repeat(200), 'O assistente não conseguiu responder agora.'],
  [{ reason: 'ASSISTANT_BUSY' }, 'busy', 'Aguarde a resposta da pergunta anterior.'],
  [undefined, undefined, 'A comunicação atingiu o limite'],
])('a refusal with %j and "%s" reads "%s", and holds up no other call', async (details, message, motivo) => {
  const { assistente, porta, falhar } = await abrir();
  falhar({
    caminho: '/assistant/ask',
    tipo: 'recusar',
    status: 429,
    ...(details && { details }),
    ...(message && { message }),
  });
  expect(await assistente.perguntar('Quanto vendi hoje?', [])).toMatchObject({
    ok: false,
    motivo: expect.stringContaining(motivo),
    codigo: details?.reason ?? 'RATE_LIMITED',
  });
  // Questions are sent with `semPausa`, so a 429 to one of them must leave other calls to the
  // store free to go.
  expect(await porta.pessoa()).toMatchObject({ assistente: true });
});

test('without an answer a question ends after 90 s', async () => {
  const { assistente, perguntas, falhar } = await abrir();
  falhar({ caminho: '/assistant/ask', tipo: 'prender' });
  // Faked only now, so that the pairing ran on the real clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const fim = vi.fn();
  void assistente.perguntar('Quanto vendi hoje?', []).then(fim);
  // The clock may jump only once the request is out; before that the deadline might not be
  // running.
  await vi.waitFor(() => expect(perguntas).toHaveLength(1));
  await vi.advanceTimersByTimeAsync(89_000);
  expect(fim).not.toHaveBeenCalled();
  // Together 90,100 ms, just past the deadline of 90,000.
  await vi.advanceTimersByTimeAsync(1100);
  expect(fim).toHaveBeenCalledWith(expect.objectContaining({ ok: false, codigo: 'STORE_OFFLINE' }));
});

test('once the login has ended nobody is answered in the name of the person the phone was paired for', async () => {
  const { assistente, porta, perguntas } = await abrir();
  await porta.sessao.entrar('dona', 'loja1234');
  await porta.pessoa();
  expect(await assistente.perguntar('Quanto vendi hoje?', [])).toMatchObject({ ok: true });
  await porta.sessao.sair();
  expect(await assistente.perguntar('Quanto vendi ontem?', [])).toMatchObject({ codigo: 'SESSION_EXPIRED' });
  // Still one: the port asks for the session first, so the second question was stopped before it
  // was sent.
  expect(perguntas).toHaveLength(1);
});

test('an answer of the earlier store is not shown once another store is paired', async () => {
  const { assistente, parear, perguntas, falhar } = await abrir();
  falhar({ caminho: '/assistant/ask', tipo: 'demorar', ms: 300 });
  const resposta = assistente.perguntar('Quanto vendi hoje?', []);
  // The question must have left under the first store before the second is paired. The port
  // compares the pairing before and after the call, and drops the answer when they differ.
  await vi.waitFor(() => expect(perguntas).toHaveLength(1));
  await parear('distrito');
  expect(await resposta).toEqual({
    ok: false,
    motivo: 'A loja foi alterada. Faça a pergunta novamente na loja selecionada.',
    codigo: 'STORE_CHANGED',
    talvezFeita: true,
  });
  // The same port object now speaks to the new store, since it reads the pairing anew for each
  // call.
  expect(await assistente.estado()).toEqual({ ok: true, data: { ligado: false } });
});
