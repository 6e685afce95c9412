/*
 * Runs the deliveries port against a local store, with the phone's storage held in memory and its
 * network switched on and off by the tests. Each test starts with abrir, which pairs the phone,
 * logs a courier in and reads a route of three stops. What the courier does goes through
 * porta.fila, where it waits while the network is off. The tests then compare three views: the
 * sends still waiting, the route as the app shows it, and the route as the store holds it. Apps
 * opened within one test share the same cofre and database, so opening another one acts as a
 * restart.
 */
import 'fake-indexeddb/auto';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../../loja-local/index';
import { cofreEmMemoria } from '../../aparelho/cofre';
import { lerLinkDePareamento } from '../../aparelho/vinculos';
import { diaLocal, somarDias } from '../../kit/dia';
import type { Porta } from '../../porta/contrato';
import { criarPortaNuvem } from '../../porta/porta-nuvem';
import { COMPROVANTE } from './comprovante-de-teste';
import type { MidiaDeEntrega, PortaDasEntregas, RotaDoContrato } from './contrato';
import { avisosComOQueEspera } from './espera';
import { recusaEmPalavras } from './palavras';
import { criarRotaDoDia } from './rota';

// Many signed calls: a busy machine needs its time for them.
vi.setConfig({ testTimeout: 30_000 });
beforeAll(() => void vi.stubGlobal('navigator', {}));
afterAll(() => void vi.unstubAllGlobals());

/** The digest of three zero bytes. */
const SHA256 = '709e80c88487a2411e1ee4dfb9f22a861492d20c4765150c0c794abd70f8147c';
const foto = (kind: MidiaDeEntrega['kind']): MidiaDeEntrega => {
  return { kind, contentType: 'image/jpeg', dataBase64: 'AAAA', sha256: SHA256 };
};
const FOTOS = [foto('STUB'), foto('OCCURRENCE'), foto('SIGNATURE')];

const entregasDe = async ({ familias }: Porta) => {
  const porta = await familias.entregas?.();
  if (!porta) throw new Error('a porta não tem entregas');
  return porta;
};

const abrir = async (pessoa = 'entregador') => {
  const { controle, fetch } = criarLojaLocal();
  controle.montarRota({ para: 'entregador', paradas: 3 });
  const cofre = cofreEmMemoria();
  // Shared by the apps opened in this test and read at each request, so ligarRede also changes
  // apps that are already open.
  let rede = true;
  /** Opens the app anew, with what the phone has kept. */
  const abrirApp = () =>
    criarPortaNuvem({
      cofre,
      tentativas: 0,
      // Fails with a TypeError, as a real fetch does without a network, so the port sees no answer
      // at all rather than a refusal.
      fetch: async (url, pedido) => {
        if (!rede) throw new TypeError('Failed to fetch');
        return fetch(new Request(url, pedido));
      },
    });
  const parear = async (legado = true) => {
    const link = lerLinkDePareamento(controle.convite({ legado }));
    expect(await abrirApp().parear(link?.codigo ?? '', '', link)).toMatchObject({ ok: true });
  };
  const entrar = async (login: string) => {
    const app = abrirApp();
    expect(await app.sessao.entrar(login, 'loja1234')).toMatchObject({ ok: true });
    await app.pessoa();
    return app;
  };
  const rotaDe = async (porta: PortaDasEntregas) => {
    const rota = criarRotaDoDia({ porta, agora: () => new Date(), desenhar() {}, mudou() {} });
    return { rota, leitura: await rota.ler() };
  };
  // Pairing comes before the login: both go through new apps, and only the shared cofre carries
  // the link from one to the other.
  await parear();
  const app = await entrar(pessoa);
  const porta = await entregasDe(app);
  return {
    controle,
    abrirApp,
    parear,
    entrar,
    rotaDe,
    porta,
    ...(await rotaDe(porta)),
    ligarRede: (ligada: boolean) => {
      rede = ligada;
    },
  };
};
const ids = (rota: RotaDoContrato | null) => rota?.stops.map(p => p.deliveryId) ?? [];

