/*
 * Plays out what happens to logins and to cash taken off the network when one phone passes between
 * people, stores and browser windows. `abrir` builds the phone anew for a test: two local stores,
 * one vault, one `localStorage` and a network switch, shared by the windows made from it. A window
 * is a real port, so state passes between windows through that shared storage, as it would in a
 * browser. The fixed scenarios come first, about logins and then about waiting cash. The last test
 * runs random histories against a small model of who has the phone and which cash was taken.
 */
import 'fake-indexeddb/auto';
import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../loja-local/index';
import type { Corpo } from '../../loja-local/rotas';
import { cofreEmMemoria } from '../aparelho/cofre';
import { identidadeDoVinculo, lerLinkDePareamento } from '../aparelho/vinculos';
import { pendente } from '../casca/contexto-de-teste';
import { armazemDeTeste } from '../kit/armazem-de-teste';
import { receberDe } from '../telas/cobranca/loja-de-teste';
import { criarPortaNuvem } from './porta-nuvem';

// Whose phone it is, and what waits on it: real ports over a local store, all windows over one vault.

beforeEach(() => void vi.stubGlobal('navigator', { onLine: true }));
// Takes back `localStorage` as well as `navigator`: `abrir` stubs it in each scenario, and cash
// left in it would wait in the next test too.
afterEach(() => void vi.unstubAllGlobals());

type Janela = ReturnType<typeof criarPortaNuvem>;
interface Convite {
  legado?: boolean;
  loja?: string;
  /** The invite is of another company, which has a cloud of its own. */
  deOutra?: boolean;
}

