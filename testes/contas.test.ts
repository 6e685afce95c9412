/*
 * Plays through the accounts-payable screen in a real browser, in two tests on the app's demo mode
 * and in one on a local store that can be told to swallow, delay or lose requests. The tests share
 * one server, one store control and one browser, but each opens a profile of its own. The helpers
 * follow a person's path: open the list, open a sheet, fill it in, submit it. The tests then read
 * messages, balances and the number of rows, because a bill or payment booked twice shows up
 * there. The date is set before the app opens, as the expected texts contain it.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { acertarRelogios, comSenha, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

/**
 * 15:00 UTC is still 28 October in the time zones of Brazil, so the messages can be expected to
 * say 28/10/2026.
 */
const AGORA = '2026-10-28T15:00:00Z';

/**
 * Waits for the first row, so the list must hold at least one bill. With an empty list this runs
 * into the timeout.
 */
const abrirContas = async (pagina: Page) => {
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:CONTAS_PAGAR');
  await pagina.waitForSelector('.contas li');
};
const preencher = async (pagina: Page, campos: Record<string, string>) => {
  for (const [nome, valor] of Object.entries(campos)) await pagina.fill(`.folha [name="${nome}"]`, valor);
};
const enviar = (pagina: Page) => pagina.click('.folha [type="submit"]');
/**
 * Ticks "paga" only after the fields are filled, so that a tick which cleared them would be
 * noticed. It returns right after the click on submit: the caller has to wait for the outcome.
 */
const lancar = async (pagina: Page, campos: Record<string, string>, paga = false) => {
  await toque(pagina, 'cp-nova');
  await preencher(pagina, campos);
  if (paga) await pagina.check('[name="paga"]');
  await enviar(pagina);
};
/**
 * Matches part of a row's text, so "Gás" finds "Gás do Bairro" too. The locator looks the rows up
 * again at each use, which is what lets the polls below see the list change.
 */
const linhas = (pagina: Page, credor: string) => pagina.locator('.contas li', { hasText: credor });
/**
 * Opens the sheet of the first matching row and fills it in, but does not submit. That leaves the
 * tests room to read the total, or to let the store change the bill, before they call enviar.
 */
const pagar = async (pagina: Page, credor: string, campos: Record<string, string>) => {
  await linhas(pagina, credor).first().getByText('Pagar').click();
  await preencher(pagina, campos);
};

test('demo: a rent in instalments, a bill paid already, and payments with a fine, a discount and in part', async () => {
  const contexto = await perfil();
  await contexto.clock.setSystemTime(AGORA);
  const pagina = await contexto.newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await abrirContas(pagina);
  await texto(pagina, 'Dia mais pesado: 28/10 · R$ 1.250,00');

  await toque(pagina, 'cp-nova');
  await preencher(pagina, { nome: 'Garagem Central', valor: '10.000', vencimento: '2026-10-31' });
  // A tap on a number that the app has filled in selects it, so that typing replaces it.
  await pagina.tap('[name="parcelas"]');
  await pagina.keyboard.type('12');
  // Submitted without a description on purpose. The refusal must leave the sheet and its other
  // fields as they are, since only the description is added before the second try.
  await enviar(pagina);
  await texto(pagina, 'Diga o que é a conta');
  await preencher(pagina, { descricao: 'Aluguel da garagem' });
  await enviar(pagina);
  await texto(pagina, '12 parcelas lançadas.');
  await expect.poll(() => linhas(pagina, 'Garagem').count()).toBe(12);
  // 10.000,00 in 12 parts is 833,33 each, which makes 9.999,96. The missing 0,04 goes to the last
  // one: 833,37. Eleven months after 31/10 comes a September with 30 days, so the due date moves
  // to 30/09.
  expect(await linhas(pagina, 'Garagem').last().innerText()).toMatch(/12\/12\s+vence 30\/09[\s\S]*R\$ 833,37/);

  // Ticking "paga" shows other fields; what was typed stays.
  await lancar(pagina, { nome: 'Luz do Vale', descricao: 'Setembro', valor: '90' }, true);
  await texto(pagina, 'Conta lançada e paga em 28/10/2026.');

  // The longer name picks the demo's own bill, not the one just entered as "Luz do Vale". No
  // fields are given, so the amount proposed by the app stays: 1.250,00, and 2,50 of fine makes
  // 1.252,50.
  await pagar(pagina, 'Luz do Vale Energia', {});
  await pagina.tap('[name="juros"]');
  await pagina.keyboard.type('2,5');
  expect(await pagina.innerText('[data-r="cp-total"]')).toBe('R$ 1.252,50');
  await enviar(pagina);
  await texto(pagina, 'Pagamento de R$ 1.252,50 registrado em 28/10/2026.');
  await pagar(pagina, 'Rezende', { desconto: '50' });
  await enviar(pagina);
  await texto(pagina, 'Pagamento de R$ 600,00 registrado');
  // What was typed for one bill is not left for the next.
  await pagar(pagina, 'Fibra Veloz', { valor: '100' });
  expect(await pagina.innerText('[data-r="cp-total"]')).toBe('R$ 100,00');
  await enviar(pagina);
  // 189,90 less the 100,00 paid leaves 89,90.
  await expect.poll(() => linhas(pagina, 'Fibra Veloz').innerText()).toMatch(/parcial[\s\S]*R\$ 89,90/);

  await toque(pagina, 'cp-aba:PAGAS');
  // These are the amounts of the bills, not of the payments: 1.250,00 without the fine of 2,50,
  // and 650,00 where 600,00 was paid after a discount of 50,00. The bill paid in part is not among
  // them. The sort goes by text, which is why 90,00 comes last.
  await expect
    .poll(async () => (await pagina.locator('.contas li .fim b').allInnerTexts()).sort())
    .toEqual(['R$ 1.198,30', 'R$ 1.250,00', 'R$ 650,00', 'R$ 650,00', 'R$ 90,00']);
});

