/*
 * Checks what happens to a phone or a computer that passes from one person, store or window to the
 * next. Whoever comes next must find a page that has started anew and asks who they are, while a
 * price, a pairing or a receipt that was on its way is still finished or reported. The tests share
 * one server, store and browser. Each takes a profile of its own, and pages opened in the same
 * profile act as windows that share what the app has stored. Delays and refusals are set at the
 * store just before the step they are meant to hit.
 */
import type { BrowserContextOptions, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import {
  acertarRelogios,
  comecarACobrar,
  comSenha,
  parear,
  porDedoNoSensor,
  semAvisos,
  texto,
  tocarAviso,
  toque,
} from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
/**
 * Without this flag the browser could bring a left page back from memory as it was. The tests on
 * “Voltar” need it to be loaded again.
 */
const { perfil, perdoar } = await abrirNavegador([], ['--disable-back-forward-cache']);

/** The next person gets the phone, and opens an invite of their own in it. */
const passarAdiante = async (pagina: Page, convite: string) => {
  // Going straight to an address that differs only after the # would keep the same document. The
  // empty page in between makes the invite load a new one.
  await pagina.goto('about:blank');
  await pagina.goto(convite);
};

const MESA: BrowserContextOptions = { viewport: { width: 1440, height: 900 }, locale: 'pt-BR' };
/**
 * Taps the actions in the order given, each on the screen that the one before has opened.
 */
const comMenu = async (pagina: Page, ...acoes: string[]) => {
  await toque(pagina, 'aba:mais');
  for (const acao of acoes) await toque(pagina, acao);
};

// Each row holds the words for the title, the way out, and the text that must be on the page
// afterwards.
test.each<[string, (pagina: Page) => Promise<unknown>, string]>([
  ['logs out', pagina => comMenu(pagina, 'sair', 'sair-confirmar'), 'Entrar na loja'],
  ['is put out by the store', () => loja('encerrarSessoes'), 'Sua entrada venceu. Entre com usuário e senha.'],
  [
    'goes on to another store',
    async pagina => {
      await comMenu(pagina, 'minhas-lojas');
      await pagina.click('[data-acao^="loja-escolher"]:has-text("Distrito")');
    },
    'Entrar na loja',
  ],
  ['adds a store', pagina => comMenu(pagina, 'minhas-lojas', 'lojas-nova'), 'Configurar este celular'],
])('one page serves one login: after a person %s, the page has started anew', async (_, sair, depois) => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  // A mark on window lives as long as the document does. If the app only drew another screen, the
  // mark would still be found at the end.
  await pagina.evaluate(() => Object.assign(window, { deAntes: true }));
  await sair(pagina);
  await texto(pagina, depois);
  expect(await pagina.evaluate(() => 'deAntes' in window)).toBe(false);
});

/** Edits the price of the store's first product, up to the tap that saves it. */
const mudarPreco = async (pagina: Page) => {
  await comMenu(pagina, 'modulo:PRODUTOS');
  await pagina.locator('[data-acao^="mod-item:"]').first().click();
  await toque(pagina, 'prod-editar');
  await pagina.fill('[name="preco"]', '77,70');
  // This first submit only leads to the screen that shows the new price. The tests press the same
  // button once more to send it.
  await pagina.press('.form-do-produto [type="submit"]', 'Enter');
  await texto(pagina, 'R$ 77,70');
};

