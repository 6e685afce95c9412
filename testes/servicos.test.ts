/*
 * Tests what the app gets from the browser as a platform: camera pairing, passkeys, offline start,
 * push notices and updates through the service worker. The server reads from a temporary folder,
 * and `publicar` rewrites files in it to play a new release. That folder, the camera's video file
 * and the store are shared, so a published version stays for the tests after it, and a failure set
 * on the store has to be ended again. Browser state is kept apart by a new profile for each test.
 * Update tests first let a worker take charge, then change the files or the routes, and watch what
 * becomes of the next worker.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import basicSsl from '@vitejs/plugin-basic-ssl';
import type { BrowserContext, Page, Request } from 'playwright-core';
import { afterAll, expect, inject, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { comSenha, parear, porDedoNoSensor, semAvisos, texto, toque } from './passos.ts';
import { cameraQueMostra, gravarVideo } from './video.ts';

// These tests publish new versions, so they serve a copy of the built app. Over https, because the offline worker
// registers nowhere else.
const pasta = mkdtempSync(join(tmpdir(), 'aruve-servicos-'));
// Also removes the camera video, which is written to the same folder.
afterAll(() => rmSync(pasta, { recursive: true, force: true }));
const publicado = join(pasta, 'publicado');
cpSync(inject('montado'), publicado, { recursive: true });
// The certificate from `basicSsl` is self-signed, and Node would refuse it for requests from this
// process. The setting holds for the whole process and must come before the first such request.
process.env.NODE_TLS_REJECT_UNAUTHORIZED = '0';
const origem = await servir(publicado, [basicSsl()]);
const app = `${origem}/app/`;
const loja = controlar(origem);

/**
 * The browser gets this path once, at its start, so each new invite has to be written to the same
 * file.
 */
const video = join(pasta, 'camera.y4m');
const { perfil, perdoar } = await abrirNavegador(['--ignore-certificate-errors', ...cameraQueMostra(video)]);

/** A phone with its owner's finger on the sensor. */
const abrirCelular = async () => {
  const contexto = await perfil({ ...CELULAR, ignoreHTTPSErrors: true });
  const pagina = await contexto.newPage();
  // Besides the page, the caller gets `protocolo` and `authenticatorId`, with which a test can
  // inspect the stored passkeys or make the sensor refuse the finger.
  return { contexto, pagina, ...(await porDedoNoSensor(pagina)) };
};

const parearEEntrar = async (pagina: Page) => {
  // The invite has to be in the video before the tap on `cfg-qr` starts the camera.
  await gravarVideo(video, 'QRCode', await loja('convite'));
  await pagina.goto(app);
  await toque(pagina, 'cfg-qr');
  await comSenha(pagina);
  await texto(pagina, 'Vendas hoje');
};

test('the camera pairs the phone, a passkey opens it, and without a network it says that the store is silent', async () => {
  const { contexto, pagina, protocolo, authenticatorId } = await abrirCelular();
  await parearEEntrar(pagina);
  for (const vez of ['created', 'used again']) {
    await pagina.reload();
    await toque(pagina, 'entrar');
    await texto(pagina, 'Vendas hoje');
    const { credentials } = await protocolo.send('WebAuthn.getCredentials', { authenticatorId });
    // One passkey after the first round shows that it was created, and still one after the second
    // that it was used again and not added to. `vez` only labels a failure.
    expect(credentials, vez).toHaveLength(1);
  }
  // The sensor now reports that it did not recognise the person, so the passkey exists but must
  // not open the app.
  await protocolo.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false });
  await pagina.reload();
  await toque(pagina, 'entrar');
  await pagina.locator('.erro').waitFor();

  await protocolo.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: true });
  perdoar(/ERR_INTERNET_DISCONNECTED/);
  // Waits until the phone has a copy of the app that it can open without a network.
  await pagina.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
  await contexto.setOffline(true);
  await pagina.goto(app);
  await toque(pagina, 'entrar');
  await texto(pagina, 'A loja não respondeu agora');
});

