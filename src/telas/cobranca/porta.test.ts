/*
 * Plays a phone that takes payments while its network answers, refuses, hangs or loses answers,
 * and checks what the collector is told and what the store has booked. Nearly all tests start from
 * `abrir`, which joins one in-memory store with a port that takes its login, link, faults and
 * clock from shared variables at the time of a call, so a test changes them between two calls. A
 * further port from `abrirApp` shares storage and store with the first, and so stands for a
 * restarted app or a second window. Results are read from the port's answers, the recorded
 * requests and the store's own receipts. The last test runs against the local store instead, to
 * see which requests are aborted.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../../loja-local/index';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { espera } from '../../kit/espera';
import type { Objeto } from '../../kit/objeto';
import { criarSoAUltima } from '../../kit/so-a-ultima';
import { anotarPedidos, entrarNaLoja } from '../../porta/loja-de-teste';
import { FalhaDaLoja } from '../../porta/resultado';
import type { EntradaDoRecebimento } from './contrato';
import { criarArmazem, criarLojaDeTeste, type Espaco, portaDeTeste, receberDe, recusa } from './loja-de-teste';

// Receipts outlive a port in the storage, so one left over from another test would be sent and
// counted here. Tests of a full or offline phone stub these globals again themselves.
beforeEach(() => {
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('localStorage', armazemDeTeste());
});
afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * This alone does not tell whether the store booked anything: the tests throw it both for a
 * request that did not arrive and for an answer lost after the booking.
 */
const SEM_REDE = new FalhaDaLoja('A loja não respondeu.', 0, 'STORE_OFFLINE');

/** A phone with Otávio's day open, whose network does what the test says. */
const abrir = async () => {
  const loja = criarLojaDeTeste();
  // Filled before the fault is decided, so failed requests are in it too, and a fault function
  // finds the request at hand as `pedidos.at(-1)`.
  const pedidos: { rota: string; corpo: Objeto | undefined }[] = [];
  let agora = Date.parse('2026-03-09T14:00:00Z');
  // Negative minutes set the clock back.
  const passar = (minutos: number) => {
    agora += minutos * 60_000;
  };
  // Read anew at each use, so a change also reaches ports that are already open. A test that
  // changes `quem` has to change `login` with it, as a new person comes in by a new login.
  const estado = {
    quem: 'otavio',
    login: 1,
    /** The link by which the phone reaches the store; another one once it was paired anew. */
    vinculo: 'loja',
    falha: null as ((rota: string) => Error | null | Promise<Error | null>) | null,
    /** The time that a customer waits never ends, unless a test says so. */
    espera: null as ((ms: number) => Promise<void>) | null,
    silencio: false,
  };
  // By default `seNinguem` runs its task at once, as if no other window were at work. A test
  // passes one that does nothing to say that the other window still holds its lock.
  const abrirApp = (seNinguem = async (_: string, fazer: () => void) => fazer()) =>
    portaDeTeste({
      seNinguem,
      houveSilencio: () => estado.silencio,
      // Moves on by a millisecond with each reading, so two taps in a row do not fall on the same
      // instant.
      agora: () => new Date(agora++),
      // Without `estado.espera` no time limit runs out. A test whose store stays silent must then
      // set one, or not await the call.
      espera: ms => estado.espera?.(ms) ?? new Promise(() => {}),
      entrar: () => {
        // Taken when the login is made: a request sent later through it still goes out in this
        // collector's name, even if `estado.quem` has changed since.
        const de = estado.quem;
        return {
          login: `${estado.login}`,
          namespace: estado.vinculo,
          pedir: async (rota, corpo) => {
            pedidos.push({ rota, corpo });
            // Comes before the store is asked, so a fault means that the store did not get the
            // request. To play a lost answer, the fault function calls `loja.atender` itself and
            // then returns the error.
            const falha = await estado.falha?.(rota);
            if (falha) throw falha;
            return loja.atender(de, rota, corpo ?? {});
          },
        };
      },
    });
  const porta = abrirApp();
  await porta.abrirDia(['fe']);
  // Asks the store for the customer and the day, so it must run before a test cuts the network. An
  // instalment is 100.00 in these tests: with `quantas` 3 the entry is for 300.00.
  const entrada = async (cliente: string, quantas = 1): Promise<EntradaDoRecebimento> => {
    const ficha = await porta.ficha(cliente);
    if (!ficha.ok) throw new Error(ficha.motivo);
    return receberDe(await porta.dia(), cliente, ficha.data, quantas);
  };
  return { loja, pedidos, estado, porta, abrirApp, entrada, passar };
};

