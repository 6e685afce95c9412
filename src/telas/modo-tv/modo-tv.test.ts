/*
 * Drives the controller of the TV screen against the local store and plays the TV beside it.
 * `abrir` builds both sides; `tocar` and `encontrar` act as the person, while the reader that
 * `encontrar` returns asks as the TV. The checks compare the state of the screen, what the store
 * has saved and what the TV gets. Failures are set up before the tap that should meet them.
 */
import { expect, test, vi } from 'vitest';
import { criarLojaLocal, type Guardados } from '../../../loja-local/index';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { deuCerto } from '../../kit/aviso';
import type { LojaPareada } from '../../porta/contrato';
import { entrarNaLoja } from '../../porta/loja-de-teste';
import { criarControleModoTv } from './modo-tv';
import { codigoDoTexto } from './regras';

// These tests use the real port and the local store: what the app tells the person is compared with what the TV shows.

/** Waits long enough for a busy machine. */
const ate = <T>(feito: () => T) => vi.waitUntil(feito, { timeout: 15_000 });

/**
 * Each call builds a new store, port and controller, so no test sees the TVs of another. The
 * screen itself is not open yet: tests call `controle.abrir()`, some after arranging a failure.
 */
const abrir = async () => {
  const guardados: Partial<Guardados> = {};
  // Collects what the store reports as changed, so that tests can look at the saved TVs without
  // going through the app.
  const local = criarLojaLocal({ aoMudar: agora => Object.assign(guardados, agora) });
  local.controleDe('praia').ligar(true);
  const porta = await entrarNaLoja(local, 'dona');
  const ctx = contextoDeTeste();
  Object.assign(ctx.casca, { pessoa: await porta.pessoa() });
  // Wraps the real listing, so that a test can make a single call fail and let the next ones
  // through.
  const listar = vi.fn<() => Promise<readonly LojaPareada[]>>(porta.lojas.listar);
  const modoTv = await porta.familias.modoTv?.();
  if (!modoTv) throw new Error('the port has no TVs');
  const controle = criarControleModoTv({ ...ctx, porta: modoTv, lojas: listar });
  // Speaks to the store as the TV does, past the app's port.
  const daTv = async (caminho: string, headers = {}, method = 'GET') =>
    (await local.fetch(new Request(`http://localhost/v2/tv${caminho}`, { method, headers }))).json();

  // Hands out the live state, not a copy: tests also write to it, as typing would.
  const tela = () => {
    const { sub } = ctx.casca;
    if (sub?.t !== 'modo-tv') throw new Error('closed');
    return sub;
  };
  // Linking and searching set `enviando` before their first `await`, so this cannot pass before
  // they have begun.
  const pronto = () => ate(() => !tela().enviando);
  const tocar = async (acao: string, arg?: string) => {
    controle.clique(acao, arg);
    await pronto();
  };
  /** Has a TV ask for a code, and types it in the app. Answers how to read what the TV then shows. */
  const encontrar = async () => {
    // The secret stays with the TV and only the code goes to the app.
    const { pairingId, secret, code } = await daTv('/pairing', {}, 'POST');
    tela().codigo = code;
    controle.enviar('tv-continuar');
    await pronto();
    // Until the TV is linked there is no token, and the answer is null.
    return async () => {
      const { token } = await daTv(`/pairing/${pairingId}`, { 'x-tv-pairing-secret': secret });
      return token ? daTv('/panel', { authorization: `Bearer ${token}` }) : null;
    };
  };
  const markup = () => String(controle.tela(tela()).corpo);
  return { ...local, ...ctx, guardados, controle, listar, tela, tocar, encontrar, markup };
};

/** The screen with one linked TV, which shows all three stores. */
const ligarUma = async () => {
  // Waits for the stores before linking, so that the untouched choice covers all of them.
  const m = await abrir();
  m.controle.abrir();
  await m.encontrar();
  await ate(() => m.tela().lojas.lista);
  await m.tocar('tv-ligar');
  await ate(() => m.tela().tvs.lista);
  return m;
};

/**
 * Gives the ids of the stores, in the panel's order.
 */
const nomes = (painel: { lojas: { id: string }[] }) => painel.lojas.map(l => l.id);

// The lost answer leaves it open whether the link was made, and the silent list keeps the app from
// finding out. The second tap has a new name, so the TV must be changed through its `tvId`, not
// just reported as linked. The spaces around `Copa` are trimmed on the way.
test('a link whose answer got lost can be tried again, also with other choices', async () => {
  const m = await abrir();
  m.controle.abrir();
  const painel = await m.encontrar();
  m.controleDe().falhar({ tipo: 'perder', caminho: '/tv/link' });
  m.controleDe().falhar({ tipo: 'calar', caminho: '/tv/list' });
  await m.tocar('tv-ligar');
  expect([m.tela().erro === null, m.tela().tela.t]).toEqual([false, 'ligar']);
  m.tela().nome = ' Copa ';
  await m.tocar('tv-ligar');
  expect(m.casca.aviso).toEqual(deuCerto('Copa ligada'));
  expect((await painel()).tv.nome).toBe('Copa');
});

// Only the first reading fails. Finding a TV starts another because `lojas.falha` is set, and the
// choice that was never touched then covers the three stores.
test('stores that could not be read are asked for again, and all of them are chosen', async () => {
  const m = await abrir();
  m.listar.mockRejectedValueOnce(new TypeError('x'));
  m.controle.abrir();
  await ate(() => m.tela().lojas.falha);
  const painel = await m.encontrar();
  await ate(() => m.tela().lojas.lista);
  expect(m.markup().match(/ checked/g)).toHaveLength(3);
  await m.tocar('tv-ligar');
  expect(nomes(await painel())).toEqual(['centro', 'distrito', 'praia']);
});

