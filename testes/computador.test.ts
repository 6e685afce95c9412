/*
 * Tests the app as it is used with a keyboard, a barcode reader and wide windows. The first group
 * puts the key handling alone into a small handwritten page and records in feito what that page
 * was asked to do; the tests after it run the whole app. In the group, abrir builds the page anew
 * for each test, and tirarFeito empties the record as it reads it, so an expectation covers just
 * what happened since the one before. Throughout, bipar plays the reader, while plain typing with
 * a delay plays a person or a slow reader.
 */
import type { BrowserContextOptions, Page } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, empacotar, servir } from './app.ts';
import { bipar, comSenha, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil } = await abrirNavegador();
/**
 * Bundled once for the file; abrir then loads the result into each page it makes.
 */
const porPecas = await empacotar('testes/teclado.pagina.ts', 'pecas');

/**
 * These declarations are for the type checker alone. The values exist in the browser page, where
 * the functions given to evaluate run: pecas comes from the bundle, and raiz is the element with
 * that id, which browsers offer as a global.
 */
declare const pecas: typeof import('./teclado.pagina.ts');
declare const raiz: HTMLElement;
/** What the page was asked to do, in order. */
declare const feito: string[];

const COMPUTADOR: BrowserContextOptions = { viewport: { width: 1024, height: 768 }, locale: 'pt-BR' };
/**
 * Held upright at first. Apart from the window size it keeps the settings of CELULAR.
 */
const TABLET: BrowserContextOptions = { ...CELULAR, viewport: { width: 800, height: 1180 } };

/**
 * Names the focused element by its action, or by its tag if it has none: "linha:2" for a row,
 * "main" or "body" when no control has the focus.
 */
const foco = (pagina: Page) =>
  pagina.evaluate(() => document.activeElement?.getAttribute('data-acao') ?? document.activeElement?.localName);
const entradas = (pagina: Page) => pagina.locator('.lateral button > span').allInnerTexts();