test('without an answer cash makes a provisional receipt, which outlives the app and is booked once', async () => {
  const { porta, abrirApp, entrada, estado, loja } = await abrir();
  const [n, bia] = [await entrada('ana'), await entrada('bia')];
  estado.falha = () => SEM_REDE;
  // The phone works out the change alone: 150.00 tendered for 100.00 gives 50.00.
  const r = await porta.receber({ ...n, tendered: '150.00' });
  expect(r).toMatchObject({
    ok: true,
    data: { number: 'PROV-0001', pending: true, change: '50.00', storeName: 'Loja' },
  });

  // A new port knows of the receipt only through the storage. The next number, PROV-0002, shows
  // that the count goes on from there too.
  const depois = abrirApp();
  expect(await depois.dia()).toMatchObject({
    pendingSync: 1,
    cashInHands: '100.00',
    receipts: [{ number: 'PROV-0001' }],
  });
  expect(await depois.receber(bia)).toMatchObject({ data: { number: 'PROV-0002' } });
  // Counted at once: the instalment is no longer owed, the customer was visited.
  const [ana] = (await depois.carteira()).items;
  // Three instalments of 100.00 were owed and one is received: 200.00 stays open, though the store
  // has not heard of it yet.
  expect(ana).toMatchObject({ situation: 'RECEBIDO', open: '200.00' });
  // The entry was made before the first payment and still names the paid instalment, so the phone
  // has to notice this without the store.
  expect(await depois.receber(n)).toMatchObject({ ok: false, codigo: 'TITLE_NOT_OPEN' });

  estado.falha = null;
  // Reading the day first sends what waits. The store's numbers then replace the provisional ones,
  // while the change of 50.00 stays on the receipt.
  expect(await depois.dia()).toMatchObject({
    pendingSync: 0,
    cashInHands: '200.00',
    receipts: [{ number: 'COB-1', change: '50.00', pending: false }, { number: 'COB-2' }],
  });
  expect(loja.recibos).toHaveLength(2);
});

// Cash is kept when the payment may be booked or can be tried again, and given back when the store
// has plainly said no. The status is not enough to tell these apart: an ended login and a wrong
// clock are both 401 here and end differently.
test.each<[string, Error, 'kept' | 'given back']>([
  ['no answer', SEM_REDE, 'kept'],
  ['a store that is down', new FalhaDaLoja('x', 503), 'kept'],
  ['too many requests', recusa('RATE_LIMITED', 429), 'kept'],
  ['an ended login', recusa('SESSION_EXPIRED', 401), 'kept'],
  ['a refusal of the receipt', recusa('CASH_LIMIT_REACHED'), 'given back'],
  ['a wrong clock', recusa('CLOCK_SKEW', 401), 'given back'],
])('the customer’s cash is kept or given back after %s', async (_, falha, destino) => {
  const { porta, entrada, estado } = await abrir();
  const n = await entrada('ana');
  // Only the receipt fails. The day can still be read afterwards, and shows whether the receipt
  // was queued.
  estado.falha = rota => (rota.endsWith('receipts') ? falha : null);
  const r = await porta.receber(n);
  expect([r.ok, (await porta.dia()).pendingSync]).toEqual(destino === 'kept' ? [true, 1] : [false, 0]);
});

