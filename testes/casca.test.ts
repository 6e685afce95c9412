/*
 * Checks the frame around the app's screens: loading, pairing, login, tabs, notices, the way back
 * and the choice of store. The tests under `demo` pass parameters in the address and need no
 * pairing, while those under `real store` begin with an invite from the local store or with the
 * bare app. Faults are ordered through `loja` before the step that should meet them, or made in
 * the browser by routes that block or hold a request. Server and browser are shared, but pages
 * come from fresh profiles, so two tests never share storage. Where a test expects errors on the
 * console, it must announce them with `perdoar`, or it fails when it ends.
 */
import type { BrowserContext, BrowserContextOptions, Page } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { comSenha, lido, parear, porDedoNoSensor, semAvisos, texto, tocarAviso, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

const COMPUTADOR: BrowserContextOptions = { viewport: { width: 1440, height: 900 }, locale: 'pt-BR' };
/**
 * Differs from `CELULAR` in the user agent only; the browser underneath is still Chromium.
 */
const IPHONE: BrowserContextOptions = {
  ...CELULAR,
  userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 Version/17.5 Safari/604.1',
};

/**
 * Makes a new profile at each call, so two pages opened this way are like two separate devices.
 * Without options it is the phone of `CELULAR`.
 */
const abrir = async (endereco: string, opcoes?: BrowserContextOptions) => {
  const pagina = await (await perfil(opcoes)).newPage();
  await pagina.goto(endereco);
  return pagina;
};
/**
 * The address already has a query, so `parametros` must begin with `&`, as in `&config=1`.
 */
const demo = (parametros = '', opcoes?: BrowserContextOptions) =>
  abrir(`${origem}/app/?demo=1&novo=600000${parametros}`, opcoes);

/**
 * Behaves like Firefox: after a script was lost once, `fetch` still gets it, but the page that is open will never run
 * it.
 */
const perderParaSempre = (contexto: BrowserContext, qual: RegExp) =>
  contexto.route(qual, r => (r.request().resourceType() === 'fetch' ? r.continue() : r.abort()));

/**
 * Takes the last span of each button, which holds the label. It reads what is there at once and
 * doesn't wait, so the tabs must be on the screen before it is called.
 */
const abas = (pagina: Page) => pagina.locator('.nav button > span:last-child').allInnerTexts();

/**
 * Ends with a phone that is paired but that nobody has entered yet.
 */
const abrirPareado = async () => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  return pagina;
};

