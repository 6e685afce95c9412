/*
 * Drives the served app in Chromium to check that it can be used by touch, by keyboard and with a
 * screen reader. One server and one browser are started while the module loads and are shared by
 * the tests, which open profiles of their own. The first test walks through the demo and files its
 * complaints under the name of the screen, so that one run reports them together at the end. The
 * next two read the browser's accessibility tree after a tap, and the last two cover typing at the
 * login and the phone package. Within a test the order matters, since a step starts on the screen
 * that the step before it left open.
 */
import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, tocarParado, toque } from './passos.ts';

/**
 * axe is put into the page as a global by an init script. `queixas` is compiled here but runs
 * there, and this declaration is what lets it name `window.axe`.
 */
declare global {
  interface Window {
    axe: typeof axe;
  }
}

/**
 * Awaited at the top level, so the hooks that `servir` registers belong to the whole file: a fresh
 * store before each test, and the server closed after the last one.
 */
const origem = await servir();
/**
 * Needs the origin, which is known only after `servir` has been given a free port.
 */
const loja = controlar(origem);
/**
 * The contexts that `perfil` makes are closed after each test, so no test here closes its own
 * pages.
 */
const { perfil, perdoar } = await abrirNavegador();

/** What keeps somebody from seeing, hearing or hitting what is on the screen. Runs in the page. */
const queixas = async () => {
  // Some buttons are called by what they do, not by the text inside them.
  const { violations } = await window.axe.run({ rules: { 'label-content-name-mismatch': { enabled: false } } });
  // An `input` can be a tick box or a text field; a tick box with a label around it is measured by
  // that label, everything else by its own box.
  const pequenos = [...document.querySelectorAll('button, summary, input')].filter(e => {
    // A box is ticked by a tap on its words too.
    const alvo = (e.matches('[type="checkbox"], [type="radio"]') && e.closest('label')) || e;
    // An element that isn't laid out has a width of 0 and is passed over. For the others the
    // shorter side decides: 300 by 40 is a complaint, 44 by 44 is not, and 43.6 still passes,
    // which leaves room for fractions of a pixel in the layout.
    const { width, height } = alvo.getBoundingClientRect();
    return width > 0 && Math.min(width, height) < 43.5;
  });
  // Plain strings, because the result has to be serialized on its way out of the page, and an
  // element would not survive that.
  return [
    ...violations.flatMap(v => v.nodes.map(n => `${v.id}: ${n.target}`)),
    ...pequenos.map(e => `smaller than a finger: ${e.outerHTML}`),
  ];
};