/** A phone on a Monday morning, when money may be collected. */
const abrir = () => {
  const armazem = armazemDeTeste();
  vi.stubGlobal('localStorage', armazem);
  // The month counts from 0, so this is 9 March 2026, 14:00 UTC.
  let ms = Date.UTC(2026, 2, 9, 14);
  // Moves on by a millisecond at each reading, so two readings are never equal. Both stores and
  // the windows share this one clock.
  const agora = () => new Date(ms++);
  const local = criarLojaLocal({ agora });
  // The port in the origin is what tells the two companies apart: `fetch` below sends a request
  // here when its URL names one.
  const outra = criarLojaLocal({ agora, origem: 'http://localhost:81' });
  const cofre = cofreEmMemoria();
  const rede = { ligada: true };
  // The vault that the next window gets. `perderCofre` replaces it, while windows already open,
  // and the `cofre` that `abrir` returns, keep the first one.
  let doNavegador = cofre;
  /** A window of the app. Every answer that it gets waits for `aoResponder`. */
  const janela = (aoResponder?: () => unknown) =>
    criarPortaNuvem({
      cofre: doNavegador,
      agora,
      tentativas: 0,
      fetch: async (url, pedido) => {
        // The same kind of error that a browser's `fetch` gives without a network. The switch is
        // read when the request leaves, so turning it off later does not stop an answer under way.
        if (!rede.ligada) throw new TypeError('Failed to fetch');
        const resposta = await (new URL(url).port ? outra : local).fetch(new Request(url, pedido));
        // The store has already handled the request here. A test that holds the answer back, or
        // aborts now, gets a store that has done its part and a phone that does not know it yet.
        await aoResponder?.();
        return resposta;
      },
    });
  // Pairs in the window given, or in a new one, and hands back the port's own answer, so a caller
  // can also look at a refusal.
  const usar = (convite: string, porta = janela(), sinal?: AbortSignal) => {
    const link = lerLinkDePareamento(convite);
    return porta.parear(link?.codigo ?? '', '', link, sinal);
  };
  const convidar = (para: string, { legado = false, loja = 'centro', deOutra = false }: Convite = {}) =>
    (deOutra ? outra : local).controleDe(loja).convite({ para, legado });
  /** Pairs the phone by a new invite. The page then starts anew, as the app's does. */
  const parear = async (para: string, convite?: Convite) => {
    expect(await usar(convidar(para, convite))).toMatchObject({ ok: true });
    return janela();
  };
  /** Gives a pairing up while the cloud is about to answer that it has been made. */
  const quaseParear = async (para: string, convite?: Convite) => {
    // The abort comes from `aoResponder`, so after the store has handled the request and before
    // the port sees the answer. The port must then reject, and the tests check that the phone
    // still belongs to whom it did before.
    const fim = new AbortController();
    const pareando = usar(
      convidar(para, convite),
      janela(() => fim.abort()),
      fim.signal,
    );
    await expect(pareando).rejects.toThrow('aborted');
  };
  const entrar = async (porta: Janela, login: string) => {
    expect(await porta.sessao.entrar(login, 'loja1234')).toMatchObject({ ok: true });
    await porta.pessoa();
    return porta;
  };
  /** Opens a store as "Minhas lojas" does, after which the page starts anew too. */
  const escolher = async ({ lojas }: Janela, id: string) => {
    // The directory knows a store by its node: `centro` is looked up as `node-centro`. A store
    // that is not listed, or that cannot be selected, gives null and no new window.
    const loja = (await lojas.listar()).find(l => l.storeNodeId === `node-${id}`);
    return loja && (await lojas.selecionar(loja.id)) ? janela() : null;
  };
  /** Receives an instalment at a customer's door where no network is. Answers how much was taken. */
  const receberSemRede = async (porta: Janela, cliente = 0) => {
    // What is owed has to be read while the network is still on; only the receiving itself happens
    // without it. The network is back before the amount is returned, so the next step of a test
    // can deliver the cash.
    const n = await entradaDe(porta, cliente);
    rede.ligada = false;
    const r = await (await cobrancaDe(porta)).receber(n);
    rede.ligada = true;
    return r.ok ? n.amount : null;
  };
  const recebidos = (loja = 'centro') => local.controleDe(loja).recibosDeCobranca();
  /** Changes the name by which the phone knows its store. */
  const renomear = async (loja: string) => {
    // Writes the record back with nothing but the name changed, so a test can tell whether stores
    // are matched by name or by something firmer.
    const registro = await cofre.lerRegistro();
    if (registro) await cofre.guardarRegistro({ ...registro, loja });
  };
  const perderCofre = () => {
    // Only the vault is lost. What the phone keeps in `localStorage` stays, and that is where the
    // waiting cash has to be found again.
    doNavegador = cofreEmMemoria();
  };
  return {
    ...local,
    armazem,
    cofre,
    rede,
    janela,
    convidar,
    usar,
    parear,
    quaseParear,
    entrar,
    escolher,
    receberSemRede,
    recebidos,
    renomear,
    perderCofre,
  };
};

const cobrancaDe = async ({ familias }: Janela) => {
  const porta = await familias.cobranca?.();
  if (!porta) throw new Error('a porta não tem cobrança');
  return porta;
};

/** What a customer hands over, once the day is open. */
const entradaDe = async (porta: Janela, cliente = 0) => {
  const cobranca = await cobrancaDe(porta);
  if (!(await cobranca.dia()).open.length) await cobranca.abrirDia([]);
  // `cliente` counts among the customers with something overdue, not in the whole portfolio. Two
  // receipts with 0 and 1 therefore come from different customers.
  const item = (await cobranca.carteira()).items.filter(i => i.overdue !== '0.00')[cliente];
  const { customerId = '', fiscalEstablishmentId = '' } = item ?? {};
  const ficha = await cobranca.ficha(customerId);
  if (!ficha.ok) throw new Error(ficha.motivo);
  // The day is read again, since it may have been opened just above, and the amount is that of the
  // first line.
  const n = receberDe(await cobranca.dia(), customerId, ficha.data, 1);
  return { ...n, fiscalEstablishmentId, amount: n.lines[0]?.amount ?? '' };
};
const NADA_ESPERA = { pendingSync: 0, refused: 0 };

// ---- the login ----

