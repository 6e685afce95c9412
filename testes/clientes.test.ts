/*
 * Plays the customer screens in a real browser, first with demo data and then paired with the
 * local store. Server, store control and browser start once, while the module loads, and both
 * tests take a context of their own from that browser. The small helpers carry the steps they
 * share: reaching the list, filling a field of the form, opening the camera and saving. The first
 * test follows a photo from consent to erasure; the second makes a save fail and then searches the
 * phone's storages for the customer's data.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
/**
 * These Chromium switches grant the camera without a prompt and feed it a generated picture, so
 * the photo steps need neither a person nor a device.
 */
const { perfil, perdoar } = await abrirNavegador([
  '--use-fake-ui-for-media-stream',
  '--use-fake-device-for-media-stream',
]);

const campo = (pagina: Page, nome: string) => pagina.locator(`.cli-form [name="${nome}"]`);
const salvar = (pagina: Page) => pagina.click('text="Salvar cliente"');
const abrirLista = async (pagina: Page) => {
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:CLIENTES');
  await pagina.waitForSelector('[data-acao="cli-cadastrar"]');
};
/**
 * A readyState above 1 means that the video has a current frame. As long as there is no video
 * element the value counts as 0, and the wait goes on.
 */
const comImagem = (pagina: Page) =>
  pagina.waitForFunction(() => (document.querySelector('video')?.readyState ?? 0) > 1);
/**
 * Ticks the consent before it opens the camera and returns with the picture running. The photo
 * itself is not taken yet: that is left to the caller.
 */
const fotografar = async (pagina: Page) => {
  await campo(pagina, 'cli-autorizou').check();
  await toque(pagina, 'cli-foto-abrir');
  await comImagem(pagina);
};

/** All that the page's storages and caches hold. */
const guardado = (pagina: Page) =>
  pagina.evaluate(async () => {
    const partes = [JSON.stringify(localStorage), JSON.stringify(sessionStorage)];
    // Turns an IndexedDB request into a promise. The handlers are set in the same turn in which
    // the request was made, before its events can fire.
    const pedir = <T>(r: IDBRequest<T>) =>
      new Promise<T>((certo, errado) => {
        r.onsuccess = () => certo(r.result);
        r.onerror = errado;
      });
    // Opened without a version, a database keeps the one it has, so reading it starts no upgrade.
    for (const { name = '' } of await indexedDB.databases()) {
      const banco = await pedir(indexedDB.open(name));
      for (const loja of banco.objectStoreNames)
        partes.push(JSON.stringify(await pedir(banco.transaction(loja).objectStore(loja).getAll())));
      // A connection left open would block the page from upgrading or deleting this database
      // later.
      banco.close();
    }
    for (const nome of await caches.keys()) {
      const cache = await caches.open(nome);
      for (const pedido of await cache.keys()) {
        // Bodies are read for addresses with a part like /v1/. For other entries the address alone
        // is kept.
        const resposta = /\/v\d\//.test(pedido.url) && (await cache.match(pedido));
        partes.push(pedido.url, resposta ? await resposta.text() : '');
      }
    }
    return partes.join('\n');
  });