test('every main screen can be read, heard and hit by anybody', async () => {
  // With reduced motion, a page that honours the setting doesn't have its sizes and colours
  // measured halfway through an animation.
  const contexto = await perfil({ ...CELULAR, reducedMotion: 'reduce' });
  // An init script runs again in each new document, so axe is still there after the later calls of
  // `goto`.
  await contexto.addInitScript(axe.source);
  const pagina = await contexto.newPage();
  // Keyed by the name given to `conferir`. A name used twice would overwrite the complaints of the
  // earlier screen, so a new step needs a name of its own.
  const achadas: Record<string, string[]> = {};
  // `evaluate` sends the source of `queixas` to the page, so that function can't use anything from
  // this module. A screen without complaints adds no key, which is why a good run ends with an
  // empty object. The check takes the screen as it is at that moment, so new content has to be
  // awaited before it.
  const conferir = async (tela: string) => {
    const lista = await pagina.evaluate(queixas);
    if (lista.length) achadas[tela] = lista;
  };

  await pagina.goto(`${origem}/app/?demo=1&novo=600000&config=1`);
  await texto(pagina, 'Configurar este celular');
  await conferir('pairing');
  // A new address loads the app again, so the walk leaves the pairing form without filling it in.
  await pagina.goto(`${origem}/app/?demo=1&novo=600000&ajuda=1&fluxo=2&conceder=inicio.crediario,crediario.receber`);
  await texto(pagina, 'Olá, Helena');
  await conferir('entry');
  await toque(pagina, 'entrar-senha');
  await conferir('password');
  // The password form was opened only to be checked. The walk goes back to the button that enters
  // by one tap.
  await toque(pagina, 'entrar-biometria');
  await toque(pagina, 'entrar');
  await texto(pagina, 'Receber os pedidos de aprovação');
  await conferir('notices');
  // The offer of notices comes between the login and the Home, and has to be out of the way before
  // the next taps.
  await semAvisos(pagina);
  await toque(pagina, 'olho');
  await conferir('home');
  await toque(pagina, 'caixa:002');
  await texto(pagina, 'Formas de pagamento');
  await conferir('register');
  await pagina.click('.fecha');
  await toque(pagina, 'et-abrir');
  await texto(pagina, 'Trocada');
  await conferir('labels');
  await toque(pagina, 'aba:inicio');
  await toque(pagina, 'cr-lista:ATRASO');
  await texto(pagina, 'Vencidos · 7');
  await conferir('credit');
  await toque(pagina, 'cr-receber:demo-cr-1');
  await texto(pagina, 'Caixa 001 · 80 mm');
  await toque(pagina, 'cr-inteiro');
  await conferir('instalments');
  await toque(pagina, 'cr-confirmar');
  await texto(pagina, 'VALOR PAGO');
  await conferir('receipt');
  await toque(pagina, 'aba:aprovar');
  await conferir('approvals');
  // The id of the request follows the colon. Matching the beginning takes the first request in the
  // list, whatever its id is.
  await pagina.click('[data-acao^="pedido:"]');
  await conferir('request');
  await pagina.click('[data-acao^="aprovar:"]');
  await conferir('confirmation');
  // Closes the confirmation without confirming, so the walk approves nothing.
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'sino');
  await texto(pagina, 'Backup não rodou');
  await conferir('alerts');
  await toque(pagina, 'sn-abrir:d-a08');
  await conferir('alert');
  await toque(pagina, 'sn-meus:A08');
  await texto(pagina, 'em breve');
  await conferir('alert settings');
  await pagina.click('[data-acao="ma-horario"] >> nth=0');
  await conferir('quiet hours');
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'aba:mais');
  await conferir('more');
  await toque(pagina, 'ia-abrir');
  await texto(pagina, 'Pergunte sobre a sua loja');
  await conferir('assistant');
  await pagina.click('text="Quem está devendo?"');
  await texto(pagina, 'Geraldo Pinto');
  await conferir('answer');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:ESTOQUE');
  await texto(pagina, 'Produtos encontrados');
  await conferir('module');
  await toque(pagina, 'mod-item:demo-p-feijao');
  await texto(pagina, 'SKU');
  await conferir('record');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:CONTAS_PAGAR');
  await pagina.click('[data-acao^="cp-pagar:"]');
  await conferir('payment');
  await pagina.keyboard.press('Escape');
  await conferir('bills');
  await toque(pagina, 'cp-nova');
  await pagina.check('[name="paga"]');
  await conferir('new bill');
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:PEDIDO_COMPRAS');
  await texto(pagina, 'Mais pedidos');
  await conferir('purchase requests');
  await toque(pagina, 'pc-abrir:p:demo-p-azeite');
  await toque(pagina, 'pc-descartar');
  await conferir('discarding');
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:RELATORIOS');
  await conferir('reports');
  await toque(pagina, 'rl-fluxo');
  await texto(pagina, 'Taxa maquininha');
  await conferir('cash flow');
  await toque(pagina, 'fd-folha:gaveta');
  await conferir('drawers');
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'fd-visao:dia');
  await toque(pagina, 'fd-periodo:QUINZE');
  await texto(pagina, 'Cada quadrado é um dia');
  await conferir('days');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'modulo:RELATORIOS');
  await toque(pagina, 'rl-resumo');
  await texto(pagina, 'Lucro bruto');
  await conferir('summary');
  await toque(pagina, 'rp-calendario');
  await conferir('calendar');
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'pn-abrir');
  await texto(pagina, 'Ler a chave');
  await conferir('invoice key');
  await pagina.waitForTimeout(350);
  await toque(pagina, 'pn-ler');
  await texto(pagina, 'Nota baixada');
  await conferir('invoice');
  await toque(pagina, 'pn-revisar');
  await conferir('invoice item');
  await toque(pagina, 'pn-manter');
  await toque(pagina, 'pn-voltar-nota');
  await toque(pagina, 'pn-terminar');
  await conferir('invoice decisions');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'pr-abrir');
  await toque(pagina, 'vo-abrir');
  await texto(pagina, '1 venceu');
  await conferir('offers video');
  // Escape leads back to the same screen after each sheet, so the names can stand in any order.
  // For `tema` the loop taps `vo-folha:tema` and files what it finds under `video: tema`.
  for (const folha of ['tema', 'formato', 'locucao', 'musica', 'trocar', 'feitos']) {
    await toque(pagina, `vo-folha:${folha}`);
    await conferir(`video: ${folha}`);
    await pagina.keyboard.press('Escape');
  }
  await toque(pagina, 'vo-gerar');
  await conferir('video: antes');
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'aba:vender');
  await pagina.fill('[name="q"]', 'leite');
  await toque(pagina, 'vender-mais:p-leite-cx12');
  await conferir('selling');
  await toque(pagina, 'vender-ver');
  await texto(pagina, 'Fica guardado até');
  await conferir('quote');
  await toque(pagina, 'vender-qtd:p-leite-cx12');
  await conferir('quantity');
  await pagina.keyboard.press('Escape');
  await pagina.click('text="Salvar orçamento"');
  await texto(pagina, 'Compartilhar (PDF no WhatsApp)');
  await conferir('saved quote');
  await pagina.click('[data-acao="orc-novo"] >> nth=0');
  await toque(pagina, 'vender-meus');
  await texto(pagina, 'Válidos 3');
  await conferir('own quotes');
  await toque(pagina, 'scanner');
  await conferir('scanner');
  await toque(pagina, 'scan-contagem');
  await texto(pagina, 'Pegar este');
  await conferir('sectors');
  await toque(pagina, 'setor:c3');
  // The code is typed and sent with Enter, so this step doesn't depend on a camera.
  await pagina.fill('[name="codigo"]', '12000001004043');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'Salvar e próximo');
  await conferir('count');
  await toque(pagina, 'ajustar-preco');
  await conferir('price');
  // The price sheet stays open while the window grows, so it is checked in both layouts. The page
  // follows the new size a little later; without the wait for `.lateral` the phone layout could be
  // measured again.
  await pagina.setViewportSize({ width: 1180, height: 800 });
  await pagina.waitForSelector('.lateral');
  await conferir('price, wide');
  await pagina.click('.folha [data-acao="fechar-folha"]');
  await toque(pagina, 'aba:inicio');
  await conferir('home, wide');

  // The window is still 1180 wide, as a new load doesn't change the viewport. That is why the wide
  // layout of this screen is checked before the narrow one.
  await pagina.goto(`${origem}/app/?demo=1&novo=600000&lojas=2`);
  await toque(pagina, 'entrar');
  await texto(pagina, 'Vendas hoje · grupo');
  await conferir('all stores, wide');
  await pagina.setViewportSize({ width: 390, height: 844 });
  await pagina.waitForSelector('.nav');
  await conferir('all stores');
  await toque(pagina, 'lojas-seletor');
  await conferir('choosing a store');
  await pagina.keyboard.press('Escape');
  await toque(pagina, 'aba:aprovar');
  await conferir('approvals of all stores');
  await toque(pagina, 'aba:mais');
  await toque(pagina, 'minhas-lojas');
  await toque(pagina, 'ab-abrir');
  await texto(pagina, 'Lojas abastecidas');
  await conferir('supply');

  await pagina.setViewportSize({ width: 390, height: 844 });
  await pagina.goto(`${origem}/app/?demo=1&pessoa=entregador`);
  await toque(pagina, 'entrar');
  await conferir('route');
  await toque(pagina, 'en-abrir');
  await conferir('load');
  await toque(pagina, 'en-bipar');
  for (let i = 0; i < 51; i++) await toque(pagina, 'en-bipe-demo');
  await toque(pagina, 'en-terminar');
  await conferir('customers to tell');
  await toque(pagina, 'en-dia');
  await conferir('stops');
  await toque(pagina, 'en-parada:demo-ent-2');
  await conferir('stop');
  await toque(pagina, 'en-ocorrencia');
  await toque(pagina, 'en-desfecho:PARCIAL');
  await conferir('proof');
  // Compared once, at the end, so a failure prints the complaints of all the screens and not just
  // of the first. A step that throws earlier ends the test before this line, and what was gathered
  // until then is not printed.
  expect(achadas).toEqual({});
});