test.each<[string, Convite]>([
  ['for the same store', {}],
  ['for the same store, by an older link', { legado: true }],
  ['for another store', { loja: 'distrito' }],
])('a phone that is paired anew %s knows nobody', async (_, convite) => {
  const { parear, entrar, escolher, cofre } = abrir();
  const daDona = await entrar(await parear('dona'), 'dona');
  await cofre.guardarCredencial('digital');
  const porta = await parear('vendedor', convite);
  // A new pairing must clear both the login and the stored credential, or the next person could
  // get in as the last one. The old window is refused as well, though it was never told to log
  // out.
  expect([await cofre.lerSessao(), await cofre.lerCredencial()]).toEqual([null, null]);
  await expect(daDona.pedidos()).rejects.toThrow();
  // Going back to the first store must not bring the owner's login back either.
  if (convite.loja) expect(await (await escolher(porta, 'centro'))?.sessao.guardada()).toBeNull();
});

test.each<[string, Convite]>([
  ['there', {}],
  ['elsewhere, even if its old link is opened again', { deOutra: true }],
])('where a store has no logins, no window goes on after somebody else has paired the phone %s', async (_, convite) => {
  const { parear, cofre } = abrir();
  const daDona = await parear('dona');
  await daDona.pessoa();
  const dela = await cofre.lerRegistro();
  await parear('vendedor', convite);
  // Puts her old link back as the current one. Her window must still refuse: the vault naming her
  // store again does not mean that she has the phone.
  await cofre.selecionarRegistro(dela ? identidadeDoVinculo(dela) : '');
  await expect(daDona.pedidos()).rejects.toMatchObject({ reason: 'SESSION_EXPIRED' });
});

/** The store has no password login. */
const SEM_SENHAS = {
  tipo: 'recusar',
  status: 403,
  details: { reason: 'ROUTE_NOT_ALLOWED' },
  caminho: '/v1/app/session/key',
  vezes: 'sempre',
} as const;

const EM_OUTRA: Convite = { deOutra: true };
/**
 * A method of the phone and its arguments, so that a row of the table reads as a history played
 * from left to right.
 */
type Passagem = [como: 'parear' | 'quaseParear', para: string, convite?: Convite];
const DELA: Passagem = ['parear', 'dona'];
const DE_OUTRO: Passagem = ['parear', 'vendedor', EM_OUTRA];
test.each<[string, boolean, ...Passagem[]]>([
  ['has been paired for somebody else', false, DELA, DE_OUTRO],
  ['is hers again', true, DELA, DE_OUTRO, ['parear', 'dona', EM_OUTRA]],
  ['was nearly paired for somebody else', true, DELA, ['quaseParear', 'vendedor', EM_OUTRA]],
  ['is somebody else’s and was nearly paired for her', false, DE_OUTRO, ['quaseParear', 'dona']],
])('a phone that %s opens her store without passwords: %s', async (_, abre, ...passagens) => {
  const m = abrir();
  m.controle.falhar(SEM_SENHAS);
  for (const [como, ...convite] of passagens) await m[como](...convite);
  // Her store is the one without a port in its address; the other company's is at port 81. The
  // link is chosen by hand because the last pairing may have left another one current.
  const dela = (await m.cofre.lerRegistros()).find(r => r.nuvem === 'http://localhost');
  await m.cofre.selecionarRegistro(dela ? identidadeDoVinculo(dela) : '');
  const { sessao } = m.janela();
  // A rejection is turned into its reason, so one line checks both outcomes: `false` when the
  // store opens without a password, `NOT_PAIRED_PERSON` when the phone was last paired for
  // somebody else.
  expect(await sessao.pedeSenha().catch(falha => falha.reason)).toBe(abre ? false : 'NOT_PAIRED_PERSON');
  // Where the phone lets the person through, the attempt reaches the store and brings back its own
  // refusal. Otherwise the phone's refusal comes first.
  const codigo = abre ? 'ROUTE_NOT_ALLOWED' : 'NOT_PAIRED_PERSON';
  expect(await sessao.entrar('x', 'x')).toMatchObject({ codigo });
});

