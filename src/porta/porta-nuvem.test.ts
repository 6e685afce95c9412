/*
 * Runs the cloud port against a local store in the same process. `abrir` gives each test its own
 * store, in-memory vault and movable clock, and a second port over that vault stands for a new
 * start of the app. To see or disturb what goes over the line, tests hand `novaPorta` a fetch that
 * records, delays, aborts or invents answers, while `controle` makes the store itself refuse, keep
 * silent or block the device. What must outlast a port is checked in the vault or through another
 * port.
 */
import { expect, test } from 'vitest';
import { criarLojaLocal } from '../../loja-local/index';
import { cofreEmMemoria } from '../aparelho/cofre';
import { lerLinkDePareamento, namespaceDoVinculo } from '../aparelho/vinculos';
import { criarPortaNuvem } from './porta-nuvem';

/**
 * Store and ports share one `agora`, so moving the clock ages invites, logins and saved persons
 * alike on both sides. The ports share the vault too, but none of the state that a port holds in
 * memory.
 */
const abrir = () => {
  let adianto = 0;
  const agora = () => new Date(Date.now() + adianto);
  const local = criarLojaLocal({ agora });
  const cofre = cofreEmMemoria();
  /** As the page does after a change of store: a new port over the same vault. */
  const novaPorta = (fetch = (url: string, pedido?: RequestInit) => local.fetch(new Request(url, pedido))) =>
    criarPortaNuvem({ cofre, agora, fetch, tentativas: 0 });
  // Throws on a link that does not read, so that a test never goes on with null and passes for the
  // wrong reason.
  const convite = (legado = false) => {
    const link = lerLinkDePareamento(local.controle.convite({ legado }));
    if (!link) throw new Error('the invite does not read');
    return link;
  };
  // The default port is made anew at each call. Success is checked in here, so a test that only
  // needs a paired device stops at once if pairing fails.
  const parear = async (porta = novaPorta(), legado = false) => {
    const link = convite(legado);
    expect(await porta.parear(link.codigo, 'Balcão', link)).toMatchObject({ ok: true });
    return porta;
  };
  // `passar` adds up: two calls of 10 and 5 minutes put the clock 15 minutes ahead. The plain
  // `fetch` of the store is handed out too, for tests that wrap it.
  return { ...local, cofre, novaPorta, convite, parear, passar: (ms: number) => (adianto += ms) };
};

test('a pairing that is refused leaves the device as it was', async () => {
  const { novaPorta, convite, cofre, passar } = abrir();
  const porta = novaPorta();
  const link = convite();
  // Gives true on success and otherwise the reason, so one line can check either. Null for the
  // link means a code that was typed without one.
  const tentar = async (codigo: string, comLink: typeof link | null = link) => {
    const r = await porta.parear(codigo, '', comLink);
    return r.ok || r.motivo;
  };
  // This code is also too short, yet the missing link is what the person is told first.
  expect(await tentar('1234567', null)).toMatch(/^Leia o QR/);
  expect(await tentar('1234567a')).toBe('O código tem 8 números.');
  // The wrong code must differ from the real one even if the store happened to draw eight zeros.
  expect(await tentar(link.codigo === '00000000' ? '00000001' : '00000000')).toMatch(/^Código não confere/);
  // The same code that was good a moment ago is now refused for its age alone.
  passar(10 * 60_000);
  expect(await tentar(link.codigo)).toMatch(/^O código venceu/);

  // A port whose every request gets this body. The local store is not asked, so only the port's
  // own check of the answer is at work.
  const responde = (corpo: object) => novaPorta(async () => Response.json(corpo)).parear(link.codigo, '', link);
  // Differs from the link in the site alone, which must be enough to turn the answer down.
  const outroLugar = { organizationId: link.organizacao, physicalSiteId: 'outro', storeNodeId: link.storeNodeId };
  expect(await responde({ deviceId: 'd', scope: outroLugar })).toMatchObject({
    motivo: expect.stringMatching(/^O destino confirmado não corresponde/),
  });
  expect(await responde({ storeName: 'Centro' })).toMatchObject({
    motivo: expect.stringMatching(/^A loja não respondeu/),
  });
  expect(await porta.pareamento()).toEqual({ pareado: false, loja: null, pessoa: null });
  expect(await cofre.lerRegistros()).toEqual([]);
});