test('a refused receipt does not stop the others; once the accounts are closed it is no longer shown', async () => {
  const { porta, entrada, estado } = await abrir();
  const n = [await entrada('ana'), await entrada('bia'), await entrada('caio')];
  estado.falha = () => SEM_REDE;
  for (const cada of n) await porta.receber(cada);
  let enviados = 0;
  // The next reading of the day sends all three: the first is booked, the second refused, and the
  // third gets no answer and goes on waiting.
  estado.falha = rota => {
    if (!rota.endsWith('receipts')) return null;
    enviados++;
    return enviados === 2 ? recusa('NOT_ASSIGNED') : enviados === 3 ? SEM_REDE : null;
  };
  // One booked and one waiting receipt make 200.00. The refused 100.00 is not counted as cash in
  // hand.
  expect(await porta.dia()).toMatchObject({ pendingSync: 1, refused: 1, cashInHands: '200.00' });
  const dayId = n[0]?.dayId ?? '';
  // Keeps the third receipt waiting. The accounts must not be closed over it, as its day would
  // then no longer take it.
  estado.falha = rota => (rota.endsWith('receipts') ? SEM_REDE : null);
  expect(await porta.prestarContas(dayId, '200', null)).toMatchObject({ ok: false, motivo: /^Há recebimentos/ });

  // The store closes the accounts, and its answer gets lost.
  let fechou = false;
  // The close request itself still passes, and so does what is sent before it. Requests after it
  // fail, so the new day has to be told without another reading.
  estado.falha = rota => {
    if (fechou) return SEM_REDE;
    fechou = rota.endsWith('close');
    return null;
  };
  expect(await porta.prestarContas(dayId, '200', null)).toMatchObject({
    ok: true,
    data: { dia: { open: [], refused: 0, cashInHands: '200.00' } },
  });
});

test('accounts are of what the store has, never of what the phone counts twice for a while', async () => {
  const { porta, entrada, estado, loja, pedidos } = await abrir();
  const n = await entrada('ana');
  estado.falha = rota => {
    // The store books the receipt, and its answer gets lost.
    if (rota.endsWith('receipts')) loja.atender('otavio', rota, pedidos.at(-1)?.corpo ?? {});
    return SEM_REDE;
  };
  await porta.receber(n);
  // The day is read while the receipt still fails: the store's figure already has the 100.00 that
  // the phone holds as unsent.
  estado.falha = rota => (rota.endsWith('receipts') ? SEM_REDE : null);
  await porta.dia();
  // Now the receipt is confirmed but the day cannot be read again. The older figure of 100.00 and
  // the receipt of 100.00 add up to 200.00 for a while.
  estado.falha = rota => (rota.includes('/day?') ? SEM_REDE : null);
  expect(await porta.dia()).toMatchObject({ pendingSync: 0, cashInHands: '200.00' });
  // Rather than offer that 200.00 for the accounts, the port fails until the store can be read.
  // The true sum is 100.00.
  expect(await porta.contas('dia-1')).toMatchObject({ ok: false, motivo: SEM_REDE.motivo });
  estado.falha = null;
  expect(await porta.contas('dia-1')).toMatchObject({ data: { dia: { open: [{ totals: { cash: '100.00' } }] } } });
});

test('what one collector received waits for them, and another one neither sends nor sees it', async () => {
  const { porta, entrada, estado, loja } = await abrir();
  const n = await entrada('ana');
  estado.falha = () => SEM_REDE;
  await porta.receber(n);
  Object.assign(estado, { quem: 'iracema', login: 2 });
  // Iracema has no reading of her own yet. The call has to fail rather than show her the day kept
  // for Otávio.
  await expect(porta.dia()).rejects.toThrow('A loja não respondeu.');
  estado.falha = null;
  // She learns whose receipts lie on the phone, but neither their number nor their cash enters her
  // day.
  expect(await porta.dia()).toMatchObject({ pendingSync: 0, receipts: [], cashInHands: '0.00', deOutros: ['otavio'] });
  expect(loja.recibos).toEqual([]);
  // The instalment counts as paid all the same.
  expect(await porta.ficha('ana')).toMatchObject({ data: { receivables: { open: '200.00' } } });
  Object.assign(estado, { quem: 'otavio', login: 3 });
  expect(await porta.dia()).toMatchObject({ pendingSync: 0, cashInHands: '100.00', deOutros: [] });
});

test('with the app and a browser tab open, each under its own login, both receive cash without a network', async () => {
  const { porta, abrirApp, entrada, estado } = await abrir();
  const [ana, bia] = [await entrada('ana'), await entrada('bia')];
  const aba = abrirApp();
  // Both ports share `estado`, so the login is switched before each one's turn. They belong to the
  // same collector and must draw provisional numbers from one count, or two customers would hold
  // the same number.
  estado.login = 2;
  await aba.carteira();
  estado.falha = () => SEM_REDE;
  expect(await aba.receber(ana)).toMatchObject({ data: { number: 'PROV-0001' } });
  estado.login = 1;
  expect(await porta.receber(bia)).toMatchObject({ data: { number: 'PROV-0002' } });
});