test('a window that slept neither lets in again who has left nor logs out who has come since', async () => {
  const { parear, entrar, janela, rede, cofre } = abrir();
  const dormindo = await entrar(await parear('dona'), 'dona');
  const acabou = vi.fn();
  dormindo.aoSessaoAcabar(acabou);
  const outra = janela();
  await outra.pessoa();
  // The store does not hear of the logout: her token stays good there.
  rede.ligada = false;
  await outra.sessao.sair();
  rede.ligada = true;
  await entrar(outra, 'vendedor');
  await cofre.guardarCredencial('digital');

  // The store would still take her token, so this refusal has to come from the phone noticing that
  // the login is over. It is announced to the listener once.
  await expect(dormindo.pessoa()).rejects.toMatchObject({ reason: 'SESSION_EXPIRED' });
  expect(acabou).toHaveBeenCalledTimes(1);
  // A late logout from the sleeping window must leave the salesman's login and his credential
  // alone.
  await dormindo.sessao.sair();
  expect(await janela().sessao.guardada()).toMatchObject({ perfil: 'Vendas no salão' });
  expect(await cofre.lerCredencial()).toBe('digital');
});

test.each<[string, (m: ReturnType<typeof abrir>) => Promise<unknown>, string?]>([
  ['paired it anew', m => m.usar(m.convidar('vendedor'))],
  ['came in', m => m.entrar(m.janela(), 'vendedor'), 'Vendas no salão'],
])('a login whose answer comes late does not take the phone from who %s meanwhile', async (_, passar, perfil) => {
  const m = abrir();
  await m.parear('dona');
  const linha = pendente<void>();
  // Not awaited: the answer is held until `linha.responder()`, so that the other person acts
  // between the store's yes and its arrival.
  const tarde = m.janela(() => linha.resposta).sessao.entrar('dona', 'loja1234');
  await passar(m);
  linha.responder();
  expect(await tarde).toMatchObject({ ok: false, codigo: 'SESSION_EXPIRED' });
  // After a new pairing nobody is logged in, so `perfil` is undefined; after another login it is
  // that person's. In neither case may it be the owner's.
  expect((await m.cofre.lerSessao())?.perfil).toBe(perfil);
});

test('on a computer each window has a login of its own, also one that the vault did not take, until the person leaves', async () => {
  const { parear, entrar, janela, cofre } = abrir();
  // Fails the first saving of a login and lets later ones through. That first window must work
  // from its own memory, and still end the other window's login when the person leaves.
  vi.spyOn(cofre, 'guardarSessao').mockRejectedValueOnce(new Error('QuotaExceededError'));
  const janelas = [await entrar(await parear('dona'), 'gerente'), await entrar(janela(), 'gerente')];
  for (const porta of janelas) expect((await porta.pessoa()).perfil).toBe('Gerente');
  await janelas[0]?.sessao.sair();
  await expect(janelas[1]?.pedidos()).rejects.toMatchObject({ reason: 'SESSION_EXPIRED' });
});

