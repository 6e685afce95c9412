/*
 * Follows a salesperson from the search or the scanner to a saved and shared quote, on a small
 * phone. The browser's camera shows a video of one barcode, which must be written before the
 * browser starts. The QR of a saved quote is read from a screenshot, so the test sees what a
 * register would see. The first test runs the demo; the others enter the shared store through
 * `entrarNaLoja`, and some make it fail through `loja`.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import leitor from 'zxing-wasm/reader/zxing_reader.wasm?url&inline';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, toque } from './passos.ts';
import { cameraQueMostra, gravarVideo } from './video.ts';

const pasta = mkdtempSync(join(tmpdir(), 'aruve-vender-'));
afterAll(() => rmSync(pasta, { recursive: true, force: true }));
const video = join(pasta, 'camera.y4m');
/**
 * The last digit is the EAN-13 check digit: 2 + 2 + 3 × 3 = 13, and 7 more make a full 20.
 */
const FITA = '2000002003007';
await gravarVideo(video, 'EAN13', FITA);

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador(cameraQueMostra(video));
// The reader's WebAssembly is built into this module as a data address, so nothing has to be found
// or fetched at run time.
prepareZXingModule({ overrides: { locateFile: () => leitor } });

/**
 * The width of 360 is the number that the checks for sideways overflow compare with.
 */
const PEQUENO = { ...CELULAR, viewport: { width: 360, height: 640 } };

/**
 * Kept apart from the pairing, because after a reload the phone is still paired and needs just the
 * login.
 */
const entrar = async (pagina: Page) => {
  await comSenha(pagina, 'vendedor');
  await pagina.waitForSelector('.nav');
  await toque(pagina, 'aba:vender');
};
/**
 * `preparar` runs in the page before the app's own scripts. It is sent there as text, so it can
 * use nothing from this file.
 */
const entrarNaLoja = async (preparar: () => void = () => {}) => {
  const pagina = await (await perfil(PEQUENO)).newPage();
  await pagina.addInitScript(preparar);
  await parear(pagina, await loja('convite', { para: 'vendedor' }));
  await entrar(pagina);
  return pagina;
};
const buscar = async (pagina: Page, termo: string) => {
  await pagina.fill('[name="q"]', termo);
  await pagina.keyboard.press('Enter');
};
/** Reads the QR from the phone's screen, as the register does. */
const lerQr = async (pagina: Page) => {
  // Anything that lies over the QR spoils the reading, and the result is then undefined.
  const [lido] = await readBarcodes(await pagina.screenshot(), { formats: ['QRCode'] });
  return lido?.text;
};
const salvar = (pagina: Page) => pagina.click('text="Salvar orçamento"');

test('demo: five scanned products, saved and shared in nine taps; the register reads the card', async () => {
  // Requests that a service worker answers would bypass the route below, and the script would not
  // be late.
  const contexto = await perfil({ ...PEQUENO, serviceWorkers: 'block' });
  const pagina = await contexto.newPage();
  // The script of the quotes arrives late, after the first scan was asked for.
  await contexto.route(/\/vender-[^/]*\.js/, async rota => {
    await pagina.waitForTimeout(500);
    await rota.continue();
  });
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  // Counts the taps for the quote, not the login: one for the tab, five scans, then one each to
  // view, save and share, which makes nine.
  let toques = 0;
  const tocar = async (seletor: string) => {
    toques++;
    await pagina.click(seletor);
  };
  await tocar('[data-acao="aba:vender"]');
  for (const produto of ['Refrigerante de guaraná 2 L', 'Biscoito', 'Sardinha', 'Molho', 'Ovos']) {
    await tocar('[data-acao="scanner"]');
    // The notice begins with the name of the product just scanned. Waiting for it keeps the next
    // tap from coming before this scan is done.
    await pagina.waitForFunction(p => document.querySelector('.aviso')?.textContent?.startsWith(p), produto);
  }
  await tocar('text="Ver orçamento ›"');
  await pagina.fill('[name="nome"]', 'Ana');
  await tocar('text="Salvar orçamento"');
  await tocar('text="Compartilhar (PDF no WhatsApp)"');
  await texto(pagina, 'Olá, Ana! Segue o orçamento OR-2026-000319');
  await texto(pagina, 'Total: R$ 42,86 (5 itens).');
  expect(toques).toBe(9);
  await pagina.click('text="Pronto"');
  // The veil would lie over the QR in the screenshot.
  await pagina.locator('.veu').waitFor({ state: 'detached' });
  expect(await lerQr(pagina)).toBe('OR-2026-000319');

  // Doubles the letters, measures and sets them back in one go. Reading `scrollWidth` makes the
  // browser lay out the page at once, and 360 means that nothing sticks out.
  const larguraComLetrasGrandes = await pagina.evaluate(() => {
    const { style } = document.documentElement;
    style.fontSize = '200%';
    const { scrollWidth } = document.documentElement;
    style.fontSize = '';
    return scrollWidth;
  });
  expect(larguraComLetrasGrandes).toBe(360);

  await toque(pagina, 'vender-meus');
  await pagina.click('[data-acao="orc-abrir:orc-app-319"]');
  await pagina.click('text="Cancelar orçamento"');
  await pagina.fill('[name="motivo"]', 'desistiu');
  await pagina.click('.folha [type="submit"]');
  await texto(pagina, 'Cancelado: desistiu');
  await pagina.click('[aria-label="Voltar"]');
  await texto(pagina, 'Cancelados 2');
});