test('while the store says nothing the phone tells at once what it knows, receipts included', async () => {
  const { porta, abrirApp, entrada, estado, pedidos, passar } = await abrir();
  const n = await entrada('ana');
  await porta.carteira();
  estado.falha = () => SEM_REDE;
  await porta.receber(n);
  // Emptied so that the last expectation proves that `daqui` answers without a single request.
  pedidos.length = 0;
  const { daqui } = abrirApp();
  expect((await daqui.carteira())?.items[0]).toMatchObject({ customerId: 'ana', situation: 'RECEBIDO' });
  expect(await daqui.dia()).toMatchObject({ cashInHands: '100.00', pendingSync: 1 });
  expect(await daqui.ficha('ana')).toMatchObject({ receivables: { open: '200.00' } });
  expect(await daqui.ficha('ana')).not.toHaveProperty('encargosAte');
  // A day later the kept file is out of date, and `encargosAte` names the day on which it was
  // read. On that day itself the field is absent.
  passar(24 * 60);
  expect(await daqui.ficha('ana')).toMatchObject({ encargosAte: '2026-03-09' });
  // The day is kept for one login. Under the next one there is nothing to tell, even for the same
  // person.
  estado.login++;
  expect(await daqui.dia()).toBeNull();
  expect(pedidos).toEqual([]);
});

test('a customer to come back to is listed so, also if the network is gone right after the visit', async () => {
  const { porta, abrirApp, estado } = await abrir();
  await porta.carteira();
  const quem = { customerId: 'ana', fiscalEstablishmentId: 'fe' };
  await porta.visita({ ...quem, outcome: 'NAO_ESTAVA', returnOn: '2026-03-11', note: null, geo: null });
  // The portfolio was last read before the visit, so VOLTAR and its date can come only from what
  // the phone noted of the visit, and the new port needs them in the storage.
  estado.falha = () => SEM_REDE;
  const { items } = await abrirApp().carteira();
  expect(items.map(i => [i.situation, i.returnOn])).toEqual([
    ['VOLTAR', '2026-03-11'],
    ['A_VISITAR', null],
    ['A_VISITAR', null],
  ]);
});

test('once a receipt is booked and shown, the phone only remembers that the debt is paid', async () => {
  const { porta, entrada, estado } = await abrir();
  const r = await porta.receber(await entrada('ana'));
  // A booked receipt stays in the phone until it is marked as shown, so without this call the
  // queue would not have to be empty below.
  if (r.ok) await porta.ciente(r.data.receiptId);
  await porta.carteira();
  await porta.dia();
  expect(Object.keys(localStorage).filter(c => c.includes('-fila-'))).toEqual([]);
  estado.falha = () => SEM_REDE;
  expect(await porta.ficha('ana')).toMatchObject({ data: { receivables: { open: '200.00' } } });
});

test('over the cash limit nothing is received without the store’s answer', async () => {
  const { porta, entrada, estado } = await abrir();
  await porta.receber(await entrada('ana', 3));
  // With 300.00 in hand, another 300.00 is refused but 200.00 still passes. That makes exactly
  // 500.00, at which `cashAllowed` turns false.
  const n = await entrada('bia', 3);
  estado.falha = () => SEM_REDE;
  expect(await porta.receber(n)).toMatchObject({ ok: false, codigo: 'CASH_LIMIT_REACHED' });
  // The store still says how much cash there is, but does not answer the receipt.
  estado.falha = rota => (rota.endsWith('receipts') ? SEM_REDE : null);
  expect(await porta.receber(n)).toMatchObject({ ok: false, codigo: 'CASH_LIMIT_REACHED' });
  estado.falha = () => SEM_REDE;
  expect(await porta.receber({ ...n, lines: n.lines.slice(0, 2), amount: '200.00' })).toMatchObject({ ok: true });
  expect(await porta.dia()).toMatchObject({ cashInHands: '500.00', cashAllowed: false });
});

