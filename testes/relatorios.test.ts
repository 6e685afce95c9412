/*
 * Drives the built app's reports and purchase requests in a real browser and compares what the
 * screen says with exact figures. One server and one browser serve the whole run, while the tests
 * take separate profiles from `perfil`. Demo tests go in through a `demo=1` address and need no
 * pairing. Tests against a store first set the clocks, then pair with an invite, log in with a
 * password and dismiss notices, in that order. The function from `controlar` then acts behind the
 * page's back, by silencing the store or closing a request. The expected amounts depend on the
 * fixed date in `AGORA`.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { acertarRelogios, comSenha, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const { perfil, perdoar } = await abrirNavegador();

const AGORA = '2026-10-28T15:00:00Z';

const abrir = async (pagina: Page, relatorio: string) => {
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:RELATORIOS');
  await toque(pagina, relatorio);
};
const enviar = async (pagina: Page, form: string, campos: Record<string, string>) => {
  // Fields are filled in the order of the object's keys, and each key must equal the `name` of an
  // input inside that form. Nothing is sent before the last one is filled.
  for (const [nome, valor] of Object.entries(campos))
    await pagina.fill(`[data-form="${form}"] [name="${nome}"]`, valor);
  await pagina.click(`[data-form="${form}"] [type="submit"]`);
};
/**
 * Returns a polling assertion, not text: the caller must await the matcher, which reads the main
 * area again until it matches or time runs out. That lets a tap be followed directly by the
 * expected result.
 */
const corpo = (pagina: Page) => expect.poll(() => pagina.innerText('main'));

