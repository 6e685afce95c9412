/*
 * Plays stock counting and price changes in a browser, first in the demo and then in a local store
 * that the tests can disturb. The server, the store's control and the browser start once, and the
 * tests below share them. A test enters through `entrarNaDemo` or `entrarNaLoja`, picks a job with
 * `comecar`, and then types or scans codes. `loja` works behind the page's back: it makes
 * invitations, breaks answers, cuts the connection and decides requests.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { bipar, comSenha, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

const comecar = async (pagina: Page, acao: 'scan-contagem' | 'scan-precos') => {
  await toque(pagina, 'scanner');
  await toque(pagina, acao);
};
/**
 * Takes whatever the field accepts: a barcode, a short code such as 000101, or part of a name such
 * as "cerveja", which leads to a choice.
 */
const digitarCodigo = async (pagina: Page, codigo: string) => {
  await pagina.fill('[name="codigo"]', codigo);
  await pagina.keyboard.press('Enter');
};
/** What the count holds, as "product quantity". */
const contados = async (pagina: Page) =>
  (await pagina.locator('.contagens li').allInnerTexts()).map(t => t.replace(/\s+/g, ' '));
/**
 * `saida` picks the button that ends the change, and that button is clicked after the price has
 * been submitted: "depois" leaves the label for later, "trocada" says it is already changed.
 */
const mudarPreco = async (pagina: Page, preco: string, saida: string) => {
  await toque(pagina, 'ajustar-preco');
  await pagina.fill('[name="preco"]', preco);
  await pagina.click('.folha [type="submit"]');
  await pagina.click(`[data-saida="${saida}"]`);
};

const entrarNaDemo = async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  return pagina;
};

/**
 * `para` is both whom the invitation is for and who signs in. Waiting for the bar means that the
 * caller's first tap finds the app open.
 */
const entrarNaLoja = async (para: string) => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite', { para }));
  await comSenha(pagina, para);
  await pagina.waitForSelector('.nav');
  return pagina;
};

test('demo: a sector is counted with the camera, by code and by name, corrected and handed in', async () => {
  const pagina = await entrarNaDemo();
  await comecar(pagina, 'scan-contagem');
  await toque(pagina, 'setor:c3');
  await toque(pagina, 'ler');
  await texto(pagina, 'Salvar e próximo');
  await toque(pagina, 'campo:un:1');
  await pagina.fill('[name="un"]', '7');
  // The first product was read with the camera, so the camera also reads the next one.
  await pagina.click('text="Salvar e próximo"');
  // The field going back from 7 to 1 shows that the next product has taken its place. A code typed
  // sooner could still meet the first one.
  await expect.poll(() => pagina.inputValue('[name="un"]')).toBe('1');

  await digitarCodigo(pagina, '12000001004043');
  await texto(pagina, 'Bipou a Caixa c/ 12');
  // A product that has just appeared takes no tap for a moment: the finger may still have been correcting the one
  // before.
  await pagina.waitForTimeout(600);
  // Measured once, because both taps must hit the same spot: the button may not move when the
  // total grows. The scanned case makes 12, so the taps give 24 and 36.
  const mais = await pagina.locator('[data-acao="campo:f:12:1"]').boundingBox();
  for (const total of ['= 24 UN', '= 36 UN']) {
    await pagina.touchscreen.tap((mais?.x ?? 0) + 20, (mais?.y ?? 0) + 20);
    await texto(pagina, total);
  }
  // Typing into the tapped field replaces the 3 that stood there: 1 × 12 = 12, where an appended
  // digit would give 13 or 31 cases.
  await pagina.tap('[name="f:12"]');
  await pagina.keyboard.type('1');
  await texto(pagina, '= 12 UN');
  await digitarCodigo(pagina, 'cerveja');
  // The beer is still the product at hand, so choosing it by name adds one unit to the case
  // already counted. With 4 units the sum is 12 + 4 = 16.
  await toque(pagina, 'coleta-escolher:000104');
  await expect.poll(() => pagina.inputValue('[name="un"]')).toBe('1');
  await pagina.fill('[name="un"]', '4');
  await texto(pagina, '1 CX × 12 + 4 UN');
  await pagina.click('text="Salvar e próximo"');
  await texto(pagina, '16 UN salvo.');
  // Newest first. The beans were never touched: the camera's reading gave them 1, and the next
  // code saved it.
  expect(await contados(pagina)).toEqual([
    'CERVEJA PILSEN FICTÍCIA LATA 350ML 16 un',
    'FEIJÃO CARIOCA FICTÍCIO 1KG 1 un',
    'CAFÉ TORRADO E MOÍDO FICTÍCIO 500G 7 un',
  ]);
  await toque(pagina, 'terminar-contagem');
  await toque(pagina, 'encerrar-setor');
  await texto(pagina, 'Sua contagem foi enviada.');
  await comecar(pagina, 'scan-contagem');
  await texto(pagina, '3 de 6 setores encerrados');
});