/** What has the focus, and the words of the status region, which no script can read. */
const criarOuvido = async (pagina: Page) => {
  // The accessibility tree is asked for through Chromium's own protocol. One session is opened for
  // the page and reused by the function that is returned.
  const protocolo = await pagina.context().newCDPSession(pagina);
  return async () => {
    const { nodes } = await protocolo.send('Accessibility.getFullAXTree');
    // The document itself can be marked as focused along with the element inside it. It comes
    // earlier in the list, so the last match is the element that a person is really on.
    const foco = nodes.findLast(n => n.properties?.some(p => p.name === 'focused' && p.value.value));
    const regiao = nodes.find(n => n.role?.value === 'status');
    // Takes the direct children of the status region, whose names are the words that are read out.
    const dito = nodes.filter(n => n.parentId === regiao?.nodeId).map(n => n.name?.value);
    // Role, name and spoken words in one string, such as `main · Receber parcela`, followed by
    // what the region says. With no focus found, the first two places are empty but the separators
    // stay.
    return [foco?.role?.value, foco?.name?.value, ...dito].join(' · ');
  };
};

test('on a phone the focus or a voice tells what each tap has done', async () => {
  const pagina = await (await perfil()).newPage();
  const ouvido = await criarOuvido(pagina);
  await pagina.goto(`${origem}/app/?demo=1&novo=600000&conceder=inicio.crediario,crediario.receber`);
  // Taps, then reads the tree again and again until the words turn up, because the focus moves
  // only after the app has redrawn. The action must match exactly: `cr-lista:` and
  // `cr-lista:ATRASO` are two different buttons.
  const tocar = async (acao: string, dito: string) => {
    await tocarParado(pagina.locator(`button[data-acao="${acao}"]`).first());
    await expect.poll(ouvido).toContain(dito);
  };
  await tocar('entrar', 'dialog · Avisos no celular');
  await tocar('avisos-depois', 'main · Mercado Bom Preço');
  await tocar('cr-lista:ATRASO', 'main · Crediário');
  await tocar('cr-receber:demo-cr-1', 'main · Receber parcela');
  // Going back to the list puts the focus on the customer it was left from, not at the top of the
  // screen.
  await tocar('cr-lista:', 'button · ANTÔNIA FERREIRA DA SILVA');
  await tocar('cr-receber:demo-cr-1', 'main · Receber parcela');
  // This tap leads to no other screen, so it is the explanation that has to be heard.
  await tocar('cr-inteiro', 'Quita as parcelas marcadas.');
  await tocar('cr-confirmar', 'main · Recibo · Recebido');
  // She has paid all that was overdue, and is no longer in this list.
  await tocar('cr-lista:', 'main · Crediário');
  await tocar('aba:vender', 'main · Vender');
  await pagina.fill('[name="q"]', 'leite');
  // The space after the 1 belongs to the check: a quantity of 12 would not match.
  await tocar('vender-mais:p-leite-cx12', 'no orçamento · 1 ');
  await tocar('vender-ver', 'main · Orçamento');
  await tocar('vender-mais:p-leite-cx12', 'R$');
  await pagina.click('text="Salvar orçamento"');
  await expect.poll(ouvido).toContain('Salvando…');
  // Of all that was said on the way there, nothing is left in the region.
  await expect.poll(ouvido).toBe('main · Orçamento salvo');
});

