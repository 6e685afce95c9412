/*
 * Follows a product photo from the camera to the product, in the demo's edit form and in a store's
 * list of all products. The browser's camera plays a video file, which `gravarCenas` rewrites to
 * change what is seen. Both tests share that file, so a scene has to be written before the camera
 * opens for it. The second test also cuts the network and looks into the cache.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import basicSsl from '@vitejs/plugin-basic-ssl';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, toque } from './passos.ts';
import { cameraQueMostra, gravarCenas } from './video.ts';

// Served over https, because the offline worker registers nowhere else. It keeps the files that take the background
// off.
process.env.NODE_TLS_REJECT_UNAUTHORIZED = '0';
const origem = await servir(undefined, [basicSsl()]);
const loja = controlar(origem);
/**
 * A new folder for each run, so that two runs at once do not write over each other's video.
 */
const pasta = mkdtempSync(join(tmpdir(), 'aruve-fotos-'));
afterAll(() => rmSync(pasta, { recursive: true, force: true }));
const video = join(pasta, 'camera.y4m');
/**
 * The browser gets the video's path at its start, when no scene has been written yet. The
 * certificate is self-signed, hence the flag here as well as the option in `abrir`.
 */
const { perfil, perdoar } = await abrirNavegador(['--ignore-certificate-errors', ...cameraQueMostra(video)]);

const abrir = async () => {
  const contexto = await perfil({ ...CELULAR, ignoreHTTPSErrors: true });
  return { contexto, pagina: await contexto.newPage() };
};

/** Takes a photo once the page shows what the camera sees: a stream begins without a picture. */
const disparar = async (pagina: Page) => {
  // Without a camera on the page the time counts as 0, so this waits for the element as well as
  // for its first picture.
  await pagina.waitForFunction(() => (document.querySelector<HTMLVideoElement>('#fp-camera')?.currentTime ?? 0) > 0);
  await pagina.press('[data-acao="fp-disparo"]', 'Enter');
};
const tecla = (pagina: Page, acao: string) => pagina.press(`[data-acao="${acao}"]`, 'Enter');

test('demo: a photo with a hand in it cannot be saved; a good one comes back to the edit, with all that was typed', async () => {
  const { pagina } = await abrir();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:PRODUTOS');
  await toque(pagina, 'mod-item:demo-p-cafe');
  await toque(pagina, 'prod-editar');
  // A text, a choice and a row added just now are three kinds of input that have to outlive the
  // trip to the camera.
  await pagina.fill('[name="descricao"]', 'CAFÉ DA CASA');
  await pagina.selectOption('[name="fracionar"]', '1');
  await toque(pagina, 'ed-mais');
  await pagina.fill('[name="ap-nome-0"]', 'CX 12');

  gravarCenas(video, 'mao');
  await toque(pagina, 'fp-ficha');
  await disparar(pagina);
  await texto(pagina, 'Não ficou boa');
  // Counting does not wait, so the verdict has to be on the page first; before it, a missing
  // button would prove nothing.
  expect(await pagina.locator('[data-acao="fp-usar"]').count()).toBe(0);

  gravarCenas(video, 'produto');
  await tecla(pagina, 'fp-de-novo');
  await disparar(pagina);
  await texto(pagina, 'Ficou assim');
  await tecla(pagina, 'fp-usar');
  await texto(pagina, 'Trocar foto');
  // In the form the photo is still held as data in the page, not as the address of a stored file.
  expect(await pagina.locator('.foto-da-ficha img').getAttribute('src')).toMatch(/^data:image\/jpeg;base64,/);
  expect(
    await Promise.all(['descricao', 'fracionar', 'ap-nome-0'].map(n => pagina.inputValue(`[name="${n}"]`))),
  ).toEqual(['CAFÉ DA CASA', '1', 'CX 12']);
});

test('real store: the drive through all products goes on where it was, and without a network a photo is treated and kept until it can be sent', async () => {
  gravarCenas(video, 'produto');
  const { contexto, pagina } = await abrir();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  // The worker must be active before the first photo fetches its files, or they would not be kept
  // for later.
  await pagina.evaluate(() => navigator.serviceWorker.ready);
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:PRODUTOS');
  await toque(pagina, 'fp-mutirao');
  // Starts on page 2, because a list that had lost its place would most likely come back on page
  // 1.
  await toque(pagina, 'fp-pagina:2');
  await texto(pagina, 'Página 2 de');
  const primeira = pagina.locator('.mutirao li button').first();
  // Name and badge are read as text now: a locator looks again at every use, and after the photo
  // the first row is another product.
  const nome = await primeira.locator('b').innerText();
  const antes = await pagina.locator('.selo').first().innerText();
  await primeira.press('Enter');
  await disparar(pagina);
  await texto(pagina, 'Ficou assim');
  await tecla(pagina, 'fp-usar');
  await texto(pagina, 'Página 2 de');
  await expect.poll(() => pagina.locator('.selo').first().innerText()).not.toBe(antes);
  // The finished product has left this page and stands first on page 1, marked as done.
  expect(await pagina.getByText(nome, { exact: true }).count()).toBe(0);
  await tecla(pagina, 'fp-pagina:1');
  await expect.poll(() => pagina.locator('.mutirao li').first().innerText()).toContain(`${nome}`);
  expect(await pagina.locator('.mutirao li').first().innerText()).toContain('Feita');

  // The files that the first photo needed stay on the device, also after the app was closed. A page that a server sends
  // in place of a missing file is not kept.
  const guardados = await pagina.evaluate(async () => {
    await fetch('./vendor/fundo/faltou.onnx');
    // Cuts each address down to its ending: ".../vendor/fundo/a.wasm" becomes "wasm". Had the page
    // sent for `faltou.onnx` been kept, "onnx" would appear twice below.
    return (await (await caches.open('aruve-fundo-1')).keys()).map(r => r.url.replace(/^.*\.|-.*(?=\.)/g, ''));
  });
  expect(guardados.toSorted()).toEqual(['js', 'js', 'onnx', 'wasm']);
  perdoar(/ERR_INTERNET_DISCONNECTED/);
  await pagina.reload();
  await comSenha(pagina);
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:PRODUTOS');
  await toque(pagina, 'fp-mutirao');
  await pagina.waitForSelector('.mutirao li');
  // Cut after the list has loaded. From here the photo can be treated only with what the device
  // has kept since before the reload.
  await contexto.setOffline(true);
  await pagina.locator('.mutirao li button').first().press('Enter');
  await disparar(pagina);
  await texto(pagina, 'Ficou assim');
  await tecla(pagina, 'fp-usar');
  await pagina.locator('.foto-produto .erro').waitFor();
  await contexto.setOffline(false);
  // A key pressed sooner would count as the second of a double press.
  await pagina.waitForTimeout(500);
  // The same photo is sent again, without another shot: the failed attempt left it and its button
  // in place.
  await tecla(pagina, 'fp-usar');
  await texto(pagina, 'Página 1 de');
});
