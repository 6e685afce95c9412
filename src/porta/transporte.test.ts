/*
 * Drives `criarTransporte` with a vault in memory and a `fetch` that takes its answers from a
 * queue. A call made through `ligar` reads the pairing and the login from that vault, is signed,
 * and leaves its envelope in `enviados`, so the tests can tell a refusal by the store from one
 * made on the device without a request. Time is faked except in the pairing test, and deadlines,
 * pauses and blocks are checked by moving it on. A test that needs a login or another store writes
 * it to the vault first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cofreEmMemoria, type Sessao } from '../aparelho/cofre';
import { identidadeDoVinculo, type Registro } from '../aparelho/vinculos';
import { REGISTRO as loja } from './loja-de-teste';
import { criarTransporte } from './transporte';

const outraLoja: Registro = { ...loja, physicalSiteId: 's2', storeNodeId: 'n2' };
/**
 * Negative `horas` give a login that has already ended. `entrouEm` is the same for all of them, so
 * two logins made here differ by token, not by login name.
 */
const sessao = (token: string, horas = 1): Sessao => ({
  token,
  expiraEm: new Date(Date.now() + horas * 3_600_000).toISOString(),
  pessoa: 'Rita',
  perfil: 'Gerente',
  loja: 'Centro',
  vinculo: identidadeDoVinculo(loja),
  entrouEm: loja.pareadoEm,
});

type Resposta = (pedido?: RequestInit) => Response | Promise<Response>;
const ok = () => Response.json({ data: 'feito' });
const nao = (status: number, reason: string, mais = {}) => Response.json({ details: { reason, ...mais } }, { status });

beforeEach(() => {
  // The dates in the `retry-after` cases count from this instant: 12:00:30 is 30 seconds ahead.
  vi.useFakeTimers({ now: new Date('2026-01-02T12:00:00Z') });
});
afterEach(() => {
  vi.useRealTimers();
});

/** A port whose cloud gives these answers in turn; beyond them it fails the test. */
const ligar = async (...respostas: Resposta[]) => {
  const cofre = cofreEmMemoria();
  await cofre.guardarRegistro(loja);
  const enviados: { body: unknown }[] = [];
  const transporte = criarTransporte({
    cofre,
    fetch: async (_, pedido) => {
      // Noted before an answer is looked up, so a test can wait until the request has left even if
      // no answer ever comes. Reading the vault and signing are awaited first, so the request is
      // not out yet when `chamar` returns its promise.
      enviados.push(JSON.parse(String(pedido?.body)));
      const resposta = respostas.shift();
      if (!resposta) throw new Error('one request too many');
      return resposta(pedido);
    },
  });
  const chamar = (...como: Partial<Parameters<typeof transporte.chamar>>) => {
    const [metodo = 'GET', rota = '/v1/app/me', corpo, opcoes] = como;
    return transporte.chamar(metodo, rota, corpo, opcoes);
  };
  return { ...transporte, cofre, enviados, chamar };
};

// The last column is the pause in seconds: 60 when the cloud names none, at least 1 for zero or a
// past date, and at most 600, although an hour was asked for.
test.each([
  ['nothing', undefined, 60],
  ['zero', '0', 1],
  ['an hour', '3600', 600],
  ['a date to come', 'Fri, 02 Jan 2026 12:00:30 GMT', 30],
  ['a date gone by', 'Fri, 02 Jan 2026 11:00:00 GMT', 1],
])('a busy cloud that asks for %s is left alone that long', async (_, retryAfter, segundos) => {
  // '0' is a string that is not empty, so the zero case does send the header.
  const cabecalhos = retryAfter ? { headers: { 'retry-after': retryAfter } } : {};
  const { chamar, enviados } = await ligar(() => new Response(null, { status: 429, ...cabecalhos }), ok);
  await expect(chamar()).rejects.toMatchObject({ status: 429, reason: 'RATE_LIMITED' });
  // The person corrects the phone's clock meanwhile.
  vi.setSystemTime(new Date('2026-01-01T07:00:00Z'));
  // The date now lies 29 hours back. A pause measured by it would last that much longer, so the
  // pause has to follow a clock that the person cannot set.
  vi.advanceTimersByTime(segundos * 1000 - 1);
  await expect(chamar()).rejects.toMatchObject({ status: 429, reason: 'RATE_LIMITED' });
  expect(enviados).toHaveLength(1);
  vi.advanceTimersByTime(1);
  await expect(chamar()).resolves.toBe('feito');
});