test('what two taps put into the status line is told twice', async () => {
  // The default profile is set to Manaus time, four hours behind UTC, so 15:00 UTC is eleven in
  // the morning there. The clock is set on the context before a page exists, so the app never sees
  // the real time.
  const contexto = await perfil();
  // On a Wednesday at eleven a collector may receive.
  await contexto.clock.setSystemTime('2026-10-28T15:00:00Z');
  const pagina = await contexto.newPage();
  const ouvido = await criarOuvido(pagina);
  await pagina.goto(`${origem}/app/?demo=1&novo=600000&pessoa=cobrador`);
  await toque(pagina, 'entrar');
  await pagina.click('text="Raimunda Nonata Pinheiro"');
  // A locator looks for the button again at each tap, so a redraw in between does no harm.
  const receber = pagina.locator('[data-acao="cb-receber"]');
  await tocarParado(receber);
  await expect.poll(ouvido).toContain('Abra o dia de cobrança antes de receber');
  const uma = await ouvido();
  await tocarParado(receber);
  // A screen reader reads a region whose text has changed, if only by a space.
  await expect.poll(ouvido).not.toBe(uma);
  // Together with the line above: the raw strings differ, but without the space at their ends they
  // are equal. So the focus has stayed and the same words are told again.
  expect((await ouvido()).trim()).toBe(uma.trim());
});

