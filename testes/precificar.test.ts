import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { CHAVES } from '../loja-local/dados/notas.ts';
import { abrirNavegador, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

/** The field that has the focus, its value, and the selected text that the next key would replace. */
const noTeclado = (pagina: Page) =>
  pagina.evaluate(() => {
    const campo = document.activeElement;
    return campo instanceof HTMLInputElement && [campo.name, campo.value, getSelection()?.toString()];
  });

test('demo: an invoice is read with the camera and priced without leaving the keyboard', async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await toque(pagina, 'pn-abrir');
  // A second tap so soon would count as part of a double one.
  await pagina.waitForTimeout(350);
  await toque(pagina, 'pn-ler');
  await texto(pagina, 'Nota baixada da SEFAZ pela chave.');
  await toque(pagina, 'pn-revisar');

  await pagina.tap('[name="markup"]');
  await pagina.keyboard.type('40');
  expect(await pagina.inputValue('[name="venda"]')).toBe('9,09');
  await pagina.keyboard.press('Enter');
  expect(await noTeclado(pagina)).toEqual(['markup', '46,6', '46,6']);
  // Without this pause the next Enter would count as the first one, pressed twice.
  await pagina.waitForTimeout(300);
  // Held down, the key presses once.
  await pagina.keyboard.down('Enter');
  await pagina.keyboard.down('Enter');
  await pagina.keyboard.up('Enter');
  await texto(pagina, '3 de 8');

  // After the person has closed the phone's keyboard, it does not open again by itself.
  await pagina.setViewportSize({ width: 390, height: 560 });
  // Waits for two frames: a busy machine might otherwise apply both sizes in one, and the page would notice neither.
  await pagina.evaluate(() => new Promise(r => requestAnimationFrame(() => requestAnimationFrame(r))));
  await pagina.setViewportSize({ width: 390, height: 844 });
  await expect.poll(() => noTeclado(pagina)).toBe(false);
  const manter = await pagina.locator('[data-acao="pn-manter"]').boundingBox();
  const [x, y] = [(manter?.x ?? 0) + 20, (manter?.y ?? 0) + 20];
  await pagina.touchscreen.tap(x, y);
  await pagina.touchscreen.tap(x, y);
  await texto(pagina, '4 de 8');
  expect(await noTeclado(pagina)).toBe(false);
  // Held down, Esc goes one step back: two would drop the invoice.
  await pagina.keyboard.down('Escape');
  await pagina.keyboard.down('Escape');
  await pagina.keyboard.up('Escape');
  await toque(pagina, 'pn-item:6');
  await toque(pagina, 'pn-escolher');
  await pagina.fill('[name="termo"]', 'café');
  await pagina.keyboard.press('Enter');
  await pagina.click('[data-acao^="pn-ligar:"]');
  await texto(pagina, 'Produto ligado');
  await pagina.fill('[name="venda"]', '6,40');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'Esse preço fica ABAIXO do custo da nota.');
  await toque(pagina, 'pn-confirmar-queda');
  await toque(pagina, 'pn-voltar-nota');
  await toque(pagina, 'pn-terminar');
  await pagina.click('text="Salvar 4 preço(s)"');
  await texto(pagina, '3 preços novos, 1 mantido. 1 sobe só depois da troca da etiqueta; 2 baixaram e já valem.');
  const [pdf] = await Promise.all([pagina.waitForEvent('download'), toque(pagina, 'pn-pdf')]);
  expect(pdf.suggestedFilename()).toBe('Precificar-NF-45812.pdf');
});

