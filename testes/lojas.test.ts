/*
 * Plays whole journeys through the app with two stores, Centro and Distrito, on one local server.
 * `centro` and `distrito` steer the stores from outside: they open requests, go offline, refuse
 * calls or leave them hanging, while the test watches what the page makes of it. Pages come from
 * `demo`, which needs no pairing, or from `entrar`, which pairs with Centro and logs in, each in a
 * browser profile of its own. What recurs is that trouble or a login in one store must not spill
 * over into another.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { bipar, comSenha, parear, semAvisos, texto, tocarAviso, tocarParado, tocarToast, toque } from './passos.ts';

const origem = await servir();
const centro = controlar(origem);
/**
 * The same server, steering the second store; without a name the commands go to Centro.
 */
const distrito = controlar(origem, 'distrito');
const { perfil } = await abrirNavegador();

/**
 * The width of 360 is also the number that the check for sideways scrolling compares with.
 */
const PEQUENO = { ...CELULAR, viewport: { width: 360, height: 740 } };
const COMPUTADOR = { viewport: { width: 1280, height: 800 }, locale: 'pt-BR' };

/**
 * Matches part of the card's text, so a short piece of the store's name is enough.
 */
const cartao = (pagina: Page, loja: string) => pagina.locator('.uma-loja', { hasText: loja });

/**
 * Taps a tab in the bottom bar. The Home of all stores has another button that leads to the requests, but it may just
 * have moved and then takes no tap.
 */
const aba = (pagina: Page, qual: 'inicio' | 'aprovar') => pagina.click(`.nav [data-acao="aba:${qual}"]`);