test('Enter after the user name leads to the password, not past it', async () => {
  const pagina = await (await perfil()).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await toque(pagina, 'entrar-senha');
  await pagina.click('[name="usuario"]');
  // The words go to whatever has the focus. The first Enter therefore has to move it to the
  // password field, or the second word would land elsewhere and the login would not succeed.
  for (const palavra of ['helena', '2580']) {
    await pagina.keyboard.type(palavra);
    await pagina.keyboard.press('Enter');
  }
  await texto(pagina, 'Receber os pedidos de aprovação');
});

/** The native half of the phone package on a phone without a screen lock, where nobody can be asked to confirm. */
const SEM_BLOQUEIO = `
  delete window.PublicKeyCredential;
  window.androidBridge = {};
  window.Capacitor = {
    PluginHeaders: [{
      name: 'BiometricAuthNative',
      methods: ['checkBiometry', 'internalAuthenticate'].map(name => ({ name, rtype: 'promise' })),
    }],
    nativePromise: async (_, metodo) => {
      if (metodo === 'checkBiometry') return { deviceIsSecure: false };
      throw new Error('No device credential');
    },
  };`;

test('in the package, a phone without a screen lock approves by a tap and opens by password', async () => {
  // The package asks the cloud for a newer version.
  perdoar(/ERR_NAME_NOT_RESOLVED/);
  const contexto = await perfil();
  // Installed on the context before the page is opened, so the bridge is in place before the app's
  // scripts run, and again after both reloads below.
  await contexto.addInitScript(SEM_BLOQUEIO);
  const pagina = await contexto.newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina, 'gerente');
  await toque(pagina, 'aba:aprovar');
  // The request is made while the approvals are already on the screen, so the app has to bring it
  // in without a tap.
  await loja('abrirPedido');
  await tocarParado(pagina.locator('[data-acao^="pedido:"]').first());
  await tocarParado(pagina.locator('[data-acao^="aprovar:"]').first());
  // The third tap is the whole confirmation: no password is asked for between it and the message
  // that follows.
  await tocarParado(pagina.locator('[data-acao^="confirmar:"]').first());
  await texto(pagina, 'Aprovado.');

  // With no screen lock to guard a stored login, the reload leads to the password again, here for
  // another person.
  await pagina.reload();
  await comSenha(pagina, 'entregador');
  await texto(pagina, 'Ordem sugerida pelo gerente');
  await pagina.reload();
  await texto(pagina, 'Com um bloqueio de tela neste celular, o ARUVÉ também abre sem internet.');
});
