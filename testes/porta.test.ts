/*
 * Runs the app's own modules in a browser page against a local store that the tests can steer, and
 * checks pairing, login, refusals, lost answers and work without a network. Most steps are source
 * text that naPagina wraps with the imports and the page evaluates. What one step leaves for the
 * next is in the browser's storage, above all the vault in IndexedDB. That is why a door opened
 * later in the same page, even after a reload, is still paired.
 */
import type { Page } from 'playwright-core';
import { createServer } from 'vite';
import { afterAll, expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import type { Falha } from '../loja-local/falhas.ts';
import type { LinkDePareamento, Porta } from '../src/porta/contrato.ts';
import { abrirNavegador } from './app.ts';

// The sources themselves are served: the built app has no address for a single module.
const servidor = await createServer({
  logLevel: 'error',
  optimizeDeps: { noDiscovery: true },
  server: { port: 0, host: '127.0.0.1', hmr: false, ws: false },
});
// Port 0 lets the system choose a free port, so the address can be read only after this.
await servidor.listen();
afterAll(() => servidor.close());
const endereco = servidor.httpServer?.address();
/**
 * Browsers treat localhost as a secure context even over plain http. Without one, crypto.subtle
 * would be missing in the page.
 */
const origem = `http://localhost:${typeof endereco === 'object' ? endereco?.port : endereco}`;
const loja = controlar(origem);
const { perfil, perdoar } = await abrirNavegador();

/** A page on the app's origin with nothing but the constants that the build writes in. */
const VAZIA = '<!doctype html><script type="module" src="/app/@vite/env"></script>';
const abrirPagina = async () => {
  const contexto = await perfil();
  // The route belongs to the context and stays, so a reload of the page gets the same empty
  // document.
  await contexto.route(`${origem}/vazia`, r => r.fulfill({ contentType: 'text/html', body: VAZIA }));
  const pagina = await contexto.newPage();
  await pagina.goto(`${origem}/vazia`);
  return pagina;
};

/** Source text that runs in the page over the app's own modules. */
const naPagina = (fonte: string) => `(async () => {
  const { cofreIndexedDb } = await import('/app/src/aparelho/cofre.ts');
  const { lerLinkDePareamento } = await import('/app/src/aparelho/vinculos.ts');
  const { criarPortaNuvem } = await import('/app/src/porta/porta-nuvem.ts');
  const { criarRecibos } = await import('/app/src/porta/recibos.ts');
  const { criarTransporte } = await import('/app/src/porta/transporte.ts');
  ${fonte}
})()`;

/**
 * The door stays in the page and the test holds a handle to it. A reload destroys it, and the test
 * must then open another. The options are source text, so they can carry functions, and they come
 * last to override what stands before them.
 */
const abrirPorta = (pagina: Page, opcoes = '') =>
  pagina.evaluateHandle<Required<Porta>>(
    naPagina(`return criarPortaNuvem({ cofre: cofreIndexedDb(), tentativas: 0, ${opcoes} });`),
  );

/**
 * Pairs through a door without special options and leaves the device's key in the vault. Doors
 * opened afterwards in this page find it there.
 */
const parear = async (pagina: Page) => {
  const convite = JSON.stringify(await loja('convite'));
  const link = await pagina.evaluate<LinkDePareamento>(naPagina(`return lerLinkDePareamento(${convite});`));
  const porta = await abrirPorta(pagina);
  expect(await porta.evaluate((p, l) => p.parear(l.codigo, 'Balcão', l), link)).toMatchObject({ ok: true });
  return porta;
};

test('a fresh browser pairs, logs in, decides a request, comes back and logs out', async () => {
  const pagina = await abrirPagina();
  const enviados: (string | null)[] = [];
  // Listens from before the pairing on, so that the login's body is among those collected.
  pagina.on('request', pedido => enviados.push(pedido.postData()));
  const { requestId } = await loja('abrirPedido');
  const porta = await parear(pagina);
  expect(await porta.evaluate(p => p.sessao.entrar('gerente', 'loja1234'))).toMatchObject({ ok: true });

  // Playwright sends this function to the page as text. It can't see the test's variables, so it
  // returns the ids and the comparison is made out here.
  const abertos = (p: Required<Porta>) => p.pedidos().then(pedidos => pedidos.map(pedido => pedido.requestId));
  expect(await porta.evaluate(p => p.pessoa())).toMatchObject({ perfil: 'Gerente' });
  expect((await porta.evaluate(p => p.painel())).caixas).not.toEqual([]);
  expect(await porta.evaluate(p => p.ajudas.lista())).not.toEqual([]);
  expect(await porta.evaluate(abertos)).toContain(requestId);
  expect(await porta.evaluate((p, id) => p.decidir(id, 'APROVAR', null), requestId)).toEqual({ ok: true, data: null });

  // Clears the page's memory. The login that the next door finds can come only from what the
  // browser stored.
  await pagina.reload();
  const depois = await abrirPorta(pagina);
  expect(await depois.evaluate(p => p.sessao.guardada())).toMatchObject({ perfil: 'Gerente' });
  expect(await depois.evaluate(abertos)).not.toContain(requestId);
  await depois.evaluate(p => p.sessao.sair());
  expect(await depois.evaluate(p => p.sessao.guardada())).toBeNull();

  // What must stay secret: the password on the way, the token outside the vault, the key even inside it.
  expect(enviados.join('\n')).toContain('"sealed"');
  // The check above shows that sealed bodies were really collected; with an empty list this one
  // would prove nothing.
  expect(enviados.join('\n')).not.toContain('loja1234');
  expect(await pagina.evaluate(() => localStorage.length)).toBe(0);
  const exportar = naPagina(`
    const { privateKey } = await cofreIndexedDb().lerChave();
    return crypto.subtle.exportKey('jwk', privateKey);`);
  // The browser itself refuses: a key made as not extractable can be used, but its private part
  // can't be read out by a script.
  await expect(pagina.evaluate(exportar)).rejects.toThrow('not extractable');
});

const APROVAR = '/v1/pdv/approvals/requests/1/approve';

// Each row has a name, options for the door as source text, a fault for the store, and how the
// message must begin. The clock runs 3,600,000 ms, one hour, ahead. The doubled fetch returns the
// second answer, the one to the repeat. The third row alters the body after it was signed.
test.each<[string, string, Falha | null, RegExp]>([
  ['the clock is wrong', 'agora: () => new Date(Date.now() + 3_600_000)', null, /^O relógio do celular está errado/],
  ['a request comes twice', 'fetch: (u, p) => fetch(u, p).then(() => fetch(u, p))', null, /^Pedido repetido/],
  [
    'a request was changed on its way',
    "fetch: (u, p) => fetch(u, { ...p, body: p.body.replace('approvals', 'refunds') })",
    null,
    /^A loja não reconheceu a assinatura/,
  ],
  ['the store is silent', '', { tipo: 'calar', caminho: APROVAR }, /^A loja não respondeu agora/],
])('a refusal says what is wrong: %s', async (_, opcoes, falha, motivo) => {
  perdoar(/^Failed to load resource/);
  const pagina = await abrirPagina();
  // Pairing comes before the fault and the special options, which would otherwise disturb it too.
  // The second door then takes over the pairing from the vault.
  await parear(pagina);
  if (falha) await loja('falhar', falha);
  const porta = await abrirPorta(pagina, opcoes);
  const decisao = await porta.evaluate(p => p.decidir('1', 'APROVAR', null));
  // A refused decision comes back as a value with its reason; it does not throw, unlike the
  // reading of the person in the next test.
  expect(decisao).toMatchObject({ ok: false, motivo: expect.stringMatching(motivo) });
});

test('a blocked device is told so, and let in again when the person asks', async () => {
  perdoar(/^Failed to load resource/);
  const porta = await parear(await abrirPagina());
  await loja('bloquear');
  await expect(porta.evaluate(p => p.pessoa())).rejects.toThrow('Este celular está bloqueado');
  await loja('bloquear', false);
  // No new invite is needed: the device gets in again with the pairing it already has.
  expect(await porta.evaluate(p => p.reconectar())).toMatchObject({ ok: true });
});

test('a write whose answer was lost is done once, also when it is repeated after a reload', async () => {
  perdoar(/^Failed to load resource/);
  const pagina = await abrirPagina();
  await parear(pagina);
  const { requestId } = await loja('abrirPedido');
  const rota = `/v1/pdv/approvals/requests/${requestId}/approve`;
  // Each evaluation builds a new transport and new receipts, so a repeat can be tied to the first
  // write only by what the browser has stored.
  const escrever = naPagina(`
    const transporte = criarTransporte({ cofre: cofreIndexedDb() });
    return criarRecibos(transporte).escrever('${rota}', {}, { visto: null });`);
  await loja('falhar', { tipo: 'perder', caminho: rota });
  await expect(pagina.evaluate(escrever)).rejects.toThrow('A loja não respondeu agora');
  await pagina.reload();
  // The store decides a request only once. So the repeat must have been answered from its record of the first write.
  await pagina.evaluate(escrever);
  // The repeat got its answer, which closed that write. The same call now counts as a new one, and
  // the store refuses it because the request is decided.
  await expect(pagina.evaluate(escrever)).rejects.toThrow('Este pedido já foi decidido');
});

test('a proof of delivery made without a network survives a reload, with its pictures', async () => {
  perdoar(/^Failed to load resource/);
  const pagina = await abrirPagina();
  const porta = await parear(pagina);
  expect(await porta.evaluate(p => p.sessao.entrar('entregador', 'loja1234'))).toMatchObject({ ok: true });
  // Prepares the route while the store still answers: every item is counted in full, and the route
  // is checked once the count has gone through. The queue returns fim inside an object, because
  // awaiting a bare promise would also wait for the delivery.
  const { deliveryId } = await pagina.evaluate<{ deliveryId: string }>(
    naPagina(`
    const porta = criarPortaNuvem({ cofre: cofreIndexedDb() });
    await porta.pessoa();
    const { rotas, conferir, fila } = await porta.familias.entregas();
    const dia = new Date().toLocaleDateString('sv');
    const [{ routeId, stops }] = (await rotas(dia)).routes;
    const lines = stops.flatMap(({ deliveryId, items }) =>
      items.map(({ saleItemId, quantity }) => ({ deliveryId, saleItemId, checkedQty: quantity })));
    const { fim } = await fila.enviar({ tipo: 'contagem', de: routeId, corpo: { lines } });
    await fim;
    await conferir(routeId, null);
    return stops[0];`),
  );
  // Silent until pararDeFalhar, so the proof has to be queued without any answer from the store.
  await loja('falhar', { tipo: 'calar', vezes: 'sempre' });
  // Three pictures share 60,000 random bytes, below the 65,536 that getRandomValues fills in one
  // call. In base64 each takes 80,000 characters. Here fim settles although nothing was delivered,
  // and says that the proof waits.
  const comprovar = naPagina(`
    const porta = criarPortaNuvem({ cofre: cofreIndexedDb() });
    await porta.pessoaDeHoje();
    const { fila } = await porta.familias.entregas();
    const bytes = crypto.getRandomValues(new Uint8Array(60_000));
    const sha256 = Array.from(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)), b => b.toString(16).padStart(2, '0')).join('');
    const dataBase64 = btoa(String.fromCharCode(...bytes));
    const fotos = ['STUB', 'OCCURRENCE', 'SIGNATURE'].map(kind => ({ kind, contentType: 'image/png', dataBase64, sha256 }));
    const corpo = { outcome: 'ENTREGUE', receiverName: 'Zilda', items: [], capturedAt: new Date().toISOString() };
    const { fim } = await fila.enviar({ tipo: 'comprovante', de: '${deliveryId}', corpo }, fotos);
    return (await fim).como;`);
  expect(await pagina.evaluate(comprovar)).toBe('espera');
  await pagina.reload();
  await loja('pararDeFalhar');
  const enviar = naPagina(`
    const porta = criarPortaNuvem({ cofre: cofreIndexedDb() });
    await porta.pessoa();
    const { fila } = await porta.familias.entregas();
    const antes = fila.esperam().length;
    await fila.sincronizar();
    return [antes, fila.esperam().length];`);
  // One entry waited after the reload, the proof together with its three pictures, and none is
  // left after the sync.
  expect(await pagina.evaluate(enviar)).toEqual([1, 0]);
  const { stops, proofs } = await loja('verRota', 'entregador');
  // An empty queue does not show what arrived, so the store is asked as well. Proofs stand in the
  // order of the stops; if the delivery were not found, the index -1 would give undefined and the
  // check would fail.
  expect(proofs[stops.findIndex(p => p.deliveryId === deliveryId)]?.mediaIds).toHaveLength(3);
});
