/*
 * Walks through module screens such as stock, finance and products in a browser, first with the
 * demo's data and then against the local store server. The tests reach a screen through abrir and
 * then go by what the page shows, so a visible text often tells when the next step may act. The
 * second test also controls the store: it silences it halfway, and has to end that before its last
 * search can find anything.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { bipar, comSenha, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

/**
 * Returns only once the line with the time of the update is there, so callers act on a screen that
 * has its data.
 */
const abrir = async (pagina: Page, modulo: string) => {
  await toque(pagina, 'aba:mais');
  await toque(pagina, `modulo:${modulo}`);
  await texto(pagina, 'Atualizado às');
};
const busca = (pagina: Page) => pagina.locator('[name="busca"]');
/** Waits until the record with this name is open. */
const ficha = (pagina: Page, nome: string) => pagina.locator('.dela', { hasText: nome }).waitFor();

test('demo: one product after the other with the camera, and a whole list page by page', async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);

  await abrir(pagina, 'ESTOQUE');
  await toque(pagina, 'mod-filtro:NEGATIVE');
  await texto(pagina, 'Produtos encontrados · 1');
  await toque(pagina, 'mod-scanner');
  await ficha(pagina, 'CAFÉ TORRADO');
  await toque(pagina, 'mod-voltar');
  await texto(pagina, 'Produtos encontrados · 1');
  // The filter is still in force after the way back, but the code that the camera read must not
  // stay in the field.
  expect(await busca(pagina).inputValue()).toBe('');
  // The bottom bar's button reads a code into the open screen, also while a record is open there.
  for (const nome of ['CAFÉ TORRADO', 'FEIJÃO CARIOCA']) {
    await toque(pagina, 'scanner');
    await ficha(pagina, nome);
  }
  await toque(pagina, 'mod-voltar');
  // Goes as far down as the page allows; without this, a scrollY of 0 below would prove nothing.
  await pagina.evaluate(() => scrollTo(0, 9999));
  await toque(pagina, 'scanner');
  await texto(pagina, 'Código 2000001009994 não encontrado na loja.');
  expect(await pagina.evaluate(() => scrollY)).toBe(0);

  await abrir(pagina, 'FINANCEIRO');
  await pagina.click('text="Ver todos (74)"');
  expect(await pagina.evaluate(() => scrollY)).toBe(0);
  await toque(pagina, 'mod-pagina:2');
  await texto(pagina, 'Página 2 de 3');
  expect(await pagina.evaluate(() => scrollY)).toBe(0);
  await toque(pagina, 'mod-filtro:ALL');
  await texto(pagina, 'A pagar · vencidas e próximos 30 dias · 7');
  // The pages of the list opened at the top, while the way back has to lead far down into the
  // summary again.
  expect(await pagina.evaluate(() => scrollY)).toBeGreaterThan(1000);
});

test('real store: a barcode reader works wherever the focus is, and a list stays when the network is gone', async () => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  // The store is silenced further down, and Chromium reports failed requests with names that begin
  // with ERR_.
  perdoar(/ERR_/);

  await abrir(pagina, 'PRODUTOS');
  // This is 2000002003007 with one more digit in front, and it must still find the product.
  await bipar(pagina, '12000002003007');
  await ficha(pagina, 'FITA ISOLANTE');
  await bipar(pagina, '2000002005001');
  await ficha(pagina, 'PREGO 17X27');
  await toque(pagina, 'copiar-sku:000105');
  await texto(pagina, 'SKU 000105 copiado.');
  await toque(pagina, 'mod-voltar');

  await busca(pagina).fill('prego aço');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'Produtos encontrados · ');
  // The field has to lose the focus first, so that the click enters it anew. Typing then replaces
  // the old words: the value is "tinta", not "prego açotinta".
  await busca(pagina).blur();
  await busca(pagina).click();
  await pagina.keyboard.type('tinta');
  expect(await busca(pagina).inputValue()).toBe('tinta');
  await pagina.keyboard.press('Enter');

  // Deep in a long list: back from a product it stands where it was.
  const longe = pagina.locator('.registros button').nth(120);
  await longe.scrollIntoViewIfNeeded();
  // Without a box the result is NaN, which is never less than 120, so a row that has vanished
  // fails the comparison below.
  const lugar = async () => (await longe.boundingBox())?.y ?? Number.NaN;
  const antes = await lugar();
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await longe.click();
  // This button appears only after the first request has failed. The click makes a second attempt,
  // which fails too because the silence lasts until pararDeFalhar.
  await pagina.click('text="Tentar de novo"');
  await texto(pagina, 'A loja não respondeu agora');
  await toque(pagina, 'mod-voltar');
  await texto(pagina, 'Os dados abaixo são da última consulta.');
  // The list may only move down by the line that says why it is not fresh.
  expect(Math.abs((await lugar()) - antes)).toBeLessThan(120);

  // When the store did not answer, the code stays in the field: nobody has to type it again.
  await busca(pagina).fill('2000002005001');
  await pagina.keyboard.press('Enter');
  // Waits for the busy state first: the selector in the next line would also match the screen as
  // it was before the search began.
  await pagina.waitForSelector('.modulo[aria-busy]');
  await pagina.waitForSelector('.modulo:not([aria-busy])');
  await loja('pararDeFalhar');
  expect(await busca(pagina).inputValue()).toBe('2000002005001');
  await pagina.keyboard.press('Enter');
  await ficha(pagina, 'PREGO 17X27');
});