test.each<[string, Corpo, boolean?]>([
  ['a phone', { reason: 'DEVICE_REVOKED' }],
  ['a person', { reason: 'FORBIDDEN', access: 'USER_BLOCKED' }],
  ['a person at one store', { reason: 'ACCESS_NOT_ALLOWED' }],
  ['every phone', { reason: 'FORBIDDEN', access: 'LOCKDOWN' }],
  ['the person of a phone without a login', { reason: 'FORBIDDEN', access: 'USER_BLOCKED' }, true],
])(
  'off the network no window lets anybody in, or takes cash, once the store has blocked %s',
  async (_, details, semLogin) => {
    const { parear, entrar, janela, rede, controle } = abrir();
    const porta = await parear('cobrador');
    const outra = janela();
    if (semLogin) for (const { pessoa } of [porta, outra]) await pessoa();
    else for (const j of [porta, outra]) await entrar(j, 'cobrador');
    // Read before the block, because afterwards the store refuses the calls this needs.
    const n = await entradaDe(outra);
    const semRede = async (fazer: () => Promise<unknown>) => {
      rede.ligada = false;
      await fazer();
      rede.ligada = true;
    };

    controle.falhar({ tipo: 'recusar', status: 403, details, vezes: 'sempre' });
    // Only `porta` hears the refusal. The checks below expect the same reason from `outra` and
    // from a window opened later, so the block has to reach them through what the phone keeps.
    const recusa = await porta.painel().catch(falha => falha.motivo);
    await semRede(async () => {
      // "Reconectar agora": the next call goes out, and gets no answer.
      await porta.reconectar();
      for (const j of [porta, outra])
        expect(await (await cobrancaDe(j)).receber(n)).toMatchObject({ ok: false, motivo: recusa });
      const reaberta = janela();
      expect(await reaberta.pessoaDeHoje()).toBeNull();
      await expect(reaberta.pessoa()).rejects.toMatchObject({ motivo: recusa });
    });

    controle.pararDeFalhar();
    // The store takes a call of the blocked person again.
    await porta.reconectar();
    await semRede(async () => {
      // One accepted call in `porta` lifts the block for `outra` too. The cash is taken off the
      // network, hence `pending`.
      expect(await (await cobrancaDe(outra)).receber(n)).toMatchObject({ ok: true, data: { pending: true } });
      if (!semLogin) expect(await janela().pessoaDeHoje()).not.toBeNull();
    });
  },
);

// ---- what waits ----

test.each<[string, (m: ReturnType<typeof abrir>) => unknown]>([
  ['got a newer kind of link', () => {}],
  ['got another name, too', ({ renomear }) => renomear('Nome de antes')],
  ['was paired in a browser that has lost its vault', ({ perderCofre }) => perderCofre()],
])('cash that waits on a phone arrives after its store %s', async (_, mudar) => {
  const m = abrir();
  const valor = await m.receberSemRede(await m.entrar(await m.parear('cobrador', { legado: true }), 'cobrador'));
  await mudar(m);
  const depois = await m.entrar(await m.parear('cobrador'), 'cobrador');
  // Pairing and logging in have sent nothing so far. It is the reading of the day just below that
  // delivers the cash, and the two counts around it, 0 and then 1, show that.
  expect(m.recebidos()).toHaveLength(0);
  expect(await (await cobrancaDe(depois)).dia()).toMatchObject({ ...NADA_ESPERA, cashInHands: valor });
  expect(m.recebidos()).toHaveLength(1);
});

test('cash goes to no other store of the same name', async () => {
  const { parear, entrar, renomear, receberSemRede, recebidos } = abrir();
  await receberSemRede(await entrar(await parear('cobrador', { legado: true }), 'cobrador'));
  // Gives the first link the other store's name before that store is paired. Matching waiting cash
  // by name would now deliver it to the wrong store.
  await renomear('Albuquerque Materiais · Distrito Industrial e Atacado');
  const emOutra = await entrar(await parear('cobrador', { loja: 'distrito' }), 'cobrador');
  expect(await (await cobrancaDe(emOutra)).dia()).toMatchObject(NADA_ESPERA);
  await (await cobrancaDe(await entrar(await parear('cobrador'), 'cobrador'))).dia();
  expect([recebidos('distrito'), recebidos()]).toMatchObject([[], [{}]]);
});

test('cash that lies under two links to one store locks nobody out, and arrives whole', async () => {
  const { parear, entrar, armazem, perderCofre, receberSemRede, recebidos } = abrir();
  await receberSemRede(await entrar(await parear('cobrador', { legado: true }), 'cobrador'));
  // Hides the first cash while the phone is paired again, so that the phone takes more cash under another namespace.
  const escondido = { ...armazem };
  for (const chave of Object.keys(armazem)) delete armazem[chave];
  perderCofre();
  await receberSemRede(await entrar(await parear('cobrador', { legado: true }), 'cobrador'), 1);
  // Puts the first cash back beside the second. One login and one reading of the day must then
  // deliver both, which makes two receipts at the store.
  Object.assign(armazem, escondido);
  const cobranca = await cobrancaDe(await entrar(await parear('cobrador'), 'cobrador'));
  expect(await cobranca.dia()).toMatchObject(NADA_ESPERA);
  expect(recebidos()).toHaveLength(2);
});

