/*
 * Runs the offers page of a TV in a real browser, with a clock that the tests push forward.
 * `ligar` starts a server for the calling test, opens the page, links it by the code on its screen
 * and returns the means to go on: `loja` to change the store or make it fail, and `passar` to let
 * time go by. A test typically changes something, moves the clock past the TV's next reading, and
 * then looks at the screen.
 */
import basicSsl from '@vitejs/plugin-basic-ssl';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import type { AjusteDaTv } from '../loja-local/tela-da-tv.ts';
import { abrirNavegador, servir } from './app.ts';
import { texto } from './passos.ts';

/**
 * The server's certificate is self-signed, and nobody taps a TV to allow it to play sound.
 */
const { perfil, perdoar } = await abrirNavegador([
  '--ignore-certificate-errors',
  '--autoplay-policy=no-user-gesture-required',
]);
// Lets Node's own connections accept that certificate too. It holds for the whole process.
process.env.NODE_TLS_REJECT_UNAUTHORIZED = '0';

/** A TV that the back office has linked, on a clock that the test moves. */
const ligar = async (ajuste: AjusteDaTv) => {
  // A server for each call keeps the promotions and failures of one test away from the others.
  const origem = await servir(undefined, [basicSsl()]);
  const loja = controlar(origem);
  const contexto = await perfil({ viewport: { width: 1280, height: 720 }, ignoreHTTPSErrors: true });
  // Comes before the page is opened, so that its timers and dates run on this clock from the
  // start.
  await contexto.clock.install();
  // Playing leaves no trace in the page, so the wrapped `start` writes the length of the sound to
  // the body. A reload clears the mark, and its return shows that the music has started again.
  await contexto.addInitScript(() => {
    const { start } = AudioBufferSourceNode.prototype;
    AudioBufferSourceNode.prototype.start = function (...quando) {
      document.body.dataset.musica = String(this.buffer?.duration);
      start.apply(this, quando);
    };
  });
  const pagina = await contexto.newPage();
  await pagina.goto(`${origem}/app/tv/`);
  await texto(pagina, 'expira em');
  // The offline worker begins by emptying the caches, so wait until it has.
  await expect
    .poll(() => pagina.evaluate(() => navigator.serviceWorker.ready.then(r => r.active?.state)))
    .toBe('activated');
  const codigo = (await pagina.locator('.codigo').innerText()).replace(/\s/g, '');
  await loja('ligarTvDeOfertas', { codigo, ...ajuste });
  const passar = (segundos: number) => contexto.clock.runFor(segundos * 1000);
  await passar(4);
  await pagina.locator('.por').first().waitFor();
  return { loja, contexto, pagina, passar };
};

/**
 * An image that has not loaded has a `naturalWidth` of 0 and is not counted.
 */
const fotos = (pagina: Page) =>
  pagina.locator('.foto img').evaluateAll(f => f.filter(i => i instanceof HTMLImageElement && i.naturalWidth).length);

test('a TV shows what the store offers now, and a code when it is switched off', async () => {
  const { loja, pagina, passar } = await ligar({ config: { perScreen: { V1: 'LISTA' } } });
  expect(await pagina.locator('.lin').count()).toBe(7);
  await loja('promover', 1);
  await passar(31);
  await expect.poll(() => pagina.locator('.lin').count()).toBe(8);
  await loja('desligarTvs');
  await passar(31);
  await texto(pagina, 'expira em');
});

test('while its store is silent a TV shows the last offers that the cloud got from it, also when they are new to the TV', async () => {
  const { loja, pagina, passar } = await ligar({ config: { perScreen: { V1: 'LISTA' } } });
  perdoar(/ERR_/);
  await loja('promover', 1);
  await loja('falhar', { tipo: 'perder', caminho: '/v2/tv/offers' });
  // Waiting begins before the clock moves, or the answer could pass unnoticed.
  const perdida = pagina.waitForResponse(/offers$/);
  await passar(31);
  await perdida;
  await loja('falhar', { tipo: 'prender', vezes: 'sempre' });
  // Each look moves the clock 5 s on, because the TV gives up on a hanging call by its own time.
  // The eighth line is the promotion whose answer was lost, so the TV cannot have kept it from
  // before.
  const linhas = async () => {
    await passar(5);
    return pagina.locator('.lin').count();
  };
  await expect.poll(linhas).toBe(8);
});

