/*
 * Drives the bell and its sheet in a real browser, against one store server and one browser that
 * are started at the top and shared by the tests. The first test runs the app's demo through its
 * address; the others first pair a new page with a store through `entrarNaLoja`. A test prepares
 * alerts and failures by sending commands with `loja`, then taps elements by their `data-acao`
 * names and waits for text. Because the store is shared, what one test puts into it is not undone
 * at that test's end.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, tocarAviso, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

/**
 * Both helpers read the text once. Where the number changes some time after a tap, the call is
 * wrapped in `expect.poll`.
 */
const numero = (pagina: Page) => pagina.locator('.sino i').innerText();
const folha = (pagina: Page) => pagina.locator('.folha').innerText();

/**
 * Takes the control function of a store, so that a test can enter another one than the default.
 * The invitation has to come from the same store that the page is to be paired with.
 */
const entrarNaLoja = async (qual = loja) => {
  const contexto = await perfil();
  const pagina = await contexto.newPage();
  await parear(pagina, await qual('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  return pagina;
};

test('demo: a call for help is attended from its alert, and what may ring is set for oneself and the staff', async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000&ajuda=1`);
  await toque(pagina, 'entrar');
  await semAvisos(pagina);
  // The number goes from 10 to 9 when the price call is attended, and to 8 as soon as the SOS
  // alert is opened, before that call is attended itself.
  await expect.poll(() => numero(pagina)).toBe('10');
  await toque(pagina, 'aba:aprovar');
  await toque(pagina, 'ajuda-atender:ajd-demo-preco');
  await expect.poll(() => numero(pagina)).toBe('9');

  await toque(pagina, 'sino');
  await toque(pagina, 'sn-abrir:d-a04-ajd-demo-sos');
  await toque(pagina, 'sn-ir:d-a04-ajd-demo-sos');
  await pagina.waitForSelector('.procurada');
  expect(await numero(pagina)).toBe('8');
  // A button that has just appeared takes no tap for half a second.
  await pagina.waitForTimeout(600);
  await toque(pagina, 'ajuda-atender:ajd-demo-sos');
  await texto(pagina, 'Atendido: SOS · Caixa 003');
  await toque(pagina, 'sino');
  await pagina.getByText('Urgente · 1').waitFor();
  await toque(pagina, 'sn-vistos');
  // With nothing left to count the badge leaves the page instead of showing 0.
  await pagina.locator('.sino i').waitFor({ state: 'detached' });

  await toque(pagina, 'sn-abrir:d-a05');
  await toque(pagina, 'sn-meus:A05');
  await texto(pagina, 'Caixa aberto há muito tempo');
  await pagina.click('.foco summary');
  await toque(pagina, 'ma-modo:A05:OFF');
  await toque(pagina, 'ma-limite:A05');
  await pagina.fill('[name="valor"]', '10,5');
  await pagina.click('.folha [type="submit"]');
  await texto(pagina, 'mais de 10,5 h');
  // The help text that was opened stays open: somebody may still be reading it.
  expect(await pagina.locator('.foco details').first().getAttribute('open')).not.toBeNull();

  // The hours belong to a scope: 20:30 is set for the team, and one's own still begin at 22:00.
  await toque(pagina, 'ma-escopo:TEAM');
  await pagina.click('[data-acao="ma-horario"] >> nth=0');
  await pagina.fill('[name="de"]', '20:30');
  await pagina.click('.folha [type="submit"]');
  await texto(pagina, '20:30 – 07:00');
  await toque(pagina, 'ma-escopo:ME');
  await texto(pagina, '22:00 – 07:00');
  await toque(pagina, 'fechar-sub');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:ALERTAS');
  // The settings page shows the same choice that was made from the alert's sheet.
  await pagina.waitForSelector('[data-acao="ma-modo:A05:OFF"][aria-checked="true"]');
});

test('real store: the way to what an alert is about, and back to the place in a long list', async () => {
  // Thirty alerts make the list long enough that x4 has to be scrolled to.
  for (let i = 0; i < 30; i++)
    await loja('abrirAlerta', { alertId: `x${i}`, kind: 'Z99', title: `Coisa nova ${i}`, target: 'HOLOGRAM' });
  const pagina = await entrarNaLoja();
  const sheet = pagina.locator('.folha');
  await toque(pagina, 'sino');
  await pagina.locator('[data-acao="sn-abrir:x4"]').scrollIntoViewIfNeeded();
  // The distance from the top of the window changes with the scrolling and also while the sheet
  // slides in. That is why the animations must have ended before it is measured.
  const lugar = () => pagina.locator('[data-acao="sn-abrir:x4"]').evaluate(e => e.getBoundingClientRect().top);
  await sheet.evaluate(f => Promise.all(f.getAnimations().map(a => a.finished)));
  const antes = await lugar();
  await loja('falhar', { tipo: 'demorar', ms: 600, caminho: '/v1/app/alerts' });
  await toque(pagina, 'sn-abrir:x4');
  // An alert of a kind that the app doesn't know is shown, but without a button that leads on.
  expect(await folha(pagina)).toMatch(/^Coisa nova 4\n/);
  expect(await pagina.locator('[data-acao^="sn-ir"]').count()).toBe(0);
  await pagina.click('.folha .b[data-acao="sn-voltar"]');
  await sheet.evaluate(f => Promise.all(f.getAnimations().map(a => a.finished)));
  // With 0 digits `toBeCloseTo` accepts a difference of less than half a pixel.
  expect(await lugar()).toBeCloseTo(antes, 0);
  // Longer than the 600 ms by which the alerts were delayed above, so a late answer has had time
  // to redraw the list and must not have moved it.
  await pagina.waitForTimeout(900);
  expect(await lugar()).toBeCloseTo(antes, 0);
  expect(await pagina.locator('[data-acao="sn-abrir:x4"] i').count()).toBe(0);

  await pagina.click('.folha button:has-text("Sangria acima do limite")');
  await pagina.click('text="Ver o caixa"');
  await texto(pagina, 'Vendido nesta sessão');
  await pagina.click('.folha .fecha');
  await toque(pagina, 'sino');
  await pagina.click('.folha button:has-text("aguardando a etiqueta")');
  await pagina.click('text="Ver as etiquetas"');
  await texto(pagina, 'Etiquetas a trocar');
});

test('a tapped notice finds its alert: in the open app, before the login, without a network and when it is gone', async () => {
  perdoar(/ERR_|Failed to load/);
  await loja('abrirAlerta', { alertId: 'certo', title: 'Backup atrasado' });
  const pagina = await entrarNaLoja();
  await pagina.context().grantPermissions(['notifications']);
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:CLIENTES');
  await toque(pagina, 'cli-cadastrar');
  // The form stays half filled while notices open over it. After Escape the name is still there,
  // in capitals.
  await pagina.fill('.cli-form [name="nome"]', 'Quitéria');
  await tocarAviso(pagina, 'alerta/certo');
  await texto(pagina, 'Backup atrasado');
  await tocarAviso(pagina, 'alerta/resumo');
  await texto(pagina, 'Vistos e resolvidos');

  // While the store is silent the app cannot know whether this alert exists, so it must not say
  // that it is gone. It may say so once an answer has come.
  await loja('falhar', { tipo: 'calar', caminho: '/v1/app/alerts', vezes: 'sempre' });
  await tocarAviso(pagina, 'alerta/sumido');
  await texto(pagina, 'A loja não respondeu agora');
  await loja('pararDeFalhar');
  await toque(pagina, 'sn-atualizar');
  await texto(pagina, 'Este alerta já saiu da lista.');
  await pagina.keyboard.press('Escape');
  expect(await pagina.inputValue('.cli-form [name="nome"]')).toBe('QUITÉRIA');

  // From the app's own page, an address that differs just after the # would not load anything
  // anew. The blank page between them makes the app start again, with the alert waiting behind the
  // login.
  await pagina.goto('about:blank');
  await pagina.goto(`${origem}/app/#alerta/certo`);
  await comSenha(pagina);
  await texto(pagina, 'Backup atrasado');
});

test('a store without the bell still says what needs attention, and leads there', async () => {
  const pagina = await entrarNaLoja(controlar(origem, 'distrito'));
  // Here the badge is present but has no number, unlike in the demo, where it goes away.
  await pagina.waitForSelector('.sino i:empty');
  await toque(pagina, 'sino');
  await texto(pagina, 'efetuar sangria');
  await texto(pagina, 'Contas a pagar vencidas');
  await toque(pagina, 'al-contas');
  await pagina.waitForSelector('[data-acao="cp-aba:VENCIDAS"][aria-pressed="true"]');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:ALERTAS');
  await pagina.click('.folha [data-acao^="sangria-caixa:"]');
  await texto(pagina, 'Vendido nesta sessão');
});