test('a store that refuses one thing with a 429 is asked on', async () => {
  // Unlike the bare 429 above, this one names its reason in the body. It starts no pause: the next
  // call goes out without any time passing.
  const { chamar } = await ligar(() => nao(429, 'TEMPORARILY_LOCKED'), ok);
  await expect(chamar()).rejects.toMatchObject({ reason: 'TEMPORARILY_LOCKED' });
  await expect(chamar()).resolves.toBe('feito');
});

/** Takes the request and never answers. */
const calada: Resposta = pedido =>
  new Promise((_, falhou) => pedido?.signal?.addEventListener('abort', () => falhou(pedido.signal?.reason)));

test.each([
  ['a reading', 'GET', {}, 15],
  ['a write', 'POST', {}, 30],
  ['a picture', 'POST', { dataBase64: 'x'.repeat(300_000) }, 60],
] as const)('%s without an answer ends, and its connection is free', async (_, metodo, corpo, segundos) => {
  const { chamar, enviados } = await ligar(calada);
  const fim = vi.fn();
  chamar(metodo, '/v1/r', corpo).catch(fim);
  await vi.waitFor(() => expect(enviados).toHaveLength(1));
  // `vi.waitFor` moves faked time on a little with each check, so the deadline is not met to the
  // millisecond: the test looks about a second before it and a second after it.
  await vi.advanceTimersByTimeAsync((segundos - 1) * 1000);
  expect(fim).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(fim).toHaveBeenCalledWith(expect.objectContaining({ status: 0, reason: 'STORE_OFFLINE' }));
});

test('a large answer gets the time that it needs', async () => {
  const partes = ['{"data"', ':"fe', 'ito"}'];
  const aosPoucos: Resposta = () =>
    new Response(
      new ReadableStream({
        // Three parts and the close take 14 s each, 56 s in all. That is far beyond the 15 s of a
        // reading, but no single gap is, so the deadline must start again with each part that
        // arrives.
        async pull(c) {
          await new Promise(r => setTimeout(r, 14_000));
          const parte = partes.shift();
          if (parte) c.enqueue(new TextEncoder().encode(parte));
          else c.close();
        },
      }),
    );
  const { chamar, enviados } = await ligar(aosPoucos);
  const resposta = chamar();
  await vi.waitFor(() => expect(enviados).toHaveLength(1));
  await vi.advanceTimersByTimeAsync(60_000);
  await expect(resposta).resolves.toBe('feito');
});

test('a reading that nobody waits for any more is given up', async () => {
  const { chamar, enviados } = await ligar(calada);
  const fim = new AbortController();
  const resposta = chamar('GET', '/v1/r', undefined, { sinal: fim.signal });
  await vi.waitFor(() => expect(enviados).toHaveLength(1));
  fim.abort();
  // Status 0 shows that the caller gets the port's own failure, not the bare abort error with
  // which `calada` rejects.
  await expect(resposta).rejects.toMatchObject({ status: 0 });
});

test('however much a silent store was asked for, a connection is free for what comes next', async () => {
  let presas = 0;
  const presa: Resposta = async pedido => {
    presas++;
    // Falls again when the port aborts the request, so `presas` is the number of connections held
    // at this moment.
    return Promise.resolve(calada(pedido)).finally(() => presas--);
  };
  const { chamar, enviados } = await ligar(...Array(14).fill(presa), () => Response.json({ data: presas }));
  const tocar = async (vezes: number, aCadaMs: number) => {
    // Counts requests, not calls: a reading that lost its connection may be asked again, and that
    // request uses up one of the 14 silent answers too.
    for (const ate = enviados.length + vezes; enviados.length < ate; ) {
      const antes = enviados.length;
      chamar().catch(() => {});
      await vi.waitFor(() => expect(enviados).toHaveLength(antes + 1));
      await vi.advanceTimersByTimeAsync(aCadaMs);
    }
  };
  await tocar(7, 1000);
  expect(presas).toBeLessThan(6);
  // A write waits for no reading, however young.
  await tocar(7, 0);
  // The answer to the write is built when its request arrives, so its `data` says how many
  // readings still held a connection then.
  expect(await chamar('POST')).toBeLessThan(6);
});

/** A store whose answer begins after `comecaMs`, and is complete after `acabaMs`. */
const lenta =
  (comecaMs: number, acabaMs: number): Resposta =>
  async pedido => {
    // Until the answer begins, an abort ends the request as it does in `calada`. The body below
    // does not listen to the signal.
    await Promise.race([calada(pedido), new Promise(r => setTimeout(r, comecaMs))]);
    const corpo = new ReadableStream({
      start: c => {
        setTimeout(() => {
          c.enqueue(new TextEncoder().encode('{"data":"feito"}'));
          c.close();
        }, acabaMs - comecaMs);
      },
    });
    return new Response(corpo);
  };