test('only people who work on the street can open the app where there is no signal', async () => {
  const { pagina } = await abrirCelular();
  await parear(pagina, await loja('convite'));
  const entrarEReabrir = async (usuario: string) => {
    await comSenha(pagina, usuario);
    if (usuario === 'entregador') await semAvisos(pagina);
    await toque(pagina, 'sair');
    // The silence begins after the password login, which needs the store, and before the reload,
    // so the app has to open without an answer.
    await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
    await pagina.reload();
    await toque(pagina, 'entrar');
  };
  await entrarEReabrir('entregador');
  await pagina.getByRole('banner').getByText('Caio Henrique').waitFor();
  // The next person logs in with a password, which takes a store that answers.
  await loja('pararDeFalhar');
  await toque(pagina, 'sair');
  await toque(pagina, 'sair-confirmar');
  await entrarEReabrir('vendedor');
  await texto(pagina, 'A loja não respondeu agora');
  // `sempre` lasts until it is called off, and the following tests use the same store.
  await loja('pararDeFalhar');
});

/** The test browser cannot reach its push service, so the page gets an invented subscription. */
const INSCRICAO = `
  PushManager.prototype.getSubscription = async () => null;
  PushManager.prototype.subscribe = async () => ({ endpoint: 'https://push.example/1', keys: { p256dh: 'a', auth: 'b' } });`;

/**
 * Taps the notice on the screen. Only a real tap may open windows, so this returns the address that would be opened, or
 * null.
 */
const tocarNoAviso = (tag: string) => `(async () => {
  const [notification] = await registration.getNotifications({ tag: '${tag}' });
  const toque = new NotificationEvent('notificationclick', { notification });
  let aberto = null;
  clients.openWindow = async url => { aberto = url; };
  const feito = new Promise(pronto => Object.defineProperty(toque, 'waitUntil', { value: pronto }));
  dispatchEvent(toque);
  await feito.catch(() => {});
  return aberto;
})()`;

test('a notice reaches the phone, and a tap on it opens its request in the open app or in a new one', async () => {
  const { contexto, pagina, protocolo } = await abrirCelular();
  // Init scripts run before the page's own, so the app finds the replaced push methods from its
  // first load on.
  await contexto.addInitScript(INSCRICAO);
  await parearEEntrar(pagina);
  // The person allows them in the browser's own settings, which open over the page.
  await contexto.grantPermissions(['notifications']);
  await pagina.getByRole('dialog').waitFor({ state: 'detached' });
  // The array must match in length too: the store knows exactly one subscription.
  await expect.poll(() => loja('avisos')).toMatchObject([{ provider: 'WEB_PUSH' }]);

  // The listener is attached before `ServiceWorker.enable`, because enabling is what makes the
  // browser report existing registrations. A report with an empty list is passed over.
  const registrado = new Promise<string>(pronto =>
    protocolo.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [r] }) => r && pronto(r.registrationId)),
  );
  await protocolo.send('ServiceWorker.enable');
  const registrationId = await registrado;
  // Opens a real request in the store but delivers the push message itself, through the test
  // protocol. It returns the request's id, which is also the tag under which the notice is found.
  const avisar = async (reason: string) => {
    const { requestId } = await loja('abrirPedido', { reason });
    const data = JSON.stringify({
      title: 'Pedido',
      url: `./#aprovar/${requestId}`,
      pedidoId: requestId,
      tipo: 'APROVAR',
    });
    const mostrado = () =>
      trabalhador?.evaluate<number>(`registration.getNotifications({ tag: '${requestId}' }).then(n => n.length)`);
    // The browser's test protocol may lose a push message while a page loads, so it is sent again. A notice that
    // arrives twice replaces itself.
    for (let vez = 0; vez < 40 && !(await mostrado()); vez++) {
      // Sends in rounds 0, 10, 20 and 30. With half a second per round that is one attempt every
      // five seconds or so, and an end after about twenty.
      if (vez % 10 === 0)
        await protocolo.send('ServiceWorker.deliverPushMessage', { origin: origem, registrationId, data });
      await pagina.waitForTimeout(500);
    }
    return requestId;
  };
  // `avisar` uses this constant although it stands above it. That works because its first call
  // comes later; a call before this line would throw.
  const trabalhador = contexto.serviceWorkers()[0];

  // The script runs inside the worker. It swaps `clients.openWindow` for a recorder and
  // `waitUntil` for the resolver of a promise, so it can wait until the handler has finished. Null
  // means that no new window was asked for: the open app took the request.
  expect(await trabalhador?.evaluate(tocarNoAviso(await avisar('Produto errado')))).toBeNull();
  await texto(pagina, 'Produto errado');

  // The page leaves the app but stays at its origin: elsewhere the test protocol no longer reaches the worker.
  await contexto.route(`${origem}/fora`, r => r.fulfill({ contentType: 'text/html', body: '<p>Fora</p>' }));
  await pagina.goto(`${origem}/fora`);
  const requestId = await avisar('Cliente desistiu');
  const aberto = await trabalhador?.evaluate<string>(tocarNoAviso(requestId));
  // The message carried a relative address, which the worker must resolve against the app:
  // `./#aprovar/7` becomes `/app/#aprovar/7` at this origin.
  expect(aberto).toBe(`${app}#aprovar/${requestId}`);
  // The recorder opened nothing, so the test goes to the address itself.
  await pagina.goto(aberto ?? '');
  await toque(pagina, 'entrar');
  await texto(pagina, 'Cliente desistiu');
  // The request's fragment must be gone once it has been opened.
  expect(pagina.url()).toBe(app);
});