test.each<[string, Convite]>([
  ['another company', { deOutra: true }],
  ['the older kind', { legado: true }],
])('an invite of %s hides no store: cash that waits for one is a tap and a login away', async (_, convite) => {
  const { parear, entrar, janela, rede, receberSemRede, recebidos } = abrir();
  await receberSemRede(await entrar(await parear('cobrador'), 'cobrador'));
  const { lojas } = await parear('vendedor', convite);
  rede.ligada = false;
  const salvas = await lojas.salvas.listar();
  // `online` is null since nobody can ask the store without a network; the saved link itself is
  // still listed and can be opened.
  expect(salvas).toMatchObject([{ nome: 'Albuquerque Materiais · Centro', online: null, atual: false }]);
  expect(await lojas.salvas.abrir(salvas[0]?.id ?? '')).toBe(true);
  rede.ligada = true;
  const deVolta = await entrar(janela(), 'cobrador');
  expect(await (await cobrancaDe(deVolta)).dia()).toMatchObject(NADA_ESPERA);
  expect(recebidos()).toHaveLength(1);
  // The directory lists all stores of its own company: only a store of another one is left in `salvas`.
  expect(await deVolta.lojas.salvas.listar()).toHaveLength(convite.deOutra ? 1 : 0);
});

test('cash that waits under a link which lets nobody in arrives after a new invite', async () => {
  const { parear, controle, receberSemRede, recebidos } = abrir();
  controle.falhar(SEM_SENHAS);
  const antes = await parear('cobrador');
  await antes.pessoa();
  await receberSemRede(antes);
  // From here the old link lets nobody in: that store has no password, and the phone was last
  // paired for somebody else. The new invite below has to free the cash.
  await parear('vendedor', EM_OUTRA);
  const depois = await parear('cobrador');
  expect(await depois.sessao.pedeSenha()).toBe(false);
  await depois.pessoa();
  expect(await (await cobrancaDe(depois)).dia()).toMatchObject(NADA_ESPERA);
  expect(recebidos()).toHaveLength(1);
});

// ---- all of it ----

const PERFIL = { dona: 'Proprietária', cobrador: 'Cobrador', cobradora: 'Cobradora' };
type Quem = keyof typeof PERFIL;
interface Passo {
  faz: 'parear' | 'entrar' | 'sair' | 'reabrir' | 'escolher' | 'receber' | 'perder-cofre';
  janela: number;
  quem: Quem;
  loja: string;
  legado: boolean;
}
/**
 * A value named more than once is drawn more often: of ten draws of `faz`, about three are
 * `receber` and two `entrar`. The collectors come up twice as often as the owner, who takes no
 * cash here.
 */
const passo: fc.Arbitrary<Passo> = fc.record({
  faz: fc.constantFrom(
    ...(['parear', 'entrar', 'entrar', 'sair', 'reabrir', 'escolher', 'receber', 'receber', 'receber'] as const),
    'perder-cofre',
  ),
  janela: fc.nat(1),
  quem: fc.constantFrom('dona', 'cobrador', 'cobrador', 'cobradora', 'cobradora'),
  loja: fc.constantFrom('centro', 'distrito'),
  legado: fc.boolean(),
});

/**
 * Plays the steps on the real ports and keeps a model beside them: `dono` for the phone, `de` for
 * each window, `tomados` for the cash. The ports are checked against it at each step, and the
 * stores' receipts at the end.
 */