// Each row holds the words for the title, the steps up to the last tap, the button for that tap,
// and the routes that must have been written to, in order, before the logout.
test.each<[string, (pagina: Page) => Promise<unknown>, string, string[]]>([
  [
    'all the stores that are being linked have been',
    async pagina => {
      await comMenu(pagina, 'minhas-lojas', 'ab-abrir');
      await pagina.getByRole('checkbox', { name: 'Distrito' }).check();
    },
    '[data-acao="ab-vincular"]',
    ['/v1/app/multistore/supply', '/v1/app/multistore/supply'],
  ],
  [
    'a new price is saved, which is compared with the store first',
    mudarPreco,
    '.form-do-produto [type="submit"]',
    ['/v1/app/catalog/products/centro-p-000101'],
  ],
])('a logout waits until %s', async (_, preparar, botao, escritas) => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  await preparar(pagina);
  const feitas: string[] = [];
  // The store's method and path stand in the body of the request. Only POSTs are kept, so the
  // reading that compares the price does not count. The event comes once the answer is in, so the
  // list is in order of completion, not of sending.
  pagina.on('requestfinished', r => {
    const { method, path } = JSON.parse(r.postData() ?? '{}');
    if (method === 'POST') feitas.push(path);
  });
  // Slowed down only after the preparation, so that just the writes and the logout take long. Both
  // stores are slowed, as one of the rows links Distrito as well.
  for (const qual of [loja, controlar(origem, 'distrito')])
    await qual('falhar', { tipo: 'demorar', ms: 700, vezes: 'sempre' });
  await pagina.press(botao, 'Enter');
  await comMenu(pagina, 'sair', 'sair-confirmar');
  await texto(pagina, 'Terminando de enviar…');
  await texto(pagina, 'Entrar na loja');
  // The logout has to be the last entry. Had it overtaken a write, the order would differ, and a
  // write sent twice would make the list longer.
  expect(feitas).toEqual([...escritas, '/v1/app/session/logout']);
});

/** Opens a register's request over the screen, where the store's refusal then comes unseen. */
const cobrirComPedido = async (pagina: Page) => {
  // The wait starts before the request is opened, so that a refusal which comes early is not
  // missed. It is awaited last: when this returns, the refusal has arrived while the register's
  // request covers the form.
  const recusado = pagina.waitForResponse(r => r.status() === 403);
  const { requestId } = await loja('abrirPedido', { reason: 'Produto errado' });
  await tocarAviso(pagina, `aprovar/${requestId}`);
  await texto(pagina, 'Produto errado');
  await recusado;
};

// The rows differ in where the person is when the refusal comes: already logged out, at the
// question whether to leave, behind a register's request, or in the list of stores. The message
// must reach them in each case.
test.each<[string, (pagina: Page) => Promise<unknown>, string]>([
  ['logs out', pagina => comMenu(pagina, 'sair', 'sair-confirmar'), 'Entrar na loja'],
  [
    'taps “Sair”',
    async pagina => {
      await comMenu(pagina, 'sair');
      // The refusal is already readable here, behind the question. It must be told again after the
      // logout, as the test looks for it on the next page.
      await texto(pagina, 'Seu perfil não altera produtos.');
      await toque(pagina, 'sair-confirmar');
    },
    'Entrar na loja',
  ],
  [
    'opens a register’s request, and logs out from there,',
    async pagina => {
      await cobrirComPedido(pagina);
      await toque(pagina, 'sair');
      await toque(pagina, 'sair-confirmar');
    },
    'Entrar na loja',
  ],
  [
    'opens a register’s request, and goes on to the Home from there,',
    async pagina => {
      await cobrirComPedido(pagina);
      await toque(pagina, 'aba:inicio');
    },
    'Caixas ao vivo',
  ],
  [
    'chooses another store and closes the sheet',
    async pagina => {
      await comMenu(pagina, 'minhas-lojas');
      await texto(pagina, 'Distrito');
      // Both clicks run in one go inside the page, so no answer from the store can get in between
      // choosing the other store and closing the sheet.
      await pagina.evaluate(() => {
        const botoes = [...document.querySelectorAll<HTMLElement>('.folha button')];
        for (const qual of ['Distrito', 'Voltar']) botoes.find(b => b.textContent?.includes(qual))?.click();
      });
    },
    'Minhas lojas',
  ],
])('whoever %s before the store has refused their new price reads that', async (_, sair, depois) => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  await mudarPreco(pagina);
  const produto = '/v1/app/catalog/products/centro-p-000101';
  // Saving first reads the product again. Holding that GET back for 1.5 seconds gives the row's
  // steps time to happen before the refusal.
  await loja('falhar', { tipo: 'demorar', ms: 1500, caminho: `GET ${produto}` });
  await loja('falhar', { tipo: 'recusar', status: 403, details: { reason: 'PERMISSION_DENIED' }, caminho: produto });
  await pagina.press('.form-do-produto [type="submit"]', 'Enter');
  await sair(pagina);
  // The next page names them, for the phone may be in other hands by then.
  const deQuem = depois === 'Entrar na loja' ? 'de Maria Aparecida Figueiredo de Albuquerque' : 'seu';
  await texto(pagina, `Um envio ${deQuem} não foi confirmado. Seu perfil não altera produtos.`);
  // The message must not take the place of the screen the person went to: both have to be there.
  await texto(pagina, depois);
});

