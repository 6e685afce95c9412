/*
 * Drives the app in a browser to prove that products and their balances can be registered, edited
 * and adjusted without losing what was typed. One server, one store control and one browser serve
 * all the tests, while each person in a test gets a profile of their own. The first test runs in
 * the demo; the others pair a page with the store by an invitation and then sign in. Forms move on
 * through `confirmar`, and the text or field value awaited after a step shows that the app has
 * caught up before the next one.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { bipar, comSenha, parear, semAvisos, texto, tocarParado, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil } = await abrirNavegador();

/**
 * The invitation has to name the same person whose password follows. Waiting for `.nav` keeps the
 * next tap from falling on the sign-in screen. Since a call opens its own profile, two people can
 * be signed in within one test.
 */
const entrar = async (para: string) => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite', { para }));
  await comSenha(pagina, para);
  await pagina.waitForSelector('.nav');
  return pagina;
};
/**
 * Goes through the `mais` tab, so it also leaves whatever screen is open. The update time is
 * awaited so that the steps after it meet a module that has its data.
 */
const abrirModulo = async (pagina: Page, modulo: string) => {
  await toque(pagina, 'aba:mais');
  await toque(pagina, `modulo:${modulo}`);
  await texto(pagina, 'Atualizado às');
};
/** With a key, because taps as quick as these would count as double ones. */
const confirmar = (pagina: Page) => pagina.press('.form-do-produto [type="submit"]', 'Enter');

test('demo: a product is registered step by step, edited with a scanned package, and its balance set', async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await abrirModulo(pagina, 'PRODUTOS');
  await toque(pagina, 'prod-cadastrar');
  await toque(pagina, 'cad-bipar');
  // The code arrives some time after the tap, so the field is polled instead of read once.
  await expect.poll(() => pagina.inputValue('[name="codigo"]')).toBe('2000002000011');
  // Sent without a description on purpose: the step has to refuse. Filling the field must then
  // clear the error marks by itself, before anything is sent again.
  await confirmar(pagina);
  await texto(pagina, 'Dê uma descrição ao produto.');
  await pagina.fill('[name="descricao"]', 'biscoito de polvilho');
  expect(await pagina.locator('[aria-invalid], .erro').count()).toBe(0);
  // Key by key the price follows the cost, and what is typed stays.
  await pagina.locator('[name="custo"]').pressSequentially('0,35');
  // A cost of 0,35 with 30% on top gives 0,455, which rounds to 0,46. The margin is counted on the
  // price: 0,11 of 0,46 is 23,9%.
  await pagina.fill('[name="markup"]', '30');
  expect(await pagina.inputValue('[name="preco"]')).toBe('0,46');
  await texto(pagina, 'Margem: 23,9%');
  await pagina.selectOption('[name="fracionar"]', '1');
  await confirmar(pagina);
  await pagina.check('[name="temFardo"]');
  await pagina.fill('[name="fardoFator"]', '10');
  await pagina.fill('[name="fardoPreco"]', '4');
  await confirmar(pagina);
  await pagina.fill('[name="ncm"]', '19053100');
  await pagina.selectOption('[name="origem"]', '0');
  await confirmar(pagina);
  await pagina.fill('[name="estoque"]', '12');
  await confirmar(pagina);
  await texto(pagina, 'BISCOITO DE POLVILHO cadastrado · SKU 000128 · estoque 12 UN.');

  await toque(pagina, 'prod-editar');
  // A scan while the focus is in an amount changes neither that amount nor the price that follows from it.
  await pagina.focus('[name="markup"]');
  await bipar(pagina, '2000002000028');
  expect(await pagina.inputValue('[name="preco"]')).toBe('0,46');
  await toque(pagina, 'ed-mais');
  await pagina.fill('[name="ap-nome-1"]', 'CX 50');
  // Taking out package 0 must not renumber the one after it. Its fields keep the suffix 1, and so
  // do the scan button and the names used below.
  await toque(pagina, 'ed-tirar:0');
  expect(await pagina.inputValue('[name="ap-nome-1"]')).toBe('CX 50');
  await pagina.fill('[name="ap-fator-1"]', '50');
  await toque(pagina, 'ed-bipar:1');
  await expect.poll(() => pagina.inputValue('[name="ap-cod-1"]')).toBe('2000002000028');
  await pagina.fill('[name="ap-preco-1"]', '20');
  await pagina.fill('[name="preco"]', '0,50');
  await confirmar(pagina);
  // The first confirmation saves nothing yet: it lists the changes, with the new price, the added
  // package and the removed one in that order. The patterns accept any white space around the
  // separators, because the layout decides whether it is a space or a line break.
  await expect
    .poll(() => pagina.locator('.mudancas li').allInnerTexts())
    .toEqual([
      expect.stringMatching(/^Preço:\s+R\$ 0,46 → R\$ 0,50$/),
      expect.stringMatching(/^Nova:\s+CX 50\s· fator 50\s· 2000002000028\s· R\$ 20,00$/),
      expect.stringMatching(/^Sai:\s+Fardo$/),
    ]);
  // This second confirmation is the one that saves.
  await confirmar(pagina);
  await texto(pagina, 'O caixa cobra o preço novo depois da etiqueta trocada');

  await toque(pagina, 'estoque-ajustar');
  await pagina.fill('[name="quantidade"]', '20,5');
  await pagina.fill('[name="motivo"]', 'Contei na prateleira');
  await confirmar(pagina);
  // Old and new balance stand side by side before the adjustment is sent, so the first Enter leads
  // to this comparison and the next one carries it out.
  expect(await pagina.locator('.saldos b').allInnerTexts()).toEqual(['12', '20,5']);
  await confirmar(pagina);
  await texto(pagina, 'Estoque ajustado: 12 → 20,5 UN.');
  await texto(pagina, '000128 · UN · saldo 20,5');
  // The package is found by its code, and the raised price waits for its label.
  await toque(pagina, 'mod-voltar');
  await pagina.fill('[name="busca"]', '2000002000028');
  await pagina.keyboard.press('Enter');
  await pagina.locator('.dela', { hasText: 'BISCOITO' }).waitFor();
  await toque(pagina, 'aba:inicio');
  await toque(pagina, 'et-abrir');
  await texto(pagina, 'BISCOITO DE POLVILHO');
});