test('work done without a network is sent later, despite restarts, a new pairing and another login', async () => {
  const { controle, porta, rota, rotaDe, parear, entrar, abrirApp, ligarRede } = await abrir();
  const routeId = rota.registro()?.routeId ?? '';
  // Reversed, so that the new order differs from the store's and a lost send would show.
  const ordem = ids(rota.registro()).reverse();

  ligarRede(false);
  for (const { deliveryId, items } of rota.registro()?.stops ?? [])
    for (const { saleItemId, quantity } of items) {
      const lines = [{ deliveryId, saleItemId, checkedQty: quantity }];
      await porta.fila.enviar({ tipo: 'contagem', de: routeId, corpo: { lines } });
    }
  const { fim } = await porta.fila.enviar({ tipo: 'ordem', de: routeId, corpo: { deliveryIds: ordem } });
  expect(await fim).toEqual({ como: 'espera' });
  // Nothing has reached the store yet. atual() already shows the waiting order and counts, while
  // registro() is the store's own record.
  expect(ids(rota.atual())).toEqual(ordem);
  expect(rota.atual()?.stops.every(p => p.items.every(i => i.checkedQty === i.quantity))).toBe(true);
  ligarRede(true);
  await rota.emDia();
  expect(porta.fila.esperam()).toEqual([]);
  // No approval is needed, since each item was counted in full. The next test counts nothing, and
  // there the same call fails with APPROVAL_REQUIRED.
  await rota.aplicar(await porta.conferir(routeId, null));
  const avisos = await porta.avisos(routeId);

  ligarRede(false);
  for (const de of ordem) {
    await porta.fila.enviar({ tipo: 'chegada', de, corpo: { geo: null, capturedAt: COMPROVANTE.capturedAt } });
    await porta.fila.enviar({ tipo: 'comprovante', de, corpo: COMPROVANTE }, FOTOS);
  }
  await porta.fila.enviar({ tipo: 'aviso-enviado', de: avisos[0]?.noticeId ?? '', corpo: {} });
  const guardados = porta.fila.esperam();
  // An arrival and a proof for each stop, and one notice: with three stops, 2 * 3 + 1 = 7.
  expect(guardados).toHaveLength(2 * ordem.length + 1);
  // !i is true only for index 0, so just the first notice, the one with a waiting send, may show
  // as sent.
  expect(avisosComOQueEspera(avisos, guardados).map(a => a.status === 'ENVIADO')).toEqual(avisos.map((_, i) => !i));

  const reaberto = abrirApp();
  await reaberto.pessoaDeHoje();
  // The network is still off, so the route can only come from what the phone has kept, with the
  // waiting arrivals applied to it.
  const semRede = await rotaDe(await entregasDe(reaberto));
  expect(semRede.leitura.aviso).toMatch(/^Sem resposta da loja/);
  expect(semRede.rota.atual()?.stops.every(p => p.arrivedAt)).toBe(true);

  // Another person neither sends nor sees Caio's sends, also after the phone was paired anew.
  ligarRede(true);
  const hoje = diaLocal(new Date());
  // In the first pass the sends lie under the current pairing, so the queue can name whose they
  // are. The pairing at the end of that pass leaves them under the old link, so the second pass
  // finds no names.
  for (const outros of [['Caio Henrique Pantoja'], []]) {
    const deIracema = await entregasDe(await entrar('entregador-cobrador'));
    await deIracema.rotas(hoje);
    await deIracema.fila.sincronizar();
    expect([deIracema.fila.esperam(), deIracema.fila.deOutros()]).toEqual([[], outros]);
    expect(await deIracema.copia.ler()).toBeNull();
    expect(controle.verRota('entregador').proofs).toEqual(ordem.map(() => null));
    await parear(false);
  }

  // After the new pairing they go out once the store shows the route and notices that they are about, even a day later.
  const deCaio = await entregasDe(await entrar('entregador'));
  const amanha = somarDias(hoje, 1);
  const { routes } = await deCaio.rotas(amanha);
  // Sends are taken over only for ids that the store has just shown. The route list covers routes
  // and stops; the waiting notice is matched by its noticeId, which only this call brings.
  await deCaio.avisos(routes[0]?.routeId ?? '');
  // Taking sends over starts a sync that nobody awaits, so the test awaits one of its own before
  // it looks at the queue.
  await deCaio.fila.sincronizar();
  expect(deCaio.fila.esperam()).toEqual([]);
  const { stops, proofs } = controle.verRota('entregador');
  // The time is that of the arrival at the door, not that of the late sending.
  expect(stops.map(p => [p.deliveryId, p.arrivedAt])).toEqual(ordem.map(id => [id, COMPROVANTE.capturedAt]));
  expect(proofs.map(p => p?.mediaIds.length)).toEqual(ordem.map(() => 3));
  expect((await deCaio.avisos(routeId)).filter(a => a.status === 'ENVIADO')).toHaveLength(1);

  // After a refusal the app has no copy of the route. One that is still out after midnight must be found without it.
  const details = { access: 'OUT_OF_HOURS' };
  controle.falhar({ tipo: 'recusar', status: 403, details, caminho: '/v1/delivery/me/routes' });
  await expect(deCaio.rotas(amanha)).rejects.toMatchObject({ status: 403 });
  // The first rotas(amanha) had marked yesterday as searched, which would now leave this route
  // out. The refusal clears that mark, so both days are read again.
  expect((await deCaio.rotas(amanha)).routes.map(r => r.routeId)).toEqual([routeId]);
});