test.each([
  ['with somebody in', false],
  ['while a slow store lets somebody in', true],
])('a computer asks for the password when “Voltar” leads back to a page left %s', async (_, entrando) => {
  const pagina = await (await perfil(MESA)).newPage();
  await parear(pagina, await loja('convite'));
  // Every answer is slow in this row, so the page is left while it still says “Entrando…”. In the
  // other row the login is complete before the page is left.
  if (entrando) await loja('falhar', { tipo: 'demorar', ms: 500, vezes: 'sempre' });
  await comSenha(pagina);
  await (entrando ? texto(pagina, 'Entrando…') : semAvisos(pagina));
  await pagina.evaluate(() => Object.assign(window, { deAntes: true }));
  await pagina.goto(`${origem}/app/tv/?demo=1`);
  // Waits only until the browser has switched to the earlier address. The next line then waits
  // until the document there is one without the mark.
  await pagina.goBack({ waitUntil: 'commit' });
  await pagina.waitForFunction(() => !('deAntes' in window));
  await texto(pagina, 'Entrar na loja');
  expect(await pagina.isVisible('[name="senha"]')).toBe(true);
});

/** Begins to pair another store at a slow cloud, and goes on to "Distrito" before the answer. */
const parearESeguir = async (convite: string) => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await toque(pagina, 'minhas-lojas');
  await toque(pagina, 'lojas-nova');
  await loja('falhar', { tipo: 'demorar', ms: 3000, caminho: '/pair' });
  await pagina.fill('[name="codigo"]', convite);
  await pagina.click('[type="submit"]');
  await toque(pagina, 'minhas-lojas');
  await pagina.click('[data-acao^="loja-escolher"]:has-text("Distrito")');
  await texto(pagina, 'Entrar na loja');
  return pagina;
};

test('a code that is refused after the person has gone on to another store does not hold them up', async () => {
  const convite = await loja('convite', { legado: true });
  // Swaps only the digits of the code. The rest of the invite stays as the store issued it, so the
  // code alone can be the reason for a refusal.
  const pagina = await parearESeguir(convite.replace(/codigo=\d+/, 'codigo=00000000'));
  expect(await pagina.getByText('não foi confirmado').count()).toBe(0);
});

test('a pairing on its way is not lost when the person goes on to another store', async () => {
  const pagina = await parearESeguir(await loja('convite', { legado: true }));
  // Reads the phone's stored list straight from the database, because the screen shows Distrito by
  // now and says nothing about the other pairing.
  const guardados = await pagina.evaluate(
    () =>
      new Promise<{ storeNodeId?: string }[]>(pronto => {
        const aberto = indexedDB.open('aruve-app');
        aberto.onsuccess = () => {
          const lidos = aberto.result.transaction('aparelho').objectStore('aparelho').get('vinculos');
          lidos.onsuccess = () => pronto(lidos.result.registros);
        };
      }),
  );
  // The comparison goes by position and length: if the pairing on its way had been dropped, the
  // list would be shorter than these three entries.
  expect(guardados.map(r => r.storeNodeId)).toEqual(['node-centro', undefined, 'node-distrito']);
});

