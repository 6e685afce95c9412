/*
 * Drives the app in a browser page while a steerable local store opens requests, delays answers or
 * refuses them, and checks what the person at the phone reads and can tap. The server, the store
 * control and the browser are set up once and shared, whereas each test gets its own profile and
 * page, either through the demo or by pairing with the store and logging in. Requests and calls
 * opened at the store are not cleared between tests, so a test that follows the badge first reads
 * where it stands. Faults are set just before the step they should hit.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { comSenha, lido, parear, semAvisos, texto, tocarToast, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil } = await abrirNavegador();

/** How far down the screen an element stands. It must not move, because a finger may be on its way there. */
const lugar = (pagina: Page, seletor: string) =>
  pagina.evaluate(s => document.querySelector(s)?.getBoundingClientRect().top ?? Number.NaN, seletor);
/**
 * Returns text, so callers compare it with '3' or convert it. The locator waits for its element: a
 * page without a badge runs into the timeout instead of giving zero.
 */
const emblema = (pagina: Page) => pagina.locator('[data-acao="aba:aprovar"] i').innerText();

/**
 * The extra parameters are glued onto an existing query string, so they must be empty or begin
 * with an ampersand.
 */
const demo = async (parametros: string) => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1${parametros}`);
  await toque(pagina, 'entrar');
  return pagina;
};

/**
 * The order matters: the page is paired with a fresh invitation before anyone can log in, and the
 * question about notices is dealt with last.
 */
const entrarNaLoja = async () => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  return pagina;
};

test('a day in the demo: it sells by itself, asks, warns, and is answered', async () => {
  const pagina = await demo('&novo=3000&ajuda=1');
  await toque(pagina, 'avisos-ativar');
  await texto(pagina, 'Avisos ligados');
  const vendas = async () => Number(await pagina.locator('.numeros b').first().innerText());
  // Read before the other steps, so that a sale made during any of them counts towards the rise
  // awaited at the end.
  const antes = await vendas();
  await toque(pagina, 'caixa:002');
  await texto(pagina, 'Formas de pagamento');
  await pagina.click('.fecha');

  await tocarToast(pagina, 'Bruna quer excluir item');
  await pagina.click('[data-acao^="aprovar:"]');
  await pagina.click('.biometria');
  await texto(pagina, 'Aprovado. O Caixa 005 continua sozinho. Fica registrado com o seu nome.');
  expect(await emblema(pagina)).toBe('3');
  await toque(pagina, 'aba:aprovar');
  await toque(pagina, 'ajuda-atender:ajd-demo-sos');
  await texto(pagina, 'Atendido: SOS · Caixa 003. O caixa vê que você está indo.');
  expect(await emblema(pagina)).toBe('2');

  await toque(pagina, 'aba:inicio');
  await expect.poll(vendas).toBeGreaterThan(antes);
});

test('a half-typed reason outlives requests that arrive, expire and are decided elsewhere', async () => {
  const meu = await loja('abrirPedido', { station: { displayName: 'Caixa do Fundo' } });
  // Both are opened before the login, so the badge read below already includes them and must fall
  // by two once one has expired and the other is decided.
  const [vence, decidido] = [await loja('abrirPedido'), await loja('abrirPedido')];
  const pagina = await entrarNaLoja();
  const abertos = Number(await emblema(pagina));
  await toque(pagina, 'aba:aprovar');
  await toque(pagina, `pedido:${meu.requestId}`);
  await toque(pagina, `recusar:${meu.requestId}`);
  const motivo = pagina.locator('[name="motivo"]');
  await motivo.pressSequentially('Chame fiscal');
  // Six steps to the left put the caret just before "fiscal". A redraw that replaced the field or
  // reset its caret would send the later letters to the wrong place.
  for (let i = 0; i < 'fiscal'.length; i++) await motivo.press('ArrowLeft');

  await loja('vencerPedido', vence.requestId);
  await loja('decidirPedido', { id: decidido.requestId, aprovar: true });
  await pagina.locator('.nav i', { hasText: String(abertos - 2) }).waitFor();
  await loja('abrirPedido', { requester: { displayName: 'Wesley' } });
  await texto(pagina, 'Wesley quer excluir item');
  await loja('abrirAjuda', { reason: 'SOS' });
  // The badge counts requests and calls for help together. Starting from 5, two closed requests
  // leave 3, Wesley's makes 4 and the SOS brings it back to 5.
  await pagina.locator('.nav i', { hasText: String(abertos) }).waitFor();
  // Typed on the page's keyboard and not into the field, because addressing the field would focus
  // it again and hide a lost focus.
  await pagina.keyboard.type('a ');
  expect(await motivo.inputValue()).toBe('Chame a fiscal');

  // The store falls silent just then: the words stay, and the same button sends them again.
  await loja('falhar', { tipo: 'calar', caminho: `/v1/pdv/approvals/requests/${meu.requestId}/deny` });
  await pagina.click('.recusar [type="submit"]');
  await texto(pagina, 'A loja não respondeu agora');
  expect(await motivo.inputValue()).toBe('Chame a fiscal');
  await lido(pagina);
  // The wait starts together with the tap, so a request sent at once is not missed. The path is
  // looked for in the body of the request, not in its address.
  const [enviado] = await Promise.all([
    pagina.waitForRequest(r => r.postData()?.includes('/deny') === true),
    pagina.click('.recusar [type="submit"]'),
  ]);
  expect(enviado.postData()).toContain('"reason":"Chame a fiscal"');
  await texto(pagina, 'Recusado. O Caixa do Fundo vê a recusa e o motivo; a venda continua como está.');
});

test('requests and a call for help drop in on a half-filled sheet, one over the other, and lead back to it', async () => {
  const pagina = await entrarNaLoja();
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:ALERTAS');
  await toque(pagina, 'ma-limite:A05');
  // Typed but never sent. The same text must still be there after every sheet that opens above
  // this one has closed.
  await pagina.fill('[name="valor"]', '10,5');
  const { requestId } = await loja('abrirPedido', { requester: { displayName: 'Wesley' } });
  await tocarToast(pagina, 'Wesley');
  await toque(pagina, `recusar:${requestId}`);
  await pagina.fill('[name="motivo"]', 'Chame a fiscal');
  await loja('abrirPedido', { requester: { displayName: 'Davi' } });
  await tocarToast(pagina, 'Davi');
  await pagina.click('[data-acao^="aprovar:"]');
  await lido(pagina);
  await pagina.click('.biometria');
  await texto(pagina, 'Aprovado.');
  // Davi's approval lay over Wesley's refusal, so finishing it must uncover the refusal with its
  // reason intact. Sending that one then uncovers the limit sheet.
  expect(await pagina.inputValue('[name="motivo"]')).toBe('Chame a fiscal');
  await pagina.press('[name="motivo"]', 'Enter');
  await texto(pagina, 'Recusado.');
  expect(await pagina.inputValue('[name="valor"]')).toBe('10,5');

  await loja('abrirAjuda', { reason: 'SOS' });
  await tocarToast(pagina, 'SOS');
  // With a key, because a button that has just appeared takes no tap.
  await pagina.press('.procurada button', 'Enter');
  await texto(pagina, 'Atendido: SOS');
  expect(await pagina.inputValue('[name="valor"]')).toBe('10,5');
});

test('money is received below a register’s request and the bell: its receipt waits there, and whoever goes elsewhere is told', async () => {
  const pagina = await entrarNaLoja();
  // Leaves the page where the payment has been answered and the sheet above it closed. The two
  // calls differ in what follows: going back shows the receipt, while changing tab shows a short
  // message.
  const receberPorBaixo = async () => {
    await toque(pagina, 'aba:inicio');
    await toque(pagina, 'cr-lista:ATRASO');
    await pagina.locator('[data-acao^="cr-receber:"]').first().click();
    await pagina.fill('[name="rc-valor"]', '5');
    const baixa = '/v1/finance/titles/settle-batch';
    // Three seconds leave time to open the request and then the bell before the answer comes. A
    // faster answer would show the receipt before anything covered it.
    await loja('falhar', { tipo: 'demorar', ms: 3000, caminho: baixa });
    const respondida = pagina.waitForResponse(r => r.request().postData()?.includes(baixa) === true);
    await toque(pagina, 'cr-confirmar');
    await loja('abrirPedido', { requester: { displayName: 'Wesley' } });
    await tocarToast(pagina, 'Wesley');
    await toque(pagina, 'sino');
    await respondida;
    await toque(pagina, 'fechar-folha');
  };
  await receberPorBaixo();
  await toque(pagina, 'fechar-sub');
  await texto(pagina, 'RECIBO DE PARCELA');
  await receberPorBaixo();
  await toque(pagina, 'aba:mais');
  await texto(pagina, 'Recebido R$ 5,00 de');
});

test('after the entry one silent reading holds back neither the others nor a tapped notice', async () => {
  const { requestId } = await loja('abrirPedido', { reason: 'Produto errado' });
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  // A change of the hash alone would stay in the same document. The blank page in between forces a
  // real load, as when a notice opens the app.
  await pagina.goto('about:blank');
  await pagina.goto(`${origem}/app/#aprovar/${requestId}`);
  await loja('falhar', { tipo: 'prender', caminho: '/v1/reports/today' });
  await comSenha(pagina);
  await texto(pagina, 'Produto errado');
  const relogio = pagina.locator('[data-vence]');
  const faltava = await relogio.innerText();
  // The text has to change, not merely exist: a countdown drawn once and then left standing would
  // fail here.
  await expect.poll(() => relogio.innerText()).not.toBe(faltava);
  expect(Number(await emblema(pagina))).toBeGreaterThan(0);
});