test.each([false, true])('a paired device speaks for its person (older link: %s)', async legado => {
  const { parear, cofre, convite } = abrir();
  const porta = await parear(undefined, legado);
  expect(await porta.pessoa()).toMatchObject({ nome: expect.stringContaining('Maria'), painel: true });

  const [antes] = await cofre.lerRegistros();
  const { codigo, ...link } = convite(legado);
  expect(await porta.parear(codigo, '', { ...link, codigo })).toMatchObject({ ok: true });
  const depois = await cofre.lerRegistros();
  // Pairing again with the same store replaces the record instead of adding a second one.
  expect(depois).toHaveLength(1);
  // A scoped cloud sees one device however often it is paired.
  expect(depois[0]?.deviceId === antes?.deviceId).toBe(!legado);
  // What the device kept for the store is found again under either id.
  expect(depois.map(namespaceDoVinculo)).toEqual(antes && [namespaceDoVinculo(antes)]);
  expect((await porta.pessoa()).loja).toBe(antes?.loja);
});

test('a pairing that was given up changes neither the store nor the login, whenever it succeeds', async () => {
  const { parear, cofre, fetch, controleDe, novaPorta } = abrir();
  await (await parear()).sessao.entrar('gerente', 'loja1234');
  const desistencia = new AbortController();
  // The abort comes after the store has accepted the pairing but before the port gets the answer:
  // the latest moment at which a person can still give up.
  const porta = novaPorta(async (url, pedido) => {
    const resposta = await fetch(new Request(url, pedido));
    if (url.endsWith('/pair')) desistencia.abort();
    return resposta;
  });
  const link = lerLinkDePareamento(controleDe('distrito').convite());
  await expect(porta.parear(link?.codigo ?? '', '', link, desistencia.signal)).rejects.toThrow('aborted');
  // The record of the second store does stay in the vault. What must not change is which store is
  // open and who is logged in there, as the next check shows.
  expect((await cofre.lerRegistros()).map(r => r.storeNodeId)).toEqual(['node-centro', 'node-distrito']);
  expect([(await porta.pessoa()).perfil, await novaPorta().sessao.guardada()]).toMatchObject([
    'Gerente',
    { loja: expect.stringContaining('Centro') },
  ]);
});

test('a login lasts over a new start and ends at once on this device, however slow the store', async () => {
  const { parear, novaPorta, cofre, fetch } = abrir();
  const { sessao } = await parear();
  expect(await sessao.entrar('  ', 'loja1234')).toMatchObject({ codigo: 'FIELD_INVALID' });
  expect(await sessao.entrar('gerente', 'errada')).toEqual({
    ok: false,
    motivo: 'Usuário ou senha incorretos.',
    codigo: 'INVALID_CREDENTIALS',
  });
  expect(await sessao.entrar(' gerente ', 'loja1234')).toMatchObject({ ok: true, data: { perfil: 'Gerente' } });

  // Holds the logout back until `soltar` is called, so the test decides when the store answers.
  let soltar = () => {};
  const lenta = new Promise<void>(pronto => {
    soltar = pronto;
  });
  const caminhos: string[] = [];
  const porta = novaPorta(async (url, pedido) => {
    // The path of the store's route is read from the JSON body, since the URL is that of the
    // cloud.
    const { path } = JSON.parse(String(pedido?.body));
    caminhos.push(path);
    if (path === '/v1/app/session/logout') await lenta;
    return fetch(new Request(url, pedido));
  });
  expect(await porta.sessao.guardada()).toMatchObject({ perfil: 'Gerente' });
  expect((await porta.pessoa()).perfil).toBe('Gerente');
  // Not awaited: the checks that follow need the logout to be still under way.
  const saida = porta.sessao.sair();
  await expect.poll(() => caminhos).toContain('/v1/app/session/logout');
  // The login is gone from the vault although the store has not yet answered the logout.
  expect(await cofre.lerSessao()).toBeNull();
  const depois = novaPorta();
  expect(await depois.sessao.entrar('vendedor', 'loja1234')).toMatchObject({ ok: true });
  // The old logout ends only now, after somebody else has come in, and must not take the new login
  // away with it.
  soltar();
  await saida;
  expect(await depois.sessao.guardada()).toMatchObject({ perfil: 'Vendas no salão' });
});

test('a device that was let in again lets its person in at once', async () => {
  const { parear, controle } = abrir();
  const porta = await parear();
  // Reading the person and logging in must each lift the block, so the round is run once for
  // either.
  for (const entrar of [() => porta.pessoa(), () => porta.sessao.entrar('gerente', 'loja1234')]) {
    controle.bloquear();
    await expect(porta.painel()).rejects.toMatchObject({ reason: 'DEVICE_REVOKED' });
    controle.bloquear(false);
    // The store would answer again, but the port keeps to the block it has learned of until one of
    // the two entries succeeds.
    await expect(porta.painel()).rejects.toMatchObject({ reason: 'DEVICE_REVOKED' });
    await entrar();
    await porta.painel();
  }
});