test('after the manager has changed the route, the store refuses only the sends that this concerns', async () => {
  const { controle, porta, rota, ligarRede } = await abrir();
  const routeId = rota.registro()?.routeId ?? '';
  const { requestId } = await porta.pedirAprovacao({ acao: 'DELIVERY_LOAD_DIFF', de: routeId });
  controle.decidirPedido({ id: requestId, aprovar: true });
  await expect(porta.conferir(routeId, null)).rejects.toMatchObject({ reason: 'APPROVAL_REQUIRED' });
  await rota.aplicar(await porta.conferir(routeId, (await porta.aprovacao(requestId)).approvalId));
  const [fora = '', fica = ''] = ids(rota.registro());

  ligarRede(false);
  // This order names all the stops, so it no longer fits once the manager has removed one.
  await porta.fila.enviar({ tipo: 'ordem', de: routeId, corpo: { deliveryIds: ids(rota.registro()).reverse() } });
  for (const de of [fora, fica]) await porta.fila.enviar({ tipo: 'comprovante', de, corpo: COMPROVANTE }, FOTOS);
  // A second proof for a stop is turned down on the phone itself while the first one waits.
  await expect(porta.fila.enviar({ tipo: 'comprovante', de: fica, corpo: COMPROVANTE })).rejects.toThrow(
    'já está guardado',
  );
  controle.mudarRota({ de: 'entregador', tirar: fora });
  ligarRede(true);
  await rota.emDia();
  // Refused sends stay in the queue with their reason until they are discarded. The proof for the
  // stop that remained has gone through between them.
  const recusados = porta.fila.esperam();
  expect(recusados.map(e => recusaEmPalavras(e, rota.registro()))).toEqual([
    'A loja recusou a nova ordem das paradas: as paradas da sua rota mudaram.',
    'A loja recusou o comprovante: esta parada não está mais na sua rota.',
  ]);
  expect(rota.registro()?.stops.find(p => p.deliveryId === fica)?.proof).toMatchObject({ outcome: 'ENTREGUE' });
  // The photos outlive the refusal too; they must be read before descartar.
  expect(await porta.fila.fotos(recusados[1]?.operationId ?? '')).toEqual(FOTOS);
  for (const { operationId } of recusados) await porta.fila.descartar(operationId);
  expect(porta.fila.esperam()).toEqual([]);
});

