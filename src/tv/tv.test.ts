/*
 * Runs the whole TV loop on fake timers against a cloud held in one mutable object. A test starts
 * it through ligar, changes what the cloud answers while the loop is running, and lets seconds
 * pass so that the next request meets the change. It then looks at the words on the screen, the
 * stored key or the list of requests. The order matters: a change to the cloud shows only after
 * enough time for another request, 3 seconds for a code and 8 for the panel.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchDemo } from './demonstracao';
import { guardaNaMemoria } from './guarda';
import type { Pedir } from './rede';
import { iniciarTv } from './tv';

const AGORA = '2026-03-07T15:00:00Z';
const json = (corpo: unknown, status = 200, headers = {}) => new Response(JSON.stringify(corpo), { status, headers });
/**
 * Reads the fake clock at each call, so setSystemTime also moves the time that the TV believes in.
 */
const agora = () => new Date();

beforeEach(() => {
  // Code expiry and the turns of the stores are measured with performance.now, so the fake clock
  // must drive that too, not only Date and the timeouts.
  vi.useFakeTimers({ now: Date.parse(AGORA) });
});
afterEach(() => {
  vi.useRealTimers();
});

/** Starts a TV before a cloud that answers what `nuvem` says. With `muda` it does not answer at all. */
const ligar = async ({ chave = null as string | null, ofertas = false } = {}) => {
  const demo = fetchDemo(new URLSearchParams('lojas=2'), agora);
  // Read afresh at each request, which is why tests can swap a field midway.
  const nuvem = {
    codigos: 0,
    validade: 300,
    estado: { state: 'WAITING' } as unknown,
    painel: (async () => demo('/v2/tv/panel')) as () => Promise<Response>,
    muda: false,
  };
  const perguntas: string[] = [];
  const fetch: Pedir = async (endereco, pedido) => {
    // Noted before the failure below, so unanswered requests are counted too.
    perguntas.push(`${pedido?.method ?? 'GET'} ${endereco}`);
    if (nuvem.muda) throw new Error('sem resposta');
    if (endereco === '/v2/tv/panel') return nuvem.painel();
    // What is left is the poll for one code, whose path goes on with the pairing id.
    if (endereco !== '/v2/tv/pairing') return json(nuvem.estado);
    // The last digit tells how many codes were given, so a replaced code can be told from a kept
    // one.
    const code = `AAAAA${++nuvem.codigos}`;
    // Expiry and the date header both start from the fixed AGORA, so their difference is 300
    // seconds whenever the code is asked for and whatever the TV's clock says.
    const expiresAt = new Date(Date.parse(AGORA) + nuvem.validade * 1000).toISOString();
    const date = new Date(AGORA).toUTCString();
    return json({ pairingId: 'p', secret: 's', code, expiresAt, qrText: `ARUVE-TV:${code}` }, 200, { date });
  };
  // Without querySelector and querySelectorAll the loop skips setting bar widths, so no DOM is
  // needed.
  const raiz = { innerHTML: '' };
  const guardar = guardaNaMemoria(chave);
  const aoLigarOfertas = vi.fn();
  // The function is left out rather than passed as undefined in name only: its presence decides
  // whether an offers TV is handed over.
  iniciarTv({ raiz, nuvem: '', fetch, agora, guardar, ...(ofertas && { aoLigarOfertas }) });
  const passar = (segundos: number) => vi.advanceTimersByTimeAsync(segundos * 1000);
  // No time passes, but the first request gets to finish, so a code or panel can already be on the
  // screen.
  await passar(0);
  return {
    nuvem,
    perguntas,
    guardar,
    aoLigarOfertas,
    passar,
    tela: () => raiz.innerHTML.replace(/<[^>]*>/g, ' ').replace(/\s+/g, ' '),
  };
};

test('a TV whose clock is an hour ahead keeps its code, counts it down and can be linked', async () => {
  // Set before the start. The code lasts 300 seconds by the cloud's date, so 60 seconds later 4:00
  // is left; measured by the TV's own clock it would be long over.
  vi.setSystemTime(Date.parse(AGORA) + 3_600_000);
  const tv = await ligar();
  await tv.passar(60);
  expect(tv.tela()).toContain('A A A A A 1 App ARUVÉ › Mais › Modo TV expira em 4:00');
  tv.nuvem.estado = { state: 'LINKED', token: 'chave' };
  await tv.passar(3);
  expect(tv.guardar.ler()).toBe('chave');
  expect(tv.tela()).toContain('R$ 21.400,00');
});

