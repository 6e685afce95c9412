import type { BrowserContextOptions, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { CHAVES } from '../loja-local/dados/notas.ts';
import { abrirNavegador, servir } from './app.ts';
import { bipar, comSenha, parear, semAvisos, texto } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil } = await abrirNavegador();

const MESA: BrowserContextOptions = {
  viewport: { width: 1024, height: 768 },
  locale: 'pt-BR',
  timezoneId: 'America/Manaus',
};

/** Opens a menu entry without a mouse. */
const menu = async (pagina: Page, acao: string) => {
  await pagina.focus(`.lateral [data-acao="${acao}"]`);
  await pagina.keyboard.press('Enter');
};
const teclar = async (pagina: Page, ...teclas: string[]) => {
  for (const tecla of teclas) await pagina.keyboard.press(tecla);
};
const escolhida = (pagina: Page) => pagina.locator('.planilha [aria-current]');
/** Which row has the focus and is chosen, and whether it can be seen. */
const linha = (pagina: Page) =>
  pagina.evaluate(() => {
    const aqui = document.activeElement;
    const { top, bottom } = aqui?.getBoundingClientRect() ?? { top: 0, bottom: 0 };
    const linhas = [...document.querySelectorAll('[role="grid"] .fileira')];
    return [linhas.findIndex(l => l === aqui && l.ariaCurrent), top > 90 && bottom < innerHeight - 40];
  });

test('demo, by keyboard: an invoice is found and priced, a product repriced, and each row is found again', async () => {
  const pagina = await (await perfil(MESA)).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await comSenha(pagina, 'helena', '2580');
  await semAvisos(pagina);

  await menu(pagina, 'pc-compras');
  await texto(pagina, 'Notas de compra');
  await pagina.focus('[name="q"]');
  await pagina.keyboard.type('serra');
  await pagina.keyboard.press('Enter');
  await texto(pagina, '2 notas');
  // The search has given up the focus: the keys are for what was found.
  await teclar(pagina, 'ArrowDown', 'ArrowUp');
  await texto(pagina, '6 itens');
  await pagina.keyboard.press('Enter');
  await texto(pagina, '0 de 6 revisados');
  // Two quick Enters open the first item, and decide nothing about it: nobody has read it yet.
  await Promise.all(['Enter', 'Enter'].map(tecla => pagina.keyboard.press(tecla)));
  await pagina.keyboard.type('45,90');
  await pagina.keyboard.press('Enter');
  await texto(pagina, '2 de 6');
  // The decided row has the same colours as the others: the entry's style sheet, which stays on the page, has rules for
  // the same class.
  const cores = await pagina.locator('.itens-largos .fileira').evaluateAll(l => l.map(e => getComputedStyle(e).color));
  expect(new Set(cores).size).toBe(1);
  // In between the person looks at the list of invoices.
  await teclar(pagina, 'Escape', 'Escape', 'Escape');
  await texto(pagina, '2 notas');
  await texto(pagina, '6 itens');
  await pagina.keyboard.press('Enter');
  await texto(pagina, '1 de 6 revisados');
  await pagina.focus('[data-acao="pn-terminar"]');
  await pagina.keyboard.press('Enter');
  await pagina.focus('text="Salvar 1 preço(s)"');
  await pagina.keyboard.press('Enter');
  await texto(pagina, '1 preço novo');
  await pagina.keyboard.press('Escape');
  await expect.poll(() => escolhida(pagina).innerText()).toMatch(/88213\/1[\s\S]+revisados/);

  await menu(pagina, 'pc-produtos');
  await texto(pagina, '30 produtos · 1–30');
  // The word is typed while no field has the focus. It goes into the search, and Enter only searches; the next Enter
  // opens the row that the arrows have chosen.
  await pagina.keyboard.type('leite', { delay: 60 });
  await teclar(pagina, 'Enter', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter');
  await texto(pagina, 'SKU 000303');
  await pagina.focus('[data-acao="prod-editar"]');
  await pagina.keyboard.press('Enter');
  await pagina.fill('[name="preco"]', '30,00');
  await pagina.keyboard.press('Enter');
  await pagina.focus('text="Salvar"');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'Produto salvo por Helena');
  await pagina.keyboard.press('Escape');
  await expect.poll(() => escolhida(pagina).innerText()).toMatch(/000303[\s\S]+R\$ 30,00/);

  await menu(pagina, 'rl-resumo');
  await texto(pagina, 'Sem custo ·');
  await teclar(pagina, 'ArrowLeft');
  for (const dia of await pagina
    .locator('.dias > button:nth-of-type(5n)')
    .all()
    .then(d => d.slice(1, 3))) {
    await dia.focus();
    await pagina.keyboard.press('Enter');
  }
  // Enter on a chosen day shows the period.
  await pagina.keyboard.press('Enter');
  await texto(pagina, '6 dias');
});

