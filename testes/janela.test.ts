import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { lido, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const { perfil } = await abrirNavegador();

const entrar = async () => {
  const contexto = await perfil({ ...CELULAR, permissions: ['clipboard-read', 'clipboard-write'] });
  const pagina = await contexto.newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  return pagina;
};
const comLetras = (pagina: Page, tamanho: string) =>
  pagina.evaluate(t => document.documentElement.style.setProperty('font-size', t), tamanho);
/** Changes the window as a phone's keyboard does, or a phone that is turned, and waits until the page has seen it. */
const medir = async (pagina: Page, width: number, height: number) => {
  await pagina.setViewportSize({ width, height });
  await pagina.evaluate(() => new Promise(r => requestAnimationFrame(() => requestAnimationFrame(r))));
};
/** Whether nothing covers the field, neither at its edges nor in its middle. */
const inteiro = (campo: Locator) =>
  campo.evaluate(c => {
    const { x, top, bottom } = c.getBoundingClientRect();
    return [top + 3, (top + bottom) / 2, bottom - 3].every(y => document.elementFromPoint(x + 14, y) === c);
  });

test('a number that was copied with what stood around it keeps its last digits', async () => {
  const pagina = await entrar();
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:CLIENTES');
  await toque(pagina, 'cli-cadastrar');
  const colado: Record<string, string> = {};
  for (const [campo, copiado] of [
    ['telefone', 'Telefone (WhatsApp): \u202a+55 (92) 99123-4567\u202c'],
    ['documento', 'CPF: 529.982.247-25'],
    ['cep', 'CEP: 69.000-000'],
    ['numero', '1,5'],
  ] as const) {
    await pagina.evaluate(t => navigator.clipboard.writeText(t), copiado);
    await pagina.focus(`[name="${campo}"]`);
    await pagina.keyboard.press('Control+V');
    colado[campo] = await pagina.inputValue(`[name="${campo}"]`);
  }
  expect(colado).toEqual({
    telefone: '+55 (92) 99123-4567',
    documento: '529982247-25',
    cep: '69000-000',
    numero: '1,5',
  });
});

test('above the keyboard a field is seen whole, whatever the letters; without one the bars stay', async () => {
  const pagina = await entrar();
  const tapados: string[] = [];
  const digitarEm = async (...campos: string[]) => {
    for (const letras of ['100%', '200%']) {
      await comLetras(pagina, letras);
      for (const [largura, altura, acima] of [
        [412, 860, 550],
        [360, 640, 320],
        [717, 512, 256],
        [960, 600, 300],
      ] as const)
        for (const nome of campos) {
          await medir(pagina, largura, altura);
          const campo = pagina.locator(`[name^="${nome}"]`);
          await campo.tap();
          await medir(pagina, largura, acima);
          if (!(await inteiro(campo))) tapados.push(`${nome}, ${letras}, ${largura} × ${acima}`);
        }
    }
    await comLetras(pagina, '');
    await medir(pagina, 412, 860);
  };

  await toque(pagina, 'pn-abrir');
  await lido(pagina);
  await toque(pagina, 'pn-ler');
  await texto(pagina, 'Nota baixada da SEFAZ pela chave.');
  await toque(pagina, 'pn-revisar');
  await digitarEm('venda', 'apres:');
  await toque(pagina, 'aba:vender');
  await pagina.fill('[name="q"]', 'arroz');
  await pagina.keyboard.press('Enter');
  await pagina.locator('[data-acao^="vender-mais:"]').first().click();
  await toque(pagina, 'vender-ver');
  await digitarEm('telefone', 'obs');
  expect(tapados).toEqual([]);

  // Enter leads to the next field, which the buttons would cover.
  await comLetras(pagina, '200%');
  const obs = pagina.locator('[name="obs"]');
  await pagina.tap('[name="telefone"]');
  await medir(pagina, 412, 550);
  await pagina.keyboard.press('Enter');
  await medir(pagina, 412, 550);
  expect(await inteiro(obs)).toBe(true);
  // Somebody reads further up: a browser's bar that comes back does not pull the page away.
  await pagina.evaluate(() => scrollTo(0, 0));
  await medir(pagina, 412, 494);
  expect(await pagina.evaluate(() => scrollY)).toBe(0);
  // Somebody turns the phone in the middle of a word, and then closes the keyboard.
  await medir(pagina, 860, 200);
  expect(await inteiro(obs)).toBe(true);
  await medir(pagina, 860, 390);

  await comLetras(pagina, '');
  for (const [largura, altura] of [
    [800, 280],
    [667, 375],
    [844, 390],
  ] as const) {
    await medir(pagina, largura, altura);
    const { y = 0, height = 0 } = (await pagina.locator('.nav').boundingBox()) ?? {};
    expect([largura, Math.round(y + height)]).toEqual([largura, altura]);
    // What the quote costs is in sight, however far it is scrolled.
    await pagina.evaluate(() => scrollTo(0, 0));
    expect([largura, await inteiro(pagina.getByRole('button', { name: 'Salvar orçamento' }))]).toEqual([largura, true]);
  }
});

test('a long status line leaves room for the next code above the keyboard, and is whole again after it', async () => {
  const pagina = await entrar();
  await comLetras(pagina, '200%');
  await toque(pagina, 'scanner');
  await toque(pagina, 'scan-precos');
  const codigo = pagina.locator('[name="codigo"]');
  await codigo.fill('2000001003039');
  await codigo.press('Enter');
  await toque(pagina, 'ajustar-preco');
  await pagina.fill('[name="preco"]', '22,50');
  await pagina.press('[name="preco"]', 'Enter');
  await pagina.click('[data-saida="depois"]');
  const linha = pagina.locator('.aviso > span', { hasText: 'até a etiqueta nova' });
  const inteira = () => linha.evaluate(l => l.scrollHeight === l.clientHeight);
  expect(await inteira()).toBe(true);
  await codigo.tap();
  await medir(pagina, 390, 534);
  expect([await inteiro(codigo), await inteira()]).toEqual([true, false]);
  // Whoever goes on typing sees the field again, wherever the page has moved it.
  await codigo.evaluate(c => scrollBy(0, c.getBoundingClientRect().top - 20));
  expect(await inteiro(codigo)).toBe(false);
  await pagina.keyboard.type('7');
  await expect.poll(() => inteiro(codigo)).toBe(true);
  await medir(pagina, 390, 844);
  expect(await inteira()).toBe(true);
  // On a smaller phone the line leaves room for the field without a keyboard too.
  await medir(pagina, 360, 640);
  const [aviso, barra] = [await pagina.locator('.aviso').boundingBox(), await pagina.locator('.nav').boundingBox()];
  expect((barra?.y ?? 0) - (aviso?.y ?? 0) - (aviso?.height ?? 0)).toBeGreaterThan(120);
  // On its side the phone still shows three lines of it: no sentence ends after the first half.
  await medir(pagina, 844, 390);
  expect(await linha.evaluate(l => l.clientHeight / parseFloat(getComputedStyle(l).lineHeight))).toBeGreaterThan(3);
});