test('the store falls silent, says why it cannot be reached, and comes back when asked', async () => {
  const pagina = await entrarNaLoja();
  const caixa = '[data-acao^="caixa:"]';
  await pagina.waitForSelector(caixa);
  let antes = await lugar(pagina, caixa);
  await loja('falhar', { tipo: 'recusar', status: 503, vezes: 1000 });
  await texto(pagina, 'Sem resposta da loja agora. Tentando de novo…');
  // With zero digits the comparison accepts less than half a pixel of difference, which allows for
  // rounding but not for a shift. A missing element gives NaN and fails.
  expect(await lugar(pagina, caixa)).toBeCloseTo(antes, 0);
  // Whoever comes back to the Home is not shown old figures as those of now.
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'aba:inicio');
  expect(await pagina.locator('[data-acao="reconectar-loja"]').count()).toBe(1);
  // Measured anew while the reconnect button is on screen, because the last check compares this
  // position with the one after the button has gone.
  antes = await lugar(pagina, caixa);
  await toque(pagina, 'reconectar-loja');
  // The button is disabled during an attempt. Waiting for it to be enabled lets the first attempt
  // fail before the store recovers, so the second tap is the one that reconnects.
  await pagina.locator('[data-acao="reconectar-loja"]:not([disabled])').waitFor();
  await loja('pararDeFalhar');
  await toque(pagina, 'reconectar-loja');
  await pagina.locator('[data-acao="reconectar-loja"]').waitFor({ state: 'detached' });
  expect(await lugar(pagina, caixa)).toBeCloseTo(antes, 0);
});