const passarDeMaoEmMao = async (passos: readonly Passo[]) => {
  const { janela, convidar, usar, parear, entrar, escolher, receberSemRede, recebidos, perderCofre } = abrir();
  /** The person who typed their password last, and has not logged out. */
  let dono: Quem | null = 'cobrador';
  const primeira = await entrar(await parear(dono, { legado: true }), dono);
  const janelas: { porta: Janela; de: Quem | null }[] = [
    { porta: primeira, de: dono },
    { porta: janela(), de: null },
  ];
  // One entry for each receipt, as login and store name, for counting at the end.
  const tomados: string[] = [];

  for (const { faz, quem, loja, legado, ...passo } of passos) {
    const j = janelas[passo.janela];
    if (!j) continue;
    // What an open window still does, it does as the person who has the phone.
    const pessoa = j.de && (await j.porta.pessoa().catch(() => null));
    // A window whose login is over, perhaps by another window, asks for the password.
    if (!(await j.porta.sessao.guardada())) j.de = null;
    // A window that still answers must answer as the person who has the phone. One whose login has
    // ended gives null above and is not checked, since refusing is right for it.
    if (pessoa) expect([j.de, pessoa.perfil]).toEqual([dono, PERFIL[j.de ?? quem]]);
    let outraPagina = faz === 'reabrir';
    // A pairing that succeeds ends whatever login there was, so nobody has the phone until a
    // password is typed. The window then starts as a new page.
    if (faz === 'parear' && (await usar(convidar(quem, { loja, legado }), j.porta)).ok) {
      dono = null;
      outraPagina = true;
    }
    if (faz === 'perder-cofre') {
      perderCofre();
      await parear(quem, { loja, legado });
      dono = null;
      // Both windows are replaced, because the old ones still hold the lost vault.
      for (const cada of janelas) Object.assign(cada, { porta: janela(), de: null });
    }
    if (faz === 'escolher') outraPagina = (await escolher(j.porta, loja).catch(() => null)) !== null;
    // Whoever typed a password last has the phone. The other window keeps its `de` until its next
    // turn, where its saved login is looked up again.
    if (faz === 'entrar' && (await j.porta.sessao.entrar(quem, 'loja1234')).ok) j.de = dono = quem;
    if (faz === 'sair' && j.de) {
      await j.porta.sessao.sair();
      // A window may be logged out after the phone has passed to somebody else; that leaves the
      // present holder in place.
      if (j.de === dono) dono = null;
      j.de = null;
    }
    // `pessoa` was read at the start of the step, so a window whose login had ended takes nothing.
    // A receipt that was refused gives null and is not counted.
    if (faz === 'receber' && pessoa && j.de !== 'dona' && (await receberSemRede(j.porta)))
      tomados.push(`${j.de} ${pessoa.loja}`);
    if (!outraPagina) continue;
    j.porta = janela();
    const guardada = await j.porta.sessao.guardada();
    // A new page may find a login only if somebody has the phone, and it must be theirs: with
    // `dono` null a saved login fails here.
    if (guardada) expect(guardada.perfil).toBe(dono && PERFIL[dono]);
    j.de = guardada && dono;
  }

  // In the end each collector comes by each store.
  for (const loja of ['centro', 'distrito'])
    for (const quem of ['cobrador', 'cobradora']) {
      const porta = await entrar(await parear(quem, { loja }), quem);
      // This one reading has to deliver what still waits for this collector at this store, under
      // whichever links it was taken.
      expect(await (await cobrancaDe(porta)).dia()).toMatchObject(NADA_ESPERA);
      const { loja: nome } = await porta.pessoa();
      const seus = tomados.filter(t => t === `${quem} ${nome}`);
      // The quotes belong to the search: `"cobrador"` is not found inside `"cobradora"`, so the
      // two collectors are counted apart. Equal counts mean that no receipt was lost, doubled or
      // put down to the other.
      expect(recebidos(loja).filter(r => JSON.stringify(r.collector).includes(`"${quem}"`))).toHaveLength(seus.length);
    }
};

test('from hand to hand, in two windows, nobody is taken for another and no cash goes astray', async () => {
  const passos = fc.array(passo, { minLength: 10, maxLength: 20 });
  // Twelve histories of 10 to 20 steps. With `endOnFailure` a failing history is reported as it
  // was drawn, without a search for a shorter one.
  await fc.assert(fc.asyncProperty(passos, passarDeMaoEmMao), { numRuns: 12, endOnFailure: true });
}, 60_000);