test('a Pix without an answer is sent again unchanged, whatever was typed and wherever the phone is now', async () => {
  const { porta, abrirApp, entrada, estado, pedidos } = await abrir();
  const pix = { ...(await entrada('ana')), method: 'PIX' as const };
  estado.falha = () => SEM_REDE;
  expect(await porta.receber(pix)).toMatchObject({ ok: false, talvezFeita: true, motivo: /não foi confirmado/ });
  estado.falha = null;
  const geo = { latitude: -3.1, longitude: -60, accuracyMeters: 9 };
  // A new port, a place and a reference differ from the first try, yet the request must be equal
  // to the first. The store can then recognise the same payment and book it once.
  expect(await abrirApp().receber({ ...pix, geo, reference: 'E2E1' })).toMatchObject({ data: { number: 'COB-1' } });
  const [primeiro, segundo] = pedidos.filter(p => p.rota.endsWith('receipts'));
  expect(segundo).toEqual(primeiro);
  vi.stubGlobal('navigator', { onLine: false });
  expect(await porta.receber(pix)).toMatchObject({ ok: false, motivo: /^Sem internet o Pix/ });
});

test('after a Pix without an answer the store has to confirm cash for the same debt; the Pix is dropped', async () => {
  const { porta, entrada, estado, pedidos, passar } = await abrir();
  const [n, bia] = [await entrada('ana'), await entrada('bia')];
  // The phone corrects its clock: by the time alone, the sheet would have been read after the Pix.
  passar(-60);
  estado.falha = () => SEM_REDE;
  await porta.receber({ ...n, method: 'PIX' });
  expect(await porta.receber(n)).toMatchObject({ ok: false, motivo: /podem já estar pagas/ });
  // The bar is on the instalments of the unanswered Pix and not on the phone: another customer's
  // cash is taken as usual.
  expect(await porta.receber(bia)).toMatchObject({ ok: true });
  // The waiting receipt is Bia's cash. The Pix is listed apart in `semResposta` and counts neither
  // as waiting nor as cash.
  expect(await porta.dia()).toMatchObject({ pendingSync: 1, semResposta: [{ total: '100.00' }] });
  estado.falha = null;
  // The store answers now and can say whether the instalment is still open, so a confirmed receipt
  // is allowed where a provisional one was not.
  expect(await porta.receber(n)).toMatchObject({ ok: true, data: { pending: false } });
  expect(await porta.dia()).toMatchObject({ semResposta: [], cashInHands: '200.00' });
  const formas = pedidos.flatMap(({ corpo }) => (Array.isArray(corpo?.tenders) ? corpo.tenders[0].method : []));
  // The Pix went out only at its first try. Sending it again after the cash was booked would
  // charge the same debt twice.
  expect(formas.filter(f => f === 'PIX')).toHaveLength(1);
});

test('a Pix without an answer bars cash only until the store was read two minutes after it', async () => {
  const { porta, entrada, estado, passar } = await abrir();
  const n = await entrada('ana');
  // Tries cash without a network and then brings the network back, so that the reading that
  // follows reaches the store.
  const semRede = async () => {
    estado.falha = () => SEM_REDE;
    const r = await porta.receber(n);
    estado.falha = null;
    return r;
  };
  estado.falha = () => SEM_REDE;
  await porta.receber({ ...n, method: 'PIX' });
  estado.falha = null;
  // The Pix may still be on its way.
  await porta.ficha('ana');
  // Time alone does not lift the bar: the last reading was made right after the Pix, when it could
  // still arrive. Only a reading made after these three minutes shows that the instalment stayed
  // open.
  passar(3);
  expect(await semRede()).toMatchObject({ ok: false, motivo: /podem já estar pagas/ });
  await porta.ficha('ana');
  expect(await semRede()).toMatchObject({ ok: true, data: { pending: true } });
  expect(await porta.dia()).toMatchObject({ semResposta: [], cashInHands: '100.00' });
});