test('real store: a word that the keyboard is composing stays whole while answers come', async () => {
  const pagina = await entrarNaLoja();
  await pagina.click('[name="q"]');
  // Playwright's keyboard sends finished keys. A word still being composed, as phone keyboards do
  // it, needs the browser's debugging protocol.
  const teclado = await pagina.context().newCDPSession(pagina);
  const compor = (text: string) =>
    teclado.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  for (const parte of ['t', 'ti', 'tin']) await compor(parte);
  // The results arrive in the middle of the word. If the app replaced the field or its text now,
  // the composition would break, and the final word could come out doubled or cut.
  await pagina.waitForSelector('.achado');
  await compor('tinta');
  await teclado.send('Input.insertText', { text: 'tinta' });
  expect(await pagina.inputValue('[name="q"]')).toBe('tinta');
  // A barcode reader does not clear the field: its next code replaces the one before.
  await buscar(pagina, '000103');
  await texto(pagina, '4 produtos');
  // Typed without clearing, so the app must have selected the old code. Otherwise the field would
  // hold 000103000105.
  await pagina.keyboard.type('000105');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'PREGO 17X27 COM CABEÇA');
  expect(await pagina.inputValue('[name="q"]')).toBe('000105');

  perdoar(/ERR_/);
  // After a search by name the field has lost the focus, after a code it still has it. In both cases the error message
  // must not cover the field.
  for (const termo of ['prego', '000106']) {
    await loja('falhar', { tipo: 'calar', caminho: '/v1/sales/quotes/catalog' });
    await buscar(pagina, termo);
    await texto(pagina, 'A loja não respondeu agora');
    // Asks the browser what lies on top at a point 20 px into the field, at half its height. Any
    // answer but the field itself means that it is covered.
    const livre = await pagina.locator('[name="q"]').evaluate(campo => {
      const { x, y, height } = campo.getBoundingClientRect();
      return document.elementFromPoint(x + 20, y + height / 2) === campo;
    });
    // The term is compared as well, so that a failure tells which of the two cases it was.
    expect([termo, livre]).toEqual([termo, true]);
    // A search that succeeds takes the place of the error, so the next round starts from a working
    // page.
    await buscar(pagina, 'fita isolante');
    await texto(pagina, '4 produtos');
  }
});

test('real store: what is typed next is another search, and a finger that goes on tapping hits no other line', async () => {
  const pagina = await entrarNaLoja();
  await pagina.fill('[name="q"]', 'fita isolante');
  await texto(pagina, '4 produtos');
  // Two different lines go into the quote, one piece of each. The text typed next must replace the
  // search, not be added to it.
  for (const qual of [0, 1]) await pagina.locator('.achado').nth(qual).click();
  await pagina.keyboard.type('prego');
  expect(await pagina.inputValue('[name="q"]')).toBe('prego');
  // A product that has just appeared under the finger does not take the tap either.
  await pagina.waitForFunction(() => {
    const achado = document.querySelector('.achado');
    const chegou = achado?.textContent?.includes('PREGO') === true;
    // Taps in the same instant in which the product is first seen, before any waiting time can be
    // over. `detail: 1` makes the event look like a real tap, since a click made by script has 0.
    if (chegou) achado.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
    return chegou;
  });

  await toque(pagina, 'vender-ver');
  const menos = pagina.locator('[aria-label="Menos um"]').first();
  // The first tap takes away the first line, and the second line may move up under the finger. The
  // two taps that follow at the same point must not remove it, so one item is left of two. This
  // also shows that the early tap on the nail added nothing.
  await menos.evaluate(botao => {
    const { x, y } = botao.getBoundingClientRect();
    const [clientX, clientY] = [x + 20, y + 20];
    for (const timeStamp of [1000, 1200, 1400]) {
      const toque = new MouseEvent('click', { bubbles: true, detail: 1, clientX, clientY });
      // An event's time is read-only, so it is overlaid. The taps are then 200 ms apart for the
      // app, however fast the machine is.
      Object.defineProperty(toque, 'timeStamp', { value: timeStamp });
      document.elementFromPoint(clientX, clientY)?.dispatchEvent(toque);
    }
  });
  await texto(pagina, '1 item');

  // Enter leads from field to field, and sends from the last one. Then no field has the focus, so that no keyboard
  // covers the message.
  await pagina.click('[name="nome"]');
  // The third Enter sends the form. The phone number 123 is refused but stays in its field to be
  // corrected.
  for (const resposta of ['Ana', '123', 'Retira hoje']) {
    await pagina.keyboard.type(resposta);
    await pagina.keyboard.press('Enter');
  }
  await texto(pagina, 'Confira o telefone do cliente');
  expect(await pagina.inputValue('[name="telefone"]')).toBe('123');
  expect(await pagina.locator('input:focus').count()).toBe(0);
});

