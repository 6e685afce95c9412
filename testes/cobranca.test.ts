/*
 * Takes a debt collector through the working day: opening it, receiving instalments, noting visits
 * and handing in the cash. The demo test covers the whole round; the other three disturb the local
 * store in the middle of a payment and check that the payment is neither lost nor doubled. The
 * receipt number tells who issued it: COB- comes from the store, PROV- from the phone while the
 * store gives no answer. The tests share one server, store control and browser, and start from
 * abrirPagina, which sets the clocks first.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { acertarRelogios, comecarACobrar, comSenha, lido, parear, porDedoNoSensor, texto, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

/** A Tuesday morning: nobody may be visited at night or on Sundays. */
const MANHA = '2026-03-10T09:30-04:00';

/**
 * The clocks are set on the context before it has a page, so the app sees the chosen morning from
 * its first script on.
 */
const abrirPagina = async () => {
  const contexto = await perfil();
  await acertarRelogios(contexto, loja, MANHA);
  return contexto.newPage();
};
/**
 * Searches before it taps, so the customer's row is in the list, and returns once the instalments
 * are shown. It expects to start from the list.
 */
const abrirCliente = async (pagina: Page, nome: string) => {
  await pagina.fill('[name="q"]', nome);
  await pagina.keyboard.press('Enter');
  await pagina.click(`[data-acao^="cb-cliente"]:has-text("${nome}")`);
  await pagina.waitForSelector('.parcelas');
};
/**
 * Receives what is chosen for one customer and returns the receipt number, for example COB-000001
 * from the heading "RECIBO COB-000001". The number has to be read before the tap on cb-proximo,
 * which leaves the receipt and goes back to the list for the next call.
 */
const receber = async (pagina: Page, nome: string) => {
  await abrirCliente(pagina, nome);
  // For a customer who is late, the late instalments are chosen already.
  if (await pagina.locator('.rodape [data-acao="cb-receber"]').isDisabled())
    // With a key, because a second tap on the same place so soon would count as a double one.
    await pagina.locator('[data-acao^="cb-sel"]').first().press('Enter');
  await toque(pagina, 'cb-receber');
  await pagina.click('.folha [type="submit"]');
  await texto(pagina, 'Próximo cliente');
  const numero = await pagina.locator('.papel h2').innerText();
  await toque(pagina, 'cb-proximo');
  return numero.replace('RECIBO ', '');
};
const confirmar = (pagina: Page) => pagina.click('.folha [type="submit"]');

test('demo: a round from the opened day to its accounts', async () => {
  const pagina = await abrirPagina();
  await pagina.goto(`${origem}/app/?demo=1&pessoa=cobrador`);
  await toque(pagina, 'entrar');
  await texto(pagina, 'Otávio · sua carteira');
  await toque(pagina, 'cb-dia');
  await toque(pagina, 'cb-abrir');
  await texto(pagina, 'Dia de cobrança aberto. Bom trabalho!');
  await toque(pagina, 'cb-carteira');

  await abrirCliente(pagina, 'Raimunda');
  await toque(pagina, 'cb-receber');
  await pagina.fill('[name="entregue"]', '900');
  await confirmar(pagina);
  await texto(pagina, 'O valor entregue é menor que o total.');
  await pagina.fill('[name="entregue"]', '1.000,00');
  // 1.000,00 less 88,79 makes a total of 911,21, which is why 900 was refused just before.
  await texto(pagina, 'Troco R$ 88,79');
  await confirmar(pagina);
  await texto(pagina, 'COB-000001 · baixa gravada na loja');
  // The wait starts before the tap, since a download that began earlier would go unnoticed.
  const baixado = pagina.waitForEvent('download');
  await toque(pagina, 'cb-recibo');
  expect((await baixado).suggestedFilename()).toBe('Recibo-COB-000001.pdf');
  await toque(pagina, 'cb-proximo');

  await abrirCliente(pagina, 'Adalberto');
  await toque(pagina, 'cb-receber');
  // With 911,21 in hand, 588,79 is left up to the limit, too little for this customer's sum. Pix
  // adds nothing to the cash.
  await texto(pagina, 'Dinheiro em mãos no limite (R$ 1.500,00): receba em Pix ou preste contas.');
  await toque(pagina, 'cb-forma:PIX');
  await confirmar(pagina);
  await toque(pagina, 'cb-proximo');

  await abrirCliente(pagina, 'Jucilene');
  await toque(pagina, 'cb-visita');
  // Two days after the Tuesday that the clocks were set to.
  await toque(pagina, 'cb-volta:2026-03-12');
  await confirmar(pagina);
  await texto(pagina, 'Visita registrada: voltar em 12/03.');
  await toque(pagina, 'cb-filtro:VOLTAR');
  await abrirCliente(pagina, 'Ednaldo');
  await toque(pagina, 'cb-marcar');
  await pagina.click('text="Gravar marcação"');
  await texto(pagina, 'GPS da casa · precisão ±8 m');

  await toque(pagina, 'cb-dia');
  await pagina.click('[data-acao^="cb-prestar"]');
  // Raimunda's 911,21 alone: Adalberto paid by Pix, and that money is not in the collector's
  // hands.
  expect(await pagina.inputValue('[name="declarado"]')).toBe('911,21');
  await confirmar(pagina);
  await texto(pagina, 'Contas prestadas. A loja confere o dinheiro na Dervona.');
  await toque(pagina, 'cb-mes');
  await texto(pagina, 'Aguardando conferência');
});