/** Opens the demo with the cash flow report in this model. */
const abrirDemo = async (modelo: 1 | 2) => {
  const contexto = await perfil();
  // The time is set before the page exists, so the app's first script already sees it.
  await contexto.clock.setSystemTime(AGORA);
  const pagina = await contexto.newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000&fluxo=${modelo}`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  return pagina;
};

test('demo: what customers asked for is bought or discarded, and the list stands where it was left', async () => {
  const pagina = await abrirDemo(1);
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:PEDIDO_COMPRAS');
  // A locator is looked up anew at each use, so this one still works after the list has been left
  // and drawn again.
  const vela = pagina.locator('button', { hasText: 'VELA DE SETE DIAS' });
  await vela.scrollIntoViewIfNeeded();
  const altura = await pagina.evaluate(() => scrollY);
  // Without a list that is really scrolled, the later comparison would prove nothing: 0 would
  // equal 0.
  expect(altura).toBeGreaterThan(200);
  await vela.click();
  await texto(pagina, '2 pedidos em aberto');
  expect(await pagina.evaluate(() => scrollY)).toBe(0);
  await toque(pagina, 'pc-voltar');
  await expect.poll(() => pagina.evaluate(() => scrollY)).toBe(altura);

  await vela.click();
  await toque(pagina, 'pc-descartar');
  await pagina.fill('[name="outro"]', 'ninguém mais fabrica');
  // A tap on a fixed reason clears the typed one.
  await toque(pagina, 'pc-motivo:Fornecedor não tem');
  expect(await pagina.inputValue('[name="outro"]')).toBe('');
  await pagina.click('.folha [type="submit"]');
  await texto(pagina, 'VELA DE SETE DIAS: 2 pedidos descartados (Fornecedor não tem).');
  await pagina.click('text="CARVÃO VEGETAL 3KG"');
  await toque(pagina, 'pc-atender');
  await texto(pagina, '9 pedidos marcados como comprado/atendido.');
  await corpo(pagina).toMatch(/Pedidos · 8 produtos/);
});

test('demo: the same money in both models, hidden at first, and for two typed dates', async () => {
  const pagina = await abrirDemo(1);
  await abrir(pagina, 'rl-fluxo');
  // `[\s\S]+` is used because the text runs over several lines, which a dot would not cross. The
  // bullets must stand where the amount appears after the tap on `olho`.
  await corpo(pagina).toMatch(/28\/10\/2026 · 2 turnos · 65 vendas[\s\S]+Total geral\s+R\$ •••••/);
  await toque(pagina, 'olho');
  await corpo(pagina).toMatch(/Total geral\s+R\$ 3\.157,20/);
  await toque(pagina, 'fx-periodo:DATAS');
  // Date inputs are filled in year-month-day form, while the page shows day/month/year. Both ends
  // count, so 22 to 28 October covers seven days.
  await enviar(pagina, 'fx-datas', { de: '2026-10-22', ate: '2026-10-28' });
  await corpo(pagina).toMatch(/22\/10\/2026 a 28\/10\/2026[\s\S]+Total geral\s+R\$ 22\.100,40/);

  const outra = await abrirDemo(2);
  await abrir(outra, 'rl-fluxo');
  await toque(outra, 'olho');
  // The card is a button, but a tap on the help mark in it only opens the help text.
  await outra.click('section:has-text("Entrou") summary');
  await texto(outra, 'Só o dinheiro recebido de verdade');
  expect(await outra.locator('.folha').count()).toBe(0);
  // By default a click lands in the middle of an element. The position, counted from the section's
  // top left corner, picks the spot instead.
  await outra
    .locator('section:has-text("Entrou")')
    .first()
    .click({ position: { x: 300, y: 20 } });
  await texto(outra, 'Taxa da maquininha · à parte');
  await toque(outra, 'fechar-folha');
  // The button stands at the foot of the summary; the page that it opens begins at its top.
  await toque(outra, 'fd-visao:caixa');
  await texto(outra, 'Caixa 001 · Bruna');
  expect(await outra.evaluate(() => scrollY)).toBe(0);
  await toque(outra, 'fd-visao:dia');
  await toque(outra, 'fd-periodo:QUINZE');
  // The row for one day adds up: 31,700 less 8,730 leaves 22,970.
  await corpo(outra).toMatch(/28\/10 qua\s+31\.700\s+8\.730\s+22\.970[\s\S]+15 dias/);
});

test('demo: a period summary over a range tapped in the calendar, and the movements of a product', async () => {
  const pagina = await abrirDemo(1);
  await abrir(pagina, 'rl-resumo');
  await toque(pagina, 'rp-calendario');
  // The clock stands in October, so one step back brings up September, where the next tap finds
  // its day.
  await toque(pagina, 'rp-mes:-1');
  await toque(pagina, 'rp-dia:2026-09-10');
  await toque(pagina, 'rp-ver');
  await toque(pagina, 'olho');
  await corpo(pagina).toMatch(/10\/09\/2026 · quinta[\s\S]+R\$ 15\.310,41[\s\S]+Resultado[\s\S]+R\$ 3\.102,33/);
  await toque(pagina, 'rp-semcusto');
  await texto(pagina, 'Sem custo · 3');
  await toque(pagina, 'fechar-folha');

  await abrir(pagina, 'rl-kardex');
  // A typing mistake, corrected before the store has answered.
  for (const termo of ['aroz', 'arroz']) {
    await pagina.fill('#kx-busca', termo);
    await pagina.press('#kx-busca', 'Enter');
  }
  // `[^A]+` lets no capital A come between the count and the name, so ARROZ has to follow the
  // heading closely.
  await corpo(pagina).toMatch(/Produtos · 1[^A]+ARROZ/);
  // New words are typed but not sent. The choice of another period searches for them too.
  await pagina.fill('#kx-busca', 'feij');
  await toque(pagina, 'kx-periodo:HOJE');
  await corpo(pagina).toMatch(/Produtos · 1[^A]+FEIJÃO/);
  await toque(pagina, 'kx-periodo:7');
  await enviar(pagina, 'kx-busca', { busca: 'arroz' });
  await toque(pagina, 'kx-abrir:demo-kx-arroz');
  await corpo(pagina).toMatch(/Saldo final\s+89[\s\S]+VENDA Venda 001503[\s\S]+−3\s+97/);
});

test('real store: a month is cut at 2,000 entries, figures stay without a network, and another buyer may be first', async () => {
  perdoar(/ERR_|Failed to load/);
  const loja = controlar(origem);
  const contexto = await perfil();
  await acertarRelogios(contexto, loja, AGORA);
  const pagina = await contexto.newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);

  await abrir(pagina, 'rl-fluxo');
  await toque(pagina, 'fd-periodo:MES');
  await corpo(pagina).toMatch(/01\/10 a 28\/10 · 8 caixas/);
  // What a drawer lacks stands in the last column: it is in sight with large letters too.
  const letras = (tamanho: string) =>
    pagina.evaluate(t => document.documentElement.style.setProperty('font-size', t), tamanho);
  await letras('200%');
  await toque(pagina, 'fd-folha:gaveta');
  const tabela = await pagina.locator('.folha .tabela').last().boundingBox();
  expect((tabela?.x ?? 0) + (tabela?.width ?? 0)).toBeLessThan(390);
  await toque(pagina, 'fechar-folha');
  await letras('');
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await toque(pagina, 'fd-periodo:HOJE');
  // The tap asked for today, but the heading still shows the month: the last figures that arrived
  // stay, with the error and the retry above them.
  await corpo(pagina).toMatch(/01\/10 a 28\/10 · 8 caixas\s+A loja não respondeu[\s\S]+Tentar de novo\s+Entrou/);
  await toque(pagina, 'fd-visao:lanc');
  // This view has no earlier answer to fall back on. The `$` demands that nothing follows the
  // retry button.
  await corpo(pagina).toMatch(/A loja não respondeu agora[^·]+Tentar de novo$/);
  await loja('pararDeFalhar');
  await toque(pagina, 'fd-visao:resumo');
  await toque(pagina, 'fd-periodo:MES');
  await toque(pagina, 'fd-visao:lanc');
  await corpo(pagina).toContain('lista cortada: encurte o período');
  // Only rows with a time count as entries. The limit leaves some slack below 2,000.
  expect(await pagina.locator('.lancamentos li:has(time)').count()).toBeGreaterThan(1950);

  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:PEDIDO_COMPRAS');
  const grupo = pagina.locator('[data-acao^="pc-abrir:n:"]').first();
  // The key is read before the click, because the list gives way to the group afterwards. Cutting
  // off the prefix turns `pc-abrir:n:7` into `n:7`.
  const groupId = ((await grupo.getAttribute('data-acao')) ?? '').slice('pc-abrir:'.length);
  await grupo.click();
  await toque(pagina, 'pc-descartar');
  // The store closes the group while the discard form is already open, so the submit comes too
  // late and must be refused.
  await loja('atenderPedidoDeCompra', groupId);
  await pagina.click('.folha [type="submit"]');
  await texto(pagina, 'Este pedido já foi atendido ou descartado.');
  expect(await pagina.locator('.folha, [data-acao="pc-atender"]').count()).toBe(0);

  // The answer gets lost: the store is asked before anything is sent again.
  await toque(pagina, 'pc-voltar');
  const outro = pagina.locator('[data-acao^="pc-abrir:p:"]').first();
  const rota = `/v1/purchase-requests/groups/${((await outro.getAttribute('data-acao')) ?? '').slice(9)}`;
  // The failure is tied to this one path, where the colon is encoded: `p:7` becomes
  // `p%3A7/fulfill`. Other requests still get their answers.
  await loja('falhar', { tipo: 'perder', caminho: `${rota.replace('p:', 'p%3A')}/fulfill` });
  await outro.click();
  await toque(pagina, 'pc-atender');
  await texto(pagina, 'Este pedido já foi atendido ou descartado.');
});

test('real store: the second one keeps the other model, and a manager sees no finance', async () => {
  /** The cash flow as this person sees it in this store. */
  const abrirFluxo = async (loja: string, login: string) => {
    const comando = controlar(origem, loja);
    const contexto = await perfil();
    await acertarRelogios(contexto, comando, AGORA);
    const pagina = await contexto.newPage();
    // The invite and the password login must be for the same person, since the report's content
    // depends on who is logged in.
    await parear(pagina, await comando('convite', { para: login }));
    await comSenha(pagina, login);
    await semAvisos(pagina);
    await abrir(pagina, 'rl-fluxo');
    return pagina;
  };
  const pagina = await abrirFluxo('distrito', 'dona');
  await corpo(pagina).toMatch(/Todos os caixas[\s\S]+Total em dinheiro[\s\S]+Por caixa e operador · 8/);

  const doGerente = await abrirFluxo('centro', 'gerente');
  await corpo(doGerente).toMatch(/contas\s+sem acesso[\s\S]+sem as contas \(sem acesso\)/);
});