// One refusing store is enough to stop the link: the panel stays null because the TV gets no
// token.
test('the first store that does not let the TV in is named, and the TV stays as it is', async () => {
  const m = await abrir();
  m.controle.abrir();
  const painel = await m.encontrar();
  await ate(() => m.tela().lojas.lista);
  const antiga = { tipo: 'recusar', status: 403, details: { reason: 'ROUTE_NOT_ALLOWED' } } as const;
  m.controleDe('distrito').falhar({ ...antiga, caminho: '/v1/app/tv/grants' });
  await m.tocar('tv-ligar');
  expect(m.tela().erro).toBe(
    'Albuquerque Materiais · Distrito Industrial e Atacado: O servidor desta loja precisa ser atualizado para o Modo TV.',
  );
  expect(await painel()).toBe(null);
});

// All stores start ticked, so the taps take `centro` and `praia` off and leave `distrito`. The
// second link touches no store: it shows that the choice outlives the first.
test("a TV of one store shows that store's name, and the next TV is offered the last one's stores", async () => {
  const m = await abrir();
  m.controle.abrir();
  await m.encontrar();
  await ate(() => m.tela().lojas.lista);
  const [centro, , praia] = m.tela().lojas.lista ?? [];
  for (const loja of [centro, praia]) await m.tocar('tv-loja', encodeURIComponent(loja?.id ?? ''));
  await m.tocar('tv-ligar');
  expect(m.markup()).toContain('Distrito Industrial');
  await m.tocar('tv-outra');
  const painel = await m.encontrar();
  await m.tocar('tv-ligar');
  expect(nomes(await painel())).toEqual(['distrito']);
});

// Two taps on `centro` take it off and put it back at the end: `centro, distrito, praia` becomes
// `distrito, praia, centro`. The unanswered link must not pass for done, though the set of stores
// is the same. Taking off `praia` then leaves `distrito, centro`.
test('another order of its stores counts as a change, and no store lets in a TV that was switched off', async () => {
  const m = await ligarUma();
  const { tvId = '' } = m.tela().tvs.lista?.[0] ?? {};
  const [centro, , praia] = (m.tela().lojas.lista ?? []).map(({ id }) => encodeURIComponent(id));
  await m.tocar('tv-editar', tvId);
  await m.tocar('tv-loja', centro);
  await m.tocar('tv-loja', centro);
  m.controleDe().falhar({ tipo: 'calar', caminho: '/tv/link' });
  await m.tocar('tv-ligar');
  expect([m.casca.aviso, m.tela().tela.t]).toEqual([null, 'editar']);

  await m.tocar('tv-loja', praia);
  await m.tocar('tv-ligar');
  expect(m.guardados.tvs?.[0]?.lojas).toEqual(['distrito', 'centro']);
  // Both lists must be empty: the TV is gone, and so is every store's permission for it.
  await m.tocar('tv-desligar-sim', tvId);
  expect([m.guardados.tvs, m.guardados.autorizacoes]).toEqual([[], []]);
});

// Two people change the same TV. This one takes off `praia` and renames it; the other, written
// straight into the saved TV, takes off `centro` and hides the values. Both changes hold, which
// leaves `distrito`.
test('saving a TV keeps what somebody else has changed on it meanwhile', async () => {
  const m = await ligarUma();
  const [tv] = m.guardados.tvs ?? [];
  await m.tocar('tv-editar', tv?.tvId);
  m.tela().nome = 'Copa';
  await m.tocar('tv-loja', encodeURIComponent(m.tela().lojas.lista?.[2]?.id ?? ''));
  Object.assign(tv ?? {}, { oculto: true, lojas: ['distrito', 'praia'] });
  // Not awaited yet, so that the name can be emptied while the saving runs.
  const salva = m.tocar('tv-ligar');
  // The person types on after the tap: that is not part of what is saved.
  m.tela().nome = '';
  await salva;
  expect(m.guardados.tvs).toMatchObject([{ nome: 'Copa', oculto: true, lojas: ['distrito'] }]);
});

// Uses `clique` and not `tocar`, which would wait for the link to end before going back. The
// notice still comes, but the page stays `inicio`.
test('a person who went back while a TV was being linked stays where they are', async () => {
  const m = await abrir();
  m.controle.abrir();
  await m.encontrar();
  await ate(() => m.tela().lojas.lista);
  const { casca, controle } = m;
  controle.clique('tv-ligar');
  controle.clique('tv-voltar');
  await ate(() => casca.aviso);
  expect([casca.aviso, m.tela().tela.t]).toEqual([deuCerto('TV do escritório ligada'), 'inicio']);
});

// Spaces, hyphens and the QR's prefix fall away, letters become capitals, and a seventh character
// is cut off. The accented `é` is dropped, not turned into `E`.
test.each([
  ['w3p z9h', 'W3PZ9H'],
  ['W3P-Z9H1', 'W3PZ9H'],
  [' aruve-tv:w3pz9h', 'W3PZ9H'],
  ['é3p', '3P'],
])('%j is the code %s', (texto, codigo) => {
  expect(codigoDoTexto(texto)).toBe(codigo);
});