test('another courier’s delivery is offered, can be claimed again after a denial, and comes in only once', async () => {
  const { controle, entrar, porta, rota, ligarRede } = await abrir();
  const { rotas } = await entregasDe(await entrar('entregador-cobrador'));
  const hoje = diaLocal(new Date());
  await rotas(hoje);
  await entrar('entregador');
  // Scans one code and waits for the outcome. Null means that the store did not confirm it: the
  // scan still waits, or was refused.
  const ler = async (codigo = '') => {
    const de = rota.registro()?.routeId ?? '';
    const fim = await (await porta.fila.enviar({ tipo: 'leitura', de, corpo: { scans: [codigo] } })).fim;
    return fim.como === 'confirmado' ? fim.resposta : null;
  };
  const [minha] = controle.verRota('entregador').labels;
  expect(await ler(minha)).toMatchObject({ accepted: 1, volumes: [{ checkBy: 'ETIQUETA', checked: 1 }] });
  expect(await ler(minha)).toMatchObject({ accepted: 0, rejected: [{ reason: 'REPETIDO' }] });
  // Codes that were scanned without a network are explained later, unless they are counted already. A refusal that the
  // caller has waited for is not told again.
  const { labels, stops } = controle.verRota('entregador-cobrador');
  ligarRede(false);
  // One code already counted, one unknown and one from the colleague's load. Only the last two
  // leave a refusal behind.
  for (const codigo of [minha, '999', labels[0]]) expect(await ler(codigo)).toBeNull();
  ligarRede(true);
  await porta.fila.sincronizar();
  const caminho = `/v1/delivery/me/routes/${rota.registro()?.routeId}/load`;
  controle.falhar({ tipo: 'recusar', status: 409, details: { reason: 'COMMAND_CONFLICT' }, caminho });
  expect(await ler('998')).toBeNull();
  expect(porta.fila.esperam().map(e => e.recusa)).toEqual([
    'Código não reconhecido: 999',
    `Esta entrega ainda não está na sua rota. É de ${stops[0]?.customer.name}.`,
  ]);
  const oferta = (await ler(labels[0]))?.rejected[0];
  expect(oferta).toMatchObject({ reason: 'NAO_E_SUA' });
  const deOutra = oferta?.code ?? '';
  const geo = (latitude: number) => ({ latitude, longitude: 0, accuracyMeters: null });

  const negado = await porta.pegar(deOutra, null, null, '1');
  expect(negado.result).toBe('PEDIU_APROVACAO');
  controle.decidirPedido({ id: negado.approvalRequestId ?? '', aprovar: false });
  // The arguments are those of the denied claim, yet a new request must come back: a claim that
  // was answered is not replayed.
  const pedido = (await porta.pegar(deOutra, null, null, '1')).approvalRequestId ?? '';
  expect(pedido).not.toBe(negado.approvalRequestId);
  controle.decidirPedido({ id: pedido, aprovar: true });
  const { approvalId } = await porta.aprovacao(pedido);
  controle.falhar({ tipo: 'perder', caminho: '/v1/delivery/me/claim' });
  await expect(porta.pegar(deOutra, geo(1), approvalId, '1')).rejects.toMatchObject({ status: 0 });
  // A repeat from a few steps away is still the same claim.
  expect(await porta.pegar(deOutra, geo(2), approvalId, '1')).toMatchObject({ result: 'ENTROU' });
  // The repeat above got ENTROU, the answer of the original claim. This call follows an answered
  // one, so it counts as new and finds the delivery already his.
  expect(await porta.pegar(deOutra, null, null, '1')).toMatchObject({ result: 'JA_ERA_SUA' });
  // After the delivery was taken away again, the same code is a new claim.
  controle.falhar({ tipo: 'perder', caminho: '/v1/delivery/me/claim' });
  await expect(porta.pegar(deOutra, null, null, '1')).rejects.toMatchObject({ status: 0 });
  controle.mudarRota({ de: 'entregador', tirar: controle.verRota('entregador').stops.at(-1)?.deliveryId ?? '' });
  // The last argument, visto, is now '2'. With '1' this would count as a repeat of the claim whose
  // answer was lost.
  expect(await porta.pegar(deOutra, null, null, '2')).toMatchObject({ result: 'RECUSADA' });
});
