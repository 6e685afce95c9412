/*
 * Checks the reading of codes from end to end: the camera module is built, served and imported by
 * a page, while the browser's camera plays a film of labels. The film sits at one fixed path
 * shared by the whole file, so a test writes it before the reading that needs it. `abrir` gives a
 * page with the globals `camera`, `lerQrCalado` and `faixas`. Readings that a test must interrupt
 * are started without awaiting them, and their promise is checked after the interruption.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { afterAll, expect, test } from 'vitest';
import type { WriteInputBarcodeFormat } from 'zxing-wasm/writer';
import { abrirNavegador, servir } from './app.ts';
import { cameraQueMostra, type Etiqueta, gravarFilme, gravarVideo } from './video.ts';

/**
 * Holds both the build and the film, so removing this one folder at the end clears up everything.
 */
const pasta = mkdtempSync(join(tmpdir(), 'aruve-leitura-'));
afterAll(() => rmSync(pasta, { recursive: true, force: true }));
// Built and not only served: the decoder's worker and its wasm must be found among the published files.
await build({
  configFile: false,
  logLevel: 'error',
  publicDir: false,
  base: './',
  worker: { format: 'es' },
  build: {
    outDir: join(pasta, 'montado'),
    rollupOptions: {
      input: 'src/aparelho/camera-do-navegador.ts',
      preserveEntrySignatures: 'strict',
      output: { entryFileNames: 'camera.js' },
    },
  },
});
const origem = await servir(join(pasta, 'montado'));

const video = join(pasta, 'camera.y4m');
/**
 * The browser gets only the path at launch. The film does not exist yet and is replaced between
 * readings, with no need for a new browser.
 */
const { perfil, perdoar } = await abrirNavegador(cameraQueMostra(video));

type Modulo = typeof import('../src/aparelho/camera-do-navegador.ts');
declare const camera: ReturnType<Modulo['cameraDoNavegador']>;
declare const lerQrCalado: ReturnType<Modulo['leitorDeQrDoNavegador']>;
/** The tracks of every camera that was opened. */
declare const faixas: MediaStreamTrack[];

/**
 * Wraps `getUserMedia` before creating the camera, so that `faixas` notes what each reading opens.
 */