describe('keys, on a page with a list, a side panel and a help mark', () => {
  // The marks decide what a key reaches: data-enter the button for Enter, data-esc the one for
  // Esc, and the class volta the way out of the screen. The search starts with a text so that Esc
  // has something to clear.
  const TELA = `
    <button class="volta" data-acao="voltar">Voltar</button>
    <main tabindex="-1">
      <form data-acao="buscar"><input name="q" data-pc-busca value="leite"></form>
      <button data-acao="linha:1" aria-current="true">1</button><button data-acao="linha:2">2</button>
      <details><summary>(?)</summary>Ajuda</details>
    </main>
    <aside class="lado"><button data-acao="fechar" data-esc>Fechar</button><button data-acao="pagar" data-enter>Pagar</button></aside>`;

  // Order matters here: the content first, then the bundle, then the script that uses both.
  const abrir = async () => {
    const pagina = await (await perfil(COMPUTADOR)).newPage();
    await pagina.setContent(`<!doctype html><div id="raiz">${TELA}</div>`);
    await porPecas(pagina);
    await pagina.evaluate(() => {
      const feito: string[] = [];
      // The handlers below and tirarFeito must work on the same array, so the local one is also
      // made global.
      Object.assign(globalThis, { feito });
      // Listening on raiz catches what bubbles up, so a test may replace everything inside it and
      // still be recorded. The target's own data-acao counts: a submit button without one adds
      // nothing by its click, and its form adds one entry by the submit.
      for (const tipo of ['click', 'submit'])
        raiz.addEventListener(tipo, e => {
          const acao = e.target instanceof Element && e.target.getAttribute('data-acao');
          if (acao) feito.push(acao);
          // A real submit would load a new page and take the record and the handlers with it.
          if (tipo === 'submit') e.preventDefault();
        });
      // A code that no field takes arrives in this callback and is recorded as itself, among the
      // actions.
      const doLeitor = pecas.criarTecladoDaTela(raiz, () => codigo => feito.push(codigo));
      // Stands in for a screen's own way of moving. It declines columns by returning false; for
      // rows, a step forward marks the second and a step back the first, which is enough for a
      // list of two.
      const tecla = pecas.criarTeclado(raiz, (sentido, passo) => {
        if (sentido === 'coluna') return false;
        const linhas = [...raiz.querySelectorAll('[data-acao^="linha:"]')];
        for (const [i, l] of linhas.entries()) l.setAttribute('aria-current', String(i === (passo > 0 ? 1 : 0)));
        return true;
      });
      // The reader's handler comes first. The ordinary keys get a keydown only when that one has
      // not claimed it, so the Enter that ends a scan presses no button.
      document.addEventListener('keydown', e => doLeitor(e) || tecla(e));
    });
    return pagina;
  };
  const tirarFeito = (pagina: Page) => pagina.evaluate(() => feito.splice(0));

  test('Enter is for the screen unless a control has the focus, and counts once however long it is held', async () => {
    const pagina = await abrir();
    await pagina.focus('.volta');
    await pagina.keyboard.press('ArrowDown');
    expect(await foco(pagina)).toBe('linha:2');
    await pagina.keyboard.down('Enter');
    // Pressing a key again without releasing it sends repeated keydown events, as holding it does.
    // Four in all must give one "pagar".
    for (let i = 0; i < 3; i++) await pagina.keyboard.down('Enter');
    await pagina.keyboard.up('Enter');
    expect(await tirarFeito(pagina)).toEqual(['pagar']);

    await pagina.focus('summary');
    await pagina.keyboard.press('Enter');
    expect(await pagina.locator('details[open]').count()).toBe(1);
    await pagina.focus('main');
    // An open sheet, even an empty one, keeps Enter and the arrows from the screen behind it. The
    // empty record below also covers the Enter that opened the help.
    await pagina.evaluate(() => raiz.insertAdjacentHTML('beforeend', '<section class="folha"></section>'));
    for (const tecla of ['Enter', 'ArrowUp']) await pagina.keyboard.press(tecla);
    expect(await tirarFeito(pagina)).toEqual([]);
    expect(await foco(pagina)).toBe('main');
  });

  test('a scan presses nothing, whatever its code and wherever the focus is', async () => {
    const pagina = await abrir();
    // On .volta a stray Enter or Space would press the button and record "voltar". Of the three
    // scans the one with 13 digits is reported; 4711 and AB-12 are dropped together with the key
    // that ends them.
    for (const onde of ['main', '.volta']) {
      await pagina.focus(onde);
      await bipar(pagina, '4711');
      await bipar(pagina, 'AB-12', 'Space');
      await bipar(pagina, '7891000100103', 'Tab');
      expect(await tirarFeito(pagina)).toEqual(['7891000100103']);
    }
    // A slow reader's code is not read, but its end presses nothing either.
    await pagina.keyboard.type('7891000100103', { delay: 70 });
    await pagina.keyboard.press('Enter');
    expect(await tirarFeito(pagina)).toEqual([]);
    // The Enter before this one belonged to the typed digits. This one follows nothing, so it
    // presses the focused button again.
    await pagina.keyboard.press('Enter');
    expect(await tirarFeito(pagina)).toEqual(['voltar']);
  });

  test('a scanned code sends only a field that asks for codes; any other field keeps its text', async () => {
    const pagina = await abrir();
    await pagina.evaluate(() => {
      raiz.innerHTML = `<form data-acao="pagar"><input type="date" value="2027-01-04"><input maxlength="3" value="1">
        <select><option>À vista<option>7 vezes</select><input type="checkbox"><input name="obs" value="No sábado">
        <textarea>Quanto</textarea><input name="nota" data-leitor="escreve"><button type="submit" data-enter>Pagar</button></form>
        <input name="ean" data-leitor="troca" value="17891000100100"><form data-acao="buscar"><input type="search" enterkeyhint="search"><button type="submit" disabled>Buscar</button></form>`;
    });
    // The checkbox is left out because its value is the same whether it is ticked or not.
    const valores = () =>
      pagina
        .locator('input:not([type="checkbox"]), select, textarea')
        .evaluateAll(campos => campos.map(c => 'value' in c && c.value));
    const antes = await valores();
    // Each of these would be spoilt by a scan in its own way: a typed 7 would move the select to
    // "7 vezes", and the short field would keep a piece of the code. An Enter that got through
    // would record "pagar" as well.
    for (const campo of ['[type="date"]', '[maxlength]', 'select', '[type="checkbox"]', '[name="obs"]', 'textarea']) {
      await pagina.focus(campo);
      await bipar(pagina, '7891000100103', 'Tab');
      await bipar(pagina, 'A-4711');
      expect(await tirarFeito(pagina)).toEqual(['7891000100103']);
    }
    expect(await valores()).toEqual(antes);
    // The code may belong into this note, but its Enter must not send the payment.
    await pagina.focus('[name="nota"]');
    await bipar(pagina, '7891000100103');
    // With data-leitor="escreve" the code stays in the field and is not reported to the screen.
    expect(await tirarFeito(pagina)).toEqual([]);
    expect(await pagina.inputValue('[name="nota"]')).toBe('7891000100103');
    await pagina.keyboard.press('Enter');
    expect(await tirarFeito(pagina)).toEqual(['pagar']);
    // The code of one package takes the place of the one that stood there.
    await pagina.focus('[name="ean"]');
    await bipar(pagina, '2000002003007');
    // With data-leitor="troca" the old 14 digits are gone, not followed by the new ones, and
    // nothing is sent or reported.
    expect([await tirarFeito(pagina), await pagina.inputValue('[name="ean"]')]).toEqual([[], '2000002003007']);
    // The next code does not wait for what the one before has found.
    await pagina.fill('[type="search"]', 'arroz');
    await pagina.waitForTimeout(500);
    await bipar(pagina, '2000002003007', 'Tab');
    expect(await pagina.inputValue('[type="search"]')).toBe('2000002003007');
    await bipar(pagina, '2000002005001');
    // The form's button is disabled, so the browser would not submit on Enter by itself. Both
    // searches have to come from the key handling, and the second scan follows without a pause.
    expect(await tirarFeito(pagina)).toEqual(['buscar', 'buscar']);
    expect(await pagina.inputValue('[type="search"]')).toBe('2000002005001');
  });

  test('an amount typed beside its field goes into it and is sent; other text and a slow reader send nothing', async () => {
    const pagina = await abrir();
    await pagina.evaluate(() => {
      raiz.insertAdjacentHTML(
        'beforeend',
        `<form data-acao="pagar"><input name="valor" data-digitos value="128,75"><input name="nota" data-leitor="escreve">
          <button type="submit">Pagar</button></form>
        <form data-acao="ajustar"><input name="estoque" inputmode="decimal" value="2"></form>`,
      );
    });
    // Types at 70 ms a key, too slow for a scan, then presses Enter. The result lists the actions
    // and ends with what the amount field holds, so ['128,75'] means that nothing was done and the
    // amount is unchanged.
    const digitar = async (texto: string, delay = 70) => {
      await pagina.keyboard.type(texto, { delay });
      await pagina.keyboard.press('Enter');
      return [...(await tirarFeito(pagina)), await pagina.inputValue('[name="valor"]')];
    };
    const linha = () => pagina.keyboard.press('ArrowDown');
    await linha();
    // Thirteen digits are taken as a product code even at this pace, and the amount keeps its old
    // value.
    expect(await digitar('7891000100103')).toEqual(['7891000100103', '128,75']);
    // The focus is back in the list.
    expect(await foco(pagina)).toBe('linha:2');
    // The side panel still has its data-enter button, so an Enter let through after this text
    // would show up as "pagar".
    expect(await digitar('AB-12')).toEqual(['128,75']);
    await pagina.focus('.volta');
    expect(await digitar('paga')).toEqual(['128,75']);
    // When nothing was typed before it, Enter presses the focused button as always.
    expect(await digitar('')).toEqual(['voltar', '128,75']);
    await linha();
    // The typed amount replaces 128,75 instead of being added to it, and its form is sent once.
    expect(await digitar('12,50')).toEqual(['pagar', '12,50']);
    await pagina.focus('[name="nota"]');
    // Somebody who writes a long number into a note goes on after it.
    expect(await digitar('12345678 12345670')).toEqual(['12,50']);
    expect(await pagina.inputValue('[name="nota"]')).toBe('12345678 12345670');
    await pagina.focus('[name="estoque"]');
    expect(await digitar('7891000100103')).toEqual(['7891000100103', '12,50']);
    // The digits went through a field that accepts numbers, yet the stock is 2 again and its form
    // was not sent.
    expect(await pagina.inputValue('[name="estoque"]')).toBe('2');
  });

  test('a field for products takes one code after the other, and leaves an invoice its way', async () => {
    const pagina = await abrir();
    await pagina.evaluate(() => {
      raiz.innerHTML = '<form data-acao="buscar"><input data-leitor="produto"></form>';
    });
    // 44 digits, against 13 for the product codes above. It must go to the screen and not into the
    // product field.
    const chave = '13270198765432000198550010000208601000208602';
    for (const codigo of ['2000002003007', '2000002005001']) {
      await bipar(pagina, codigo);
      expect(await pagina.inputValue('input')).toBe(codigo);
      // Without the focus the field must still receive the next code, and that code must replace
      // the one before.
      await pagina.locator('input').blur();
    }
    expect(await tirarFeito(pagina)).toEqual(['buscar', 'buscar']);
    await bipar(pagina, chave);
    expect(await tirarFeito(pagina)).toEqual([chave]);
    // While a sheet covers the field, a code in it would change what the sheet is about.
    await pagina.evaluate(() => raiz.querySelector('form')?.setAttribute('inert', ''));
    await bipar(pagina, '2000002003007');
    expect(await tirarFeito(pagina)).toEqual(['2000002003007']);
  });

  test('Esc leaves one thing at a time: search, field, panel, screen', async () => {
    const pagina = await abrir();
    const esc = async () => {
      await pagina.keyboard.press('Escape');
      return [...(await tirarFeito(pagina)), await foco(pagina)];
    };
    await pagina.focus('input');
    // The first Esc acts on the search text and sends the form anew, with the focus still in the
    // field. The second leaves the field and does nothing else.
    expect(await esc()).toEqual(['buscar', 'input']);
    expect(await esc()).toEqual(['body']);
    // The page just records "fechar" and does not remove the panel, so the panel is still there
    // for the next step.
    expect(await esc()).toEqual(['fechar', 'body']);
    // The panel's close button is disabled just now. Esc must not leave the whole screen instead.
    await pagina.evaluate(() => raiz.querySelector('[data-esc]')?.setAttribute('disabled', ''));
    expect(await esc()).toEqual(['body']);
    await pagina.evaluate(() => raiz.querySelector('.lado')?.remove());
    expect(await esc()).toEqual(['voltar', 'body']);
  });
});