test('real store: without a signal cash is taken all the same, and each receipt arrives once', async () => {
  perdoar(/ERR_/);
  const pagina = await abrirPagina();
  // Set up before the pairing. This is what later lets a reload be followed by a tap on "entrar"
  // without a password.
  await porDedoNoSensor(pagina);
  await parear(pagina, await loja('convite', { para: 'cobrador' }));
  await comecarACobrar(pagina);
  expect(await receber(pagina, 'Hélio')).toBe('COB-000001');
  // These customers are opened while there is a signal: without one the app can only show what it has read.
  for (const nome of ['Patrícia', 'Construtora']) {
    await abrirCliente(pagina, nome);
    await pagina.click('header .volta');
  }

  // Two faults together: the store takes the next receipt but its answer is lost, and from then on
  // it is silent to everything until pararDeFalhar.
  await loja('falhar', { tipo: 'perder', caminho: '/v1/collections/me/receipts' });
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  expect(await receber(pagina, 'Patrícia')).toBe('PROV-0001');
  await texto(pagina, '1 a enviar');

  // The phone has closed the app in the background; the collector's fingerprint opens it again.
  await pagina.reload();
  await toque(pagina, 'entrar');
  await texto(pagina, '1 a enviar');
  await toque(pagina, 'cb-filtro:RECEBIDO');
  await abrirCliente(pagina, 'Patrícia');
  // One of three instalments was received before the reload, so two left shows that the phone kept
  // that receipt. The next two calls take both.
  expect(await pagina.locator('.parcela').count()).toBe(2);
  await pagina.click('header .volta');
  expect(await receber(pagina, 'Patrícia')).toBe('PROV-0002');
  expect(await receber(pagina, 'Patrícia')).toBe('PROV-0003');
  // Meanwhile the counter is paid one of the instalments that the phone has received and not yet reported.
  await loja('pagarNoBalcao', 'Patrícia Gonçalves de Oliveira');
  await toque(pagina, 'cb-dia');
  await pagina.click('[data-acao^="cb-prestar"]');
  // The accounts cannot be handed in while receipts wait on the phone, because the store does not
  // know that cash yet.
  await texto(pagina, 'Há recebimentos guardados no celular');

  await loja('pararDeFalhar');
  // The silence was the store's, and the browser never lost its connection, so it would not raise
  // this event by itself.
  await pagina.evaluate(() => dispatchEvent(new Event('online')));
  await pagina.getByText('a enviar').first().waitFor({ state: 'detached' });
  await texto(pagina, 'A loja recusou o recebimento de R$ 219,90 de Patrícia');
  // Hélio's 102.50 and two of Patrícia's three receipts. Her first reached the store although its
  // answer was lost, and sending it again adds no second entry. The one for the instalment paid at
  // the counter is refused.
  expect((await loja('recibosDeCobranca')).map(r => r.total)).toEqual(['102.50', '219.90', '219.90']);
  await lido(pagina);
  await pagina.click('[data-acao^="cb-prestar"]');
  // 102,50 + 219,90 + 219,90. The refused 219,90 is not part of it.
  expect(await pagina.inputValue('[name="declarado"]')).toBe('542,30');
  await confirmar(pagina);
  await texto(pagina, 'Contas prestadas.');
});

test('real store: a collector whose login ends at "Confirmar" gets the receipt after the next login', async () => {
  const pagina = await abrirPagina();
  await parear(pagina, await loja('convite', { para: 'cobrador' }));
  await comecarACobrar(pagina);
  await abrirCliente(pagina, 'Hélio');
  await toque(pagina, 'cb-receber');
  // The login ends after the sheet is open, so the confirmation is what runs into it.
  await loja('encerrarSessoes');
  await confirmar(pagina);
  await texto(pagina, 'Sua entrada venceu.');
  await lido(pagina);
  await comSenha(pagina, 'cobrador');
  // Nobody confirms again after the login. The first number of the series shows that a single
  // receipt was made.
  await texto(pagina, 'COB-000001 · baixa gravada na loja');
});

test('real store: an app that dies at "Recebendo…" has the receipt as soon as it is open again', async () => {
  perdoar(/ERR_/);
  const pagina = await abrirPagina();
  await porDedoNoSensor(pagina);
  await parear(pagina, await loja('convite', { para: 'cobrador' }));
  await comecarACobrar(pagina);
  await abrirCliente(pagina, 'Hélio');
  await toque(pagina, 'cb-receber');
  await loja('falhar', { tipo: 'prender', vezes: 'sempre' });
  // Waits for a request whose body, not its address, names the receipts. It is set up before the
  // tap so that a quick request is not overlooked.
  const saiu = pagina.waitForRequest(r => r.postData()?.includes('/receipts') === true);
  await confirmar(pagina);
  // Reloading before the request has left would test another case: a payment that was never sent.
  await saiu;
  await pagina.reload();
  await toque(pagina, 'entrar');
  await texto(pagina, 'Este recebimento já tinha sido feito: faltava mostrar o recibo.');
  // The store still holds its answers back, so the receipt shown bears the phone's own number.
  await texto(pagina, 'PROV-0001');
});