const demo = async (parametros = '') => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&lojas=2&novo=600000${parametros}`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  return pagina;
};

/**
 * The order is fixed: the invite pairs the phone before there is a password screen to fill in. The
 * invite is Centro's, so Centro is the store the login belongs to. `vista` picks what the Home
 * shows, one store or all.
 */
const entrar = async (opcoes = PEQUENO, usuario = 'dona', vista: 'LOJA' | 'TODAS' = 'TODAS') => {
  const pagina = await (await perfil(opcoes)).newPage();
  await parear(pagina, await centro('convite'), vista);
  await comSenha(pagina, usuario);
  await semAvisos(pagina);
  return pagina;
};

test('two stores in the demo: read, decided, opened, linked and taken apart', async () => {
  const pagina = await demo();
  await texto(pagina, 'Vendas hoje · grupo');
  await texto(pagina, 'sobre o mesmo dia da semana passada');
  await aba(pagina, 'aprovar');
  // This request belongs to the other store and is decided from the common list, without opening
  // that store first.
  await toque(pagina, 'pedido:req-demo-filial');
  await pagina.click('[data-acao^="aprovar:"]');
  await pagina.click('.biometria');
  await texto(pagina, 'Aprovado. O Mercado Bom Preço Vila Nova · Caixa 1 continua sozinho.');

  await toque(pagina, 'aba:inicio');
  await cartao(pagina, 'Vila Nova').click();
  // The person is told that the store was not confirmed, and its Home has to open all the same.
  await texto(pagina, 'A loja não foi confirmada. Atualize a lista.');
  await texto(pagina, 'Caixas ao vivo');
  await toque(pagina, 'lojas-seletor');
  await toque(pagina, 'lojas-vista:TODAS');
  await texto(pagina, 'Vendas hoje · grupo');

  await toque(pagina, 'aba:mais');
  await toque(pagina, 'minhas-lojas');
  await toque(pagina, 'ab-abrir');
  await pagina.getByRole('checkbox').check();
  await toque(pagina, 'ab-vincular');
  await texto(pagina, 'Vínculo criado');
  await toque(pagina, 'ab-desfazer');
  await texto(pagina, 'Vínculo desfeito');
});

test('on a small phone each card tells without scrolling why its store needs the owner', async () => {
  await centro('abrirPedido');
  const pagina = await entrar();
  await cartao(pagina, 'Distrito').getByText('sangria').waitFor();
  // 'sempre' keeps the refusal up until `pararDeFalhar`, so the card has time to show the reason
  // however often the app asks.
  await distrito('falhar', { tipo: 'recusar', status: 403, details: { access: 'OUT_OF_HOURS' }, vezes: 'sempre' });
  await texto(pagina, 'Fora do seu horário de uso do App.');
  await distrito('pararDeFalhar');
  // Waits for the card to recover before the store is switched off, so that the next state starts
  // from a working store and not from the refusal.
  await cartao(pagina, 'Distrito').getByText('online').waitFor();
  await distrito('ligar', false);
  await texto(pagina, 'offline desde');
  // Asks the browser which element is really on top two dots above the badge's lower edge. Under
  // the bottom bar that is another element, and outside the window it is null, so a badge counts
  // only if it is visible almost to its edge.
  const aVista = (qual: string) =>
    pagina.locator('.uma-loja .selo', { hasText: qual }).evaluateAll(selos =>
      selos.some(s => {
        const { x, y, width, height } = s.getBoundingClientRect();
        return document.elementFromPoint(x + width / 2, y + height - 2) === s;
      }),
    );
  expect([await aVista('pedido'), await aVista('sangria'), await aVista('offline')]).toEqual([true, true, true]);
  // Equal to the window's width, so nothing on the page makes it scroll sideways.
  expect(await pagina.evaluate(() => document.documentElement.scrollWidth)).toBe(360);
});

test('a store that takes every call and never answers holds up nothing but itself', async () => {
  const pagina = await entrar();
  await cartao(pagina, 'Distrito').getByText('online').waitFor();
  // Unlike a refusal, a held call gives the app no answer at all; it has to conclude by itself
  // that the store is gone.
  await centro('falhar', { tipo: 'prender', vezes: 'sempre' });
  const aviso = pagina.locator('.aviso.fora');
  // Returns what was visible before its own tap. Once the notice is there, it taps no more and the
  // poll ends.
  const tocarAteSaber = async () => {
    const avisou = await aviso.isVisible();
    if (!avisou) await toque(pagina, 'aba:inicio');
    return avisou;
  };
  await expect.poll(tocarAteSaber, { interval: 2000, timeout: 30_000 }).toBe(true);
  await cartao(pagina, 'Centro').getByText('offline desde').waitFor();
  const [linha, total] = [await aviso.boundingBox(), await pagina.locator('.vendas-hoje').boundingBox()];
  // The group's total must begin below the notice's lower edge. A missing total gives undefined,
  // which fails the comparison, while a missing notice would count as 0.
  expect(total?.y).toBeGreaterThan((linha?.y ?? 0) + (linha?.height ?? 0));
  // Each tap on a tab asks the open store again.
  for (let i = 0; i < 8; i++) await aba(pagina, i % 2 ? 'aprovar' : 'inicio');
  const { requestId } = await distrito('abrirPedido');
  await tocarParado(pagina.locator(`[data-acao="pedido:${requestId}"]`));
  await toque(pagina, `aprovar:${requestId}`);
  await pagina.click('.biometria');
  await texto(pagina, 'Aprovado. O Albuquerque Materiais · Distrito Industrial e Atacado · Caixa 001');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'minhas-lojas');
  await texto(pagina, 'Praia Grande');
});

test('a person who opened a silent store gets back from its password screen, for a notice of the other one', async () => {
  const pagina = await entrar();
  await cartao(pagina, 'Distrito').getByText('online').waitFor();
  // The silence begins only after the card was online, so the app opens a store it believes to be
  // working.
  await distrito('falhar', { tipo: 'prender', vezes: 'sempre' });
  await tocarParado(cartao(pagina, 'Distrito'));
  await texto(pagina, 'Entrar na loja');
  await comSenha(pagina);
  const { requestId } = await centro('abrirPedido', { reason: 'Produto errado' });
  // The notice belongs to Centro while the app is stuck on the password screen of Distrito. The
  // list of stores must still open from there.
  await tocarAviso(pagina, `aprovar/${requestId}`);
  await toque(pagina, 'minhas-lojas');
  await pagina.locator('[data-acao^="loja-escolher"]', { hasText: 'Centro' }).click();
  await texto(pagina, 'Albuquerque Materiais · Centro');
  // Distrito answers again before Centro's password is entered. The request must then appear by
  // itself: the tapped notice outlives both the change of store and the login.
  await distrito('pararDeFalhar');
  await comSenha(pagina);
  await texto(pagina, 'Produto errado');
  await toque(pagina, 'fechar-sub');
  // The Home shows Centro alone, because it was opened from the list of stores.
  await texto(pagina, 'Caixas ao vivo');
});

test('a notice of another store finds its request, whatever the Home shows', async () => {
  const { requestId } = await distrito('abrirPedido', { reason: 'Produto errado' });
  const pagina = await entrar(PEQUENO, 'dona', 'LOJA');
  // Going straight to an address that differs only after the '#' would not reload the page. The
  // detour makes the app start anew with the notice in its address.
  await pagina.goto('about:blank');
  await pagina.goto(`${origem}/app/#aprovar/${requestId}`);
  await comSenha(pagina);
  await texto(pagina, 'Produto errado');
  // Decided elsewhere while the request is on the screen, which must then stop offering it.
  await distrito('decidirPedido', { id: requestId, aprovar: false });
  await texto(pagina, 'Este pedido já foi decidido ou venceu.');
});