test('real store: a code that nobody knows is registered in the middle of a count, which counts it', async () => {
  const pagina = await entrar('dona');
  await semAvisos(pagina);
  await toque(pagina, 'scanner');
  await toque(pagina, 'scan-contagem');
  await toque(pagina, 'setor:ferragens');
  await texto(pagina, 'Terminar minha contagem');
  // The scanned code belongs to no product of the store yet, which is why the count offers to
  // register it.
  await bipar(pagina, '7896000001238');
  await toque(pagina, 'cadastrar:7896000001238');
  // The description is filled in by the app and comes late, hence the poll. The test types only
  // the price.
  await expect.poll(() => pagina.inputValue('[name="descricao"]')).toContain('SELANTE ACRÍLICO');
  await pagina.fill('[name="preco"]', '11,90');
  await confirmar(pagina);
  // Passes the package step with nothing filled in: a package is optional.
  await confirmar(pagina);
  await pagina.selectOption('[name="origem"]', '0');
  await confirmar(pagina);
  await texto(pagina, ' e contado.');
  // The scan that started the registration counts as the first unit, so the line reads 1 without
  // the product being scanned again.
  expect(await pagina.locator('.contagens li').innerText()).toMatch(/^SELANTE.*\s+1 un$/);
});

test('real store: the way back leads through the steps, and a reload loses none of them', async () => {
  const pagina = await entrar('dona');
  await semAvisos(pagina);
  await abrirModulo(pagina, 'PRODUTOS');
  await toque(pagina, 'prod-cadastrar');
  await pagina.fill('[name="codigo"]', '7896000009999');
  await pagina.fill('[name="descricao"]', 'Peneira');
  await pagina.fill('[name="preco"]', '9,90');
  await confirmar(pagina);
  await pagina.check('[name="temFardo"]');
  // Escape goes back one step instead of closing the form. The description typed as `Peneira` is
  // now in capitals, and the package box has to be still checked after the next confirmation, or
  // `fardoFator` could not be filled.
  await pagina.keyboard.press('Escape');
  expect(await pagina.inputValue('[name="descricao"]')).toBe('PENEIRA');
  await confirmar(pagina);
  await pagina.fill('[name="fardoFator"]', '12');

  await pagina.reload();
  await comSenha(pagina);
  await abrirModulo(pagina, 'PRODUTOS');
  // Opens the draft at the step where it was left, so the package factor can be read without
  // passing the first step again.
  await toque(pagina, 'prod-cadastrar');
  expect(await pagina.inputValue('[name="fardoFator"]')).toBe('12');
  await pagina.reload();
  await comSenha(pagina);
  await abrirModulo(pagina, 'PRODUTOS');
  // A different code starts a form of its own. The price 9,90 belongs to the draft of the other
  // code and must not show up here.
  await bipar(pagina, '7896000001238');
  await toque(pagina, 'cadastrar:7896000001238');
  expect(await pagina.inputValue('[name="preco"]')).toBe('');

  const editar = async (qual = 0) => {
    await abrirModulo(pagina, 'PRODUTOS');
    await pagina.locator('[data-acao^="mod-item:"]').nth(qual).click();
    await toque(pagina, 'prod-editar');
  };
  // A locator is looked up anew at each use, so this one finds the last package also after the
  // reload and after another product was opened.
  const pacote = pagina.locator('[name^="ap-nome-"]').last();
  await editar();
  await toque(pagina, 'ed-mais');
  await pacote.fill('PALETE');
  // The added package was never saved, so what comes back after the reload can only be the kept
  // draft.
  await pagina.reload();
  await comSenha(pagina);
  // A look at another product's edit takes nothing away.
  await editar(1);
  await toque(pagina, 'ed-cancelar');
  await editar();
  await texto(pagina, 'Ainda não foram salvas.');
  // Opened a second time with neither a save nor a cancel in between: showing the draft once must
  // not use it up.
  await editar();
  await texto(pagina, 'Ainda não foram salvas.');
  expect(await pacote.inputValue()).toBe('PALETE');
});