test('demo: a photo that a notice asks for, a company by its CNPJ, and a photo erased with the camera on', async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000#foto-cliente/pf-demo-1`);
  await toque(pagina, 'entrar');
  // Once the customer's consent is ticked, the camera opens by itself.
  await pagina.check('[name="cr-autorizou"]');
  await comImagem(pagina);
  await toque(pagina, 'cr-foto-tirar');
  await texto(pagina, 'Foto enviada ao cadastro de ANTÔNIA');
  await abrirLista(pagina);
  await toque(pagina, 'cli-cadastrar');
  await toque(pagina, 'cli-mais');
  await toque(pagina, 'cli-tipo:COMPANY');
  // The check digits fit: the weighted sums are 102 and 120, which leave 3 and 10 when divided by
  // 11, and so give 8 and 1.
  await campo(pagina, 'documento').fill('11.222.333/0001-81');
  await toque(pagina, 'cli-cnpj');
  await expect.poll(() => campo(pagina, 'nome').inputValue()).toMatch(/^COMERCIAL/);
  // What was opened last closes first, and the form stays.
  await pagina.locator('.cli-form details.ajuda').first().click();
  await fotografar(pagina);
  // The help was opened before the camera, so the first Escape must take the video and the second
  // the help. A closed help no longer matches details[open], which is why waiting for "detached"
  // works for both.
  for (const aberto of ['video', 'details[open]']) {
    await pagina.keyboard.press('Escape');
    await pagina.locator(aberto).waitFor({ state: 'detached' });
  }
  await toque(pagina, 'cli-foto-abrir');
  await comImagem(pagina);
  await toque(pagina, 'cli-foto-tirar');
  await texto(pagina, 'Foto tirada · vai junto ao salvar');
  await salvar(pagina);
  await texto(pagina, 'Cliente cadastrado por Helena (pelo App).');

  await toque(pagina, 'cli-editar');
  await pagina.waitForSelector('.cli-foto img');
  await fotografar(pagina);
  // Not saved on purpose: the last check finds this text again only if erasing the photo leaves
  // the open form as it is.
  await campo(pagina, 'referencia').fill('Ao lado da balsa');
  await pagina.setViewportSize({ width: 500, height: 900 });
  // A double tap must not count as the confirmation.
  await pagina.locator('[data-acao="cli-foto-remover"]').dblclick();
  await texto(pagina, 'Confirmar: apagar a foto');
  // If the camera had been closed, this would be undefined and not false, so the check also proves
  // that the video is still there.
  expect(await pagina.evaluate(() => document.querySelector('video')?.paused)).toBe(false);
  await toque(pagina, 'cli-foto-remover:confirmar');
  await texto(pagina, 'Foto apagada do cadastro.');
  expect(await campo(pagina, 'referencia').inputValue()).toBe('Ao lado da balsa');
});

test('real store: nothing of a customer stays on the phone, and what is missing is shown above the keyboard', async () => {
  const contexto = await perfil({ ...CELULAR, viewport: { width: 360, height: 740 } });
  const pagina = await contexto.newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  perdoar(/ERR_/);
  await abrirLista(pagina);
  await toque(pagina, 'cli-cadastrar');

  // A name alone is enough to save a customer. But Enter in a field only leads to the next field.
  await campo(pagina, 'nome').pressSequentially('quitéria alencar');
  // No field is named here. The values land wherever Enter leads, so their order has to be that of
  // the form.
  for (const resto of ['39053344705', '92991110000', '69099999']) {
    // After this pause Enter counts as a person's. A barcode reader sends it right after the code.
    await pagina.waitForTimeout(60);
    await pagina.keyboard.press('Enter');
    await pagina.keyboard.type(resto);
  }
  // The keyboard is open, and the city stands far below.
  await pagina.setViewportSize({ width: 360, height: 400 });
  // The first save stops at the empty city and sends nothing, so this fault is still waiting for
  // the second one.
  await loja('falhar', { tipo: 'perder', caminho: '/v1/app/customers' });
  await salvar(pagina);
  await texto(pagina, 'Escreva a cidade do endereço.');
  // A field without a box counts as y = 0 and fails the check below, which wants it more than 70
  // px from both edges of the 400 px window.
  const { y = 0, height = 0 } = (await campo(pagina, 'cidade').boundingBox()) ?? {};
  expect([y > 70, y + height < 330]).toEqual([true, true]);
  expect(await campo(pagina, 'cidade').evaluate(c => c === document.activeElement)).toBe(true);
  await pagina.keyboard.type('Manaus');
  await pagina.setViewportSize({ width: 360, height: 740 });
  await fotografar(pagina);
  await toque(pagina, 'cli-foto-tirar');
  await salvar(pagina);
  await texto(pagina, 'A loja não respondeu agora');
  // Looked up while the failed form is still open, when a draft or a waiting request would be in
  // these stores.
  expect(await guardado(pagina)).not.toMatch(/quit[eé]ria|39053344705|92991110000|image\/jpeg/i);

  await pagina.reload();
  await comSenha(pagina);
  await abrirLista(pagina);
  await pagina.fill('[name="busca"]', 'quiteria');
  await pagina.keyboard.press('Enter');
  // The store had saved the customer although its answer was lost. The search also finds the
  // accented name without the accent.
  await texto(pagina, 'QUITÉRIA ALENCAR');
  await toque(pagina, 'cli-cadastrar');
  expect(await campo(pagina, 'nome').inputValue()).toBe('');
});