describe('demo', () => {
  test('opens, unlocks, shows the tabs and the modules, and leaves, all without a network', async () => {
    const pagina = await demo();
    await texto(pagina, 'Olá, Helena');
    const fora: string[] = [];
    // The right side of `||` runs only for a path outside `/app/`, so a call to the store would be
    // noted. Listening starts after the first load and lasts to the end of the test.
    pagina.on('request', r => new URL(r.url()).pathname.startsWith('/app/') || fora.push(r.url()));
    await toque(pagina, 'entrar');
    await semAvisos(pagina);
    expect(await abas(pagina)).toEqual(['Início', 'Vender', 'SCANNER', 'Aprovar', 'Mais']);
    await toque(pagina, 'aba:mais');
    expect(await pagina.locator('.ladrilho').count()).toBe(15);
    await toque(pagina, 'modulo:IMPRIMIR');
    await texto(pagina, 'Imprimir num caixa: em construção — chega com a ligação à loja pela nuvem.');
    await toque(pagina, 'sair');
    await toque(pagina, 'sair-confirmar');
    await texto(pagina, 'Entrar na loja');
    expect(fora).toEqual([]);
  });

  test('a computer asks for the password, and a slow click outlives a redraw', async () => {
    const pagina = await demo('', COMPUTADOR);
    // From here on the timers of the page can be moved by hand, so the test doesn't have to sit
    // through the wait for a redraw.
    await pagina.clock.install();
    await comSenha(pagina, 'HELENA', '2580');
    await semAvisos(pagina);
    await texto(pagina, 'Caixas ao vivo');

    // The Home redraws every five seconds; a click that was begun before still counts.
    await pagina.hover('[data-acao="aba:mais"]');
    await pagina.mouse.down();
    // 5.5 seconds pass with the button held down, so a redraw falls between press and release. A
    // browser gives no click to a button that was replaced in the meantime, so the app has to see
    // to it itself.
    await pagina.clock.runFor(5500);
    await pagina.mouse.up();
    await pagina.waitForSelector('.ladrilho');
  });

  test('an open sheet takes the focus, keeps it, and gives it back', async () => {
    const pagina = await demo('', COMPUTADOR);
    await comSenha(pagina, 'helena', '2580');
    await semAvisos(pagina);
    // Gives an empty string when the focus is on something without an action, such as the body.
    // Those are filtered out below.
    const foco = () => pagina.evaluate(() => document.activeElement?.getAttribute('data-acao') ?? '');
    await pagina.focus('[data-acao="sair"]');
    await pagina.keyboard.press('Enter');
    // A Set keeps the order in which things were first seen, so the comparison also proves that
    // cancelling comes before confirming.
    const vistos = new Set<string>();
    // Six steps for two buttons are enough to go past the end. If the focus could leave the sheet,
    // an action from the page behind it would turn up here.
    for (let i = 0; i < 6; i++) {
      await pagina.keyboard.press('Tab');
      vistos.add(await foco());
    }
    expect([...vistos].filter(Boolean)).toEqual(['sair-cancelar', 'sair-confirmar']);
    await pagina.click('button[data-acao="sair-cancelar"]');
    // The focus returns to the button that opened the sheet.
    expect(await foco()).toBe('sair');
  });

  test('the phone’s own back key goes back one step at a time before it leaves the app', async () => {
    const pagina = await demo('');
    await toque(pagina, 'entrar');
    await semAvisos(pagina);
    await toque(pagina, 'aba:aprovar');
    await pagina.click('[data-acao^="pedido:"]');
    await pagina.click('[data-acao^="aprovar:"]');
    // Chromium takes Esc for the phone's back key, once the app's own rule for keyboards does not get it.
    await pagina.evaluate(() => addEventListener('keydown', e => e.stopImmediatePropagation(), true));
    // First the sheet, then the screen under it with its back button. If one press closed both,
    // the second round would find nothing to wait for and would time out.
    for (const aberto of ['.folha', '.volta:not(.sair)']) {
      await pagina.locator(aberto).waitFor();
      await pagina.keyboard.press('Escape');
      await pagina.locator(aberto).waitFor({ state: 'detached' });
    }
  });

  test('when a part of the app does not arrive, the person can try again', async () => {
    // Accepts any message, because three blocked scripts produce errors of several kinds.
    perdoar(/./);
    const contexto = await perfil();
    const [oPrimeiro, aDemonstracao, oDeDentro] = [/\/index-.*js$/, /\/partida-/, /\/dentro-/];
    // Blocked on the context, so the reloads below meet the same blocks. They are lifted one by
    // one, and each time the person gets on by another way: a reload, the button for trying again,
    // and a second tap on the login.
    for (const parte of [oPrimeiro, aDemonstracao, oDeDentro]) await contexto.route(parte, r => r.abort());
    const pagina = await contexto.newPage();
    await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
    const demora = pagina.locator('.demora');
    expect(await demora.isVisible()).toBe(false);
    // The notice becomes visible through an animation. Finishing it by hand saves the wait and
    // shows that it appears although the first script never ran.
    await demora.evaluate(e => e.getAnimations()[0]?.finish());
    expect(await demora.isVisible()).toBe(true);
    await contexto.unroute(oPrimeiro);
    await pagina.reload();
    await texto(pagina, 'Não deu para carregar o aplicativo.');
    await contexto.unroute(aDemonstracao);
    await pagina.click('text=Tentar de novo');
    await toque(pagina, 'entrar');
    await texto(pagina, 'Não deu para carregar o aplicativo.');
    await contexto.unroute(oDeDentro);
    // From now on the page that is open can't run this script, however often it tries. The way out
    // is the button that reloads, after which the app is locked again.
    await perderParaSempre(contexto, /\/pedidos-/);
    await toque(pagina, 'entrar');
    await semAvisos(pagina);
    await toque(pagina, 'aba:mais');
    await toque(pagina, 'modulo:PEDIDO_COMPRAS');
    await toque(pagina, 'recarregar');
    await texto(pagina, 'Desbloqueie para entrar');
  });

  test('a phone held sideways shows the unlock button', async () => {
    const pagina = await demo('', { ...CELULAR, viewport: { width: 740, height: 360 } });
    const botao = await pagina.locator('button[data-acao="entrar"]').boundingBox();
    // The lower edge must lie inside the 360 pixels of height: a button at 300 that is 48 high
    // ends at 348 and passes. Without a box the sum is 360, which fails.
    expect((botao?.y ?? 360) + (botao?.height ?? 0)).toBeLessThan(360);
  });

  test('an unpaired device reads the QR, and then offers the stored login', async () => {
    const pagina = await demo('&config=1');
    await toque(pagina, 'cfg-qr');
    await toque(pagina, 'cfg-continuar');
    await texto(pagina, 'Desbloqueie para entrar');
  });

  test('a field that a redraw removes may ask for another redraw as it goes', async () => {
    const pagina = await demo('&config=1');
    await pagina.focus('[name="nome"]');
    // If the redraw removes the field that has the focus, this listener runs in the middle of it
    // and asks for the next one by a click on the root.
    await pagina.evaluate(() => {
      const raiz = document.getElementById('app');
      raiz?.addEventListener('focusout', () => {
        raiz.dataset.acao = 'toast';
        raiz.click();
      });
      // A real tap would take the focus away before its click. A click by script doesn't: the redraw then removes a
      // field that has it.
      document.querySelector<HTMLElement>('[data-acao="cfg-qr"]')?.click();
    });
    await toque(pagina, 'cfg-continuar');
    await texto(pagina, 'Desbloqueie para entrar');
  });

  test('a stored login that has ended leads to the password', async () => {
    const pagina = await demo('&entrada=vencida');
    await toque(pagina, 'entrar');
    await texto(pagina, 'Sua entrada venceu. Entre com usuário e senha.');
    await comSenha(pagina, 'helena', '2580');
    await semAvisos(pagina);
  });

  // Each row gives parameters for the demo and the tabs they must lead to, in order. Switching off
  // two functions takes their two tabs out of the usual five and leaves three.
  test.each([
    ['&pessoa=vendedor', ['Início', 'Vender', 'SCANNER', 'Aprovar', 'Mais']],
    ['&desligar=vender,aprovar', ['Início', 'SCANNER', 'Mais']],
    ['&pessoa=cobrador', ['Minha carteira', 'Meu dia', 'Meu mês']],
    ['&pessoa=entregador', ['Carga', 'Meu dia', 'Meu mês']],
    ['&pessoa=entregador-cobrador', ['Carga', 'Meu dia', 'Carteira', 'Meu mês']],
  ])('%s shows the tabs of that person', async (parametros, esperadas) => {
    const pagina = await demo(parametros);
    await toque(pagina, 'entrar');
    // `abas` doesn't wait, so the frame of the entered app has to be there first.
    await pagina.waitForSelector('.topo');
    expect(await abas(pagina)).toEqual(esperadas);
  });
});