test('after a power cut without a network the offers come back with their photos, and lose their prices in time', async () => {
  const { loja, contexto, pagina, passar } = await ligar({ logo: true, musica: true });
  await expect.poll(() => fotos(pagina)).toBe(4);
  await pagina.locator('[data-musica]').waitFor({ state: 'attached' });
  perdoar(/ERR_|Failed to fetch/);
  await contexto.setOffline(true);
  await pagina.reload();
  await expect.poll(() => fotos(pagina)).toBe(4);
  await pagina.locator('[data-musica]').waitFor({ state: 'attached' });
  // The prices must still stand after 1 h 58 min and 2 s, and be gone once two more minutes have
  // been added.
  await contexto.clock.fastForward('01:58:00');
  await passar(2);
  expect(await pagina.locator('.por').count()).not.toBe(0);
  await contexto.clock.fastForward('00:02:00');
  await texto(pagina, 'Ofertas em atualização');
  expect(await pagina.locator('.por').count()).toBe(0);

  await contexto.setOffline(false);
  await loja('falhar', { tipo: 'prender', caminho: '/v2/tv/offers/asset/:id', vezes: 'sempre' });
  await pagina.evaluate(() => {
    // Records the address that is released, as the page itself shows no sign of it.
    URL.revokeObjectURL = url => {
      document.body.dataset.solta = url;
    };
  });
  await loja('ajustarTvsDeOfertas', { config: { show: 'DESTAQUES' } });
  await passar(31);
  await pagina.locator('.tv-setor', { hasText: 'Destaques' }).waitFor();
  // The TV releases the photos that it no longer shows.
  await pagina.locator('[data-solta]').waitFor({ state: 'attached' });
  // The TV waits for more photos than the browser has connections, and none comes. The next reading of the offers must
  // still get through.
  await loja('ajustarTvsDeOfertas', { config: { perScreen: { V1: 'LISTA' } } });
  await passar(31);
  await pagina.locator('.lin').first().waitFor();
});

test('the voice says each offer on its card, and the video says them in its scenes', async () => {
  const { loja, contexto, pagina, passar } = await ligar({ config: { seconds: 5 }, voz: 'OFERTAS', intervalo: 1 });
  await passar(25);
  await texto(pagina, 'Voz gerada por IA');
  await pagina.locator('.falando').first().waitFor();
  // The date at four hours behind UTC, to match the -04:00 below. At 02:00 UTC on the 5th it is
  // still the 4th there.
  const hoje = new Date(Date.now() - 4 * 3_600_000).toISOString().slice(0, 10);
  await loja('acertarRelogio', `${hoje}T23:50:00-04:00`);
  await loja('ajustarTvsDeOfertas', { config: { betweenVideo: 'OFERTAS' }, acabaHoje: true });
  await expect
    .poll(async () => {
      await passar(2);
      return pagina.locator('canvas').count();
    })
    .toBe(1);
  // Reads the opacity of one pixel: 0 on an empty canvas, 255 once a picture has been painted.
  const pintado = () =>
    pagina
      .locator('canvas')
      .evaluate((c: HTMLCanvasElement) => c.getContext('2d')?.getImageData(360, 640, 1, 1).data[3]);
  await expect.poll(pintado).toBe(255);
  // The video's offers end while it plays, and the store does not answer: the TV has to notice by itself.
  perdoar(/ERR_/);
  await loja('falhar', { tipo: 'prender', caminho: '/v2/tv/offers', vezes: 'sempre' });
  // The store's clock was set to 23:50 and the offers end that day, so 11 minutes lead past
  // midnight. `setSystemTime` fires no timers; the second that follows gives the TV the chance to
  // notice.
  await contexto.clock.setSystemTime(await pagina.evaluate(() => Date.now() + 11 * 60_000));
  await passar(1);
  await texto(pagina, 'Nenhuma oferta no momento');
});