test('real store: a package is scanned by its number, and a lost answer and a reload leave one quote', async () => {
  perdoar(/ERR_/);
  const pagina = await entrarNaLoja();
  await pagina.fill('[name="q"]', '12');
  await toque(pagina, 'scanner');
  await texto(pagina, 'apague o 12 da busca');
  // The message does not cover the search field that it speaks of.
  const embaixo = (await pagina.locator('.aviso').boundingBox()) ?? { y: 0, height: 1000 };
  // The top of the field must lie below the bottom of the message. If the message had no box, the
  // fallback gives 1000, which is beyond the 640 px screen, and the check fails.
  expect((await pagina.locator('[name="q"]').boundingBox())?.y).toBeGreaterThan(embaixo.y + embaixo.height);
  // A number in the search field chooses the package of the product that is scanned. 1 finds the
  // box of 12 and adds one box, while 12 was turned down above.
  await pagina.fill('[name="q"]', '1');
  await toque(pagina, 'scanner');
  await texto(pagina, 'FITA ISOLANTE ANTICHAMA 19MM X 20M PRETA · CAIXA COM 12: 1 no orçamento.');
  await toque(pagina, 'vender-ver');
  await toque(pagina, 'vender-mais:centro-p-000103-1');
  await texto(pagina, '2 cx');
  const larguraComUmaPalavra = await pagina.locator('.linhas li > b').evaluate(nome => {
    // 63 letters without a space: the name has to break within the word instead of widening the
    // page.
    nome.textContent = 'CONEXAO'.repeat(9);
    return document.documentElement.scrollWidth;
  });
  expect(larguraComUmaPalavra).toBe(360);
  // Two failures in a row for saving: first the answer is lost, then the store stays silent.
  await loja('falhar', { tipo: 'perder', caminho: '/v1/sales/quotes' });
  await loja('falhar', { tipo: 'calar', caminho: '/v1/sales/quotes' });
  await salvar(pagina);
  await texto(pagina, 'A loja não respondeu agora');

  // The quote must survive the reload, and saving it again must count as the same save. The list
  // at the end shows one valid quote, not two.
  await pagina.reload();
  await entrar(pagina);
  await texto(pagina, '1 item · R$ 309,60');
  await toque(pagina, 'vender-ver');
  await salvar(pagina);
  await texto(pagina, 'Orçamento salvo');
  await pagina.click('[aria-label="Voltar"]');
  await toque(pagina, 'vender-meus');
  await texto(pagina, 'Válidos 1');
});

/**
 * This variable exists only in the page, where the function passed to `entrarNaLoja` creates it.
 * The declaration lets the callbacks that run there be type-checked.
 */
declare const partilhas: { arquivo: string; naHora: boolean }[];

test('real store: two quick taps share one PDF, and still within the tap that asked for it', async () => {
  const pagina = await entrarNaLoja(() => {
    const feitas: typeof partilhas = [];
    Object.assign(globalThis, { partilhas: feitas });
    navigator.canShare = () => true;
    navigator.share = async pedido => {
      // Browsers allow sharing just for a short while after a tap. `naHora` notes whether that
      // time was still running at the moment of the call.
      feitas.push({ arquivo: pedido?.files?.[0]?.name ?? '', naHora: navigator.userActivation.isActive });
      // Keeps the first sharing open for 300 ms, so that the second tap of the double click falls
      // into it. Exactly one entry may result.
      await new Promise(r => setTimeout(r, 300));
    };
  });
  await buscar(pagina, 'prego 17x27');
  await pagina.click('.achado');
  await toque(pagina, 'vender-ver');
  await salvar(pagina);
  const numero = await pagina.locator('.orcamento-salvo h2').innerText();
  await pagina.dblclick('text="Compartilhar (PDF no WhatsApp)"');
  await pagina.waitForFunction(() => partilhas.length > 0);
  await texto(pagina, 'Compartilhar (PDF no WhatsApp)');
  expect(await pagina.evaluate(() => partilhas)).toEqual([{ arquivo: `Orcamento-${numero}.pdf`, naHora: true }]);
  // Even the longest notice does not cover the QR, which the register has to read.
  await pagina.setViewportSize({ width: 360, height: 800 });
  await pagina.click('text="Imprimir num caixa"');
  await texto(pagina, 'em construção');
  expect(await lerQr(pagina)).toBe(numero);
});
