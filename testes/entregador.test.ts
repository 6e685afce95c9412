import type { BrowserContextOptions, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { acertarRelogios, comSenha, parear, porDedoNoSensor, semAvisos, texto, tocarParado, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

const COMPUTADOR: BrowserContextOptions = { viewport: { width: 1440, height: 900 }, locale: 'pt-BR' };
/** A phone that speaks English, as many do: in its number fields a comma would group thousands. */
const NA_RUA: BrowserContextOptions = {
  ...CELULAR,
  locale: 'en-US',
  geolocation: { latitude: -3.1, longitude: -60 },
  permissions: ['geolocation'],
};

/** Waits before each tap: two quick ones at the same place would count as one tap on the first button. */
const passar = async (pagina: Page, ...acoes: string[]) => {
  for (const acao of acoes) {
    await pagina.waitForTimeout(310);
    await toque(pagina, acao);
  }
};
/**
 * Sends the form with a key. Its button lies where the one that opened the form was, so a quick tap would not count.
 */
const confirmar = (pagina: Page) => pagina.press('[form="en-prova"]', 'Enter');
const assinar = async (pagina: Page, quem = 'Zilda Ramos') => {
  await pagina.fill('[name="recebedor"]', quem);
  const { x, y } = (await pagina.locator('canvas').boundingBox()) ?? { x: 0, y: 0 };
  await pagina.mouse.move(x + 30, y + 60);
  await pagina.mouse.down();
  await pagina.mouse.move(x + 150, y + 20, { steps: 4 });
  await pagina.mouse.up();
  await texto(pagina, 'Assinatura capturada ✓');
};
const estados = (pagina: Page) => pagina.locator('.parada .estado').allInnerTexts();

test.each([
  ['a phone', CELULAR],
  ['a computer', COMPUTADOR],
])('demo: a whole day on %s', async (_, opcoes) => {
  const pagina = await (await perfil(opcoes)).newPage();
  await pagina.goto(`${origem}/app/?demo=1&pessoa=entregador-cobrador`);
  if (opcoes === CELULAR) await toque(pagina, 'entrar');
  else await comSenha(pagina, 'helena', '2580');
  await semAvisos(pagina);

  // The courier counts one piece too many, the app notices, and the courier corrects it.
  await passar(pagina, 'en-abrir', 'sair');
  await texto(pagina, 'Sua entrega continua em andamento.');
  await passar(pagina, 'sair-cancelar', 'en-cliente:demo-ent-3');
  await passar(pagina, 'en-mais:linha-2-0', 'en-mais:linha-2-0', 'en-terminar');
  await texto(pagina, 'Esperado 1 · conferido 2');
  await passar(pagina, 'en-carga', 'en-menos:linha-2-0');
  for (let i = 0; i < 14; i++) await toque(pagina, 'en-etiqueta-demo');
  await texto(pagina, 'Todos os volumes conferidos ✓');
  await toque(pagina, 'en-etiqueta-demo');
  await texto(pagina, 'Esse volume já foi bipado.');
  await toque(pagina, 'en-bipar');
  for (let i = 14; i < 51; i++) await toque(pagina, 'en-bipe-demo');
  await texto(pagina, 'Todos os volumes conferidos');
  await passar(pagina, 'en-terminar', 'en-aviso:demo-ent-1', 'en-dia');

  await passar(pagina, 'en-pegar', 'en-qr-demo');
  await pagina.click('[data-form="en-claim"] [type="submit"]');
  await texto(pagina, 'Entrou como parada 5');
  await passar(pagina, 'en-voltar', 'en-encerrar');
  await texto(pagina, 'Registre a entrega ou a ocorrência de cada parada');

  // This customer is late with an instalment. The courier, who also collects, looks at it and comes back to the route.
  await passar(pagina, 'en-parada:demo-ent-2', 'en-cobranca');
  await texto(pagina, 'Vencido na carteira');
  await passar(pagina, 'en-dia', 'enCarteira', 'en-dia');

  await passar(pagina, 'en-parada:demo-ent-2', 'en-cheguei', 'en-entregar');
  await assinar(pagina);
  await confirmar(pagina);
  await texto(pagina, 'Falta o canhoto da NF-e.');
  await toque(pagina, 'en-foto-canhoto');
  await confirmar(pagina);
  await texto(pagina, 'Registro salvo na demonstração.');

  await passar(pagina, 'en-dia', 'en-parada:demo-ent-1', 'en-ocorrencia', 'en-desfecho:PARCIAL', 'en-foto-ocorrencia');
  await assinar(pagina);
  await pagina.fill('[name="item-linha-0-0"]', '2');
  await confirmar(pagina);
  // The form was long, but now the page is at its top, where the next step stands.
  await texto(pagina, 'Avisar entregue');
  expect(await pagina.evaluate(() => scrollY)).toBe(0);
  for (const id of [3, 4, 5]) {
    await passar(pagina, 'en-dia', `en-parada:demo-ent-${id}`, 'en-ocorrencia');
    await confirmar(pagina);
  }
  await passar(pagina, 'en-dia');
  expect(await estados(pagina)).toEqual(['Parcial', 'Entregue', ...Array(3).fill('Cliente ausente')]);
  await toque(pagina, 'en-encerrar');
  await texto(pagina, 'Dia encerrado. A localização parou.');
});

const HOJE = '2026-03-09T15:00:00Z';

/** A phone on which this person is logged in. With `paradas` the manager has made a route for them. */
const abrirCelular = async (usuario: string, paradas = 0, quando = HOJE) => {
  const contexto = await perfil(NA_RUA);
  await acertarRelogios(contexto, loja, quando);
  if (paradas) await loja('montarRota', { para: usuario, paradas });
  const pagina = await contexto.newPage();
  await porDedoNoSensor(pagina);
  await parear(pagina, await loja('convite'));
  await comSenha(pagina, usuario);
  return pagina;
};

const ler = async (pagina: Page, codigo: string) => {
  await pagina.fill('[name="codigoVolume"]', codigo);
  await pagina.press('[name="codigoVolume"]', 'Enter');
};
const carregar = async (pagina: Page, paradas: readonly { claimCode: string; volumes: number }[]) => {
  for (const { claimCode, volumes } of paradas)
    for (let i = 1; i <= volumes; i++) await ler(pagina, `VOL:${claimCode.slice(4)}:${i}`);
  await texto(pagina, `${paradas.length}/${paradas.length}`);
};

/** Chooses a photo as large as a phone's camera takes. */
const fotografar = async (pagina: Page, rotulo: string) => {
  const foto = await pagina.evaluate(() => {
    const tela = Object.assign(document.createElement('canvas'), { width: 3000, height: 4000 });
    const pincel = tela.getContext('2d');
    for (let i = 0; i < 3000; i++) {
      if (pincel) pincel.fillStyle = `hsl(${i * 7} 70% 50%)`;
      pincel?.fillRect((i * 977) % 3000, (i * 1471) % 4000, 90, 90);
    }
    return tela.toDataURL('image/jpeg');
  });
  const buffer = Buffer.from(foto.slice(foto.indexOf(',') + 1), 'base64');
  await pagina.getByLabel(rotulo).setInputFiles({ name: 'foto.jpg', mimeType: 'image/jpeg', buffer });
};

test('real store: another phone approves, and the road has no network from the first stop to the last', async () => {
  perdoar(/ERR_|Failed to load/);
  const pagina = await abrirCelular('entregador', 4);
  const doGerente = await abrirCelular('gerente');
  const { stops, routeId } = await loja('verRota', 'entregador');
  const [a, b, c, d] = stops;
  if (!a || !b || !c || !d) throw new Error('faltam paradas');

  // Codes and taps in a row, over a slow line: none is lost.
  await loja('falhar', { tipo: 'demorar', ms: 200, vezes: 12 });
  await passar(pagina, 'en-abrir');
  for (let i = 1; i <= a.volumes; i++) await ler(pagina, `VOL:${a.claimCode.slice(4)}:${i}`);
  const [item] = b.items;
  await ler(pagina, item?.codes[0] ?? '');
  await passar(pagina, `en-cliente:${b.deliveryId}`);
  for (let i = 0; i < 3; i++) await toque(pagina, `en-mais:${item?.saleItemId}`);
  await expect.poll(() => pagina.innerText('.item-da-carga .forte')).toMatch(/^4\//);
  await texto(pagina, `${a.volumes} de ${a.volumes}`);
  await expect.poll(async () => (await loja('verRota', 'entregador')).stops[1]?.items[0]?.checkedQty).toBe('4');
  // The store refuses this count. The app says so once, and the courier can still leave and end the day.
  const details = { reason: 'COMMAND_CONFLICT' };
  const caminho = `/v1/delivery/me/routes/${routeId}/load`;
  await loja('falhar', { tipo: 'recusar', status: 409, details, caminho, vezes: 2 });
  await passar(pagina, `en-mais:${item?.saleItemId}`, `en-mais:${item?.saleItemId}`);
  await texto(pagina, `A loja recusou a contagem de ${b.customer.name}`);

  await passar(pagina, 'en-terminar', 'en-pedir-carga');
  await texto(pagina, 'Pedido enviado.');
  await pagina.reload();
  await passar(pagina, 'entrar', 'en-abrir', 'en-terminar');
  await toque(doGerente, 'aba:aprovar');
  await tocarParado(doGerente.locator('[data-acao^="pedido:"]', { hasText: 'Carga com diferença' }));
  await doGerente.click('[data-acao^="aprovar:"]');
  await doGerente.click('[data-acao^="confirmar:"]');
  await texto(doGerente, 'Aprovado.');
  await passar(pagina, 'en-consultar-aprovacao', 'en-terminar', 'en-dia');

  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await passar(pagina, `en-subir:${c.deliveryId}`, `en-parada:${c.deliveryId}`, 'en-cheguei', 'en-entregar');
  await assinar(pagina);
  // A cheap phone closes the app while its camera is open.
  await pagina.waitForTimeout(500);
  await pagina.reload();
  await toque(pagina, 'entrar');
  await texto(pagina, 'Assinatura capturada ✓');
  expect(await pagina.inputValue('[name="recebedor"]')).toBe('Zilda Ramos');
  await fotografar(pagina, 'Fotografar canhoto');
  await texto(pagina, 'Canhoto pronto ✓');
  await confirmar(pagina);
  await texto(pagina, 'Comprovante guardado neste aparelho');
  for (const { deliveryId } of [a, b, d]) {
    await passar(pagina, 'en-dia', `en-parada:${deliveryId}`, 'en-ocorrencia', 'en-desfecho:PARCIAL');
    await pagina.fill('[name="recebedor"]', 'Zilda Ramos');
    await passar(pagina, 'en-desfecho:CLIENTE_AUSENTE');
    await confirmar(pagina);
    await texto(pagina, 'Comprovante guardado neste aparelho');
  }
  await passar(pagina, 'en-dia');
  expect(await estados(pagina)).toEqual(Array(4).fill('Envio pendente'));
  await passar(pagina, `en-subir:${d.deliveryId}`);
  await texto(pagina, 'Ordem atualizada.');

  // Meanwhile the manager has replaced one stop by another. The store refuses what no longer fits the route, and the
  // courier reads why.
  await loja('mudarRota', { de: 'entregador', tirar: d.deliveryId, por: 1 });
  await loja('pararDeFalhar');
  await texto(pagina, `A loja recusou o comprovante de ${d.customer.name}`);
  expect(await pagina.locator('.envios-recusados .atencao > p').allInnerTexts()).toEqual([
    expect.stringContaining(`a contagem de ${b.customer.name}`),
    'A loja recusou a nova ordem das paradas: as paradas da sua rota mudaram.',
    `A loja recusou o comprovante de ${d.customer.name}: esta parada não está mais na sua rota.`,
  ]);
  expect(await pagina.getByText('Ordem atualizada.').count()).toBe(0);
  // A button that has just moved takes no tap.
  await pagina.waitForTimeout(600);
  await passar(pagina, 'en-entendi');
  await expect.poll(() => pagina.locator('.envios-recusados .atencao').count()).toBe(1);
  expect(await estados(pagina)).toEqual(['Cliente ausente', 'Cliente ausente', 'Entregue', 'A visitar']);
  const { proofs } = await loja('verRota', 'entregador');
  expect(proofs.map(p => p?.outcome)).toEqual(['CLIENTE_AUSENTE', 'CLIENTE_AUSENTE', 'ENTREGUE', undefined]);
  expect(proofs[0]?.body).toHaveProperty('receiverName', null);
  expect(proofs[2]).toMatchObject({
    mediaIds: [expect.any(String), expect.any(String)],
    body: { receiverName: 'Zilda Ramos', geo: { latitude: -3.1 } },
  });

  // One customer is still to be visited, so the button that ends the day is folded away: a single tap cannot end it.
  await pagina.click('summary:text("Encerrar o dia")');
  await toque(pagina, 'en-encerrar');
  await texto(pagina, 'Há envios pendentes. Confirme todos antes de encerrar.');
  await pagina.click('text=Descartar este comprovante');
  await pagina.click('text="Descartar"');
  await passar(pagina, 'en-encerrar');
  await texto(pagina, 'Dia encerrado. A localização parou.');
});

test('real store: a signature survives a line that is almost dead, and a store that refuses everybody for a while', async () => {
  perdoar(/ERR_|Failed to load/);
  const pagina = await abrirCelular('entregador-cobrador', 5);
  const { stops } = await loja('verRota', 'entregador-cobrador');
  const a = stops.find(p => p.needsStub);
  if (!a) throw new Error('falta uma parada com canhoto');
  await passar(pagina, 'en-abrir');
  await carregar(pagina, stops);
  await passar(pagina, 'en-terminar', 'en-dia');

  // The courier turns the phone and taps the last stop of the route, which stays as far down as it was scrolled.
  await pagina.setViewportSize({ width: 844, height: 390 });
  await passar(pagina, `en-parada:${stops.at(-1)?.deliveryId}`);
  expect(await pagina.locator('.ao-lado').evaluate(rota => rota.scrollTop)).toBeGreaterThan(0);
  await pagina.setViewportSize({ width: 390, height: 844 });
  await passar(pagina, 'en-dia');

  // The courier takes over another delivery, and the answer comes only while the next customer is signing.
  await passar(pagina, 'en-pegar');
  await pagina.fill('[name="codigoEntrega"]', a.claimCode);
  await loja('falhar', { tipo: 'demorar', ms: 2500, caminho: '/v1/delivery/me/claim' });
  await pagina.click('[data-form="en-claim"] [type="submit"]');
  await passar(pagina, 'en-dia', `en-parada:${a.deliveryId}`, 'en-entregar');
  await assinar(pagina);
  await texto(pagina, 'Esta entrega já era sua.');
  await texto(pagina, 'Assinatura capturada ✓');
  // The courier opens another tab by mistake, comes back and looks into the stop's other form.
  await passar(pagina, 'en-mes', 'en-dia', `en-parada:${a.deliveryId}`, 'en-ocorrencia', 'en-voltar', 'en-entregar');
  await texto(pagina, 'Assinatura capturada ✓');

  const rotas = '/v1/delivery/me/routes';
  await loja('falhar', { tipo: 'recusar', status: 403, details: { reason: 'CLOCK_SKEW' }, caminho: rotas });
  await texto(pagina, 'Nenhuma rota disponível para você agora.');
  await texto(pagina, 'Assinatura capturada ✓');

  await loja('falhar', { tipo: 'prender', vezes: 'sempre' });
  await pagina.addInitScript('navigator.geolocation.getCurrentPosition = () => {}');
  await pagina.reload();
  await toque(pagina, 'entrar');
  await pagina.getByText('Assinatura capturada ✓').waitFor({ timeout: 10_000 });

  // The manager is asked for an approval and does not answer. The courier does not wait: a photo makes it unnecessary.
  await passar(pagina, 'en-pedir-canhoto');
  await fotografar(pagina, 'Fotografar canhoto');
  await texto(pagina, 'Canhoto pronto ✓');
  // The phone finds no position either. The courier goes on, and the confirmed proof is kept on the phone.
  await confirmar(pagina);
  await passar(pagina, 'en-dia');
  await texto(pagina, 'Envio pendente');
  await loja('pararDeFalhar');
});

test('real store: where the stub is missing, the manager approves once and the proof goes without it', async () => {
  const pagina = await abrirCelular('entregador', 3);
  const doGerente = await abrirCelular('gerente');
  const { stops } = await loja('verRota', 'entregador');
  const a = stops.find(p => p.needsStub);
  await passar(pagina, 'en-abrir');
  await carregar(pagina, stops);
  await passar(pagina, 'en-terminar', 'en-dia', `en-parada:${a?.deliveryId}`, 'en-entregar');
  await assinar(pagina);
  await passar(pagina, 'en-pedir-canhoto');
  await texto(pagina, 'Pedido enviado.');
  await toque(doGerente, 'aba:aprovar');
  await tocarParado(doGerente.locator('[data-acao^="pedido:"]', { hasText: 'canhoto' }));
  await doGerente.click('[data-acao^="aprovar:"]');
  await doGerente.click('[data-acao^="confirmar:"]');
  await texto(doGerente, 'Aprovado.');
  // A look at the stop's other form forgets neither the request nor the signature.
  await passar(pagina, 'en-voltar', 'en-ocorrencia', 'en-voltar', 'en-entregar', 'en-consultar-aprovacao');
  await texto(pagina, 'O gerente aprovou.');
  await confirmar(pagina);
  await texto(pagina, 'Comprovante confirmado pela loja.');
});

test('real store: a refused proof is signed anew, and a day that is closed at once includes its last customer', async () => {
  const pagina = await abrirCelular('entregador', 2);
  await pagina.evaluate('navigator.geolocation.getCurrentPosition = () => {}');
  const { stops, routeId } = await loja('verRota', 'entregador');
  const [a, b] = stops;
  if (!a || !b) throw new Error('faltam paradas');
  await passar(pagina, 'en-abrir');
  await carregar(pagina, stops);
  // The load is confirmed, but the answers get lost: the app sees it in the route.
  await loja('falhar', { tipo: 'perder', caminho: `/v1/delivery/me/routes/${routeId}/checked`, vezes: 3 });
  await passar(pagina, 'en-terminar');
  await texto(pagina, 'Carga confirmada.');
  await passar(pagina, 'en-dia', `en-parada:${a.deliveryId}`, 'en-entregar');
  await assinar(pagina);
  const caminho = `/v1/delivery/me/stops/${a.deliveryId}/proof`;
  await loja('falhar', { tipo: 'recusar', status: 409, details: { reason: 'COMMAND_CONFLICT' }, caminho });
  await confirmar(pagina);
  await passar(pagina, 'en-corrigir', 'en-limpar-assinatura');
  await assinar(pagina, 'Otávio Lins');
  // The courier opens another tab by mistake and comes back.
  await passar(pagina, 'en-mes', 'en-dia', `en-parada:${a.deliveryId}`, 'en-corrigir');
  expect(await pagina.inputValue('[name="recebedor"]')).toBe('Otávio Lins');
  await confirmar(pagina);
  await texto(pagina, 'Comprovante confirmado pela loja.');

  // The courier turns the phone in the middle of a number. It still looks for its position when the day is closed.
  const [item] = b.items;
  await passar(pagina, 'en-dia', `en-parada:${b.deliveryId}`, 'en-ocorrencia', 'en-desfecho:PARCIAL');
  await assinar(pagina);
  await fotografar(pagina, 'Fotografar ocorrência');
  await texto(pagina, 'Foto pronta ✓');
  await pagina.click(`[name="item-${item?.saleItemId}"]`);
  await pagina.keyboard.type('0,');
  await pagina.setViewportSize({ width: 844, height: 390 });
  await pagina.locator('.ao-lado').waitFor();
  await pagina.keyboard.type('5');
  await confirmar(pagina);
  await passar(pagina, 'en-dia', 'en-encerrar');
  await texto(pagina, 'Dia encerrado. A localização parou.');
  const { proofs } = await loja('verRota', 'entregador');
  expect(proofs.map(p => p?.outcome)).toEqual(['ENTREGUE', 'PARCIAL']);
  expect(proofs[1]?.body).toHaveProperty('items.0.deliveredQty', '0.5');
});

/** A full phone: while `cheio` is set, it can store no delivery. */
const CHEIO = `
  for (const gravar of ['add', 'put']) {
    const deAntes = IDBObjectStore.prototype[gravar];
    IDBObjectStore.prototype[gravar] = function (...a) {
      if (localStorage.cheio && this.name !== 'aparelho') throw new DOMException('cheio', 'QuotaExceededError');
      return deAntes.apply(this, a);
    };
  }`;

test('real store: past midnight, off the network and on a full phone, a route is still done to its last proof', async () => {
  perdoar(/ERR_|Failed to load|cheio/);
  const pagina = await abrirCelular('entregador', 2, '2026-03-09T23:50-04:00');
  await pagina.addInitScript(CHEIO);
  const { stops } = await loja('verRota', 'entregador');
  const [a, b] = stops;
  if (!a || !b) throw new Error('faltam paradas');
  await passar(pagina, 'en-abrir');
  await carregar(pagina, stops);
  await passar(pagina, 'en-terminar', 'en-dia');

  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await acertarRelogios(pagina.context(), loja, '2026-03-10T00:05-04:00');
  await pagina.reload();
  await pagina.evaluate(() => localStorage.setItem('cheio', 'sim'));
  await passar(pagina, 'entrar', `en-parada:${a.deliveryId}`, 'en-entregar');
  await assinar(pagina);
  await confirmar(pagina);
  await passar(pagina, 'sair');
  await pagina.locator('.folha', { hasText: 'A entrega não foi guardada.' }).waitFor();
  await loja('pararDeFalhar');
  await passar(pagina, 'sair-confirmar');
  await texto(pagina, 'Entrar na loja');
  const outcomes = async () => (await loja('verRota', 'entregador')).proofs.map(p => p?.outcome);
  expect(await outcomes()).toEqual(['ENTREGUE', undefined]);

  // The next proof does not fit either. The courier frees space on the phone, which then closes the app.
  await comSenha(pagina, 'entregador');
  await passar(pagina, `en-parada:${b.deliveryId}`);
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await passar(pagina, 'en-ocorrencia');
  await confirmar(pagina);
  const semEspaco = pagina.getByText('A entrega não foi guardada.');
  await semEspaco.waitFor();
  await pagina.evaluate(() => localStorage.removeItem('cheio'));
  await semEspaco.waitFor({ state: 'detached' });
  await acertarRelogios(pagina.context(), loja, '2026-03-10T04:05-04:00');
  await pagina.reload();
  await loja('pararDeFalhar');
  await toque(pagina, 'entrar');
  await texto(pagina, 'A rota de 09/03 ainda está aberta: encerre o dia dela para ver a de hoje.');
  await passar(pagina, 'en-encerrar');
  await texto(pagina, 'Dia encerrado. A localização parou.');
  expect(await outcomes()).toEqual(['ENTREGUE', 'CLIENTE_AUSENTE']);
});

test('real store: on a full phone no page ends before the signature is safe, be it for another store or for a login that is over', async () => {
  perdoar(/ERR_|Failed to load|cheio/);
  const pagina = await abrirCelular('ajudante', 1);
  await pagina.addInitScript(CHEIO);
  const [parada] = (await loja('verRota', 'ajudante')).stops;
  if (!parada) throw new Error('falta a parada');
  await passar(pagina, 'aba:mais', 'modulo:ENTREGAS', 'en-abrir');
  await carregar(pagina, [parada]);
  await passar(pagina, 'en-terminar', 'en-dia');
  await pagina.reload();
  await pagina.evaluate(() => localStorage.setItem('cheio', 'sim'));
  await passar(pagina, 'entrar', 'aba:mais', 'modulo:ENTREGAS', `en-parada:${parada.deliveryId}`, 'en-entregar');
  await assinar(pagina);
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await confirmar(pagina);
  await passar(pagina, 'en-voltar', 'fechar-sub', 'minhas-lojas');
  await tocarParado(pagina.locator('[data-acao^="loja-escolher"]', { hasText: 'Distrito' }));
  await pagina.locator('.folha .erro', { hasText: 'A entrega não foi guardada.' }).waitFor();

  await loja('encerrarSessoes');
  await loja('pararDeFalhar');
  await texto(pagina, 'Libere espaço e espere aqui');
  await pagina.evaluate(() => localStorage.removeItem('cheio'));
  await texto(pagina, 'Sua entrada venceu.');
  await comSenha(pagina, 'ajudante');
  await expect.poll(async () => (await loja('verRota', 'ajudante')).proofs[0]?.outcome).toBe('ENTREGUE');
});

test('a phone without a screen lock tells couriers that one would let them in without a network', async () => {
  const pagina = await (await perfil()).newPage();
  await parear(pagina, await loja('convite'));
  const dica = pagina.getByText('Com um bloqueio de tela');
  for (const [usuario, tela, dicas] of [
    ['vendedor', 'O dia da loja não aparece no seu perfil.', 0],
    ['entregador', 'Ordem sugerida pelo gerente', 1],
  ] as const) {
    await comSenha(pagina, usuario);
    await texto(pagina, tela);
    await pagina.reload();
    await texto(pagina, 'Entrar na loja');
    expect(await dica.count()).toBe(dicas);
  }
  await porDedoNoSensor(pagina);
  await pagina.reload();
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  await toque(pagina, 'entrar');
  await texto(pagina, 'Ordem sugerida pelo gerente');
});

/** The native half of the phone package: its camera reads what `ler` gives it, and `tocar` taps a notice. */
const NATIVO = `
  const ouvintes = {};
  const metodos = nomes => nomes.map(name => ({ name, rtype: name === 'addListener' ? 'callback' : 'promise' }));
  const nomes = ['addListener', 'removeListener', 'requestPermissions', 'startScan', 'stopScan'];
  window.androidBridge = {};
  window.Capacitor = {
    PluginHeaders: ['BarcodeScanner', 'PushNotifications'].map(name => ({ name, methods: metodos(nomes) })),
    nativePromise: async () => ({ camera: 'granted' }),
    nativeCallback: async (_, __, { eventName }, ouvinte) => { ouvintes[eventName] = ouvinte; return 'ouvinte'; },
  };
  window.ler = rawValue => ouvintes.barcodesScanned({ barcodes: [{ rawValue }] });
  window.tocar = deepLink => ouvintes.pushNotificationActionPerformed({ notification: { data: { deepLink } } });`;

test('over the camera’s picture the app shows what became of each code, the buttons that close it, and a tapped notice', async () => {
  perdoar(/ERR_NAME_NOT_RESOLVED/);
  const contexto = await perfil(NA_RUA);
  await acertarRelogios(contexto, loja, HOJE);
  await contexto.addInitScript(NATIVO);
  const pagina = await contexto.newPage();
  await parear(pagina, await loja('convite'));
  await loja('montarRota', { para: 'ajudante', paradas: 1 });
  await comSenha(pagina, 'ajudante');
  const emVista = () =>
    pagina
      .locator('button')
      .evaluateAll(todos =>
        todos.filter(b => b.checkVisibility({ visibilityProperty: true })).map(b => b.textContent?.trim()),
      );

  // This person also has other work, so the deliveries are a tile of Mais.
  await passar(pagina, 'aba:mais', 'modulo:ENTREGAS', 'en-abrir', 'en-bipar');
  await expect.poll(emVista).toEqual(['Parar leitor', 'Terminar']);
  await pagina.evaluate("ler('999')");
  await texto(pagina, 'Último: Código não reconhecido: 999');
  await pagina.evaluate("tocar('aruve://alerta/x')");
  await expect.poll(emVista).toContain('Fechar');
  await passar(pagina, 'fechar-folha', 'en-bipar');
  await expect.poll(emVista).toEqual(['Parar leitor', 'Terminar']);
  await passar(pagina, 'en-terminar');
  await texto(pagina, 'Falta ou sobra');
  expect(await emVista()).toContain('Voltar e corrigir');
});