test('real store: a manager approves on his own phone what somebody at the shelf changes', async () => {
  const pagina = await entrar('estoquista');
  const gerente = await entrar('gerente');
  await semAvisos(gerente);
  await abrirModulo(pagina, 'ESTOQUE');
  await pagina.fill('[name="busca"]', '2000002003007');
  // Enter on a full code leads straight to the product, so no row has to be tapped before the
  // adjustment.
  await pagina.keyboard.press('Enter');
  await toque(pagina, 'estoque-ajustar');
  await pagina.selectOption('[name="modo"]', 'REMOVE');
  await pagina.fill('[name="quantidade"]', '2');
  await pagina.fill('[name="motivo"]', 'Quebrou');
  await confirmar(pagina);
  // The first Enter shows the outcome and the second sends it. From here on the change waits for
  // the manager, and the stock keeper's page is not touched again: the result has to reach it by
  // itself.
  await confirmar(pagina);
  await toque(gerente, 'aba:aprovar');
  await tocarParado(gerente.locator('[data-acao^="pedido:"]', { hasText: 'Quebrou' }));
  await gerente.click('[data-acao^="aprovar:"]');
  await gerente.locator('.folha [data-acao^="confirmar:"]').first().click();
  await texto(pagina, 'Estoque ajustado: 84 → 82 UN, aprovado por Rogério Nakamura.');
});
