/*
 * Tests the sales page of a TV, from the code on its screen to the live panel and back. Most of
 * the tests share one server and one browser. Where linking matters, `abrirTv` opens a TV that is
 * not linked yet, the store is told its code, and `passar` moves the clock until the TV has
 * noticed. The layout test answers the panel call itself, the offline test starts a server with
 * HTTPS, and the last one runs a separate old browser without Playwright.
 */
import { execFile } from 'node:child_process';
import { chmodSync, createReadStream, createWriteStream, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { createBrotliDecompress } from 'node:zlib';
import basicSsl from '@vitejs/plugin-basic-ssl';
import { afterAll, expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { opcoesDemoDaUrl, painelDemo } from '../src/tv/demonstracao.ts';
import { abrirNavegador, servir } from './app.ts';
import { texto } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador(['--ignore-certificate-errors']);
/**
 * A fixed language and time zone make times and amounts read the same on each machine.
 */
const TV = { viewport: { width: 1280, height: 720 }, locale: 'pt-BR', timezoneId: 'America/Manaus' };

const abrirTv = async () => {
  const contexto = await perfil(TV);
  await contexto.clock.install();
  const pagina = await contexto.newPage();
  // Without the last slash, as people type it with a remote control.
  await pagina.goto(`${origem}/app/tv`);
  await texto(pagina, 'expira em');
  // Reads the code when it is asked for, because a code on the screen expires. The white space
  // between its characters is taken out.
  const codigo = async () => (await pagina.locator('.codigo').innerText()).replace(/\s/g, '');
  return { pagina, codigo, passar: (segundos: number) => contexto.clock.runFor(segundos * 1000) };
};

test('a linked TV shows sales, goes on after a silent cloud and a power cut, and shows a code when it is switched off', async () => {
  const { pagina, codigo, passar } = await abrirTv();
  // With `oculto` the panel must show no amounts, hence the check for R$ below.
  await loja('ligarTv', { codigo: await codigo(), lojas: ['centro', 'distrito'], oculto: true });
  await passar(3);
  await texto(pagina, 'Ao vivo ·');
  expect(await pagina.locator('main').innerText()).not.toContain('R$');

  // More calls hang than the browser has connections, so the TV must give each one up.
  perdoar(/ERR_/);
  await loja('falhar', { tipo: 'prender', caminho: '/v2/tv/panel', vezes: 'sempre' });
  // Eight steps of 28 s, 224 s in all, in which the TV goes on asking without getting an answer.
  for (let vez = 0; vez < 8; vez++) await passar(28);
  await texto(pagina, 'Sem conexão');
  await loja('pararDeFalhar');
  await passar(40);
  await texto(pagina, 'Ao vivo ·');

  // The reload stands for the power cut. The TV must remember its link and not ask for a new code.
  await pagina.reload();
  await texto(pagina, 'Ao vivo ·');
  await loja('desligarTvs');
  await passar(8);
  await texto(pagina, 'expira em');
});

test.each(['caixas=18', 'lojas=8&modo=LADO'])('with %s a long name takes no room from an amount', async busca => {
  // The panel comes from the app's own demo, so it has the shape that the page expects. Then the
  // group and the registers get names far longer than usual.
  const painel = painelDemo(opcoesDemoDaUrl(new URLSearchParams(`grande=1&${busca}`)), new Date(), new Date());
  painel.tv.grupo = 'Albuquerque Materiais de Construção e Acabamento do Amazonas Ltda';
  for (const caixa of painel.lojas.flatMap(l => l.caixas)) caixa.numero = 'Balcão de materiais elétricos';
  // A stored key makes the page start as a linked TV. The route below answers for the server, so
  // no real link is needed.
  const localStorage = [{ name: 'aruve-tv-chave', value: 'kelp' }];
  const contexto = await perfil({ ...TV, storageState: { cookies: [], origins: [{ origin: origem, localStorage }] } });
  await contexto.route('**/v2/tv/panel', rota => rota.fulfill({ json: painel }));
  const pagina = await contexto.newPage();
  await pagina.goto(`${origem}/app/tv/`);
  await texto(pagina, 'Ao vivo ·');
  // Content that is wider or higher than its box is cut off. The count covers both directions.
  const cortados = await pagina
    .locator('.caixa, .topo')
    .evaluateAll(partes => partes.filter(p => p.scrollWidth > p.clientWidth || p.scrollHeight > p.clientHeight).length);
  expect(cortados).toBe(0);
});

test.each([
  ['a missing style sheet', '**/estilos/ofertas-*', { status: 404 }],
  ['a page in place of the style sheet', '**/estilos/ofertas-*', { contentType: 'text/html', body: '<p>ARUVÉ</p>' }],
  ['a missing font', '**/anton-*', { status: 404 }],
])('linked for offers after an update, a TV that gets %s opens the new page', async (_, arquivo, resposta) => {
  const { pagina, codigo, passar } = await abrirTv();
  perdoar(/404/, /MIME/);
  // Until the page is loaded anew the chosen file arrives broken; from then on it passes
  // unchanged. The same variable tells the test that the reload has happened.
  let nova = false;
  await pagina.route(arquivo, r => (nova ? r.continue() : r.fulfill(resposta)));
  // Set after the TV was opened, so the first request for a document is the reload. When the
  // script merely reads the page, it gets a copy that names another script file, as after an
  // update.
  await pagina.route(`${origem}/app/tv/`, async r => {
    if (r.request().resourceType() === 'document') {
      nova = true;
      return r.continue();
    }
    const atual = await (await r.fetch()).text();
    return r.fulfill({ contentType: 'text/html', body: atual.replace(/tv-[\w-]+\.js/, 'tv-novo.js') });
  });
  await loja('ligarTvDeOfertas', { codigo: await codigo() });
  await passar(4);
  await expect.poll(() => nova).toBe(true);
  await pagina.locator('.por').first().waitFor();
});

test('a TV that is switched on without a network finds its page', async () => {
  process.env.NODE_TLS_REJECT_UNAUTHORIZED = '0';
  const segura = await servir(undefined, [basicSsl()]);
  const contexto = await perfil({ ...TV, ignoreHTTPSErrors: true });
  const pagina = await contexto.newPage();
  await pagina.goto(`${segura}/app/tv/`);
  // The worker must be active before the network goes. The empty `then` keeps its registration,
  // which belongs to the page, from being handed back to the test.
  await pagina.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
  perdoar(/ERR_/);
  await contexto.setOffline(true);
  // Without the last slash the address differs from the one opened before, and must be found
  // offline too.
  await pagina.goto(`${segura}/app/tv`);
  await texto(pagina, 'Sem conexão');
});

// This old browser exists for Linux on x64 only.
test.runIf(process.platform === 'linux' && process.arch === 'x64')(
  'the browser of a TV set of 2019 shows the code and the sales',
  async () => {
    const pasta = mkdtempSync(join(tmpdir(), 'aruve-tv-'));
    afterAll(() => rmSync(pasta, { recursive: true, force: true }));
    const chromium64 = join(pasta, 'chromium');
    const pacote = dirname(fileURLToPath(import.meta.resolve('chrome-aws-lambda')));
    // The browser is packed with Brotli. It can be started only after the whole file has been
    // written, which the `await` ensures.
    await pipeline(
      createReadStream(join(pacote, '../bin/chromium.br')),
      createBrotliDecompress(),
      createWriteStream(chromium64),
    );
    // A newly written file has no permission to be executed.
    chmodSync(chromium64, 0o755);
    // Starts the browser, lets it run through 20 s of virtual time and takes the page that it
    // prints. Tags turn into spaces and runs of space into one, so `<b>A</b><b>7</b>` becomes " A
    // 7 ". That is why the pattern below expects a space before each character of the code.
    const ver = async (busca: string) => {
      const args = ['--headless', '--no-sandbox', '--disable-gpu', `--user-data-dir=${pasta}/perfil`];
      const { stdout } = await promisify(execFile)(
        chromium64,
        [...args, '--virtual-time-budget=20000', '--dump-dom', `${origem}/app/tv/${busca}`],
        { timeout: 50_000 },
      );
      return stdout.replace(/<[^>]*>/g, ' ').replace(/\s+/g, ' ');
    };
    expect(await ver('')).toMatch(/Modo TV( [A-Z\d]){6} .*expira em \d+:\d\d/);
    expect(await ver('?demo=1&sangria=1')).toContain('R$ 21.400,00');
  },
);