test('nothing in a register’s summary moves when its figures arrive', async () => {
  const pagina = await entrarNaLoja();
  const caixa = pagina.locator('[data-acao^="caixa:"]').first();
  const id = (await caixa.getAttribute('data-acao'))?.replace('caixa:', '');
  // The delay keeps the loading text up long enough to measure the sheet before its figures
  // arrive.
  await loja('falhar', { tipo: 'demorar', ms: 1500, caminho: `/v1/app/cash/sessions/${id}/summary` });
  await caixa.click();
  await texto(pagina, 'Carregando o resumo…');
  // While the sheet is still sliding in, its parts move anyway. Measuring before the animations
  // finish would report a shift that the figures did not cause.
  await pagina.locator('.folha').evaluate(f => Promise.all(f.getAnimations().map(a => a.finished)));
  const lugares = () => Promise.all(['.fecha', '.destaque', '.folha h3'].map(e => lugar(pagina, e)));
  const antes = await lugares();
  await texto(pagina, 'Vendas por hora');
  expect(await lugares()).toEqual(antes);
});

test('on a small phone, calls for help are in reach even below registers that need a withdrawal', async () => {
  const pagina = await entrarNaLoja();
  await pagina.setViewportSize({ width: 360, height: 740 });
  await loja('abrirAjuda', { reason: 'SOS' });
  await toque(pagina, 'aba:aprovar');
  const atender = pagina.locator('[data-acao^="ajuda-atender:"]');
  // The call above comes before those that waited already.
  await atender.nth(2).waitFor();
  expect(await pagina.locator('.chamada').count()).toBe(3);
  const aoAlcance = await atender.evaluateAll(botoes =>
    botoes.slice(0, 2).map(b => {
      const { x, y, width, height } = b.getBoundingClientRect();
      // Probes the middle of the button, 4 pixels above its lower edge: with y 600 and height 44,
      // that is 640. Something lying over it yields another element and a point off the screen
      // yields null, so both count as out of reach.
      return document.elementFromPoint(x + width / 2, y + height - 4) === b;
    }),
  );
  expect(aoAlcance).toEqual([true, true]);
});

