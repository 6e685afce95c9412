/*
 * Drives the app in a real browser through offer videos, from making one to finding it again in
 * the list of finished ones. The first two tests run on a phone whose large encoder breaks, so the
 * video has to come out at a smaller size; the third counts the photos a long list fetches. The
 * tests share one server, one shop control and one browser, and each asks for its own profile.
 * Small helpers do the tapping and leave the page where the next one expects it, so they must run
 * in order: open the video sheet, then generate.
 */
import { ALL_FORMATS, BufferSource, EncodedPacketSink, Input } from 'mediabunny';
import type { BrowserContext, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, tocarToast, toque } from './passos.ts';
import { porCodificadorDeSom } from './som-aac.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

/** Painting and encoding real pictures takes a busy machine its time. */
const MINUTOS = { timeout: 240_000 };

/**
 * A phone whose video encoder promises the large size and fails at its first frames. The script that makes the video
 * arrives only after `podeMontar`.
 */
const quebrarNoMaior = (contexto: BrowserContext, podeMontar?: Promise<void>) =>
  contexto.route('**/montador.worker-*.js', async r => {
    const resposta = await r.fetch();
    // With no promise given this goes on at once. Otherwise the worker's request stays open, and
    // the montage cannot begin, until the test resolves it.
    await podeMontar;
    // Support checks are inherited untouched and configure still succeeds, so the large size looks
    // usable until encode throws. A width of 1080 breaks, 720 works. The outer braces keep Real
    // from clashing with names in the worker's own script.
    const quebra = `{
      const Real = VideoEncoder;
      globalThis.VideoEncoder = class extends Real {
        configure(c) { super.configure(c); this.quebra = c.width > 1000; }
        encode(...a) { if (this.quebra) throw new Error('broken'); super.encode(...a); }
      };
    }`;
    // The patch goes in front, so VideoEncoder is already replaced when the worker's own code
    // runs.
    await r.fulfill({ response: resposta, body: quebra + (await resposta.text()) });
  });

/**
 * Both preparations are awaited before the page exists, so its first load already meets them.
 */
const celular = async (podeMontar?: Promise<void>) => {
  const contexto = await perfil();
  await porCodificadorDeSom(contexto);
  await quebrarNoMaior(contexto, podeMontar);
  return contexto.newPage();
};

const abrirVideo = async (pagina: Page) => {
  await toque(pagina, 'pr-abrir');
  await toque(pagina, 'vo-abrir');
  await pagina.locator('.vo-oferta').first().waitFor();
};

/** Makes a video of one offer, the shortest there is. */
const gerarComUma = async (pagina: Page) => {
  const caixas = pagina.locator('.vo-oferta .vo-caixa');
  // The locator counts afresh on every turn, so the loop relies on each tap taking an offer out of
  // the list: three offers need two taps.
  while ((await caixas.count()) > 1) {
    await caixas.last().click();
    // Waits until a tap on the same place no longer counts as a double one.
    await pagina.waitForTimeout(600);
  }
  await toque(pagina, 'vo-gerar');
  await pagina.click('text=Conferi as ofertas');
  await toque(pagina, 'vo-confirmar');
};