test('a phone that was paired anew no longer opens by the old fingerprint, in no window', async () => {
  const contexto = await perfil();
  const pagina = await contexto.newPage();
  await porDedoNoSensor(pagina);
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await texto(pagina, 'Caixas ao vivo');
  // First makes sure that after a reload the fingerprint alone lets the person in. Without that,
  // the missing button further down would prove nothing.
  await pagina.reload();
  await toque(pagina, 'entrar');
  await texto(pagina, 'Caixas ao vivo');
  const outra = await contexto.newPage();
  // The sensor is set up for each page separately, before the app is opened in it.
  await porDedoNoSensor(outra);
  await outra.goto(`${origem}/app/`);
  await toque(outra, 'entrar-senha');
  await comSenha(outra);
  await texto(outra, 'Caixas ao vivo');

  await loja('bloquear');
  await passarAdiante(pagina, await loja('convite', { para: 'vendedor' }));
  await toque(pagina, 'entrar');
  await texto(pagina, 'Convite de acesso');
  await pagina.click('[type="submit"]');
  await pagina.waitForSelector('[name="senha"]');
  // isVisible answers at once without waiting, so the password field is awaited first: by then the
  // login form stands, and the fingerprint button would be on it.
  expect(await pagina.isVisible('[data-acao="entrar-biometria"]')).toBe(false);
  // This window was not touched. It has to find out by itself that its login no longer holds.
  await texto(outra, 'Sua entrada venceu. Entre com usuário e senha.');
  await comSenha(pagina, 'vendedor');
  // This text belongs to the seller's profile. It shows that the new person is in with their own
  // rights, not with those of the one before.
  await texto(pagina, 'O dia da loja não aparece no seu perfil.');
});

test('on a computer no window that was left at the password lets anybody into another store than it names', async () => {
  const contexto = await perfil(MESA);
  const [pagina, outra] = [await contexto.newPage(), await contexto.newPage()];
  await parear(pagina, await loja('convite'));
  await outra.goto(`${origem}/app/`);
  await toque(outra, 'minhas-lojas');
  await outra.click('[data-acao^="loja-escolher"]:has-text("Distrito")');
  await texto(outra, 'Albuquerque Materiais · Distrito');
  // This window was still at the first store's password when the other one moved on to Distrito.
  // The password typed here must let nobody in: the window shows the name of the store now chosen,
  // and asks again.
  await comSenha(pagina);
  await texto(pagina, 'Albuquerque Materiais · Distrito');
  await pagina.waitForSelector('[name="senha"]');
});

test('an invite that is open is not lost when another window opens another store', async () => {
  const contexto = await perfil();
  const [pagina, convidada] = [await contexto.newPage(), await contexto.newPage()];
  await parear(pagina, await loja('convite'));
  await convidada.goto(await controlar(origem, 'distrito')('convite'));
  await texto(convidada, 'Convite de acesso');
  await toque(pagina, 'minhas-lojas');
  await Promise.all([pagina.waitForEvent('load'), pagina.click('[data-acao^="loja-escolher"]:has-text("Praia")')]);
  // The tap makes the invited window load anew after the other one has chosen Praia. The invite to
  // Distrito must survive that load, although the windows share their storage.
  await Promise.all([convidada.waitForEvent('load'), toque(convidada, 'minhas-lojas')]);
  await texto(convidada, 'Convite de acesso');
});

test('at a store without passwords, a person who opens their own invite does not come in as the one before', async () => {
  const details = { reason: 'ROUTE_NOT_ALLOWED' };
  // A store without passwords is imitated by refusing this route each time it is asked, not just
  // once.
  await loja('falhar', { tipo: 'recusar', status: 403, details, caminho: '/v1/app/session/key', vezes: 'sempre' });
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await passarAdiante(pagina, await loja('convite', { para: 'vendedor' }));
  await comSenha(pagina, 'vendedor');
  await texto(pagina, 'Esta loja não pede senha');
  await pagina.click('[type="submit"]');
  await toque(pagina, 'entrar');
  // The seller's text tells the two people apart: had the login of the one before been used, the
  // page would not show it.
  await texto(pagina, 'O dia da loja não aparece no seu perfil.');
});

