/*
 * Takes promotions through their whole life in a browser: products are scanned, prices lowered,
 * the promotion saved, corrected, taken off the TVs and ended. The tests share one server and one
 * browser but open separate profiles. Two of them run in the demo, and two use a real store whose
 * answers `loja('falhar', …)` delays or loses on request. Such a fault has to be set before the
 * step that meets it, and `perdoar` is called at the start of the tests that lose an answer.
 * `respirar` separates taps that would otherwise count as a double one.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { bipar, comSenha, parear, semAvisos, texto, tocarParado, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

/** Waits until a tap on the same place no longer counts as a double one. */
const respirar = (pagina: Page) => pagina.waitForTimeout(350);
/**
 * The selector leaves out disabled buttons, so the click waits until the form can be sent.
 */
const enviar = (pagina: Page) => pagina.click('button[type="submit"]:not(:disabled)');

test('demo: scanned, discounted with a finger that rests on +, saved, and taken off the TVs', async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000&tv=estoque`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await toque(pagina, 'pr-abrir');
  await respirar(pagina);
  // The numbers are the expected counts after four scans. The third scan reads a product that is
  // already in the promotion, so the count stays at 2.
  for (const n of [1, 2, 2, 3]) {
    await toque(pagina, 'pr-ler');
    await texto(pagina, `Na promoção · ${n}`);
    // With a repeated product the count does not change and its text is found at once, so the
    // button's own words are awaited as well before the next tap.
    await pagina.locator('text="Bipar o produto"').waitFor();
  }
  await toque(pagina, 'pr-desconto');
  // The button is held down with the mouse, not clicked, so the value climbs by repetition. The
  // press ends as soon as the field shows 4.
  await pagina.hover('[data-acao="pr-passo:valor:+"]');
  await pagina.mouse.down();
  await pagina.waitForFunction(() => document.querySelector<HTMLInputElement>('[name="valor"]')?.value === '4');
  await pagina.mouse.up();
  // The click that ends the long press adds no step.
  await respirar(pagina);
  expect(await pagina.inputValue('[name="valor"]')).toBe('4');
  await pagina.fill('[name="valor"]', '10');
  // The prices were changed in place, without a redraw. A redraw has to show the same.
  const noLugar = await pagina.innerHTML('.produtos-promo');
  await toque(pagina, 'pr-voltar-produtos');
  await respirar(pagina);
  await toque(pagina, 'pr-desconto');
  expect(await pagina.innerHTML('.produtos-promo')).toBe(noLugar);
  await pagina.click('text="SAL REFINADO 1KG"');
  // 10% off R$ 2,00 leaves R$ 1,80. The price field is read after a tap on the product's name.
  expect(await pagina.inputValue('[name="por:demo-pr-sal"]')).toBe('1,80');
  // A price below cost has to be acknowledged before the form is sent.
  await pagina.click('text="Ciente: 1 abaixo do custo"');
  await enviar(pagina);
  await pagina.fill('[name="nome"]', 'Café da manhã');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'Promoção P-0002 salva: já vale no caixa.');
  await texto(pagina, 'Esta loja não confere estoque. Acabou? Toque em Esgotou.');

  await respirar(pagina);
  await toque(pagina, 'pr-nova');
  await toque(pagina, 'pl-tv');
  await tocarParado(pagina.locator('[data-acao="pl-esg:demo-pr-cafe"]'));
  await texto(pagina, 'CAFÉ TORRADO E MOÍDO 500G: tirada de todas as TVs');
  // Bringing the product back undoes the removal, and the number of offers on the TV counts it
  // again.
  await tocarParado(pagina.locator('[data-acao="pl-volta:demo-pr-cafe"]'));
  await texto(pagina, '5 ofertas na TV');
});

test('demo on a computer: a scanned code or a typed price is not appended to the one before', async () => {
  const pagina = await (await perfil({ viewport: { width: 1280, height: 800 }, locale: 'pt-BR' })).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await comSenha(pagina, 'helena', '2580');
  await semAvisos(pagina);
  await toque(pagina, 'pr-abrir');
  await texto(pagina, 'Ou busque');
  // Short codes, as the store's own labels have them.
  for (const codigo of ['000404', '000401']) await bipar(pagina, codigo);
  await texto(pagina, 'Na promoção · 2');
  // The first of two quick Enters takes a product off and hands the focus to the next one, which stays.
  await pagina.locator('[data-acao^="pr-tirar:"]').first().focus();
  for (const tecla of ['Enter', 'Enter']) await pagina.keyboard.press(tecla);
  await texto(pagina, 'Na promoção · 1');
  // The count can return to 2 only because 000404 was the product taken off. Had it still been
  // there, scanning it again would have left the count at 1.
  await bipar(pagina, '000404');
  await texto(pagina, 'Na promoção · 2');
  await toque(pagina, 'pr-desconto');
  await toque(pagina, 'pr-regra:PRECO_FINAL');
  await pagina.click('[name="por:demo-pr-cafe"]');
  // Typed without emptying the field first, so the new price has to replace the one shown. Enter
  // then moves to the next product's price, where the same has to happen with 1,95.
  await pagina.keyboard.type('15,00');
  await pagina.keyboard.press('Enter');
  await pagina.keyboard.type('1,95');
  await pagina.keyboard.press('Enter');
  await pagina.fill('[name="nome"]', 'Café e sal');
  await enviar(pagina);
  await texto(pagina, 'R$ 2,00 → R$ 1,95');
});

test('real store: neither a reload nor a lost answer loses a promotion, and the manager approves once', async () => {
  perdoar(/ERR_/);
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite', { para: 'estoquista' }));
  await comSenha(pagina, 'estoquista');
  await toque(pagina, 'pr-abrir');
  await texto(pagina, 'Ou busque');
  // The next product is scanned before the store has answered for the last one.
  await loja('falhar', { tipo: 'demorar', ms: 600, caminho: '/v1/promotions/products/search', vezes: 3 });
  for (const codigo of ['2000002001003', '2000002002000', '2000002003007']) await bipar(pagina, codigo);
  await texto(pagina, 'Na promoção · 3');
  await toque(pagina, 'pr-desconto');
  await pagina.fill('[name="valor"]', '25');

  await pagina.reload();
  await comSenha(pagina, 'estoquista');
  await toque(pagina, 'pr-abrir');
  // The discount was typed but not sent, so after the reload it can only come from what the app
  // kept.
  expect(await pagina.inputValue('[name="valor"]')).toBe('25');
  await pagina.click('text="Ciente: 1 abaixo do custo"');
  await enviar(pagina);
  await pagina.fill('[name="nome"]', 'Obra rápida');

  // The answer to the first attempt gets lost, so the app cannot know whether the promotion was
  // received and has to ask again.
  await loja('falhar', { tipo: 'perder', caminho: '/v1/promotions' });
  // Set up before the Enter, or a quick answer could pass unseen. The lost attempt gives no
  // successful response, so the one that matches is a later one, and it carries the id the manager
  // decides on.
  const pedido = pagina.waitForResponse(async r => r.ok() && (await r.text()).includes('Obra rápida'));
  await pagina.keyboard.press('Enter');
  const { requestId } = (await (await pedido).json()).data;
  await loja('decidirPedido', { id: requestId, aprovar: true });
  await texto(pagina, 'Promoção P-0006 salva: já vale no caixa.');
  // 25% off R$ 38,90 is 29,175, which rounds up to 29,18.
  await texto(pagina, 'R$ 38,90 → R$ 29,18');
});

test('real store: a price goes up with its reason, the ads are checked, and the promotion ends once', async () => {
  perdoar(/ERR_/);
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  await toque(pagina, 'pr-abrir');
  await respirar(pagina);
  await toque(pagina, 'pl-abrir');
  await pagina.click('text="P-0001 · Semana da reforma"');
  await toque(pagina, 'pl-editar');
  const campo = pagina.locator('[name^="por:"]').first();
  // The comma becomes a point for the sum and a comma again for the field: `29,90` would turn into
  // 29.95 and then `29,95`. `toFixed` keeps two decimals. This holds for prices below a thousand,
  // since a thousands point would make the number NaN.
  const antes = Number((await campo.inputValue()).replace(',', '.'));
  await campo.fill((antes + 0.05).toFixed(2).replace('.', ','));
  await respirar(pagina);
  await enviar(pagina);
  // Raising a price asks for a reason, and also whether the product has to leave the shelf.
  // `Corrigir` sends both together with the new price.
  await toque(pagina, 'pl-motivo:ERRO_PRECO');
  await toque(pagina, 'pl-retirada:NAO');
  await pagina.click('text="Corrigir"');
  await texto(pagina, 'P-0001 corrigida. 1 etiqueta na fila de retirada');
  await toque(pagina, 'pl-meio:WHATSAPP.CORRIGIDO');
  await toque(pagina, 'pl-meios-sim');
  await toque(pagina, 'pl-voltar-lista');

  await respirar(pagina);
  await pagina.click('text="P-0001 · Semana da reforma"');
  await toque(pagina, 'pl-excluir');
  await toque(pagina, 'pl-motivo:ESTOQUE_ESGOTADO');
  await toque(pagina, 'pl-retirada:SIM');
  await loja('falhar', { tipo: 'perder', caminho: '/v1/promotions/centro-promo-1/remove' });
  // Two clicks in a row, with the answer to the removal lost as well: the promotion still has to
  // end in the ordinary way, without an error about one that has already ended.
  await pagina.locator('.folha button[type="submit"]').dblclick();
  await texto(pagina, 'P-0001 encerrada.');
  await toque(pagina, 'pl-voltar-lista');
  await pagina.locator('li:has-text("P-0001") >> text="Encerrada"').waitFor();
});