// The last column is the number of requests for eight readings. When answers begin after 6 s,
// three readings are broken off and asked again, 8 + 3 = 11; when they begin after 1 s, none is.
test.each([
  ['a slow store answers all, though some are asked again', 6000, 11],
  ['an answer that has begun is not broken off', 1000, 8],
])('many readings at once: %s', async (_, comecaMs, vezes) => {
  const { chamar, enviados } = await ligar(...Array(vezes).fill(lenta(comecaMs, 6000)));
  const lidas = Promise.all(Array.from({ length: 8 }, () => chamar()));
  await vi.waitFor(() => expect(enviados).toHaveLength(8));
  await vi.advanceTimersByTimeAsync(6000);
  await vi.waitFor(() => expect(enviados).toHaveLength(vezes));
  // The repeats left after the first six seconds had begun, so they need a time of their own to be
  // answered.
  await vi.advanceTimersByTimeAsync(6000);
  await expect(lidas).resolves.toEqual(Array(8).fill('feito'));
});

test('a blocked device asks again after five minutes, or when the person says so', async () => {
  const bloqueado = () => nao(403, 'DEVICE_REVOKED');
  const { chamar, tentarJa, enviados } = await ligar(bloqueado, bloqueado, ok);
  const recusa = { status: 403, reason: 'DEVICE_REVOKED', motivo: expect.stringContaining('bloqueado') };
  await expect(chamar()).rejects.toMatchObject(recusa);
  // The block lasts 300,000 ms. One millisecond before its end the call is refused on the device;
  // at its end a second request goes out, whose refusal starts another five minutes, and
  // `tentarJa` cuts those short.
  vi.advanceTimersByTime(299_999);
  await expect(chamar()).rejects.toMatchObject(recusa);
  expect(enviados).toHaveLength(1);
  vi.advanceTimersByTime(1);
  await expect(chamar()).rejects.toMatchObject(recusa);
  tentarJa();
  await expect(chamar()).resolves.toBe('feito');
});

test('a device that was just paired is asked about again, each time with a new envelope', async () => {
  vi.useRealTimers();
  const cofre = cofreEmMemoria();
  await cofre.guardarRegistro(loja);
  const nonces = new Set<string>();
  const { chamar } = criarTransporte({
    cofre,
    esperaEntreTentativasMs: 0,
    fetch: async (_, pedido) => {
      nonces.add(JSON.parse(String(pedido?.body)).nonce);
      // The size of the set serves as a count of requests, which holds only while no nonce comes
      // twice.
      return nonces.size < 6 ? nao(401, 'DEVICE_UNKNOWN') : nonces.size === 6 ? ok() : nao(401, 'DEVICE_UNKNOWN');
    },
  });
  await expect(chamar('GET', '/v1/app/me')).resolves.toBe('feito');
  await expect(chamar('GET', '/v1/app/me')).rejects.toMatchObject({ reason: 'DEVICE_UNKNOWN' });
  // One call sends at most six requests, the first and five repeats. The first call succeeds on
  // its sixth, the second uses up all of its six: 12 different nonces.
  expect(nonces.size).toBe(12);
});

test.each<[string, Resposta]>([
  ['the network fails', () => Promise.reject(new TypeError('Failed to fetch'))],
  [
    'the body breaks off',
    () => new Response(new ReadableStream({ start: c => c.error(new TypeError('network error')) })),
  ],
  ['something else answers in its place', () => new Response('<h1>Wi-Fi do hotel</h1>')],
  ['the answer holds no result', () => Response.json({ ok: true })],
])('no answer: %s', async (_, resposta) => {
  // A `data` of null is a result, unlike a body without `data`. That it arrives also shows that
  // the failure before it holds up no later call.
  const { chamar } = await ligar(resposta, () => Response.json({ data: null }));
  await expect(chamar()).rejects.toMatchObject({ status: 0, reason: 'STORE_OFFLINE' });
  await expect(chamar()).resolves.toBeNull();
});