test('who works on the street gets in without a network, for the day and the hours after it, until the store turns them away', async () => {
  const { parear, novaPorta, controle, passar } = abrir();
  // Sets the clock to 23:50 of the current day, whatever the hour at which the test runs.
  passar(new Date().setHours(23, 50, 0, 0) - Date.now());
  const porta = await parear();
  await porta.sessao.entrar('entregador', 'loja1234');
  const caio = await porta.pessoa();
  // A new port without any network, so the person can only come from the vault.
  const reabrir = () => novaPorta(async () => Promise.reject(new Error('no network'))).pessoaDeHoje();
  expect(await reabrir()).toEqual(caio);

  // The failure is used up by one call. That is why the plain `pessoa` further down succeeds and
  // saves the person again.
  controle.falhar({ tipo: 'recusar', status: 403, details: { access: 'OUT_OF_HOURS' } });
  await expect(porta.pessoa()).rejects.toMatchObject({ status: 403 });
  expect(await reabrir()).toBeNull();
  await porta.pessoa();
  // A refused login must wipe the saved person just as a refused reading does.
  controle.falhar({ tipo: 'recusar', status: 403, details: { reason: 'ACCESS_NOT_ALLOWED' } });
  expect(await porta.sessao.entrar('entregador', 'loja1234')).toMatchObject({ ok: false });
  expect(await reabrir()).toBeNull();
  await porta.pessoa();
  // The person was saved at 23:50 and it is now 00:05. Four hours back is 20:05 of the day before,
  // the day of the saving, so the courier gets in.
  passar(15 * 60_000);
  expect(await reabrir()).toEqual(caio);
  // At 04:05 four hours back is 00:05 of the new day, so neither day matches that of the saving.
  passar(4 * 3_600_000);
  expect(await reabrir()).toBeNull();

  // This person was read just now, so the null comes from their having no street work and not from
  // the clock.
  await porta.sessao.entrar('gerente', 'loja1234');
  await porta.pessoa();
  expect(await reabrir()).toBeNull();
});

test('a store of the list becomes the active one, also while the list is read again', async () => {
  const { parear, novaPorta } = abrir();
  const porta = await parear();
  const lojas = await porta.lojas.listar();
  expect(lojas.map(l => [l.atual, l.online])).toEqual([
    [true, true],
    [false, true],
    [false, false],
  ]);
  const outra = lojas[1]?.id ?? '';
  // Left running on purpose: the store is changed while this list is still being read.
  const denovo = porta.lojas.listar().catch(falha => falha.reason);
  expect(await porta.lojas.selecionar('outra')).toBe(false);
  expect(await porta.lojas.selecionar(outra)).toBe(true);
  expect(await denovo).toBe('STORE_CHANGED');
  // A port does not follow the change. It refuses from here on, and a new one over the same vault
  // speaks for the chosen store.
  await expect(porta.painel()).rejects.toMatchObject({ reason: 'STORE_CHANGED' });
  expect((await novaPorta().pessoa()).loja).toBe(lojas[1]?.nome);
});

test('another store answers to the paired person alone, and for as long as their login lasts', async () => {
  const { parear, novaPorta, fetch, controleDe } = abrir();
  await parear();
  // One entry for each request to the second store: whether it carried the login of the open one.
  const sessoes: boolean[] = [];
  const porta = novaPorta((url, pedido) => {
    if (url.includes('node-distrito')) sessoes.push(String(pedido?.body).includes('appSession'));
    return fetch(new Request(url, pedido));
  });
  const { requestId } = controleDe('distrito').abrirPedido();
  // Logs in, reads the person and gives the ports of the open store and of the second in the list.
  const entrar = async (usuario: string) => {
    await porta.sessao.entrar(usuario, 'loja1234');
    await porta.pessoa();
    const [aberta, outra] = await porta.lojas.listar();
    return { aberta: porta.lojas.daLoja(aberta?.id ?? ''), distrito: porta.lojas.daLoja(outra?.id ?? '') };
  };
  const gerente = await entrar('gerente');
  expect(await porta.lojas.mesmaPessoa()).toBe(false);
  expect(await gerente.distrito?.decidir(requestId, 'APROVAR', null)).toMatchObject({ ok: false });
  await expect(gerente.distrito?.painel()).rejects.toMatchObject({ reason: 'NOT_PAIRED_PERSON' });
  // The open store goes by the login.
  expect(await (await gerente.aberta?.abastecimento())?.ler()).toMatchObject({ codigo: 'OWNER_ONLY' });
  // The refusals above were made on the device: nothing was sent to the other store.
  expect(sessoes).toEqual([]);

  const { distrito } = await entrar('dona');
  expect((await distrito?.pedidos())?.map(p => p.requestId)).toContain(requestId);
  expect(await distrito?.decidir(requestId, 'APROVAR', null)).toEqual({ ok: true, data: null });
  // Two requests went out, the list and the decision, both without the login.
  expect(sessoes).toEqual([false, false]);
  // Sent before the logout and answered after it: the answer must not reach somebody who has left.
  const atrasada = distrito?.pedidos().catch(falha => falha.reason);
  await porta.sessao.sair();
  expect(await atrasada).toBe('SESSION_EXPIRED');
});