test('real store: 500 invoices, a reader, bill after bill; nothing scrolls sideways', async () => {
  const pagina = await (await perfil(MESA)).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  const cabe = async () => {
    for (const width of [1024, 1440, 1920]) {
      await pagina.setViewportSize({ width, height: 900 });
      // Finds a page that scrolls sideways, and amounts that are cut off or wrapped.
      const queixas = await pagina.evaluate(() => [
        ...(document.documentElement.scrollWidth > innerWidth ? ['a página rola'] : []),
        ...[...document.querySelectorAll('.planilha [role="cell"]')]
          .filter(c => /^R\$ [\d.]+,\d\d$/.test(c.textContent?.trim() ?? ''))
          .filter(c => c.scrollWidth > c.clientWidth + 1 || c.clientHeight > 30)
          .map(c => c.textContent),
      ]);
      expect([width, queixas]).toEqual([width, []]);
    }
  };

  await menu(pagina, 'pc-compras');
  await texto(pagina, 'lista cortada: use a busca');
  await teclar(pagina, ...Array(100).fill('ArrowDown'));
  expect(await linha(pagina)).toEqual([100, true]);
  // A held arrow key goes on to the next row only when the last one is in sight.
  await pagina.evaluate(() => {
    for (const repeat of [false, true, true])
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', repeat, bubbles: true }));
  });
  expect(await linha(pagina)).toEqual([101, true]);
  await pagina.getByText(/^\d+ ite(m|ns)/).waitFor();
  await cabe();

  await bipar(pagina, CHAVES.sessenta);
  await texto(pagina, '60 itens');
  expect(await escolhida(pagina).innerText()).toContain('20860/1');
  await bipar(pagina, '2000002003007');
  await expect.poll(() => escolhida(pagina).innerText()).toContain('FITA ISOLANTE');
  await teclar(pagina, 'Escape');
  await menu(pagina, 'pc-produtos');
  await texto(pagina, '1–50');
  await cabe();
  // After the next page was opened, by its button or by an arrow key, the chosen row is in sight.
  await pagina.click('[aria-label="Próxima página"]');
  await texto(pagina, '51–100');
  await expect.poll(() => linha(pagina)).toEqual([0, true]);
  await teclar(pagina, 'ArrowUp');
  await texto(pagina, '1–50');
  await expect.poll(() => linha(pagina)).toEqual([49, true]);

  await menu(pagina, 'modulo:CONTAS_PAGAR');
  await pagina.focus('[data-acao="cp-aba:VENCIDAS"]');
  await pagina.keyboard.press('Enter');
  await texto(pagina, '4 contas');
  await cabe();
  await pagina.focus('main');
  // Somebody else is paying the first of these bills at this moment.
  await teclar(pagina, 'ArrowDown', 'ArrowDown');
  for (const restam of ['3 contas', '2 contas']) {
    await pagina.keyboard.press('Enter');
    await texto(pagina, restam);
    await teclar(pagina, 'ArrowDown');
  }
  expect(await pagina.locator('.painel h2').innerText()).toContain('Transportes Irmãos Saraiva');
});

test('real store: bills and prices typed without looking, faster than the store answers, are saved as typed', async () => {
  const pagina = await (await perfil({ ...MESA, viewport: { width: 1440, height: 900 } })).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  const digitar = async (valor: string, delay = 0) => {
    await pagina.keyboard.type(valor, { delay });
    await pagina.keyboard.press('Enter');
  };
  const coluna = (nome: string, quantas: number) =>
    pagina
      .locator(`.planilha [role="cell"][data-coluna="${nome}"]`)
      .allInnerTexts()
      .then(textos =>
        textos.slice(0, quantas).map(t => Math.round(100 * Number(t.replace(/[^\d,]/g, '').replace(',', '.')))),
      );

  await menu(pagina, 'modulo:CONTAS_PAGAR');
  await texto(pagina, '88 contas');
  const antes = await coluna('valor', 10);
  await loja('falhar', { tipo: 'demorar', ms: 300, vezes: 'sempre' });
  await pagina.focus('main');
  for (const [i] of antes.entries()) {
    await pagina.keyboard.press('ArrowDown');
    await digitar(`${i + 1},50`);
  }
  await expect.poll(() => pagina.getByText('pagando…').count()).toBe(0);
  await loja('pararDeFalhar');
  await expect.poll(() => coluna('valor', 10)).toEqual(antes.map((valor, i) => valor - 100 * (i + 1) - 50));

  await bipar(pagina, CHAVES.sessenta);
  await texto(pagina, '0 de 60 revisados');
  // A price that is typed before an item is chosen belongs to none. It must not open an item either: the next price
  // would land there.
  await digitar('9,99', 60);
  await pagina.keyboard.press('ArrowDown');
  const precos = Array.from({ length: 20 }, (_, i) => 30_25 + 100 * i);
  // The 13th item has no product yet: it stays for later and has no price field. There the price is typed slowly,
  // because digits typed fast outside a field count as a reader's.
  for (const [i, preco] of precos.entries())
    await digitar((preco / 100).toFixed(2).replace('.', ','), i === 12 ? 60 : 0);
  expect(await coluna('novo', 20)).toEqual(precos.map((preco, i) => (i === 12 ? 0 : preco)));
});

test('an older store says when the tables come, and still shows its products', async () => {
  const pagina = await (await perfil(MESA)).newPage();
  await parear(pagina, await controlar(origem, 'distrito')('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  await menu(pagina, 'pc-produtos');
  await texto(pagina, 'Esta tela chega com a atualização do servidor da loja (R82).');
  await pagina.click('text="Ver a lista de produtos"');
  await texto(pagina, 'Produtos encontrados');
});

test('the narrow menu does not cover the table that was chosen in it, and opens again when the mouse moves on in it', async () => {
  const pagina = await (await perfil(MESA)).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await comSenha(pagina, 'helena', '2580');
  await semAvisos(pagina);
  await pagina.click('.lateral [data-acao="pc-produtos"]');
  const nome = pagina.locator('.fileira [data-coluna="nome"]').first();
  await nome.waitFor();
  const coberto = () =>
    nome.evaluate(n => {
      const { x, y } = n.getBoundingClientRect();
      return document.elementFromPoint(x + 2, y + 2)?.closest('.lateral') !== null;
    });
  expect(await coberto()).toBe(false);
  await pagina.hover('.lateral [data-acao="pc-compras"]');
  expect(await coberto()).toBe(true);
});