test('a Pix without an answer bars cash also if another window is paired anew in the middle', async () => {
  const { porta, abrirApp, entrada, estado } = await abrir();
  const n = await entrada('ana');
  estado.falha = () => SEM_REDE;
  await porta.receber({ ...n, method: 'PIX' });
  // Runs inside the request, so the other window moves the stored payments while `porta.receber`
  // is halfway. What it knew of the Pix before asking must still hold afterwards.
  estado.falha = async rota => {
    if (rota.endsWith('receipts')) return SEM_REDE;
    // While this window asks what Ana owes, the other one takes over all that the phone keeps for the store.
    if (rota.includes('/customers/')) {
      estado.vinculo = 'loja pareada de novo';
      await abrirApp().novidades();
    }
    return null;
  };
  expect(await porta.receber(n)).toMatchObject({ ok: false, motivo: /podem já estar pagas/ });
});

test('a Pix without an answer is not forgotten when its day is closed: it is then told as refused', async () => {
  const { porta, entrada, estado } = await abrir();
  const n = await entrada('ana');
  estado.falha = () => SEM_REDE;
  await porta.receber({ ...n, method: 'PIX' });
  estado.falha = null;
  expect(await porta.prestarContas(n.dayId, '0', null)).toMatchObject({
    data: { dia: { open: [], semResposta: [{ total: '100.00' }] } },
  });
  // The store's refusal settles the Pix: it leaves `semResposta` and is counted as refused, with
  // no cash added.
  expect(await porta.dia()).toMatchObject({ semResposta: [], refused: 1, cashInHands: '0.00' });
  expect(await porta.novidades()).toMatchObject([{ total: '100.00', refusal: 'DAY_NOT_OPEN' }]);
});

test('a Pix that reaches the store after the day was read is not paid twice, and gets its receipt', async () => {
  const { porta, abrirApp, entrada, estado, pedidos, loja } = await abrir();
  const n = await entrada('ana');
  estado.falha = rota => (rota.endsWith('receipts') ? new Promise<never>(() => {}) : null);
  // Not awaited, since this request is never answered. The window hangs with the Pix already on
  // its way.
  void porta.receber({ ...n, method: 'PIX' });
  await vi.waitFor(() => expect(pedidos.at(-1)?.rota).toMatch(/receipts$/));
  const pix = pedidos.at(-1);
  const depois = abrirApp();
  await depois.dia();
  // The Pix arrives only now, after the second window has read the day. That reading shows the
  // instalment as open and must not be trusted for cash.
  loja.atender('otavio', pix?.rota ?? '', pix?.corpo ?? {});
  estado.falha = () => SEM_REDE;
  expect(await depois.receber(n)).toMatchObject({ ok: false, motivo: /podem já estar pagas/ });
  estado.falha = null;
  expect(await depois.dia()).toMatchObject({ semResposta: [] });
  // The receipt reaches the collector through another window than the one that sent it, as that
  // one never got an answer.
  expect(await depois.novidades()).toMatchObject([{ number: 'COB-1' }]);
});

test('a phone with a full storage takes cash only if the store confirms it at once', async () => {
  vi.stubGlobal(
    'localStorage',
    criarArmazem(() => 'nenhum'),
  );
  const { porta, entrada, estado, pedidos } = await abrir();
  const n = await entrada('ana');
  // When the phone knows that it is offline, it refuses before sending anything, as the empty list
  // of requests shows.
  vi.stubGlobal('navigator', { onLine: false });
  pedidos.length = 0;
  expect(await porta.receber(n)).toMatchObject({ ok: false, motivo: /sem espaço/ });
  expect(pedidos).toEqual([]);
  vi.stubGlobal('navigator', { onLine: true });
  estado.falha = () => SEM_REDE;
  // Here the request did go out, so the payment may be booked: `talvezFeita` says so, and no
  // provisional receipt is given, as it could not be stored.
  expect(await porta.receber(n)).toMatchObject({ ok: false, motivo: /sem espaço/, talvezFeita: true });
  estado.falha = null;
  expect(await porta.receber(n)).toMatchObject({ ok: true, data: { number: 'COB-1' } });
});