test('real store: lost answers, double taps and a reload leave each bill and each payment there once', async () => {
  perdoar(/ERR_|Failed to load/);
  const contexto = await perfil();
  await acertarRelogios(contexto, loja, AGORA);
  let pagina = await contexto.newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  await abrirContas(pagina);
  const TITULOS = '/v1/finance/titles';

  // The first request never arrives; the second does, and its answer gets lost.
  const gas = { nome: 'Gás do Bairro', descricao: 'Botijões', valor: '90', parcelas: '3' };
  await loja('falhar', { tipo: 'calar', caminho: `POST ${TITULOS}` });
  await lancar(pagina, gas);
  await pagina.waitForSelector('.folha .erro');
  await toque(pagina, 'fechar-folha');
  // Before ten seconds have passed the app would not send it again: the store might still be working on it.
  await contexto.clock.fastForward(10_000);
  await loja('falhar', { tipo: 'perder', caminho: `POST ${TITULOS}` });
  await lancar(pagina, gas);
  await texto(pagina, '3 parcelas lançadas. A resposta da loja se perdeu');
  // Six rows here would mean that both attempts had been booked.
  await expect.poll(() => linhas(pagina, 'Gás do Bairro').count()).toBe(3);

  // The app is closed while the store books this bill. All that it knows afterwards is the draft that it kept.
  const frete = { nome: 'Frete do Zé', descricao: 'Entrega', valor: '45,50' };
  await loja('falhar', { tipo: 'demorar', ms: 500, caminho: `POST ${TITULOS}` });
  // The wait has to be in place before the tap, or the request could pass unheard. It looks in the
  // body because the store's route travels there.
  await Promise.all([
    pagina.waitForRequest(r => r.postData()?.includes('installments') === true),
    lancar(pagina, frete, true),
  ]);
  await pagina.close();
  // A new page of the same context shares its storage, so the kept draft is still there. Entering
  // the same bill again must then lead to one row, not two.
  pagina = await contexto.newPage();
  await pagina.goto(`${origem}/app/`);
  await comSenha(pagina);
  await abrirContas(pagina);
  await lancar(pagina, frete, true);
  await texto(pagina, 'Conta lançada e paga em 28/10/2026.');
  await toque(pagina, 'cp-aba:PAGAS');
  await expect.poll(() => linhas(pagina, 'Frete do Zé').count()).toBe(1);

  await toque(pagina, 'cp-aba:AVENCER');
  const titleId = (await linhas(pagina, 'Gás').first().getAttribute('data-de')) ?? '';
  await loja('falhar', { tipo: 'perder', caminho: `${TITULOS}/${titleId}/settle` });
  await pagar(pagina, 'Gás', { valor: '10' });
  await pagina.dblclick('.folha [type="submit"]');
  await texto(pagina, 'Sem confirmação da loja. A conta tem um pagamento de R$ 10,00 em 28/10/2026');
  // 30,00 less one payment of 10,00. Had both clicks counted, 10,00 would be left.
  await expect.poll(() => linhas(pagina, 'Gás').first().innerText()).toMatch(/parcial[\s\S]*R\$ 20,00/);

  // Somebody else pays a part at the same moment. The second tap of a double one must not confirm the new balance,
  // which nobody has read yet.
  await pagar(pagina, 'Gás', { valor: '5' });
  // Books 5 behind the open sheet, which still shows 20,00. The balance becomes 15,00, and would
  // drop to 10,00 if the second tap went through.
  await loja('pagarConta', { titleId, valor: '5' });
  await enviar(pagina);
  await pagina.waitForTimeout(150);
  // "force" skips the checks that would make the click wait for a button that is disabled or
  // covered, so the tap comes when a hasty finger would make it.
  await pagina.click('.folha [type="submit"]', { force: true });
  await texto(pagina, 'Outro pagamento entrou nesta conta: o saldo agora é R$ 15,00.');
  await toque(pagina, 'fechar-folha');

  await pagar(pagina, 'Gás', {});
  await loja('pagarConta', { titleId });
  await enviar(pagina);
  await texto(pagina, 'Esta conta já está paga.');
  await toque(pagina, 'fechar-folha');
  await expect.poll(() => linhas(pagina, 'Gás').count()).toBe(2);
});

test('with letters twice as large the narrowest phone shows every amount whole', async () => {
  const contexto = await perfil({ ...CELULAR, viewport: { width: 360, height: 740 } });
  await contexto.clock.setSystemTime(AGORA);
  const pagina = await contexto.newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await pagina.evaluate(() => {
    document.documentElement.style.fontSize = '200%';
  });
  await abrirContas(pagina);
  // A page wider than the viewport could be pushed sideways, and amounts would stand partly off
  // the screen.
  expect(await pagina.evaluate(() => document.documentElement.scrollWidth)).toBe(360);
  await pagar(pagina, 'Luz do Vale', { valor: '123.456,78' });
  expect(await pagina.locator('.folha').evaluate(f => f.scrollWidth - f.clientWidth)).toBe(0);
});