test('an ended login is forgotten, a newer one is not; nothing goes on without one', async () => {
  const venceu = () => nao(401, 'SESSION_EXPIRED');
  const { chamar, quem, cofre, enviados } = await ligar(async () => {
    // Somebody logs in while the request with 'velha' is on its way. Its refusal then no longer
    // fits the stored token, so 'nova' has to stay.
    await quem.guardarSessao(sessao('nova'));
    return venceu();
  }, venceu);
  await cofre.guardarSessao(sessao('velha'));
  await cofre.guardarCredencial('digital');
  await expect(chamar()).rejects.toMatchObject({ reason: 'SESSION_EXPIRED' });
  expect(await cofre.lerSessao()).toMatchObject({ token: 'nova' });
  await expect(chamar()).rejects.toMatchObject({ reason: 'SESSION_EXPIRED' });
  expect([await cofre.lerSessao(), await cofre.lerCredencial()]).toEqual([null, null]);
  // Without a token the store would answer as to the device's own person.
  await expect(chamar()).rejects.toMatchObject({ reason: 'SESSION_EXPIRED' });
  expect(enviados.map(e => e.body)).toEqual([{ appSession: 'velha' }, { appSession: 'nova' }]);
});

test('a login past its end is deleted, and nothing asked under it leaves the device', async () => {
  const { chamar, quem, cofre, enviados } = await ligar();
  const acabou = vi.fn();
  quem.aoSessaoAcabar(acabou);
  await cofre.guardarSessao(sessao('vencida', -1));
  const juntas = await Promise.allSettled([chamar(), chamar()]);
  // The outer `reason` is the error as `allSettled` reports it, the inner one is the code that the
  // error carries.
  expect(juntas).toMatchObject([{ reason: { reason: 'SESSION_EXPIRED' } }, { reason: { reason: 'SESSION_EXPIRED' } }]);
  expect([await cofre.lerSessao(), enviados]).toEqual([null, []]);
  expect(acabou).toHaveBeenCalledTimes(1);
});

test('a page whose login is over ends only once the next one cannot find it', async () => {
  const { chamar, quem, cofre, encerrar } = await ligar();
  await cofre.guardarSessao(sessao('vencida', -1));
  const { mudarSessao } = cofre;
  // Makes the deletion take 100 ms. If `encerrar` could resolve before it was done, the next page
  // would still read the ended login here.
  cofre.mudarSessao = async mudar => {
    await new Promise(r => setTimeout(r, 100));
    await mudarSessao(mudar);
  };
  const naProxima = vi.fn();
  quem.aoSessaoAcabar(() => void encerrar().then(cofre.lerSessao).then(naProxima));
  chamar().catch(() => {});
  await vi.runAllTimersAsync();
  expect(naProxima).toHaveBeenCalledWith(null);
});

test("another store's login is neither sent nor lost", async () => {
  const { chamar, cofre, enviados } = await ligar(ok);
  const deOutra = { ...sessao('outra'), vinculo: identidadeDoVinculo(outraLoja) };
  await cofre.guardarSessao(deOutra);
  await chamar();
  expect(enviados[0]?.body).toBeNull();
  expect(await cofre.lerSessao()).toEqual(deOutra);
});

test('an answer of one store never reaches the screens of another', async () => {
  const { chamar, cofre, soltar, enviados } = await ligar(async () => {
    await cofre.guardarRegistro(outraLoja);
    // Unbinds the port, so that the check after the reading binds it to the second store and finds
    // that the call was meant for the first. The next call then works for the second.
    soltar();
    return ok();
  }, ok);
  await expect(chamar()).rejects.toMatchObject({ reason: 'STORE_CHANGED' });
  await expect(chamar()).resolves.toBe('feito');
  // Chosen by another tab: this one still shows the store it began with.
  await cofre.guardarRegistro(loja);
  // Without `soltar` the port stays bound to the store it last spoke for, and refuses before
  // anything is sent.
  await expect(chamar()).rejects.toMatchObject({ reason: 'STORE_CHANGED' });
  expect(enviados).toHaveLength(2);
});

test('a switched-off function is told to who listens, and the refusal still arrives', async () => {
  const { chamar, aoFuncaoDesligada } = await ligar(() => nao(403, 'APP_FUNCTION_OFF', { function: 'vender' }));
  const ouvidas: (string | null)[] = [];
  aoFuncaoDesligada(() => {
    throw new Error('a listener that fails');
  });
  // Added after the listener that throws, so it hears of the function only if that error is caught
  // on the way.
  aoFuncaoDesligada(funcao => ouvidas.push(funcao));
  await expect(chamar()).rejects.toMatchObject({ motivo: 'Seu perfil não tem esta função no App.' });
  expect(ouvidas).toEqual(['vender']);
});