const abrir = async () => {
  const contexto = await perfil();
  await contexto.route(`${origem}/vazia`, r => r.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
  const pagina = await contexto.newPage();
  await pagina.goto(`${origem}/vazia`);
  // Passed as text, so that the import is the page's own: the test runner rewrites dynamic imports
  // in the code it loads. The fixed name `camera.js` comes from `entryFileNames` above.
  await pagina.evaluate(`(async () => {
    const { cameraDoNavegador, leitorDeQrDoNavegador } = await import('/app/camera.js');
    const pedir = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    globalThis.faixas = [];
    navigator.mediaDevices.getUserMedia = async pedido => {
      const fluxo = await pedir(pedido);
      faixas.push(...fluxo.getTracks());
      return fluxo;
    };
    globalThis.camera = cameraDoNavegador();
    globalThis.lerQrCalado = leitorDeQrDoNavegador();
  })()`);
  return pagina;
};

test('codes are read from the camera as phones read them', async () => {
  const pagina = await abrir();
  const casos: [WriteInputBarcodeFormat, string, string?][] = [
    ['EAN13', '7891000100103'],
    ['UPCA', '036000291452'],
    ['UPCE', '04252614', '042100005264'],
    ['EAN8', '00123457'],
    ['Code128', '0012345'],
    ['Code39', '001333'],
  ];
  // Without a third entry the code must come back as it was written. UPC-E comes back expanded to
  // UPC-A: 04252614 becomes 042100005264.
  for (const [formato, texto, lido = texto] of casos) {
    await gravarVideo(video, formato, texto);
    expect(await pagina.evaluate(() => camera.ler())).toBe(lido);
  }
  // One track for each reading, and each must have ended, so no reading leaves its camera on.
  expect(await pagina.evaluate(() => faixas.map(f => f.readyState))).toEqual(casos.map(() => 'ended'));
});

test('the key of an invoice is read where its thinnest bar is two dots wide', async () => {
  const chave = '13260898765432000198550010000458120000458127';
  // Code 128 packs digits in pairs, so these 44 take 277 modules. 0.4 of 1920 is 768 dots, not
  // quite three for a module, which leaves whole modules of two.
  await gravarVideo(video, 'Code128', chave, { largura: 1920, parte: 0.4 });
  const pagina = await abrir();
  expect(await pagina.evaluate(() => camera.ler('CHAVE'))).toBe(chave);
});

/**
 * `lugar` is spread last and so wins over the defaults: `ean(PREGO, ILEGIVEL)` gets the height
 * 0.05 instead of 0.4.
 */
const ean = (texto: string, lugar: Partial<Etiqueta> = {}): Etiqueta => ({
  formato: 'EAN13',
  texto,
  parte: 0.24,
  alta: 0.4,
  ...lugar,
});
const FITA = '2000002003007';
const PREGO = '2000002005001';
/**
 * The twelve digits of FITA without its check digit, behind a 1 and with a check digit of their
 * own. A partial or converted reading would therefore show up as a different code.
 */
const CAIXA: Etiqueta = { formato: 'ITF', texto: '12000002003004', parte: 0.5, alta: 0.25 };
const QR: Etiqueta = { formato: 'QRCode', texto: 'VOL-7', parte: 0.15 };
/** Makes a label unreadable: it is so low and tilted that no line crosses all its bars. */
const ILEGIVEL = { alta: 0.05, giro: 25 };

test('only the code that the camera is aimed at is read, and only whole', async () => {
  const pagina = await abrir();
  const vizinha = ean(FITA, { x: -0.3, y: -0.02 });
  // Purpose, expected code, then the frames. A readable neighbour must not be taken while the
  // aimed label is unreadable. ITF has no fixed length, so a line leaving a tilted box code early
  // can yield a shorter number, which must be refused. In the last two cases the code aimed at
  // wins over a readable one beside it.
  const casos: ['CONTAGEM' | 'ENTREGA', string, ...Etiqueta[][]][] = [
    ['CONTAGEM', PREGO, [vizinha, ean(PREGO, ILEGIVEL)], [vizinha, ean(PREGO)]],
    ['CONTAGEM', CAIXA.texto, [{ ...CAIXA, giro: 15 }], [CAIXA]],
    ['CONTAGEM', PREGO, [ean(PREGO), { ...QR, x: 0.28 }]],
    ['ENTREGA', QR.texto, [ean(PREGO, { x: -0.3 }), QR]],
  ];
  for (const [para, codigo, ...quadros] of casos) {
    await gravarFilme(video, quadros, { porSegundo: 2 });
    for (const _ of [1, 2]) expect(await pagina.evaluate(p => camera.ler(p), para)).toBe(codigo);
  }
});

test('a product that was just saved is not counted again, however long it was out of sight', async () => {
  const pagina = await abrir();
  const parado = [ean(PREGO)];
  const tremido = [ean(PREGO, ILEGIVEL)];
  const outro = [ean(FITA)];
  const ler = () => pagina.evaluate(salvo => camera.ler('CONTAGEM', salvo), PREGO);
  // PREGO comes and goes between unreadable frames, and none of its returns may count as a new
  // product. The only right answer is FITA in the last frame.
  await gravarFilme(video, [tremido, parado, tremido, parado, tremido, tremido, parado, outro], { porSegundo: 2 });
  expect(await ler()).toBe(FITA);
  // Five empty frames at two a second keep PREGO out of sight for 2.5 seconds, and its return must
  // still not count.
  await gravarFilme(video, [parado, [], [], [], [], [], parado, parado, outro], { porSegundo: 2 });
  expect(await ler()).toBe(FITA);

  // No other product appears, so the reading cannot end by itself. The five empty seconds leave
  // time for the notice to give way to the usual instruction.
  await gravarFilme(video, [parado, [], [], [], [], []], { porSegundo: 1 });
  const codigo = ler();
  await pagina.getByText('Este produto já foi salvo.').waitFor();
  // Said of the next product, whose code is not read yet, it would be wrong.
  await pagina.getByText('Aponte para o código').waitFor();
  await pagina.getByRole('button', { name: 'Cancelar' }).click();
  // Not null, after which the person would read that the camera has failed.
  expect(await codigo).toBe('');
});

test('what a tapped notice opens does not stand behind the camera, which closes with the login too', async () => {
  // An empty picture has no code, so each reading below stays open until it is ended from outside.
  await gravarFilme(video, [[]]);
  const pagina = await abrir();
  // A message from the service worker and a direct `fechar` must end alike: an empty string rather
  // than null, and no dialog left.
  for (const acabar of [
    () => navigator.serviceWorker.dispatchEvent(new MessageEvent('message')),
    () => camera.fechar(),
  ]) {
    const codigo = pagina.evaluate(() => camera.ler());
    await pagina.getByText('Aponte para').waitFor();
    await pagina.evaluate(acabar);
    expect(await codigo).toBe('');
    expect(await pagina.getByRole('dialog').count()).toBe(0);
  }
});

test('a second call shares the reading, and a camera that comes after the end is stopped', async () => {
  await gravarVideo(video, 'QRCode', 'aruve://parear');
  const pagina = await abrir();
  // The second call joins the reading of the first: there is one dialog, named after the first
  // call, and one cancellation settles both promises.
  const codigos = pagina.evaluate(() => Promise.all([camera.ler(), camera.lerQr()]));
  await pagina.getByRole('dialog', { name: 'Ler código de barras' }).waitFor();
  await pagina.getByRole('button', { name: 'Cancelar' }).click();
  expect(await codigos).toEqual([null, null]);
  await pagina.waitForFunction(() => faixas[0]?.readyState === 'ended');
  expect(await pagina.getByRole('dialog').count()).toBe(0);
});

test('a camera or a decoder that is not there is explained until the person goes back', async () => {
  await gravarVideo(video, 'QRCode', 'aruve://parear');
  const pagina = await abrir();
  // The default starts a new reading when `falhar` is called without one. It is evaluated before
  // the body, so the reading is already running when the wait begins.
  const falhar = async (explicacao: string, codigo = pagina.evaluate(() => camera.lerQr())) => {
    await pagina.getByText(explicacao).waitFor();
    await pagina.getByRole('button', { name: 'Voltar' }).click();
    expect(await codigo).toBeNull();
  };
  const lendo = pagina.evaluate(() => camera.ler('CHAVE'));
  await pagina.getByText('Aponte para').waitFor();
  // Another app takes the camera.
  await pagina.evaluate(() => faixas.pop()?.dispatchEvent(new Event('ended')));
  await falhar('A câmera está ocupada', lendo);
  perdoar(/wasm|falling back/);
  await pagina.context().route('**/*.wasm', r => r.abort());
  await falhar('O leitor ainda não foi carregado.');
  // The `pop` above emptied the list, so index 0 is the track opened for the reading whose decoder
  // failed. That camera must be switched off too.
  await pagina.waitForFunction(() => faixas[0]?.readyState === 'ended');
  await pagina.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'));
  });
  await falhar('A câmera não foi autorizada.');
  // This reader shows no explanation to be dismissed and ends in null by itself. Were the function
  // undefined, the result would be undefined and the check would fail.
  expect(await pagina.evaluate(() => lerQrCalado?.())).toBeNull();
});