test('a payment that a full phone had only in memory is not lost with the page', async () => {
  let espaco: Espaco = 'nenhum';
  vi.stubGlobal(
    'localStorage',
    criarArmazem(() => espaco),
  );
  const { porta, abrirApp, entrada, estado, loja, pedidos } = await abrir();
  const n = await entrada('ana');
  estado.falha = rota => {
    if (rota.endsWith('receipts')) loja.atender('otavio', rota, pedidos.at(-1)?.corpo ?? {});
    return SEM_REDE;
  };
  expect(await porta.receber(n)).toMatchObject({ ok: false, talvezFeita: true });
  espaco = 'livre';
  // There is room again by now, and this is where the payment passes from memory to the storage. A
  // later port could not find it otherwise.
  await porta.terminar();
  estado.falha = null;
  const depois = abrirApp();
  await depois.dia();
  expect(await depois.novidades()).toMatchObject([{ number: 'COB-1' }]);
});

test('a receipt whose login ended on the way is shown to its collector when they are back, and to nobody else', async () => {
  const { porta, entrada, estado } = await abrir();
  const n = await entrada('ana');
  estado.falha = rota => {
    if (!rota.endsWith('receipts')) return null;
    // The login ends while the request is on its way, so its screen is gone before the receipt
    // could be shown.
    estado.login++;
    return recusa('SESSION_EXPIRED', 401);
  };
  await porta.receber(n);
  estado.falha = null;
  Object.assign(estado, { quem: 'iracema', login: 7 });
  await porta.dia();
  expect(await porta.novidades()).toEqual([]);
  Object.assign(estado, { quem: 'otavio', login: 8 });
  await porta.dia();
  const [recibo] = await porta.novidades();
  expect(recibo).toMatchObject({ number: 'COB-1', customer: { name: 'ana' } });
  await porta.ciente(recibo?.receiptId ?? '');
  expect(await porta.novidades()).toEqual([]);
});

// A closed window has let go of its lock, so its receipt is taken over at once. A sleeping one
// still holds it, and only the clock can tell: three minutes are enough, and a clock that was set
// back must not make the receipt wait for an hour.
test.each([
  ['closed', 0, async (_: string, fazer: () => void) => fazer()],
  ['put to sleep', 3, async () => {}],
  ['put to sleep, and the clock set back', -60, async () => {}],
])('a receipt is in the next window as soon as the one that received it was %s', async (_, minutos, seNinguem) => {
  const { porta, abrirApp, entrada, estado, pedidos, passar } = await abrir();
  const n = await entrada('ana');
  estado.falha = rota => (rota.endsWith('receipts') ? new Promise<never>(() => {}) : null);
  void porta.receber(n);
  await vi.waitFor(() => expect(pedidos.at(-1)?.rota).toMatch(/receipts$/));
  // While that window is still receiving this payment, the customer gets the receipt there.
  const aoLado = abrirApp(async () => {});
  await aoLado.carteira();
  expect(await aoLado.novidades()).toEqual([]);
  passar(minutos);
  expect(await abrirApp(seNinguem).novidades()).toMatchObject([{ number: 'PROV-0001', pending: true }]);
});

test('accounts whose answer got lost are told with the amount that the store has', async () => {
  const { porta, estado, loja } = await abrir();
  estado.falha = rota => {
    if (!rota.endsWith('close')) return null;
    loja.atender('otavio', rota, {});
    return SEM_REDE;
  };
  expect(await porta.prestarContas('dia-1', '50', null)).toMatchObject({ ok: false, talvezFeita: true });
  estado.falha = null;
  const feitas = { data: { dia: { open: [] }, declarado: '50' } };
  // The second try types 45.00 and the answer still has to say 50: `declarado` is the amount that
  // the store has, not the one typed last.
  expect(await porta.prestarContas('dia-1', '45.00', null)).toMatchObject(feitas);
});

test('a Pix does not wait without end behind cash receipts that get no answer', async () => {
  const { porta, entrada, estado } = await abrir();
  const [dinheiro, pix] = [await entrada('ana'), { ...(await entrada('bia')), method: 'PIX' as const }];
  estado.falha = () => SEM_REDE;
  await porta.receber(dinheiro);
  estado.falha = () => new Promise<never>(() => {});
  // Lets the port's time limits run out at once. Without it `receber` would wait forever for the
  // silent store.
  estado.espera = () => espera(0);
  expect(await porta.receber(pix)).toMatchObject({ ok: false, motivo: /não foi confirmado/ });
  // The customer may have paid, and that is remembered.
  expect(await porta.daqui.dia()).toMatchObject({ semResposta: [{ customer: { name: 'bia' } }] });
});