test('in the view of all stores, what belongs to one names it, and a notice of another store says where to look', async () => {
  const pagina = await entrar();
  await texto(pagina, 'Vendas hoje · grupo');
  await aba(pagina, 'aprovar');
  await texto(pagina, 'Sem troco · Albuquerque Materiais · Centro · Caixa 004');
  // The help request is open, but in Distrito, so the message has to leave both possibilities
  // standing: already answered, or of another store.
  const { requestId } = await distrito('abrirAjuda');
  await tocarAviso(pagina, `ajuda/${requestId}`);
  await texto(pagina, 'Este pedido de ajuda já foi atendido ou é de outra loja.');
  await tocarAviso(pagina, 'alerta/do-distrito');
  await texto(pagina, 'Este alerta já saiu da lista. Se for de outra loja, abra-a para ver.');
  await pagina.locator('.sn', { hasText: 'Albuquerque Materiais · Centro' }).waitFor();
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'aba:inicio');
  await toque(pagina, 'ia-abrir');
  await pagina.locator('.ia-loja', { hasText: 'Albuquerque Materiais · Centro' }).waitFor();
});

test('somebody else on the owner’s phone reaches no other store', async () => {
  const contexto = await perfil(PEQUENO);
  const nos: string[] = [];
  // Notes the node in each request's address, and an empty string for requests without one; those
  // are filtered out before the comparison at the end.
  contexto.on('request', r => nos.push(/nodes\/([\w-]+)/.exec(r.url())?.[1] ?? ''));
  const pagina = await contexto.newPage();
  await parear(pagina, await centro('convite'), 'TODAS');
  // The app asks the store without a login whose phone this is. If it read the other stores too, it would do so right
  // after that.
  const deQuemE = pagina.waitForResponse(r => {
    const { path, body } = r.request().postDataJSON() ?? {};
    return path === '/v1/app/me' && !body?.appSession;
  });
  await comSenha(pagina, 'gerente');
  await semAvisos(pagina);
  await deQuemE;
  // One more answered call after the identity is known gives a forbidden read of the other stores
  // time to show up in `nos`.
  await pagina.waitForResponse(r => r.url().endsWith('/call'));
  expect(await pagina.locator('[data-acao="lojas-seletor"]').count()).toBe(0);
  // The notices of the other stores still come to this phone.
  const { requestId } = await distrito('abrirPedido');
  await tocarAviso(pagina, `aprovar/${requestId}`);
  await texto(pagina, 'Este pedido já foi decidido ou venceu. Se for de outra loja, abra-a para ver.');
  await tocarAviso(pagina, 'foto-cliente/do-distrito');
  await texto(pagina, 'Este pedido de foto já foi atendido ou venceu. Se for de outra loja, abra-a para ver.');
  // As a set, because the number of calls does not matter, only that none went to a node other
  // than Centro's.
  expect(new Set(nos.filter(Boolean))).toEqual(new Set(['node-centro']));
});

test('when a store without passwords lets anybody in on a computer, no other store is open to them', async () => {
  const semRota = { reason: 'ROUTE_NOT_ALLOWED' };
  const chave = '/v1/app/session/key';
  // `caminho` limits the refusal to the route of the key, so the rest of Distrito keeps working.
  await distrito('falhar', { tipo: 'recusar', status: 403, details: semRota, caminho: chave, vezes: 'sempre' });
  const pagina = await entrar(COMPUTADOR);
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'minhas-lojas');
  await pagina.click('[data-acao^="loja-escolher"]:has-text("Distrito")');
  await texto(pagina, 'Entrar na loja');
  const noCentro: string[] = [];
  // Listening starts after Distrito was chosen, so Centro's own calls from the earlier login do
  // not count.
  pagina.on('requestfinished', r => {
    if (r.url().includes('node-centro')) noCentro.push(r.postDataJSON().path);
  });
  // A made-up user and password get in here, so this login proves nothing about who the person is.
  await comSenha(pagina, 'x', 'x');
  await texto(pagina, 'Caixas ao vivo');
  // The app does turn to Centro for its key. Only after that, and one more answered call, does it
  // mean something that no other path was asked there.
  await expect.poll(() => noCentro).toContain(chave);
  await pagina.waitForResponse(r => r.url().endsWith('/call'));
  expect(await pagina.locator('[data-acao="lojas-seletor"]').count()).toBe(0);
  expect(new Set(noCentro)).toEqual(new Set([chave]));

  // Choosing Centro must lead to its password field: having entered Distrito does not open it.
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'minhas-lojas');
  await pagina.click('[data-acao^="loja-escolher"]:has-text("Centro")');
  await texto(pagina, 'Albuquerque Materiais · Centro');
  await pagina.waitForSelector('[name="senha"]');
});