test('the store on a computer: entered, and a sector counted, with keyboard and reader alone', async () => {
  const pagina = await (await perfil(COMPUTADOR)).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await texto(pagina, 'Receber os pedidos de aprovação');
  await pagina.keyboard.press('Escape');
  // Other entries may stand between these, and their order is not checked.
  expect(await entradas(pagina)).toEqual(
    expect.arrayContaining(['Início', 'Aprovar', 'SCANNER', 'Inventário', 'Mais']),
  );
  await bipar(pagina, '2000002003007');
  await texto(pagina, '1 produto · 1–1');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'Ajustar estoque');
  await toque(pagina, 'prod-editar');
  await pagina.fill('[name="descricao"]', 'FITA ISOLANTE PRETA');
  // With the focus outside the field, the scan could open the other product. The half-edited
  // description must be there afterwards.
  await pagina.focus('main');
  await bipar(pagina, '2000002005001');
  expect(await pagina.inputValue('[name="descricao"]')).toBe('FITA ISOLANTE PRETA');

  await pagina.focus('.lateral [data-acao="modulo:INVENTARIO"]');
  await pagina.keyboard.press('Enter');
  await pagina.waitForSelector('[data-acao="setor:ferragens"]');
  // The menu entry gave the focus to the screen that it opened: the next key is for what is in it.
  expect(await foco(pagina)).toBe('main');
  await pagina.focus('[data-acao="setor:ferragens"]');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'Terminar minha contagem');
  const [fita, prego] = ['2000002003007', '2000002005001'];
  for (const codigo of [fita, prego, fita]) await bipar(pagina, codigo);
  await bipar(pagina, fita, 'Tab');
  // The tape was scanned three times, the last one ending in Tab, and the nails once: "3 un" and
  // "1 kg". Polled because the counts may follow a little later, and sorted so that the order of
  // the rows does not matter.
  await expect
    .poll(async () => (await pagina.locator('.contagens .fim').allInnerTexts()).sort())
    .toEqual(['1 kg', '3 un']);
  await pagina.keyboard.press('Escape');
  await pagina.keyboard.press('Escape');
  await texto(pagina, 'Caixas ao vivo');

  // Back in the list, the focus is on the row that was opened, not at the top.
  await toque(pagina, 'modulo:CLIENTES');
  // The eighth row, so that a focus sent to the top would be noticed. The locator is looked up
  // again after the return and relies on the list keeping its order.
  const cliente = pagina.locator('[data-acao^="mod-item"]').nth(7);
  await cliente.press('Enter');
  await texto(pagina, 'Contato');
  await pagina.keyboard.press('Escape');
  expect(await foco(pagina)).toBe(await cliente.getAttribute('data-acao'));
});