test('demo: a video is made, plays, is saved, and holds picture and sound', MINUTOS, async () => {
  const pagina = await celular();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await abrirVideo(pagina);
  await gerarComUma(pagina);
  // This smaller size shows that the app recovered from the broken encoder, since 720 is under the
  // limit of 1000.
  await texto(pagina, 'Montando o vídeo (720 × 1280)');
  // Esc does not close the sheet while the video is being made.
  await pagina.keyboard.press('Escape');
  await texto(pagina, 'Gerando o vídeo');
  await pagina.locator('text="Compartilhar"').waitFor({ timeout: 200_000 });

  await pagina.evaluate(() => document.querySelector('video')?.setAttribute('muted', ''));
  await toque(pagina, 'vo-ver');
  await pagina.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 0.2);
  // Listening starts before the tap, or a quick download could be missed.
  const [baixado] = await Promise.all([pagina.waitForEvent('download'), toque(pagina, 'vo-salvar')]);
  expect(baixado.suggestedFilename()).toMatch(/^video-das-ofertas-\d{4}-\d\d-\d\d-\d{4}\.mp4$/);
  // The video goes on playing through a redraw.
  expect(await pagina.evaluate(() => document.querySelector('video')?.paused)).toBe(false);

  const partes = [];
  for await (const parte of await baixado.createReadStream()) partes.push(parte);
  const arquivo = Buffer.concat(partes);
  // With the index (moov) ahead of the media data (mdat), a player can start before it has the
  // whole file.
  expect(arquivo.indexOf('moov')).toBeLessThan(arquivo.indexOf('mdat'));
  const lido = new Input({ source: new BufferSource(arquivo), formats: ALL_FORMATS });
  const [imagem, som] = [await lido.getPrimaryVideoTrack(), await lido.getPrimaryAudioTrack()];
  if (!imagem || !som) throw new Error('a track is missing');
  const chaves = [];
  for await (const { type, timestamp } of new EncodedPacketSink(imagem).packets())
    if (type === 'key') chaves.push(timestamp);
  // A key frame every two seconds lets a player seek without decoding from the start.
  expect(chaves.slice(0, 3)).toEqual([0, 2, 4]);
  expect(await som.getFirstTimestamp()).toBe(0);
  expect(Math.abs((await som.computeDuration()) - (await imagem.computeDuration()))).toBeLessThan(0.1);
});

test(
  'real store: a video with a voice and the store’s own track survives lost answers and a register’s request',
  MINUTOS,
  async () => {
    perdoar(/ERR_/);
    // Holds the video back until the person has gone elsewhere, however fast the machine is.
    let foiEmbora = () => {};
    // The promise's function runs at once, so foiEmbora already holds the resolver when the phone
    // is being set up.
    const pagina = await celular(
      new Promise(sim => {
        foiEmbora = sim;
      }),
    );
    await parear(pagina, await loja('convite'));
    await comSenha(pagina);
    await semAvisos(pagina);
    await abrirVideo(pagina);
    await toque(pagina, 'vo-folha:musica');
    await pagina.click('text="Chamada da loja"');
    await pagina.click('.folha >> text="Pronto"');
    // Both faults are set before generating starts, because these requests belong to it.
    await loja('falhar', { tipo: 'perder', caminho: '/v1/offer-video/voice' });
    await loja('falhar', { tipo: 'perder', caminho: '/v1/offer-video/finish' });
    await gerarComUma(pagina);
    await texto(pagina, 'Gerando o vídeo');

    await loja('abrirPedido');
    await tocarToast(pagina, 'Aprovar');
    await pagina.locator('text="Aprovar"').first().waitFor();
    // Only now does the worker's script arrive, so the video is certain to finish while another
    // screen is open.
    foiEmbora();
    await pagina.getByText('Vídeo pronto').waitFor({ timeout: 200_000 });
    await toque(pagina, 'fechar-sub');
    await toque(pagina, 'aba:inicio');
    await abrirPronto(pagina);
  },
);

test('of many offers only the photos near those in sight are fetched', async () => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await loja('promover', 150);
  await comSenha(pagina);
  await semAvisos(pagina);
  await abrirVideo(pagina);
  await toque(pagina, 'vo-folha:trocar');
  const ultima = pagina.locator('.vo-todas img').last();
  await ultima.scrollIntoViewIfNeeded();
  // Waits for a source on this very image, so the count below includes what scrolling to the end
  // brought in.
  await ultima.and(pagina.locator('[src]')).waitFor();
  // Several products share one photo.
  const vieram = await pagina.locator('.vo-todas img[src]').evaluateAll(fotos => fotos.map(f => f.getAttribute('src')));
  // Counts different addresses, not images: with 150 offers promoted, fetching the whole list
  // should go past this bound.
  expect(new Set(vieram).size).toBeLessThan(50);
});

const abrirPronto = async (pagina: Page) => {
  await toque(pagina, 'pr-abrir');
  // Closing the finished video does not discard it.
  for (const acao of ['vo-abrir', 'vo-fechar', 'vo-abrir']) await toque(pagina, acao);
  await texto(pagina, 'Ofertas válidas até');
  await toque(pagina, 'vo-outro');
  await toque(pagina, 'vo-folha:feitos');
  await pagina.locator('.folha li:has-text("1 oferta · Francisca") >> text="PRONTO"').waitFor();
};