test('a window that was left open shows the next person nothing of the one before', async () => {
  const contexto = await perfil();
  const [daUm, daOutro] = [await contexto.newPage(), await contexto.newPage()];
  for (const pagina of [daUm, daOutro]) await porDedoNoSensor(pagina);
  // Imitates the return to a window. The event is sent by hand, so no window really has to be
  // hidden and shown again.
  const voltar = () => daUm.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await parear(daUm, await loja('convite', { para: 'vendedor' }));
  await comSenha(daUm, 'vendedor');
  await texto(daUm, 'O dia da loja não aparece no seu perfil.');
  // Only the first return to this window asks the store who is logged in. The next ones follow so soon that they go by
  // what the phone knows.
  const lida = daUm.waitForResponse(r => r.request().postData()?.includes('/v1/app/me') === true);
  await voltar();
  await lida;

  await daOutro.goto(`${origem}/app/`);
  await toque(daOutro, 'entrar-senha');
  await comSenha(daOutro, 'estoquista');
  await texto(daOutro, 'O dia da loja não aparece no seu perfil.');
  // The first window was last used by the seller, and the stock keeper has since logged in next
  // door. On this return it has to ask for a password again, which the next line relies on.
  await voltar();
  await comSenha(daUm, 'estoquista');
  await texto(daUm, 'O dia da loja não aparece no seu perfil.');
  await toque(daOutro, 'aba:mais');
  await toque(daOutro, 'minhas-lojas');
  await daOutro.click('[data-acao^="loja-escolher"]:has-text("Distrito")');
  await comSenha(daOutro, 'vendedor');
  await texto(daOutro, 'O dia da loja não aparece no seu perfil.');
  await voltar();
  await texto(daUm, 'Olá, João Vítor');
});

test('a blocked collector’s phone opens to nobody without a network, and sends its waiting receipt once it is paired again', async () => {
  perdoar(/ERR_/);
  const contexto = await perfil();
  await acertarRelogios(contexto, loja, '2026-03-10T09:30-04:00');
  const pagina = await contexto.newPage();
  await porDedoNoSensor(pagina);
  await parear(pagina, await loja('convite', { para: 'cobrador', legado: true }));
  await comecarACobrar(pagina);
  await pagina.fill('[name="q"]', 'Hélio');
  await pagina.keyboard.press('Enter');
  await pagina.click('[data-acao^="cb-cliente"]:has-text("Hélio")');
  await pagina.waitForSelector('.parcelas');
  // From here on no request gets an answer, so the receipt is made without the store: it gets a
  // provisional number and waits on the phone.
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await toque(pagina, 'cb-receber');
  await pagina.click('.folha [type="submit"]');
  await texto(pagina, 'PROV-0001');
  await toque(pagina, 'cb-proximo');
  await texto(pagina, '1 a enviar');

  await loja('pararDeFalhar');
  await loja('bloquear');
  // The phone must hear of the block once while the network is there. The wait makes sure of that
  // before the store falls silent again. Otherwise the reload would test a phone that knows
  // nothing of it.
  const recusada = pagina.waitForResponse(r => r.status() === 403);
  await toque(pagina, 'cb-dia');
  await recusada;
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await pagina.reload();
  await toque(pagina, 'entrar');
  // The store cannot be reached now, so the refusal has to come from what the phone has stored.
  await texto(pagina, 'Este celular está bloqueado');

  await loja('pararDeFalhar');
  await passarAdiante(pagina, await loja('convite', { para: 'cobrador' }));
  await texto(pagina, 'Convite de acesso');
  await pagina.click('[type="submit"]');
  await comSenha(pagina, 'cobrador');
  await texto(pagina, 'Vencido na carteira');
  // The receipt was taken before the block and must outlive both the reload and the new pairing.
  // The store has to end up with that one receipt.
  await expect.poll(() => loja('recibosDeCobranca')).toHaveLength(1);
});