test('a scan leaves alone a sheet that is writing, and a payment or promotion that is being filled in; so does the bell a bill', async () => {
  const pagina = await (await perfil(COMPUTADOR)).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000&conceder=crediario.receber`);
  await comSenha(pagina, 'helena', '2580');
  await semAvisos(pagina);
  // The beginning of an action is enough to find its button, so no identifier of a request has to
  // be known here. The four clicks lead from the tab to the confirmation.
  for (const acao of ['aba:aprovar', 'pedido:', 'aprovar:', 'confirmar:'])
    await pagina.locator(`button[data-acao^="${acao}"]`).first().click();
  await texto(pagina, 'Confirmando…');
  await bipar(pagina, '178910001001001');
  // Does not wait: it looks while the sheet is still writing. The approval must then end as if
  // nothing had been scanned.
  expect(await pagina.getByText('Leitor: ').count()).toBe(0);
  await texto(pagina, 'Aprovado. O Caixa 003 continua sozinho.');

  const chave = '13270198765432000198550010000208601000208602';
  await toque(pagina, 'modulo:CONTAS_PAGAR');
  // The same check for a new bill and for the payment of one. Neither the scanned key nor opening
  // the bell and closing it with Esc may cost the typed amount.
  for (const acao of ['cp-nova', 'cp-pagar:']) {
    await pagina.locator(`button[data-acao^="${acao}"]`).first().click();
    await pagina.fill('[name="valor"]', '12,50');
    await bipar(pagina, chave);
    await toque(pagina, 'sino');
    await texto(pagina, 'Vistos e resolvidos');
    await pagina.keyboard.press('Escape');
    expect(await pagina.inputValue('[name="valor"]')).toBe('12,50');
  }
  await toque(pagina, 'modulo:FINANCEIRO');
  for (const acao of ['cr-lista', 'cr-receber:']) await pagina.locator(`button[data-acao^="${acao}"]`).first().click();
  await pagina.fill('[name="rc-valor"]', '12,50');
  await bipar(pagina, chave);
  expect(await pagina.inputValue('[name="rc-valor"]')).toBe('12,50');

  for (const acao of ['pr-abrir', 'pl-abrir', 'pl-ver:', 'pl-editar'])
    await pagina.locator(`button[data-acao^="${acao}"]`).first().click();
  const preco = pagina.locator('[name^="por:"]').first();
  await preco.fill('3,33');
  // Both kinds of code, since either could lead away from the promotion: the long key and a
  // product's code.
  for (const codigo of [chave, '2000001003039']) await bipar(pagina, codigo);
  expect(await preco.inputValue()).toBe('3,33');
});

test('turning a tablet changes the frame, and nothing of what the person was doing', async () => {
  const pagina = await (await perfil(TABLET)).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await toque(pagina, 'scanner');
  await toque(pagina, 'scan-precos');
  await pagina.fill('[name="codigo"]', '2000001003039');
  await pagina.keyboard.press('Enter');
  await pagina.fill('[name="codigo"]', 'caf');
  // Waits for something that exists only in the new frame. Typing sooner could still reach the old
  // one and prove nothing.
  const virar = async (width: number, height: number, moldura: string) => {
    await pagina.setViewportSize({ width, height });
    await pagina.waitForSelector(moldura);
  };
  await virar(1180, 800, '.lateral');
  // Typed without focusing the field again, so "café" comes out only if text, focus and cursor
  // position all outlive the turn.
  await pagina.keyboard.type('é');
  expect(await pagina.inputValue('[name="codigo"]')).toBe('café');
  await toque(pagina, 'ajustar-preco');
  // Half a number on purpose: a frame that rebuilt the field from a parsed value would lose the
  // comma, and the 5 would not make 22,5.
  await pagina.fill('[name="preco"]', '22,');
  await virar(800, 1180, '.nav');
  await pagina.keyboard.type('5');
  expect(await pagina.inputValue('[name="preco"]')).toBe('22,5');
  await virar(1180, 800, '.lateral');
  await pagina.click('.folha [type="submit"]');
  await texto(pagina, 'Aumento: a etiqueta da gôndola');

  await pagina.click('[data-acao="fechar-folha"].b');
  // On a wide window the payment is a panel beside the list, on a narrow one a sheet.
  await toque(pagina, 'modulo:CONTAS_PAGAR');
  await pagina.locator('[data-acao^="cp-pagar:"]').first().click();
  // The note is written in three pieces, in the panel, in the sheet and in the panel again: "pago
  // n", "o ba", "nco".
  await pagina.locator('[name="nota"]').pressSequentially('pago n');
  await virar(800, 1180, '.folha');
  await pagina.keyboard.type('o ba');
  await virar(1180, 800, '.lateral');
  await pagina.keyboard.type('nco');
  expect(await pagina.inputValue('[name="nota"]')).toBe('pago no banco');

  await toque(pagina, 'sair');
  await toque(pagina, 'sair-confirmar');
  await texto(pagina, 'Entrar na loja');
  // The window is still wide, so the side menu would be here if it depended on the width alone and
  // not also on somebody being logged in.
  expect(await pagina.locator('.lateral').count()).toBe(0);
});