test('demo: a raised price waits for its label, a lowered one does not', async () => {
  const pagina = await entrarNaDemo();
  await comecar(pagina, 'scan-precos');
  await digitarCodigo(pagina, '2000001003039');
  await mudarPreco(pagina, '22,50', 'depois');
  await texto(pagina, 'No caixa continua R$ 19,90 até a etiqueta nova estar na gôndola');
  await toque(pagina, 'etiqueta-trocada');
  await texto(pagina, 'O caixa cobra R$ 22,50 agora. Faltam 2.');
  await texto(pagina, 'Preço R$ 22,50 / UN');
  // Going down from 22,50 to 18 needs no label, so the number of waiting prices stays at the 2
  // that were left before.
  await mudarPreco(pagina, '18', 'salvar');
  await texto(pagina, 'Preço R$ 22,50 → R$ 18,00: vale no caixa no próximo lançamento.');

  await toque(pagina, 'aba:inicio');
  await pagina.click('text="2 preços aguardando a etiqueta na gôndola"');
  await pagina.click('text="Confirmar todas: etiquetas trocadas à mão"');
  await toque(pagina, 'et-confirmar');
  await texto(pagina, 'Nenhum preço aguardando etiqueta');
});

test('real store: a barcode reader counts wherever the focus is, and lost answers lose no count', async () => {
  const pagina = await entrarNaLoja('dona');
  await semAvisos(pagina);
  perdoar(/ERR_/);
  await comecar(pagina, 'scan-contagem');
  // Listening starts before the tap, or the answer could pass unseen. The count's id is needed for
  // the path whose answers are to fail.
  const iniciada = pagina.waitForResponse(async r => (await r.text()).includes('countId'));
  await toque(pagina, 'setor:ferragens');
  const { countId } = (await (await iniciada).json()).data;
  await texto(pagina, 'Terminar minha contagem');
  const linhas = `/v1/app/collect/counts/${countId}/lines`;
  // Both failures are set before the first scan, so they meet the lines sent next. The totals
  // below must still be exact, with nothing lost and nothing counted twice.
  for (const tipo of ['perder', 'calar'] as const) await loja('falhar', { tipo, caminho: linhas });

  const [fita, caixaDeFitas, prego] = ['2000002003007', '12000002003007', '2000002005001'];
  const coletar = async (...codigos: string[]) => {
    for (const codigo of codigos) await bipar(pagina, codigo);
  };
  // Polled, because lines are saved after the scan, and sorted, because the product scanned last
  // moves the order.
  const contagem = (fitas: number, pregos: number) =>
    expect
      .poll(async () => (await contados(pagina)).sort())
      .toEqual([`FITA ISOLANTE ANTICHAMA 19MM X 20M PRETA ${fitas} un`, `PREGO 17X27 COM CABEÇA ${pregos} kg`]);
  // Tape 1 + 12 + 1 = 14, with the nails scanned in between.
  await coletar(fita, prego, caixaDeFitas, fita);
  await contagem(14, 1);

  await loja('ligar', false);
  await coletar(fita, fita, fita);
  await texto(pagina, `Ainda não contados: ${fita} × 3`);
  await loja('ligar', true);
  // This scan is taken as one of the three that are missing, not as a fourth: 3 become 2, and 14 +
  // 3 = 17 in the end.
  await coletar(fita);
  await texto(pagina, `Ainda não contados: ${fita} × 2`);
  await toque(pagina, 'ler-que-faltam');
  await contagem(17, 1);

  // What is typed is kept, and saved before the next product takes its place.
  await pagina.fill('[name="f:12"]', '0');
  // No case and 24 units replace the 17. The nails scanned next must first save this, and then add
  // their own 1.
  await pagina.fill('[name="un"]', '24');
  await coletar(prego);
  await contagem(24, 2);
  await toque(pagina, 'ajustar-preco');
  await pagina.fill('[name="preco"]', '1');
  // With the price sheet open the scan still goes to the count, and no digit of the code lands in
  // the price, which stays "1".
  await coletar(prego);
  await contagem(24, 3);
  expect(await pagina.inputValue('[name="preco"]')).toBe('1');
  await pagina.keyboard.press('Escape');
  await coletar(prego);
  await contagem(24, 4);
  await toque(pagina, 'terminar-contagem');
  await toque(pagina, 'encerrar-setor');
  await texto(pagina, 'Sua contagem foi enviada.');
});

test('real store: a price that needs a manager is changed once he has approved it', async () => {
  const pagina = await entrarNaLoja('estoquista');
  await comecar(pagina, 'scan-precos');
  await digitarCodigo(pagina, '000101');
  // Set up before the price is sent, since the answer that carries the request's id comes during
  // `mudarPreco`.
  const pedido = pagina.waitForResponse(async r => (await r.text()).includes('Alterar preço'));
  await mudarPreco(pagina, '41,90', 'trocada');
  await texto(pagina, 'Aguardando a aprovação do gerente pelo Aprovar…');
  const { requestId } = (await (await pedido).json()).data;
  // The approval is given while the page is already waiting, so the page has to learn of it
  // without a tap or a reload.
  await loja('decidirPedido', { id: requestId, aprovar: true });
  await texto(pagina, 'Preço R$ 38,90 → R$ 41,90 e etiqueta trocada à mão por Tainá Barbosa');
  await texto(pagina, 'R$ 41,90 / UN');
});
