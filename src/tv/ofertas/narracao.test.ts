/*
 * Runs the narration on a fake clock, with a fake voice whose clips take two seconds each. `ligar`
 * makes the offers, the pages and the clips from short names, and gives back switches with which a
 * test refuses the voice or hides the prices. As on the TV, a test asks `vozNaVez` whether it is
 * time and then calls `comecarRodada` itself. `ditos` notes each clip with the page that was on
 * show when it began.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarNarracao } from './narracao';
import { lerOfertas } from './resposta';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const passar = (segundos: number) => vi.advanceTimersByTimeAsync(segundos * 1000);

/** A TV whose clips last two seconds. `clips` names the products that have one, and "" the opening. */
const ligar = (paginas: string[][], clips: string[], mode = 'OFERTAS') => {
  const view = lerOfertas({
    config: {},
    store: {},
    offers: paginas.flat().map(productId => ({ productId, name: productId, to: 1 })),
    backgrounds: [],
    serverTime: '2026-12-04T18:00:00Z',
    sound: { mode, clips: clips.map(id => ({ kind: id ? 'O' : 'A', sha256: id || 'nome', productId: id || null })) },
  });
  const ditos: string[] = [];
  const tv = { comPrecos: true, recusa: false, pagina: 0 };
  let calar = () => {};
  const narracao = criarNarracao({
    som: {
      destravar: async () => {},
      tocar: url =>
        new Promise(responder => {
          if (tv.recusa) return responder(false);
          ditos.push(`${tv.pagina}:${url}`);
          // Stopping answers false at once; the timer's later answer then changes nothing, for a
          // promise settles only once.
          calar = () => responder(false);
          setTimeout(() => responder(true), 2000);
        }),
      parar: () => calar(),
      bloqueado: () => tv.recusa,
    },
    leitura: () => view && { view, agora: 0 },
    // The hash serves as the address, so `ditos` shows "nome" or the product's name.
    clipDe: url => ({ url, duracao: 2 }),
    paginas: () => paginas,
    comPrecos: () => tv.comPrecos,
    mostrarPagina: n => {
      tv.pagina = n;
    },
    aoMudar: () => {},
    aoCalar: () => {},
  });
  /** Lets so many seconds pass, and answers whether it is time to speak. */
  const naVez = async (segundos: number) => {
    await passar(segundos);
    return narracao.vozNaVez();
  };
  return { narracao, tv, ditos, naVez };
};

test('a tour says each offer while its page is shown, and ends with the last page that has something to say', async () => {
  const { narracao, tv, ditos, naVez } = ligar([['a', 'b'], ['c'], ['d'], ['e']], ['', 'a', 'b', 'd']);
  // The first question starts the wait of 20 seconds, so the answer turns true at second 20.
  expect([await naVez(0), await naVez(19), await naVez(1)]).toEqual([false, false, true]);
  expect(narracao.comecarRodada()).toBe(true);
  // The name, a and b take six seconds, and a pause of 0.6 follows: at 6.5 the first page still
  // stands, at 6.7 the second.
  await passar(6.5);
  expect([tv.pagina, narracao.fala()]).toEqual([0, { t: 'rodada', produto: null }]);
  await passar(0.2);
  expect(tv.pagina).toBe(1);
  // The page of c has no clip and stays for three seconds; then come two seconds for d and its
  // pause. The page of e is never shown, as nothing is left to say.
  await passar(3 + 2 + 0.7);
  expect(ditos).toEqual(['0:nome', '0:a', '0:b', '2:d']);
  expect([tv.pagina, narracao.fala().t]).toEqual([2, 'calada']);
  // The tour ended at 12.2 seconds and the next is due ten minutes later, at 612.2: 602.4 is too
  // early, 612.4 is not.
  expect([await naVez(590), await naVez(10)]).toEqual([false, true]);
});

test('the voice is silent as soon as prices may no longer be shown', async () => {
  const { narracao, tv, ditos, naVez } = ligar([['a', 'b']], ['a', 'b']);
  await naVez(0);
  narracao.comecarRodada();
  await passar(1);
  // One second into the clip of a, so b must not follow.
  tv.comPrecos = false;
  narracao.parar();
  await passar(10);
  expect([ditos, narracao.fala().t]).toEqual([['0:a'], 'calada']);
});

test('a refused voice asks for a key, and speaks once it has been pressed', async () => {
  const { narracao, tv, naVez } = ligar([['a']], ['a']);
  await naVez(0);
  tv.recusa = true;
  narracao.comecarRodada();
  expect([await naVez(0), narracao.travada()]).toEqual([false, true]);
  tv.recusa = false;
  // The key cancels the wait of 30 seconds after a refusal: one second is enough.
  expect([await naVez(1), narracao.travada()]).toEqual([true, false]);
});

const cena = (kind: string, productId?: string) => ({ kind, offer: { productId } });

test.each([
  ['the store’s name alone', 'ABERTURA', ['', 'a'], ['nome', null, null, null], true],
  ['everything', 'OFERTAS', ['', 'a'], ['nome', 'a', null, null], true],
  ['not the name without an offer', 'OFERTAS', [''], [], false],
])('what a TV says: %s', (_, mode, clips, noVideo, naRodada) => {
  const { narracao } = ligar([['a', 'b']], clips, mode);
  const scenes = [cena('ABERTURA'), cena('OFERTA', 'a'), cena('OFERTA', 'b'), cena('FECHO')];
  const plan = { scenes } as unknown as Parameters<typeof narracao.vozesDoVideo>[0];
  // The offer b has no clip and stays silent. In the last case the name is ready, but without a
  // spoken offer the whole list is empty.
  expect(narracao.vozesDoVideo(plan).map(clip => clip?.url ?? null)).toEqual(noVideo);
  expect(narracao.comecarRodada()).toBe(naRodada);
});
