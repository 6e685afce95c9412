import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, toque } from './passos.ts';
import { cameraQueMostra, gravarVideo } from './video.ts';

const origem = await servir();
const centro = controlar(origem);

/** Makes the calls of a TV, without its page. */
const ligarNaTomada = async () => {
  const pedir = async (caminho: string, headers = {}, method = 'GET') => {
    const resposta = await fetch(`${origem}/v2/tv${caminho}`, { method, headers });
    return resposta.json();
  };
  const { pairingId, secret, code } = await pedir('/pairing', {}, 'POST');
  const conferir = () => pedir(`/pairing/${pairingId}`, { 'x-tv-pairing-secret': secret });
  const painel = async () => pedir('/panel', { authorization: `Bearer ${(await conferir()).token}` });
  return { codigo: String(code), conferir, painel };
};

const pasta = mkdtempSync(join(tmpdir(), 'aruve-tv-'));
afterAll(() => rmSync(pasta, { recursive: true, force: true }));
const video = join(pasta, 'qr.y4m');
let tv: Awaited<ReturnType<typeof ligarNaTomada>>;
beforeEach(async () => {
  tv = await ligarNaTomada();
  await gravarVideo(video, 'QRCode', `ARUVE-TV:${tv.codigo}`);
});
const { perfil } = await abrirNavegador(cameraQueMostra(video));

const abrirModoTv = async (pagina: Page) => {
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'tv-abrir');
};

test('the owner links a TV, changes what it shows and switches it off, over answers that get lost', async () => {
  const pagina = await (await perfil({ ...CELULAR, viewport: { width: 360, height: 740 } })).newPage();
  await parear(pagina, await centro('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  await abrirModoTv(pagina);
  await texto(pagina, 'Nenhuma TV ligada');
  // The app names the address at which a TV shows its code. It must work as people type it with a remote control.
  const [endereco = ''] = /http\S+/.exec((await pagina.locator('.codigo-da-tv .ajuda').textContent()) ?? '') ?? [];
  expect(await (await fetch(endereco)).text()).toContain('Modo TV');
  await toque(pagina, 'tv-qr');
  await texto(pagina, 'TV encontrada');

  // The store that is switched off cannot let the TV in, and is named.
  await toque(pagina, 'tv-ligar');
  await texto(pagina, 'Praia Grande: ');
  expect(await tv.conferir()).toEqual({ state: 'WAITING' });
  await pagina.getByRole('checkbox', { name: 'Praia Grande' }).uncheck();
  await centro('falhar', { tipo: 'perder', caminho: '/tv/link' });
  await toque(pagina, 'tv-ligar');
  await texto(pagina, 'TV do escritório ligada');
  expect(await tv.painel()).toMatchObject({
    tv: { nome: 'TV do escritório', grupo: 'Albuquerque Materiais', modo: 'ALTERNAR', oculto: false },
    lojas: [{ id: 'centro' }, { id: 'distrito' }],
  });

  await pagina.click('[data-acao^="tv-editar"]');
  await toque(pagina, 'tv-olho:1');
  await toque(pagina, 'tv-modo:LADO');
  await toque(pagina, 'tv-ligar');
  await texto(pagina, 'TV do escritório atualizada');
  expect(await tv.painel()).toMatchObject({ tv: { modo: 'LADO', oculto: true } });
  expect(await pagina.evaluate(() => document.documentElement.scrollWidth)).toBe(360);

  const desligar = async () => {
    for (const acao of ['tv-desligar', 'tv-desligar-sim']) {
      // Each button appears where the other one was, and a quick tap there would not count.
      await pagina.waitForTimeout(550);
      await pagina.click(`[data-acao^="${acao}:"]`);
    }
  };
  await centro('falhar', { tipo: 'perder', caminho: '/tv/revoke' });
  await desligar();
  await pagina.locator('.aviso.erro').waitFor();
  await desligar();
  await texto(pagina, 'TV do escritório desligada');
  await texto(pagina, 'Nenhuma TV ligada');
  expect(await tv.conferir()).toEqual({ state: 'EXPIRED' });
});

test('the demo links a TV with its two stores, and with none it says so', async () => {
  const pagina = await (await perfil()).newPage();
  for (const lojas of ['&lojas=2', '']) {
    await pagina.goto(`${origem}/app/?demo=1&novo=600000${lojas}`);
    await toque(pagina, 'entrar');
    // The question about notices comes only once.
    if (lojas) await semAvisos(pagina);
    await abrirModoTv(pagina);
    // Letters that were left out in the middle of the code can be added there.
    await pagina.locator('#tv-codigo').pressSequentially('w3-9');
    await pagina.keyboard.press('ArrowLeft');
    await pagina.keyboard.type('pz');
    // A tap on the first box leads to the next free one.
    await pagina.click('#tv-codigo', { position: { x: 4, y: 30 } });
    await pagina.keyboard.type('h');
    expect(await pagina.innerText('.casas')).toMatch(/^W\s*3\s*P\s*Z\s*9\s*H$/);
    await pagina.keyboard.press('Enter');
    await texto(pagina, 'código W3P Z9H');
    if (lojas) {
      await toque(pagina, 'tv-ligar');
      await texto(pagina, 'TV do escritório ligada');
    } else {
      await texto(pagina, 'Sem lojas disponíveis');
      expect(await pagina.isDisabled('[data-acao="tv-ligar"]')).toBe(true);
    }
  }
});
