import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { comSenha, lido, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
// This store has so few customers that all who are late stand in one list.
const loja = controlar(origem, 'distrito');
const { perfil, perdoar } = await abrirNavegador();
const BAIXA = '/v1/finance/titles/settle-batch';

const pagar = async (pagina: Page, valor: string) => {
  await pagina.fill('[name="rc-valor"]', valor);
  await toque(pagina, 'cr-confirmar');
};
const abrirCliente = async (pagina: Page, nome: string) => {
  await pagina.click(`[data-acao^="cr-receber:"]:has-text("${nome}")`);
  await pagina.waitForSelector('[name="rc-valor"]');
};
const recibo = (pagina: Page) => pagina.locator('.cred-papel').innerText();

test('demo: from the alert on the Home to the receipt on a pocket printer', async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(
    `${origem}/app/?demo=1&novo=600000&bt=1&crediario=banco&conceder=inicio.crediario,crediario.receber`,
  );
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  await toque(pagina, 'cr-lista:ATRASO');
  await toque(pagina, 'cr-dia:10');
  await abrirCliente(pagina, 'EDNA BATISTA');
  await pagina.getByText('PT-210 · Bluetooth').click();
  await pagina.getByText('3/3').click();
  await toque(pagina, 'cr-inteiro');
  // Enter only closes the phone's keyboard here: it must not send the payment.
  await pagina.fill('[name="rc-valor"]', '100');
  await pagina.press('[name="rc-valor"]', 'Enter');
  await texto(pagina, 'Baixa parcial: na 3/3 ficam');
  await pagina.click('text="Receber R$ 100,00 (parcial)"');
  await texto(pagina, 'Recibo impresso na impressora Bluetooth.');
  expect(await recibo(pagina)).toMatch(/^MERCADO BOM PREÇO\n[\s\S]*VALOR PAGO +R\$ 100,00/);
  await pagina.click('text="Voltar ao crediário"');
  await texto(pagina, 'Dia 10 · 1 parcela');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:CLIENTES');
  await toque(pagina, 'cr-painel');
  await texto(pagina, '6 abertos');
});

test('real store: what the customer paid is booked once, whatever happens to the answers', async () => {
  const contexto = await perfil();
  await contexto.clock.install();
  const pagina = await contexto.newPage();
  perdoar(/ERR_/);
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  await toque(pagina, 'olho');
  await toque(pagina, 'cr-lista:ATRASO');
  await texto(pagina, 'R$ 100,00 em atraso');
  await abrirCliente(pagina, 'Hélio Marcondes');
  // R$ 100 and 15 days of charges: R$ 102,50.
  await pagina.getByText('Caixa 002 · 80 mm').click();
  await loja('falhar', { tipo: 'perder', caminho: BAIXA });
  await pagar(pagina, '32,50');
  await texto(pagina, 'R$ 32,50 sem confirmação da loja.');
  await toque(pagina, 'cr-imprimir');
  await texto(pagina, 'Recibo na fila do Caixa 002.');
  expect(await recibo(pagina)).toMatch(
    /· APP-\n[\s\S]*Fica nesta parcela +R\$ 70,00[\s\S]*Saldo do cliente +R\$ 270,00/,
  );
  await pagina.click('text="Voltar ao crediário"');
  await texto(pagina, 'R$ 70,00 em atraso');

  // The next payment never reaches the store, and is sent again.
  await abrirCliente(pagina, 'Hélio Marcondes');
  await loja('falhar', { tipo: 'calar', caminho: BAIXA });
  await pagar(pagina, '20');
  await texto(pagina, 'Confira se foi feito antes de repetir.');
  await lido(pagina);
  // Before ten seconds have passed the app would not send it again: the store might still be working on it.
  await contexto.clock.fastForward(10_000);
  await toque(pagina, 'cr-confirmar');
  await texto(pagina, 'Recebido R$ 20,00');
  expect(await recibo(pagina)).toMatch(/· APP-\w{6}\n[\s\S]*Fica nesta parcela +R\$ 50,00/);
  await pagina.click('text="Voltar ao crediário"');

  // The page is reloaded while the store books a payment. After the login the app tells what became of it.
  await abrirCliente(pagina, 'Hélio Marcondes');
  await loja('falhar', { tipo: 'demorar', ms: 500, caminho: BAIXA });
  await Promise.all([pagina.waitForRequest(r => r.postData()?.includes(BAIXA) === true), pagar(pagina, '10')]);
  await pagina.reload();
  await comSenha(pagina);
  await texto(pagina, 'R$ 10,00 de Hélio Marcondes sem confirmação da loja.');
  await toque(pagina, 'cr-lista:ATRASO');
  await texto(pagina, 'R$ 40,00 em atraso');

  // The person logs out while the app is still comparing the instalments with the store's: the payment is booked all
  // the same.
  await abrirCliente(pagina, 'Hélio Marcondes');
  await loja('falhar', { tipo: 'demorar', ms: 1500, caminho: '/v1/pdv/receivables/customers/distrito-c-00003' });
  await pagar(pagina, '10');
  await toque(pagina, 'sair');
  await toque(pagina, 'sair-confirmar');
  await comSenha(pagina);
  await toque(pagina, 'cr-lista:ATRASO');
  await texto(pagina, 'R$ 30,00 em atraso');
});