test('an invite of the older kind hides no store from the next person who uses the phone', async () => {
  const pagina = await entrar();
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'minhas-lojas');
  await toque(pagina, 'lojas-nova');
  // An older invite for another role, added on a phone that already has the owner's stores.
  await pagina.fill('[name="codigo"]', await centro('convite', { para: 'vendedor', legado: true }));
  await pagina.click('[type="submit"]');
  await texto(pagina, 'Entrar na loja');
  await toque(pagina, 'minhas-lojas');
  // The older invite's login is left unused; the person goes back to the saved link and must find
  // Distrito online as before.
  await pagina.click('[data-acao^="loja-escolher"]:has-text("Vínculo salvo")');
  await comSenha(pagina);
  await cartao(pagina, 'Distrito').getByText('online').waitFor();
});

// Each case brings a name for the title and the steps that leave unfinished work behind. The body
// after the table is the same for the three: go to the Home, tap the other store and expect the
// warning.
test.each<[string, (pagina: Page) => Promise<void>]>([
  [
    'a quote',
    async pagina => {
      await toque(pagina, 'aba:vender');
      await pagina.fill('[name="q"]', 'fita isolante');
      await pagina.locator('.achado').first().click();
    },
  ],
  [
    'a half-registered product',
    async pagina => {
      await toque(pagina, 'aba:mais');
      await toque(pagina, 'modulo:PRODUTOS');
      await toque(pagina, 'prod-cadastrar');
      await pagina.fill('[name="descricao"]', 'Peneira');
    },
  ],
  [
    'an offers video in the making',
    async pagina => {
      // The video is never finished: the script that would make it does not arrive.
      await pagina.route('**/montador.worker-*.js', () => {});
      // Declares each audio configuration supported, so the journey does not depend on what the
      // test browser can encode.
      await pagina.evaluate(() => {
        AudioEncoder.isConfigSupported = async config => ({ supported: true, config });
      });
      await toque(pagina, 'aba:mais');
      await toque(pagina, 'pr-abrir');
      await toque(pagina, 'vo-abrir');
      await toque(pagina, 'vo-gerar');
      await pagina.click('text=Conferi as ofertas');
      await toque(pagina, 'vo-confirmar');
      // A register's request is the way out.
      await centro('abrirPedido');
      await tocarToast(pagina, 'Aprovar');
    },
  ],
])('no tap throws %s away: the list of stores warns first', async (_, comecar) => {
  const pagina = await entrar();
  await comecar(pagina);
  // Going to the Home must not discard the work by itself; the warning is due when a card would
  // change the store.
  await toque(pagina, 'aba:inicio');
  await cartao(pagina, 'Distrito').getByText('online').waitFor();
  await tocarParado(cartao(pagina, 'Distrito'));
  await texto(pagina, 'Ao trocar, os rascunhos desta tela são descartados.');
});

test('on a computer a number key opens its store, and the digits of a reader none', async () => {
  const pagina = await (await perfil(COMPUTADOR)).newPage();
  await pagina.goto(`${origem}/app/?demo=1&lojas=2&novo=600000`);
  await comSenha(pagina, 'helena', '2580');
  await semAvisos(pagina);
  await texto(pagina, 'Vendas hoje · grupo');
  // A reader types like a keyboard, and this code contains a 1, the very key that opens a store
  // further down. Typed in one burst, it must not act as a shortcut.
  await bipar(pagina, '2000001003039');
  // An absence gives nothing to wait for, so the pause lets a delayed shortcut take effect before
  // the Home is checked.
  await pagina.waitForTimeout(400);
  // The scanned code may have opened its product.
  await toque(pagina, 'aba:inicio');
  await texto(pagina, 'Vendas hoje · grupo');
  await pagina.keyboard.press('1');
  // The group's total leaves the page once key 1 has opened a single store; with the list open, 0
  // brings the view of all stores back.
  await pagina.getByText('Vendas hoje · grupo').waitFor({ state: 'detached' });
  // On other screens the number keys work too, while the list of stores is open and shows them.
  await toque(pagina, 'aba:aprovar');
  await toque(pagina, 'lojas-seletor');
  await pagina.keyboard.press('0');
  await texto(pagina, 'Vendas hoje · grupo');
});