test('with letters twice as large no amount is cut short', async () => {
  const pagina = await demo('');
  await pagina.setViewportSize({ width: 360, height: 740 });
  await pagina.evaluate(() => {
    document.documentElement.style.fontSize = '200%';
  });
  const largura = () => pagina.evaluate(() => document.documentElement.scrollWidth);
  await toque(pagina, 'avisos-ativar');
  await toque(pagina, 'olho');
  // The scroll width is never smaller than the viewport, so exactly 360 means that nothing sticks
  // out sideways.
  expect(await largura()).toBe(360);
  await toque(pagina, 'caixa:002');
  await texto(pagina, 'Vendas no crediário');
  expect(await pagina.locator('.folha').evaluate(f => f.scrollWidth - f.clientWidth)).toBe(0);
});

test('a double tap opens a request once and presses nothing that rises under the finger', async () => {
  const pagina = await demo('&novo=600000');
  await semAvisos(pagina);
  await toque(pagina, 'aba:aprovar');
  await pagina.click('[data-acao^="pedido:"]');
  // Taken once, before the first tap, since both taps must land on the same spot even though the
  // sheet changes beneath them.
  const aprovar = await pagina.locator('[data-acao^="aprovar:"]').boundingBox();
  const [x, y] = [(aprovar?.x ?? 0) + 20, (aprovar?.y ?? 0) + 20];
  await pagina.touchscreen.tap(x, y);
  await pagina.touchscreen.tap(x, y);
  await texto(pagina, 'Confirme que é você');
  // Something that must not happen cannot be waited for, so the second tap gets time to show an
  // effect before the counts are read.
  await pagina.waitForTimeout(400);
  expect(await pagina.locator('.folha').count()).toBe(1);
  expect(await pagina.locator('.folha .lendo').count()).toBe(0);
  // A tap near the top of the screen, outside the sheet, must still close it, so ignoring the
  // second tap has not left the page deaf to later ones.
  await pagina.touchscreen.tap(x, 20);
  await pagina.locator('.folha').waitFor({ state: 'detached' });
});