test('real store: neither a reload nor a lost answer loses a decision, and the manager approves once', async () => {
  perdoar(/ERR_/);
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite', { para: 'estoquista' }));
  await comSenha(pagina, 'estoquista');
  await texto(pagina, '12 preços aguardando a etiqueta na gôndola');
  await toque(pagina, 'pn-abrir');
  await pagina.fill('[name="chave"]', CHAVES.sessenta);
  await pagina.keyboard.press('Enter');
  await toque(pagina, 'pn-revisar');
  const precificar = async (preco: string) => {
    await pagina.fill('[name="venda"]', preco);
    await pagina.keyboard.press('Enter');
  };
  // The first item stands on the last line too: both have the price that was decided last.
  await precificar('13,50');
  await precificar('14,90');
  await texto(pagina, '3 de 60');

  await pagina.reload();
  await comSenha(pagina, 'estoquista');
  await toque(pagina, 'pn-abrir');
  await texto(pagina, '2 de 60 revisados');
  await toque(pagina, 'pn-item:60');
  expect(await pagina.inputValue('[name="venda"]')).toBe('13,50');
  await precificar('13,90');
  await toque(pagina, 'pn-voltar-nota');
  await toque(pagina, 'pn-terminar');

  await loja('falhar', { tipo: 'perder', caminho: '/v1/app/pricing/notes/centro-nf-000020860/prices' });
  const pedido = pagina.waitForResponse(async r => r.ok() && (await r.text()).includes('Precificar pela nota 20860'));
  await pagina.click('text="Salvar 3 preço(s)"');
  const { requestId } = (await (await pedido).json()).data;
  await loja('decidirPedido', { id: requestId, aprovar: true });
  await pagina.locator('.erro').waitFor();
  await pagina.click('text="Salvar 3 preço(s)"');
  await texto(pagina, '2 preços novos, 0 mantidos. 1 sobe só depois da troca da etiqueta; 1 baixou e já vale.');

  await toque(pagina, 'aba:inicio');
  await texto(pagina, '13 preços aguardando a etiqueta na gôndola');
  await toque(pagina, 'scanner');
  await toque(pagina, 'scan-precos');
  await pagina.fill('[name="codigo"]', '2000002003007');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'R$ 12,90 / UN');
});

test('real store: two people price one invoice, and nobody puts back what the other has changed', async () => {
  const abrir = async (pagina: Page) => {
    await pagina.fill('[name="chave"]', CHAVES.sessenta);
    await pagina.keyboard.press('Enter');
    await texto(pagina, 'de 60 revisados');
  };
  const entrar = async (para: string) => {
    const pagina = await (await perfil()).newPage();
    await parear(pagina, await loja('convite', { para }));
    await comSenha(pagina, para);
    await semAvisos(pagina);
    await toque(pagina, 'pn-abrir');
    await abrir(pagina);
    return pagina;
  };
  const decidir = async (pagina: Page, item: number, preco: string) => {
    await toque(pagina, `pn-item:${item}`);
    await pagina.fill('[name="venda"]', preco);
    await pagina.click('text="Salvar e próximo"');
    await toque(pagina, 'pn-voltar-nota');
  };
  const precificar = async (pagina: Page, item: number, preco: string) => {
    await decidir(pagina, item, preco);
    await toque(pagina, 'pn-terminar');
    await pagina.click('text="Salvar 1 preço(s)"');
    await texto(pagina, '1 preço novo');
    await toque(pagina, 'pn-nova');
    await abrir(pagina);
  };
  const dona = await entrar('dona');
  await precificar(dona, 2, '17,50');
  const gerente = await entrar('gerente');
  await precificar(gerente, 2, '22,00');
  // On the owner's page her price of item 2 still counts as decided. She must not send it again: the manager has
  // changed it since.
  await texto(dona, '1 de 60 revisados');
  await decidir(dona, 3, '18,50');
  await toque(dona, 'pn-terminar');
  await texto(dona, 'Salvar 1 preço(s)');
  await precificar(gerente, 3, '19,90');
  await dona.click('text="Salvar 1 preço(s)"');
  await texto(dona, 'hoje R$ 19,90. Confira e salve de novo.');
  await texto(dona, 'R$ 19,90 →');
  // Without this pause the tap would count as made before anybody could read that.
  await dona.waitForTimeout(600);
  await dona.click('text="Salvar 1 preço(s)"');
  await texto(dona, '1 preço novo');

  await toque(gerente, 'pn-nova');
  await abrir(gerente);
  const linha = (item: number) => gerente.locator(`[data-acao="pn-item:${item}"]`);
  await linha(2).getByText('venda R$ 22,00').waitFor();
  await linha(3).getByText('venda R$ 18,50').waitFor();

  // Decisions that were not saved go with the login: they show costs, which the next person may not be allowed to see.
  const guardado = () => gerente.evaluate(() => JSON.stringify(sessionStorage));
  await decidir(gerente, 4, '98,70');
  expect(await guardado()).toContain('98.70');
  await toque(gerente, 'aba:inicio');
  await toque(gerente, 'sair');
  await toque(gerente, 'sair-confirmar');
  expect(await guardado()).not.toContain('98.70');
});