describe('real store', () => {
  test('a phone pairs by invite, enters, and is sent back to the password when the store ends its session', async () => {
    const pagina = await abrirPareado();
    expect(new URL(pagina.url()).hash).toBe('');
    await comSenha(pagina, 'dona', 'errada');
    await texto(pagina, 'Usuário ou senha incorretos.');
    expect(await pagina.inputValue('[name="usuario"]')).toBe('dona');
    // After a refusal the user name stays and the password is emptied, so one field has to be
    // typed again.
    expect(await pagina.inputValue('[name="senha"]')).toBe('');
    await lido(pagina);
    await comSenha(pagina);
    await texto(pagina, 'Caixas ao vivo');
    // Nothing is tapped after this. The app has to learn from its own requests that the session is
    // over.
    await loja('encerrarSessoes');
    await texto(pagina, 'Sua entrada venceu. Entre com usuário e senha.');
  });

  test('the owner of a phone opens the stored login with a passkey, but none from before the phone had a screen lock', async () => {
    const pagina = await abrirPareado();
    // Logs in by password and loads the app anew. What the app then shows tells whether the login
    // it stored can be opened without the password.
    const entrarEReabrir = async () => {
      await comSenha(pagina);
      await texto(pagina, 'Caixas ao vivo');
      await pagina.reload();
    };
    await entrarEReabrir();
    await texto(pagina, 'Entrar na loja');
    await porDedoNoSensor(pagina);
    // The phone has its sensor now, but the login stored before that must not be opened with it:
    // the password is needed once more. Only the login made after this reload is offered for
    // unlocking.
    await pagina.reload();
    await entrarEReabrir();
    await texto(pagina, 'Desbloqueie para entrar');
    await toque(pagina, 'entrar');
    await texto(pagina, 'Caixas ao vivo');
  });

  test('a function that is switched off closes its own screen, and leaves work on another one alone', async () => {
    const pagina = await abrirPareado();
    await comSenha(pagina);
    await semAvisos(pagina);
    await toque(pagina, 'aba:mais');
    await toque(pagina, 'modulo:CLIENTES');
    await toque(pagina, 'cli-cadastrar');
    await pagina.fill('[name="nome"]', 'Ana Paula');
    // Takes away approvals while a form of another function is half filled in.
    await loja('mudarFuncoes', { de: 'dona', aprovar: false });
    // The store now refuses to list the approval requests, which the app asks for every few seconds: so it learns of
    // the change.
    await pagina.waitForSelector('[data-acao="aba:aprovar"]', { state: 'detached' });
    // What was typed is still there, in the capitals that the field makes of it.
    expect(await pagina.inputValue('[name="nome"]')).toBe('ANA PAULA');
    const recusa = pagina.getByText('Seu perfil não tem esta função no App.');
    // A count doesn't wait, so it comes after the tab has gone: by then the app has met the
    // refusal, and the person must not be told of something they didn't do.
    expect(await recusa.count()).toBe(0);
    // Now the open form loses its own function. The app finds out when it saves, tells the person,
    // and goes back to the list of customers.
    await loja('mudarFuncoes', { de: 'dona', 'cliente.cadastrar': false });
    await pagina.click('text="Salvar cliente"');
    await recusa.waitFor();
    await pagina.locator('h1', { hasText: /^Clientes$/ }).waitFor();
  });

  test('a courier who may only collect from now on stays on the screen that is open', async () => {
    const pagina = await abrirPareado();
    await comSenha(pagina, 'entregador-cobrador');
    await semAvisos(pagina);
    await toque(pagina, 'enCarteira');
    await toque(pagina, 'cb-dia');
    await loja('mudarFuncoes', { de: 'entregador-cobrador', entregador: false });
    // Acts as if the person had come back to the app, which makes it look at the profile again at
    // once.
    await pagina.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await pagina.waitForSelector('.nav [data-acao="cb-carteira"]');
    // Gives the app time for whatever else it does when the profile changes.
    await pagina.waitForTimeout(500);
    // The tabs have changed, but the screen that was open before is still the one shown.
    expect(await pagina.locator('h1').innerText()).toBe('Meu dia');
  });

  test('a notice tapped after the login has ended, or while it ends, is followed once its person is back', async () => {
    const { requestId } = await loja('abrirPedido', { reason: 'Produto errado' });
    const pagina = await abrirPareado();
    await comSenha(pagina);
    await semAvisos(pagina);
    // The session ends before the notice is tapped, so the app must remember where the notice
    // leads until somebody has logged in.
    await loja('encerrarSessoes');
    await tocarAviso(pagina, `aprovar/${requestId}`);
    await texto(pagina, 'Sua entrada venceu. Entre com usuário e senha.');
    await comSenha(pagina);
    await texto(pagina, 'Produto errado');

    // Holds the logout for two seconds, so that the second notice arrives while the app is still
    // leaving.
    await loja('falhar', { tipo: 'demorar', ms: 2000, caminho: '/v1/app/session/logout' });
    await toque(pagina, 'sair');
    await toque(pagina, 'sair-confirmar');
    await texto(pagina, 'Terminando de enviar…');
    await tocarAviso(pagina, `aprovar/${requestId}`);
    await comSenha(pagina);
    await texto(pagina, 'Produto errado');
  });

  test('a notice finds its request from a demo that was open before the pairing, and while the app still loads', async () => {
    const { requestId } = await loja('abrirPedido', { reason: 'Produto errado' });
    // Two pages of one profile share their storage. The demo is already open when the other page
    // is paired, and has to find that pairing when the notice reaches it.
    const contexto = await perfil();
    const demonstracao = await contexto.newPage();
    await demonstracao.goto(`${origem}/app/?demo=1`);
    await toque(demonstracao, 'entrar');
    const pagina = await contexto.newPage();
    await parear(pagina, await loja('convite'));
    await tocarAviso(demonstracao, `aprovar/${requestId}`);
    await comSenha(demonstracao);
    await texto(demonstracao, 'Produto errado');

    // Holds a script of the app until the notice has been tapped. That fixes the order, where a
    // mere wait would leave it to chance.
    await pagina.route('**/resto-*.js', async r => {
      await tocarAviso(pagina, `aprovar/${requestId}`);
      await r.continue();
    });
    await pagina.reload();
    await comSenha(pagina);
    await texto(pagina, 'Produto errado');
  });

  test('a login that a silent store leaves hanging can be tried again at once, by password or fingerprint', async () => {
    const pagina = await (await perfil()).newPage();
    // The sensor is set up before the first login, so the login stored here can be opened with it
    // after the reload.
    await porDedoNoSensor(pagina);
    await parear(pagina, await loja('convite'));
    await loja('falhar', { tipo: 'prender', caminho: '/v1/app/me' });
    await comSenha(pagina);
    // The button says that a login is on its way, yet it must stay enabled, or the second try
    // would be impossible.
    await pagina.locator('[type="submit"]:enabled', { hasText: 'Entrando…' }).waitFor();
    await comSenha(pagina);
    await texto(pagina, 'Caixas ao vivo');

    await pagina.reload();
    await loja('falhar', { tipo: 'prender', caminho: '/v1/app/me' });
    await toque(pagina, 'entrar');
    await texto(pagina, 'Entrando…');
    await toque(pagina, 'entrar');
    await texto(pagina, 'Caixas ao vivo');

    // The fingerprint is free too while a password is on its way.
    await pagina.reload();
    // This time the password request hangs, and the person changes over to the fingerprint without
    // waiting for it.
    await loja('falhar', { tipo: 'prender', caminho: '/v1/app/session/login' });
    await toque(pagina, 'entrar-senha');
    await comSenha(pagina);
    await toque(pagina, 'entrar-biometria');
    await toque(pagina, 'entrar');
    await texto(pagina, 'Caixas ao vivo');
  });

  const deOutraPessoa = { reason: 'NOT_PAIRED_PERSON', pairedUserDisplayName: 'Rita' };
  // The second column holds functions, not promises, because the refusal must be set up late:
  // after the phone was paired and the invite opened. The first column only fills in the title.
  test.each<[string, () => Promise<unknown>]>([
    ['no longer knows the device', () => loja('bloquear')],
    [
      'knows the device as somebody else’s',
      () => loja('falhar', { tipo: 'recusar', status: 403, details: deOutraPessoa, caminho: '/v1/app/session/login' }),
    ],
  ])('a store that %s is paired again with the invite that was opened', async (_, recusar) => {
    const pagina = await abrirPareado();
    // Leaves the app first, so that opening the invite is a full load. A change in nothing but the
    // fragment of an address would not load the page again.
    await pagina.goto('about:blank');
    await pagina.goto(await loja('convite'));
    await texto(pagina, 'Entrar na loja');
    await recusar();
    await comSenha(pagina);
    await texto(pagina, 'Convite de acesso');
    // Lets the device in again, so the invite can be used. In the second row it was never blocked.
    await loja('bloquear', false);
    await pagina.click('[type="submit"]');
    await comSenha(pagina);
    await texto(pagina, 'Caixas ao vivo');
  });

  test('a pasted invite pairs; a used one leaves the form open for another', async () => {
    const convite = await loja('convite');
    const pagina = await abrir(`${origem}/app/`);
    // Inside this helper `texto` is the string to paste and hides the imported step of that name.
    const colar = async (texto: string) => {
      await pagina.fill('[name="codigo"]', texto);
      await pagina.click('[type="submit"]');
    };
    await colar('https://exemplo.com/');
    await texto(pagina, 'Este link não é um convite da ARUVÉ.');
    expect(await pagina.inputValue('[name="codigo"]')).toBe('');
    // The message holds two links, and the invite is wrapped in brackets and asterisks. The app
    // has to pass over the first link and cut the marks off the second.
    await colar(`Baixe em https://exemplo.com/ e abra o convite (*${convite}*).`);
    await texto(pagina, 'Entrar na loja');

    // Comes with a profile of its own, so it is a second phone that tries the invite the first one
    // has used.
    const outra = await abrir(`${origem}/app/`);
    await texto(outra, 'Configurar este celular');
    // The invite is opened in the very tab that shows the app.
    await outra.goto(convite);
    await texto(outra, 'Convite de acesso');
    perdoar(/^Failed to load resource/);
    // The first attempt gets no answer. That is no refusal, so the invite stays on the screen.
    await loja('falhar', { tipo: 'calar', caminho: '/pair' });
    await outra.click('[type="submit"]');
    // Nobody has refused the invite yet: one tap tries it again.
    await texto(outra, 'A loja não respondeu agora');
    await texto(outra, 'Convite de acesso');
    // The second attempt reaches the store, which turns the used invite down, and the form for
    // another one opens.
    await outra.click('[type="submit"]');
    await texto(outra, 'Ler o QR da Dervona');
    await outra.fill('[name="codigo"]', await loja('convite'));
    await outra.click('[type="submit"]');
    await texto(outra, 'Entrar na loja');
    // The person has read on the form what was refused there.
    expect(await outra.locator('.erro').isVisible()).toBe(false);
  });

  test('an invite still works after the script that pairs failed to load', async () => {
    perdoar(/^Failed to load resource/);
    const contexto = await perfil();
    // Kept in a constant because the same pattern is needed again to lift the block.
    const resto = /\/resto-/;
    await contexto.route(resto, r => r.abort());
    const pagina = await contexto.newPage();
    await pagina.goto(await loja('convite'));
    await pagina.click('[type="submit"]');
    await texto(pagina, 'Não deu para carregar o aplicativo.');
    await texto(pagina, 'Convite de acesso');
    // The list of stores needs the blocked script too. It fails with the same message and can be
    // closed, and the invite is still usable afterwards.
    await toque(pagina, 'minhas-lojas');
    await texto(pagina, 'Não deu para carregar o aplicativo.');
    await toque(pagina, 'lojas-fechar');
    await contexto.unroute(resto);
    await pagina.click('[type="submit"]');
    await texto(pagina, 'Entrar na loja');
  });

  test('a script that the open page can never load makes the app reload once, and the invite is kept', async () => {
    perdoar(/^Failed to load resource/);
    const contexto = await perfil();
    const resto = /\/resto-.*js/;
    await perderParaSempre(contexto, resto);
    const pagina = await contexto.newPage();
    await pagina.goto(await loja('convite'));
    await pagina.fill('[name="nome"]', 'Celular do balcão');
    // The wait and the click start together, because the reload follows from the click and could
    // be over before a later wait began.
    await Promise.all([pagina.waitForEvent('domcontentloaded'), pagina.click('[type="submit"]')]);
    await texto(pagina, 'Convite de acesso');
    // The name was typed before the reload and has to be carried across it along with the invite.
    expect(await pagina.inputValue('[name="nome"]')).toBe('Celular do balcão');
    await pagina.click('[type="submit"]');
    // The script still can't run, and this time the app shows the message instead of reloading.
    // Without that limit it would reload for ever.
    await texto(pagina, 'Não deu para carregar o aplicativo.');
    await contexto.unroute(resto);
    await pagina.click('[type="submit"]');
    await texto(pagina, 'Entrar na loja');
  });

  test('the app says so when the browser blocks its storage', async () => {
    const contexto = await perfil();
    // The property itself throws when it is read, before any method of the storage is called. The
    // app must therefore guard the very first access, not just reading and writing.
    await contexto.addInitScript(() => {
      const bloquear = () => {
        throw new DOMException('Access is denied for this document.', 'SecurityError');
      };
      for (const onde of ['localStorage', 'sessionStorage']) Object.defineProperty(window, onde, { get: bloquear });
    });
    const pagina = await contexto.newPage();
    await pagina.goto(`${origem}/app/`);
    await texto(pagina, 'Este navegador bloqueia os dados do site.');
  });

  test('stores: another one is chosen, one is added, and the way back stays open', async () => {
    const pagina = await abrirPareado();
    await toque(pagina, 'minhas-lojas');
    await toque(pagina, 'lojas-nova');
    await texto(pagina, 'Configurar este celular');
    perdoar(/^Failed to load resource/);
    await loja('falhar', { tipo: 'calar', caminho: '/sites' });
    await toque(pagina, 'minhas-lojas');
    await texto(pagina, 'A loja não respondeu agora');
    // The list could not be fetched from the store, yet the current one can still be chosen, so
    // nobody is stuck on the pairing form.
    await pagina.click('[data-acao^="loja-escolher:"]:has-text("Atual")');
    await texto(pagina, 'Entrar na loja');
    await toque(pagina, 'minhas-lojas');
    const outra = pagina.locator('[data-acao^="loja-escolher:"]:has-text("Online")').first();
    // Read before the click, because the entry may be gone from the page after it.
    const nome = await outra.locator('b').innerText();
    await outra.click();
    await pagina.locator('.loja', { hasText: nome }).waitFor();
  });

  test('a person who goes back while a pairing is on its way stays where they are when it succeeds', async () => {
    const pagina = await abrirPareado();
    await toque(pagina, 'minhas-lojas');
    await toque(pagina, 'lojas-nova');
    // A second control for another store behind the same origin, with faults and invites of its
    // own.
    const distrito = controlar(origem, 'distrito');
    await distrito('falhar', { tipo: 'demorar', ms: 3000, caminho: '/pair' });
    await pagina.fill('[name="codigo"]', await distrito('convite'));
    // Begins to listen before the form is sent, and is awaited much later, when the person has
    // long been in the other store.
    const pareou = pagina.waitForResponse(/\/pair$/);
    await pagina.click('[type="submit"]');
    await toque(pagina, 'minhas-lojas');
    await pagina.click('[data-acao^="loja-escolher:"]:has-text("Atual")');
    await comSenha(pagina);
    await semAvisos(pagina);
    expect((await pareou).ok()).toBe(true);
    // Gives the app time to act on the pairing that has succeeded. If it switched stores at that
    // point, the checks below would find out.
    await pagina.waitForTimeout(500);
    await toque(pagina, 'aba:mais');
    await toque(pagina, 'minhas-lojas');
    // One entry has to hold both words: the first store is still the current one, while the new
    // one has merely joined the list.
    await pagina.locator('[data-acao^="loja-escolher:"]', { hasText: /Centro.*Atual/ }).waitFor();
    await pagina.locator('[data-acao^="loja-escolher:"]', { hasText: /Distrito/ }).waitFor();
  });

  test('a login on its way is given up when the person goes on to another store', async () => {
    const pagina = await abrirPareado();
    // The handler neither answers nor refuses, so a request to this path hangs until the app
    // itself gives it up.
    await pagina.route('**/call', () => {});
    // The path of the store's route travels in the body of the request, so the body is searched. A
    // request without a body counts as no match.
    const desistiu = pagina.waitForEvent('requestfailed', r => r.postData()?.includes('/v1/app/session/key') ?? false);
    await comSenha(pagina);
    await toque(pagina, 'minhas-lojas');
    await toque(pagina, 'lojas-nova');
    await desistiu;
    await pagina.waitForTimeout(300);
    await texto(pagina, 'Configurar este celular');
  });

  test('a store that switches its password login off is entered by a tap until it has passwords again', async () => {
    const pagina = await abrirPareado();
    const sair = async () => {
      await toque(pagina, 'sair');
      await toque(pagina, 'sair-confirmar');
    };
    await comSenha(pagina, 'gerente');
    await semAvisos(pagina);
    await sair();
    const details = { reason: 'ROUTE_NOT_ALLOWED' };
    const caminho = '/v1/app/session/key';
    // With `sempre` the refusal holds until `pararDeFalhar`, so it covers the login by form as
    // well as the one by a tap.
    await loja('falhar', { tipo: 'recusar', status: 403, details, caminho, vezes: 'sempre' });
    await comSenha(pagina);
    await texto(pagina, 'Caixas ao vivo');
    await sair();
    await toque(pagina, 'entrar');
    await texto(pagina, 'Caixas ao vivo');
    await sair();
    await loja('pararDeFalhar');
    // Silence proves nothing about passwords, so the app has to stay with the tap. The password
    // field may come back only with the next try, when the store answers again.
    await loja('falhar', { tipo: 'calar', caminho });
    await toque(pagina, 'entrar');
    await texto(pagina, 'A loja não respondeu agora');
    await toque(pagina, 'entrar');
    await pagina.waitForSelector('[name="senha"]');
  });

  test('an iPhone pairs in the browser, and its Home-Screen icon pairs by itself', async () => {
    // Copying the invite needs leave to write to the clipboard, which the profile grants
    // beforehand.
    const safari = await abrir(await loja('convite'), { ...IPHONE, permissions: ['clipboard-write'] });
    await safari.click('[type="submit"]');
    await texto(safari, 'Pareado!');
    await toque(safari, 'cfg-copiar-convite');
    await texto(safari, 'Convite copiado:');
    // The address of the paired page is what the icon will open, so it has to carry all that the
    // icon needs for pairing.
    const doIcone = safari.url();
    expect(doIcone).toContain('transferir=1');
    const cdp = await safari.context().newCDPSession(safari);
    // The manifest is read the way the browser sees it, and polled because the app may set it a
    // moment later. Its start address must be the same one, or an icon made from it would open
    // unpaired.
    await expect
      .poll(async () => JSON.parse((await cdp.send('Page.getAppManifest')).data ?? ''))
      .toMatchObject({ start_url: doIcone, scope: `${origem}/app/` });

    // A new profile shares no storage with the first, so the icon's page can learn of the store
    // from its address alone.
    const contexto = await perfil(IPHONE);
    // On an iPhone this property tells a page that it was opened from the Home Screen. It is set
    // before the app's scripts can ask for it.
    await contexto.addInitScript(() => Object.defineProperty(navigator, 'standalone', { value: true }));
    const icone = await contexto.newPage();
    await icone.goto(doIcone);
    await texto(icone, 'Entrar na loja');
  });

  test('what is being typed survives a redraw', async () => {
    const pagina = await abrir(`${origem}/app/`);
    await pagina.fill('[name="nome"]', 'Celular do balcão');
    // Opening the list of stores and closing it again makes the app draw the form anew, and the
    // typed name has to be put back.
    await toque(pagina, 'minhas-lojas');
    await toque(pagina, 'lojas-fechar');
    expect(await pagina.inputValue('[name="nome"]')).toBe('Celular do balcão');
  });
});