test('an expired code is replaced: at once when the cloud says so, by its own time when nobody answers', async () => {
  const tv = await ligar();
  tv.nuvem.estado = { state: 'EXPIRED' };
  await tv.passar(3);
  expect(tv.tela()).toContain('A A A A A 2');
  tv.nuvem.estado = { state: 'WAITING' };
  tv.nuvem.muda = true;
  // The second code came at second 3 and ends at 303. Now it is second 293, so it stays up with
  // the notice; the next 20 seconds carry it past its end.
  await tv.passar(290);
  expect(tv.tela()).toContain('A A A A A 2 App ARUVÉ › Mais › Modo TV Sem conexão');
  await tv.passar(20);
  expect(tv.tela()).not.toContain('A A A A A 2');
  tv.nuvem.muda = false;
  await tv.passar(5);
  expect(tv.tela()).toContain('A A A A A 3');
});

test('old figures are marked as old, a strange answer stops nothing, and a TV that was switched off shows a code', async () => {
  const tv = await ligar({ chave: 'chave' });
  const certo = tv.nuvem.painel;
  // The first three fail while being read, so the last good panel stays, marked as old. The last
  // two get through as panels but leave no store to draw, which ends in the connecting screen.
  const estranhos = [
    async () => json({}, 401),
    async () => new Response('<h1>Wi-Fi do hotel</h1>'),
    async () => json({ tv: {} }),
    async () => json({ tv: {}, grupo: {}, lojas: [null] }),
    async () => json({ tv: {}, grupo: {}, lojas: [] }),
  ];
  for (const estranho of estranhos) {
    tv.nuvem.painel = estranho;
    await tv.passar(8);
    // Minutes and seconds stay at 00:00 because failed requests don't move the time of the last
    // good reading, made at the start.
    expect(tv.tela()).toMatch(/Sem conexão · \d\d:00:00|Conectando…/);
    expect(tv.guardar.ler()).toBe('chave');
  }
  tv.nuvem.painel = certo;
  await tv.passar(8);
  expect(tv.tela()).toContain('Ao vivo');
  // Unlike the bare 401 above, this one carries the reason that ends the sales loop: the key is
  // erased and pairing begins.
  tv.nuvem.painel = async () => json({ details: { reason: 'TV_REVOKED' } }, 401);
  await tv.passar(8);
  expect(tv.tela()).toContain('A A A A A 1');
  expect(tv.guardar.ler()).toBeNull();
});

test('the stores take turns by a clock that nobody sets, and the one that is left shows when the other has gone', async () => {
  const tv = await ligar({ chave: 'chave' });
  const titulo = () => /Preço (Matriz|Vila Nova) Mercado/.exec(tv.tela())?.[1];
  await tv.passar(14);
  // The jump of an hour must not count as time on screen; the turn comes between seconds 14 and 16
  // all the same.
  vi.setSystemTime(Date.parse(AGORA) + 3_600_000);
  expect(titulo()).toBe('Matriz');
  await tv.passar(2);
  expect(titulo()).toBe('Vila Nova');
  // The second store is showing, at index 1. With one store left that index is outside the list,
  // so the loop goes back to 0.
  const uma = fetchDemo(new URLSearchParams('lojas=1'), agora);
  tv.nuvem.painel = () => uma('/v2/tv/panel');
  await tv.passar(8);
  expect(titulo()).toBe('Matriz');
});

test('a TV for offers is handed over, and the loop for sales asks nothing more', async () => {
  const tv = await ligar({ ofertas: true });
  tv.nuvem.estado = { state: 'LINKED', kind: 'OFERTAS', token: 'chave' };
  await tv.passar(3);
  expect(tv.aoLigarOfertas.mock.calls).toEqual([['chave']]);
  // A sales loop would ask for the panel every 8 seconds, so 60 seconds are enough to catch one
  // that is still running.
  const antes = tv.perguntas.length;
  await tv.passar(60);
  expect(tv.perguntas).toHaveLength(antes);
});