test('a person who came in by a mere tap may ask the other stores only where none has passwords', async () => {
  const { parear, cofre, fetch, controleDe } = abrir();
  await parear();
  const semSenha = async (toqueSimples: boolean) => {
    const porta = criarPortaNuvem({ cofre, toqueSimples, fetch: (url, pedido) => fetch(new Request(url, pedido)) });
    expect(await porta.sessao.entrar('x', 'x')).toMatchObject({ codigo: 'ROUTE_NOT_ALLOWED' });
    await porta.pessoa();
    const [, outra] = await porta.lojas.listar();
    return { porta, distrito: porta.lojas.daLoja(outra?.id ?? '') };
  };
  // Refuses the key that a login needs, each time it is asked for, as a store without passwords
  // does.
  const semSenhas = (loja: string) =>
    controleDe(loja).falhar({
      tipo: 'recusar',
      status: 403,
      details: { reason: 'ROUTE_NOT_ALLOWED' },
      caminho: '/v1/app/session/key',
      vezes: 'sempre',
    });
  semSenhas('centro');
  const { porta, distrito } = await semSenha(true);
  // Each round starts with one store that still has passwords, and that one alone is enough for a
  // no. The open store answers all the while.
  for (const loja of ['distrito', 'praia']) {
    expect(await porta.lojas.mesmaPessoa()).toBe(false);
    await expect(distrito?.pedidos()).rejects.toMatchObject({ reason: 'NOT_PAIRED_PERSON' });
    await porta.pedidos();
    semSenhas(loja);
  }
  expect(await porta.lojas.mesmaPessoa()).toBe(true);
  await distrito?.pedidos();
  // On a device that asks for its owner's finger it is known who has come in.
  controleDe('distrito').pararDeFalhar();
  expect(await (await semSenha(false)).porta.lojas.mesmaPessoa()).toBe(true);
});

test('an older link knows its own store only', async () => {
  const { parear } = abrir();
  const { lojas } = await parear(undefined, true);
  // Whether the store is online stays null, meaning unknown, rather than false.
  expect(await lojas.listar()).toMatchObject([{ atual: true, legado: true, online: null }]);
});

test('the cloud learns where to send notices, and says where that stopped', async () => {
  const { parear, novaPorta, controle } = abrir();
  expect(await novaPorta().chaveWebPush()).toBeNull();
  const porta = await parear();
  expect(await porta.chaveWebPush()).toMatch(/^[\w-]{80,100}$/);
  const registro = { provider: 'WEB_PUSH', token: '{}' } as const;
  expect(await porta.registrarAvisos(registro)).toBe(true);
  expect([porta.diagnosticoAvisos(), controle.avisos()]).toEqual([null, [registro]]);

  controle.bloquear();
  expect(await porta.registrarAvisos(registro)).toBe(false);
  expect(porta.diagnosticoAvisos()).toBe('registro do celular recusado pela nuvem: HTTP 403 DEVICE_REVOKED (v2)');
  // The answer arrives but holds no key, which the diagnosis must tell apart from a refusal.
  const vazia = novaPorta(async () => Response.json({ publicKey: null }));
  expect(await vazia.chaveWebPush()).toBeNull();
  expect(vazia.diagnosticoAvisos()).toBe('chave do Web Push veio vazia da nuvem (publicKey null) (rota v2 da unidade)');
});

test.each([
  ['no network', { tipo: 'calar' }, /^Sem internet neste celular/],
  ['store not connected', { tipo: 'recusar', status: 503, details: { reason: 'STORE_OFFLINE' } }, /^A nuvem respondeu/],
  [
    'store busy',
    { tipo: 'recusar', status: 503, details: { reason: 'STORE_OFFLINE', stage: 'NOT_TAKEN' } },
    /^O servidor da loja está ocupado/,
  ],
  ['cloud in trouble', { tipo: 'recusar', status: 500, details: {} }, /^A nuvem está com problema \(HTTP 500\)/],
  ['refused', { tipo: 'recusar', status: 403, details: { access: 'LOCKDOWN' } }, /^Todos os celulares/],
] as const)('reconnecting says what stands in the way: %s', async (_, falha, motivo) => {
  const { parear, controle } = abrir();
  const porta = await parear();
  // Strikes one call only, so the second attempt shows that the failure leaves nothing behind that
  // keeps the port from the store.
  controle.falhar(falha);
  expect(await porta.reconectar()).toEqual({ ok: false, motivo: expect.stringMatching(motivo) });
  expect(await porta.reconectar()).toMatchObject({ ok: true });
});