/** Publishes another version: a changed page, and a changed list of files in the offline worker. */
const publicar = (versao: string) => {
  const trocar = (arquivo: string, de: RegExp, para: string) => {
    const caminho = join(publicado, arquivo);
    writeFileSync(caminho, readFileSync(caminho, 'utf8').replace(de, para));
  };
  trocar('index.html', /<title>.*<\/title>/, `<title>${versao}</title>`);
  // Changed bytes in `sw.js` make the browser see a new worker, and the changed revision makes
  // that worker fetch the page again. The name serves as title and revision, so each call needs
  // one that was not used before.
  trocar('sw.js', /"revision":"[^"]+","url":"index.html"/, `"revision":"${versao}","url":"index.html"`);
};

test('a new version installs by itself, fetches no more than what changed, and offers to reload', async () => {
  const { contexto, pagina } = await abrirCelular();
  await pagina.goto(app);
  await pagina.evaluate(() => navigator.serviceWorker.ready);
  // The first load began without a worker. After the reload the page is under its control.
  await pagina.reload();
  const [antes] = await pagina.evaluate(() => caches.keys());
  const DO_FUNDO = 'aruve-fundo-1';
  // A file that another version has kept for its photos: the new version has to delete it. Nobody takes a photo here,
  // so none of its own files are kept.
  await pagina.evaluate(async nome => {
    const cache = await caches.open(nome);
    await cache.put('./vendor/fundo/velho.onnx', new Response('velho'));
  }, DO_FUNDO);
  const buscados: string[] = [];
  // Requests that the page makes itself yield null from `serviceWorker()` and are skipped.
  // Addresses are kept relative to the app, such as `index.html`.
  contexto.on('request', r => r.serviceWorker() && buscados.push(r.url().replace(app, '')));
  publicar('Outra versão');
  // Coming back into view is the moment at which the app looks for an update, so the test fakes
  // that event.
  await pagina.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await texto(pagina, 'Nova versão — toque para recarregar');
  await toque(pagina, 'recarregar');
  await pagina.waitForFunction(() => document.title === 'Outra versão');
  // Read before `caches.open` below, which would create the cache if it were missing and so
  // falsify the count.
  const depois = await pagina.evaluate(() => caches.keys());
  expect(depois).toHaveLength(2);
  expect(await pagina.evaluate(async nome => (await (await caches.open(nome)).keys()).length, DO_FUNDO)).toBe(0);
  expect(depois).not.toContain(antes);
  expect(buscados).toContain('index.html');
  // Scripts and styles have not changed, so the new worker must take them from the old cache
  // instead of the network.
  expect(buscados.filter(b => /^(app|estilos)\//.test(b))).toEqual([]);
});

/** Has the browser look for a new version. Answers what became of it: "activated", or "redundant" if it was given up. */
const conferir = (pagina: Page) =>
  pagina.evaluate(async () => {
    const registro = await navigator.serviceWorker.getRegistration();
    await registro?.update();
    // The worker is held in a variable because the registration's `installing` becomes empty as
    // soon as it moves on. If the script has not changed there is no new worker, and the answer is
    // undefined.
    const novo = registro?.installing;
    while (novo?.state === 'installing' || novo?.state === 'installed' || novo?.state === 'activating')
      await new Promise(mudou => novo.addEventListener('statechange', mudou, { once: true }));
    return novo?.state;
  });

test('an update that gets a wrong page in place of a file is given up, and the next try installs it', async () => {
  const { contexto, pagina } = await abrirCelular();
  await pagina.goto(app);
  await pagina.evaluate(() => navigator.serviceWorker.ready);
  await pagina.reload();
  const script = readdirSync(join(publicado, 'app')).find(nome => nome.startsWith('kardex-'));
  const endereco = `${app}app/${script}`;
  const manutencao = '<title>Manutenção</title>';
  // The version in charge may have kept such a page itself: the update must not take it over.
  await pagina.evaluate(
    async ([url = '', pagina]) => {
      // The cached script is overwritten with an HTML page under its own address.
      const [nome = ''] = await caches.keys();
      await (await caches.open(nome)).put(url, new Response(pagina, { headers: { 'content-type': 'text/html' } }));
    },
    [endereco, manutencao],
  );
  // Read before `publicar`, so it is the page of the previous version, and it names a start script
  // that does not fit the new one.
  const anterior = readFileSync(join(publicado, 'index.html'), 'utf8').replace(/index-[\w-]+\.js/, 'index-velho.js');
  publicar('Versão boa');
  for (const [url, body] of [
    [app, manutencao],
    [app, anterior],
    [`${app}tv/`, anterior],
    [endereco, manutencao],
  ] as const) {
    await contexto.route(url, r => r.fulfill({ contentType: 'text/html', body }));
    // Each round spoils a single address and then restores it, so a refusal can only come from
    // that one. The old worker stays in charge, and the next round can try the same update again.
    expect(await conferir(pagina), url).toBe('redundant');
    await contexto.unroute(url);
  }
  expect(await conferir(pagina)).toBe('activated');
  await pagina.reload();
  expect(await pagina.title()).toBe('Versão boa');
  // A type such as `text/javascript` matches and `text/html` does not, which shows that the
  // planted page was not carried over.
  expect(await pagina.evaluate(async url => (await fetch(url)).headers.get('content-type'), endereco)).toMatch(
    /script/,
  );
});

test('a server that begins to isolate the page leaves the scanner of a phone that has the app alive', async () => {
  const { contexto, pagina } = await abrirCelular();
  await pagina.goto(app);
  await pagina.evaluate(() => navigator.serviceWorker.ready);
  publicar('Isolada');
  const isolada = { 'cross-origin-opener-policy': 'same-origin', 'cross-origin-embedder-policy': 'require-corp' };
  await contexto.route(app, async r => {
    const response = await r.fetch();
    // The real response is passed on with two more headers. Together they make the browser isolate
    // the page.
    await r.fulfill({ response, headers: { ...response.headers(), ...isolada } });
  });
  expect(await conferir(pagina)).toBe('activated');
  await parearEEntrar(pagina);
  // Proves that the headers took effect; otherwise the scanner would have been tested on an
  // ordinary page.
  expect(await pagina.evaluate(() => crossOriginIsolated)).toBe(true);
});

test('a TV that is full of old photos makes room for a new version', async () => {
  const { pagina, protocolo } = await abrirCelular();
  await pagina.goto(`${app}tv/`);
  await pagina.evaluate(() => navigator.serviceWorker.ready);
  const quotaSize = await pagina.evaluate(async () => {
    const fotos = await caches.open('aruve-tv-ofertas-fotos');
    await fotos.put('foto', new Response(new Uint8Array(8_000_000)));
    return (await navigator.storage.estimate()).usage ?? 0;
  });
  // The browser gives no room back while a page still has the cache open.
  await pagina.reload();
  // The quota equals what is already in use, photo included. Nothing more fits until something is
  // deleted.
  await protocolo.send('Storage.overrideQuotaForOrigin', { origin: origem, quotaSize });
  publicar('Com lugar');
  // Polled because a try may be given up at first; each poll starts another check.
  await expect.poll(() => conferir(pagina)).toBe('activated');
});

/** As if another version had been published, while the browser still has the page of this one. */
const outraNoServidor = (contexto: BrowserContext) =>
  contexto.route(app, async r => {
    // Navigation still gets the real page. Other requests for the same address, such as the app's
    // own check, get one that names another start script.
    if (r.request().resourceType() === 'document') return r.continue();
    const pagina = await (await r.fetch()).text();
    await r.fulfill({ contentType: 'text/html', body: pagina.replace(/index-[\w-]+\.js/, 'index-novo.js') });
  });

test('when an update has removed a late file the app asks for a reload, which cuts no write off; a lost network asks for none', async () => {
  const contexto = await perfil({ ...CELULAR, ignoreHTTPSErrors: true, serviceWorkers: 'block' });
  perdoar(/ERR_INTERNET_DISCONNECTED/);
  const pagina = await contexto.newPage();
  // Vite fires this event when a file that is loaded on demand cannot be fetched. Here it is fired
  // by hand.
  const faltar = () => pagina.evaluate(() => dispatchEvent(new Event('vite:preloadError')));
  // The app checks for a new version by requesting its own address. The wait must begin before
  // `faltar`, or the request could be missed.
  const perguntou = () => pagina.waitForEvent('requestfinished', r => r.url() === app);
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  const { requestId } = await loja('abrirAjuda', { reason: 'SOS' });
  await toque(pagina, 'aba:aprovar');

  await contexto.setOffline(true);
  await faltar();
  await contexto.setOffline(false);
  await Promise.all([perguntou(), faltar()]);
  // The server was reachable and had the same version, so the missing file is no reason for a
  // reload.
  expect(await pagina.getByText('Nova versão').count()).toBe(0);

  await outraNoServidor(contexto);
  await faltar();
  await texto(pagina, 'Nova versão — toque para recarregar');
  await loja('falhar', { tipo: 'demorar', ms: 1500, caminho: `/v1/pdv/help-requests/${requestId}/attend` });
  // The path is looked for in the request's body, not in its address.
  const atender = (r: Request) => r.postData()?.includes('/attend') ?? false;
  const atendida = pagina.waitForEvent('requestfinished', atender);
  // With a key, because a button takes no tap right after its list has moved.
  await Promise.all([
    pagina.waitForRequest(atender),
    pagina.press(`[data-acao="ajuda-atender:${requestId}"]`, 'Enter'),
  ]);
  await toque(pagina, 'recarregar');
  // A request that the reload had cut off would fail and never count as finished, so this wait
  // would time out.
  await atendida;
  await texto(pagina, 'Entrar na loja');
});

test('an outdated page from the browser’s cache is replaced by the new one, once, and the invite is kept', async () => {
  const contexto = await perfil({ ...CELULAR, ignoreHTTPSErrors: true, serviceWorkers: 'block' });
  perdoar(/^Failed to load resource/);
  await outraNoServidor(contexto);
  await contexto.route(/\/atualizacao-.*js/, r => r.fulfill({ status: 404 }));
  const pagina = await contexto.newPage();
  let paginas = 0;
  pagina.on('domcontentloaded', () => paginas++);
  await pagina.goto(await loja('convite'));
  // One load for the invite and one for the replacement. The routes stay in place, so the page
  // still looks outdated after that, and only a limit in the app prevents a third.
  await expect.poll(() => paginas).toBe(2);
  await texto(pagina, 'Convite de acesso');
  // Gives another reload time to show up before the count is read again.
  await pagina.waitForTimeout(1000);
  expect(paginas).toBe(2);
});

test('a newer package can be put off, unless the stores require it', async () => {
  const { pagina } = await abrirCelular();
  const aviso = pagina.locator('.atualizacao');
  await pagina.goto(`${app}?demo=1&atualizacao=disponivel`);
  const depois = pagina.locator('button[data-acao="depois"]');
  await depois.waitFor();
  // While the phone's keyboard is open, the notice makes room for the field.
  await pagina.setViewportSize({ width: 390, height: 330 });
  await depois.waitFor({ state: 'hidden' });
  await pagina.setViewportSize({ width: 390, height: 844 });
  // The person can go on working and update later.
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await toque(pagina, 'aba:vender');
  await pagina.fill('[name="q"]', 'arroz');
  await pagina.keyboard.press('Enter');
  await pagina.locator('[data-acao^="vender-mais:"]').first().click();
  const [botao, faixa] = await Promise.all(
    ['[data-acao="vender-ver"]', '.faixa'].map(qual => pagina.locator(qual).boundingBox()),
  );
  // The button's lower edge, `y` plus height, may touch the top of the notice but not go below it.
  expect((botao?.y ?? 0) + (botao?.height ?? 0)).toBeLessThanOrEqual(faixa?.y ?? 0);
  await depois.click();
  await aviso.waitFor({ state: 'hidden' });

  await pagina.goto(`${app}?demo=1&atualizacao=obrigatoria`);
  await texto(pagina, 'Atualize o App para continuar');
  // Three presses, one for each letter: a required update must not be closed that way.
  for (const _ of 'abc') await pagina.keyboard.press('Escape');
  await toque(pagina, 'atualizar');
  await texto(pagina, 'Espere o download terminar (33,5 MB).');
  expect(await aviso.getByRole('dialog').isVisible()).toBe(true);
});