describe('at a store that hangs', () => {
  // Only these two are faked. The port's own date comes from `agora`, so the seconds measured here
  // do not move it.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] }));
  afterEach(() => void vi.useRealTimers());

  /** What a call answers, and after how many seconds. */
  const medir = async <T>(oque: Promise<T>) => {
    const comecou = performance.now();
    let acabou = false;
    const fim = oque.finally(() => {
      acabou = true;
    });
    while (!acabou) await vi.advanceTimersByTimeAsync(500);
    return { r: await fim, segundos: Math.floor((performance.now() - comecou) / 1000) };
  };
  const abrirCalada = async () => {
    const m = await abrir();
    const n = [await m.entrada('ana'), await m.entrada('bia')] as const;
    // Set after the entries were made, which need a store that answers.
    m.estado.espera = espera;
    m.estado.falha = async rota => {
      // A receipt hangs for 30 s, longer than the 15 s expected below, so what is measured is the
      // port's own limit and not the end of the request.
      await espera(rota.endsWith('receipts') ? 30_000 : 15_000);
      return SEM_REDE;
    };
    return { ...m, n };
  };
  const PROVISORIO = { ok: true, data: { pending: true } };

  test('after one customer has waited in vain, the next one gets a cash receipt within seconds', async () => {
    const { porta, n } = await abrirCalada();
    expect(await medir(porta.receber(n[0]))).toMatchObject({ r: PROVISORIO, segundos: 15 });
    // The first wait in vain is remembered: this customer waits 3 s instead of 15.
    expect(await medir(porta.receber(n[1]))).toMatchObject({ r: PROVISORIO, segundos: 3 });
  });

  test('so does the first one if another call got no answer, but asking what is owed has its time', async () => {
    const { porta, n, estado, passar } = await abrirCalada();
    await medir(porta.receber({ ...n[0], method: 'PIX' }));
    estado.silencio = true;
    expect(await medir(porta.receber(n[1]))).toMatchObject({ r: PROVISORIO, segundos: 3 });
    passar(3);
    const falha = estado.falha;
    // What is owed takes 5 s and does get an answer, while the receipt hangs. 5 s and the short
    // limit of 3 s make the 8 below. The reading must not be cut off at 3 s, for it is what shows,
    // three minutes after the Pix, that the instalment is still open.
    estado.falha = async rota => (rota.endsWith('receipts') ? (falha?.(rota) ?? null) : espera(5000).then(() => null));
    expect(await medir(porta.receber(n[0]))).toMatchObject({ r: PROVISORIO, segundos: 8 });
  });
});

test('taps while the store is silent leave one reading of each kind waiting, not one for each tap', async () => {
  const loja = anotarPedidos(criarLojaLocal());
  const { controle, pedidos } = loja;
  const nuvem = await entrarNaLoja(loja, 'cobrador');
  await nuvem.pessoa();
  const porta = await nuvem.familias.cobranca?.();
  await porta?.carteira();
  controle.falhar({ tipo: 'prender', vezes: 'sempre' });
  const nova = criarSoAUltima();
  for (const ler of [() => porta?.carteira(nova()), porta?.dia, () => porta?.ficha('centro-c-00003')]) {
    pedidos.length = 0;
    for (const n of [1, 2]) {
      // The aborted reading rejects, and that is expected here. Waiting for each request to be
      // recorded makes sure that the first was under way when the second tap came.
      Promise.resolve(ler?.()).catch(() => {});
      await vi.waitFor(() => expect(pedidos).toHaveLength(n));
    }
    expect(pedidos.map(p => p.signal.aborted)).toEqual([true, false]);
  }
  // The deliveries ask for the portfolio too, while the collector waits for it.
  pedidos.length = 0;
  // Without a signal from `nova` the two readings belong to different callers, so neither may
  // abort the other.
  for (const n of [1, 2]) {
    porta?.carteira().catch(() => {});
    await vi.waitFor(() => expect(pedidos).toHaveLength(n));
  }
  expect(pedidos.map(p => p.signal.aborted)).toEqual([false, false]);
});
