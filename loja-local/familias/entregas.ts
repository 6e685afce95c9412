/*
 * Serves the courier's side of deliveries and keeps all its state in memory, in lists that the
 * handlers share. A route is assembled and released, loaded by scans or counts, confirmed as
 * checked, driven stop by stop with photos and proofs, and then closed; each handler first looks
 * up the route or stop for the calling courier and refuses a wrong state. Changes to a route go
 * through one function that raises its version. Claims move a stop between routes, and confirming
 * a load or proving a delivery queues a notice to the customer. The returned object also lets a
 * caller assemble, inspect and change routes directly.
 */
import { deBase64url, resumoDosBytes } from '../bytes.ts';
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { type Chamada, type Corpo, comModulo, Recusa, type Rotas, texto } from '../rotas.ts';
import { diaLocal } from '../tempo.ts';
import {
  completa,
  criarVendasAEntregar,
  type Estado,
  escreverRota,
  etiquetaDoVolume,
  faltam,
  type Parada,
  type Rota,
} from './entregas-rotas.ts';

const GERENTE = { userId: 'gerente', displayName: 'Rogério Nakamura' };
const PARADAS = 6;
/** The largest photo that, with its envelope, fits into one request through the cloud. */
const MAIOR_FOTO = 180_000;
/**
 * The outcomes in which goods were handed over. They call for the signed stub where one is needed,
 * and they queue the second notice.
 */
const ENTREGUES = ['ENTREGUE', 'PARCIAL'];

interface Aviso {
  readonly noticeId: string;
  /**
   * A live reference, not a copy: the notice's stop number is worked out from the route when it is
   * written, so it follows later reordering.
   */
  readonly parada: Parada;
  readonly rota: Rota;
  readonly kind: 'SAIU_PARA_ENTREGA' | 'ENTREGUE';
  status: 'A_ENVIAR' | 'ENVIADO';
  por: Pessoa | null;
}

/**
 * A missing field is refused like a wrong one, but an empty list passes.
 */
const textos = (corpo: Corpo, campo: string): string[] => {
  const valor = corpo[campo];
  if (!Array.isArray(valor) || !valor.every(v => typeof v === 'string'))
    throw new Recusa(400, 'FIELD_INVALID', { field: campo });
  return valor;
};

/** Routes, from the load to the proof of each delivery, as the courier's phone reports them. */
export const criarEntregas = (loja: Loja) => {
  const proximaVenda = criarVendasAEntregar(loja);
  // In order of creation, which the searches for the newest route rely on. Nothing may be removed,
  // because ids and numbers come from the length.
  const rotas: Rota[] = [];
  const avisos: Aviso[] = [];
  const fotos = new Map<string, { deliveryId: string; kind: string }>();
  const posicoes: unknown[] = [];
  /** Deliveries that are ready at the store and in nobody's route yet. */
  const soltas = [proximaVenda(), proximaVenda()];

  // Raises the version on every call, but records an event only when the status differs. Callers
  // make their checks first, so a refused request does not reach this point.
  const mudou = (rota: Rota, status: Estado = rota.status) => {
    if (status !== rota.status) rota.events.push({ at: loja.agora().toISOString(), by: GERENTE, to: status });
    rota.status = status;
    rota.version++;
    return rota;
  };
  const por = (rota: Rota, parada: Parada) => {
    // Goes one past the highest suggestion, not the number of stops, so it stays unique after a
    // removal: 1, 2, 6 gives 7, and an empty route gives 1.
    parada.suggestedStop = Math.max(0, ...rota.stops.map(p => p.suggestedStop)) + 1;
    rota.stops.push(parada);
    return mudou(rota);
  };

  // Each added stop raises the version, and so does the release: a route with the usual 6 stops
  // starts at version 7, with the release as its only event.
  const montar = (de: Pessoa, quantas = PARADAS) => {
    const rota: Rota = {
      routeId: `${loja.id}-rota-${rotas.length + 1}`,
      number: String(rotas.length + 1).padStart(2, '0'),
      date: diaLocal(loja.agora()),
      de,
      status: 'MONTANDO',
      version: 0,
      stops: [],
      events: [],
    };
    for (let i = 0; i < quantas; i++) por(rota, proximaVenda());
    rotas.push(mudou(rota, 'LIBERADA'));
    return rota;
  };

  // Asking for today's routes creates one if the courier has none yet. Other days are only looked
  // up. The search is a function because it has to run again after the assembly.
  const doDia = (pessoa: Pessoa, dia: string) => {
    const suas = () => rotas.filter(r => r.de === pessoa && r.date === dia);
    if (suas().length === 0 && dia === diaLocal(loja.agora())) montar(pessoa);
    return suas();
  };

  // Answers 404 for somebody else's route just as for an unknown id, and 409 when the route is not
  // in one of the given states.
  const minhaRota = ({ pessoa }: Chamada, id: string, ...estados: Estado[]) => {
    const rota = rotas.find(r => r.routeId === id && r.de === pessoa);
    if (!rota) throw new Recusa(404, 'ROUTE_NOT_FOUND');
    if (!estados.includes(rota.status)) throw new Recusa(409, 'ROUTE_STATE_INVALID');
    return rota;
  };
  // Arrivals and proofs are accepted only while the route is checked and not yet closed. Before
  // and after that, the stop counts as not on a route.
  const minhaParada = ({ pessoa }: Chamada, id: string) => {
    const rota = rotas.find(r => r.de === pessoa && r.status === 'CONFERIDA' && r.stops.some(p => p.deliveryId === id));
    const parada = rota?.stops.find(p => p.deliveryId === id);
    if (!rota || !parada) throw new Recusa(409, 'STOP_NOT_ON_ROUTE');
    return { rota, parada };
  };

  // ---- loading ----

  /** Counts one scanned code into the load. Answers null, or why the code was not counted. */
  const bipar = (rota: Rota, codigo: string) => {
    // Looks beyond this route, so that a package of another courier or of the store is told apart
    // from an unknown code.
    const deTodas = [...rotas.flatMap(r => r.stops), ...soltas];
    // Cuts the package number off the label and keeps the colon before it. The prefix
    // 'VOL:12345678:E1:' therefore does not match a label of E12.
    const daEtiqueta = deTodas.find(p => codigo.startsWith(etiquetaDoVolume(p, 0).slice(0, -1)));
    if (daEtiqueta) {
      const p = daEtiqueta;
      // For a delivery that is not on this route the answer carries the claim code instead of the
      // scanned text, because that is the code with which `pegar` finds a delivery.
      const recusar = (reason: string) => ({
        reason,
        code: reason === 'NAO_E_SUA' ? p.claimCode : codigo,
        customerName: p.customer.name,
        deliveryId: p.deliveryId,
      });
      const numero = Number(codigo.split(':').at(-1));
      if (!rota.stops.includes(p)) return recusar('NAO_E_SUA');
      if (p.checkBy === 'PRODUTO') return recusar('OUTRO_CAMINHO');
      // Must come before the next test: a scanned number is no longer missing, so a repeat would
      // otherwise be reported as outside the delivery. Text that is not a number falls through to
      // that next test.
      if (p.bipados.has(numero)) return recusar('REPETIDO');
      if (!faltam(p).includes(numero)) return recusar('VOLUME_FORA');
      p.checkBy = 'ETIQUETA';
      p.bipados.add(numero);
      return null;
    }
    const itens = rota.stops
      .filter(p => p.checkBy !== 'ETIQUETA')
      .flatMap(p => p.items.filter(i => i.codes.includes(codigo)).map(i => ({ p, i })));
    // Fills the first line that is still short. If all are full, the first match is counted above
    // its quantity, so the surplus shows as a difference when the load is confirmed.
    const achado = itens.find(({ i }) => Number(i.checkedQty) < Number(i.quantity)) ?? itens[0];
    if (!achado) return 'desconhecido';
    achado.p.checkBy = 'PRODUTO';
    achado.i.checkedQty = String(Number(achado.i.checkedQty) + 1);
    return null;
  };

  // Sets the counted quantity of one line, where a product scan adds 1 to it. A stop already
  // checked by label refuses it.
  const contar = (rota: Rota, linha: Corpo) => {
    const parada = rota.stops.find(p => p.deliveryId === linha.deliveryId);
    const item = parada?.items.find(i => i.saleItemId === linha.saleItemId);
    if (!parada || !item) throw new Recusa(409, 'STOP_NOT_ON_ROUTE');
    if (parada.checkBy === 'ETIQUETA') throw new Recusa(409, 'CHECKED_BY_LABEL');
    parada.checkBy = 'PRODUTO';
    item.checkedQty = texto(linha, 'checkedQty');
  };

  const carregar = (chamada: Chamada, id: string) => {
    const rota = minhaRota(chamada, id, 'MONTANDO', 'LIBERADA');
    const { lines = [], scans = [] } = chamada.corpo;
    if (!Array.isArray(lines) || !Array.isArray(scans)) throw new Recusa(400, 'FIELD_INVALID');
    for (const linha of lines) contar(rota, linha);
    // Counts run before scans, and scans run in the order sent, each seeing the effect of the one
    // before: the same label twice in one request is accepted once and then rejected as repeated.
    const lidos = scans.map(codigo => ({ codigo: String(codigo), fim: bipar(rota, String(codigo)) }));
    mudou(rota);
    return {
      route: escreverRota(rota),
      accepted: lidos.filter(l => l.fim === null).length,
      unknown: lidos.filter(l => l.fim === 'desconhecido').map(l => l.codigo),
      rejected: lidos.map(l => l.fim).filter(fim => typeof fim === 'object' && fim !== null),
      volumes: rota.stops
        .filter(p => p.checkBy !== null)
        .map(p => ({
          deliveryId: p.deliveryId,
          checkBy: p.checkBy,
          checked: p.bipados.size,
          total: p.volumes,
          missing: p.checkBy === 'ETIQUETA' ? faltam(p) : [],
        })),
    };
  };

  // ---- on the road ----

  const avisar = (rota: Rota, parada: Parada, kind: Aviso['kind']) =>
    avisos.push({ noticeId: crypto.randomUUID(), parada, rota, kind, status: 'A_ENVIAR', por: null });

  const conferir = (chamada: Chamada, id: string) => {
    const rota = minhaRota(chamada, id, 'LIBERADA');
    // One incomplete stop is enough to require an approval. It is tied to this route by its
    // `saleId`, and asked for before any notice is queued or the status changes.
    if (!rota.stops.every(completa))
      loja.exigirAprovacao(chamada, { action: 'DELIVERY_LOAD_DIFF', saleId: `carga:${id}` }, 'ate do dono');
    for (const parada of rota.stops) avisar(rota, parada, 'SAIU_PARA_ENTREGA');
    return escreverRota(mudou(rota, 'CONFERIDA'));
  };

  const ordenar = (chamada: Chamada, id: string) => {
    const rota = minhaRota(chamada, id, 'MONTANDO', 'LIBERADA', 'CONFERIDA');
    return escreverRota(porNaOrdem(rota, textos(chamada.corpo, 'deliveryIds')));
  };
  const porNaOrdem = (rota: Rota, ids: readonly string[]) => {
    const novas = ids.flatMap(id => rota.stops.find(p => p.deliveryId === id) ?? []);
    // Both lengths are needed. With stops a, b, c, the list a, a, b fails on the distinct stops,
    // while a, b, c, x finds all three and fails only on its own length.
    if (new Set(novas).size !== rota.stops.length || ids.length !== rota.stops.length)
      throw new Recusa(409, 'COMMAND_CONFLICT');
    rota.stops = novas;
    return mudou(rota);
  };

  const receberFoto = async ({ corpo }: Chamada, id: string) => {
    const dados = texto(corpo, 'dataBase64');
    // Measures the encoded text before decoding it: 180,000 characters hold about 135,000 bytes of
    // photo.
    if (dados.length > MAIOR_FOTO) throw new Recusa(413, 'PAYLOAD_TOO_LARGE');
    if ((await resumoDosBytes(deBase64url(dados))) !== corpo.sha256)
      throw new Recusa(400, 'FIELD_INVALID', { field: 'sha256' });
    const mediaId = crypto.randomUUID();
    // Only the delivery and the kind are kept, not the picture. `comprovar` uses them to refuse
    // photos of another delivery and to find the stub.
    fotos.set(mediaId, { deliveryId: id, kind: texto(corpo, 'kind') });
    return { mediaId };
  };

  const comprovar = (chamada: Chamada, id: string) => {
    const { rota, parada } = minhaParada(chamada, id);
    const { corpo } = chamada;
    if (parada.proof) throw new Recusa(409, 'STOP_HAS_PROOF');
    const mediaIds = textos(corpo, 'mediaIds');
    // An id that was never uploaded yields undefined and is refused here too.
    if (mediaIds.some(m => fotos.get(m)?.deliveryId !== id))
      throw new Recusa(400, 'FIELD_INVALID', { field: 'mediaIds' });
    const outcome = texto(corpo, 'outcome');
    const temCanhoto = mediaIds.some(m => fotos.get(m)?.kind === 'STUB');
    // A failed delivery needs no stub. For goods handed over without its photo, an approval takes
    // the stub's place.
    if (parada.needsStub && ENTREGUES.includes(outcome) && !temCanhoto)
      loja.exigirAprovacao(chamada, { action: 'DELIVERY_STUB_MISSING', saleId: `canhoto:${id}` }, 'ate do dono');
    parada.proof = { outcome, mediaIds, at: texto(corpo, 'capturedAt'), body: { ...corpo } };
    if (ENTREGUES.includes(outcome)) avisar(rota, parada, 'ENTREGUE');
    return escreverRota(mudou(rota));
  };

  const pegar = (chamada: Chamada) => {
    const { pessoa, corpo } = chamada;
    const codigo = texto(corpo, 'code');
    const nada = { reason: null, route: null, stop: null, approvalRequestId: null, customerName: null };
    // Takes the courier's newest route of today that is still open. `doDia` may create it here, so
    // a first claim of the day also works.
    const minha = doDia(pessoa, diaLocal(loja.agora())).findLast(
      r => r.status !== 'ENCERRADA' && r.status !== 'ACERTADA',
    );
    const dona = rotas.find(r => r.stops.some(p => p.claimCode === codigo));
    const parada = [...(dona?.stops ?? []), ...soltas].find(p => p.claimCode === codigo);
    if (!parada || !minha) return { ...nada, result: 'RECUSADA', reason: parada ? 'NAO_ROTEAVEL' : 'QR_INVALIDO' };
    if (parada.proof) return { ...nada, result: 'RECUSADA', reason: 'ENTREGA_FINALIZADA' };
    const sua = { ...nada, customerName: parada.customer.name };
    // Called only once the stop is on the courier's route, so that the route and the position,
    // counted from 1, include it.
    const entrou = (result: string) => {
      return { ...sua, result, route: escreverRota(minha), stop: minha.stops.indexOf(parada) + 1 };
    };
    if (dona === minha) return entrou('JA_ERA_SUA');
    if (dona) {
      const alvo = { action: 'DELIVERY_CLAIM_TRANSFER', saleId: `entrega:${parada.deliveryId}` };
      // The first call only files the request and moves nothing. The app repeats the claim with
      // the approval's id, and the same target is then checked before the stop changes hands.
      if (!corpo.approvalId) {
        const { requestId } = loja.pedirAprovacao(pessoa, alvo, `Pegar a entrega que está com ${dona.de.nome}`);
        return { ...sua, result: 'PEDIU_APROVACAO', reason: 'DE_OUTRO_ENTREGADOR', approvalRequestId: requestId };
      }
      loja.exigirAprovacao(chamada, alvo, 'ate do dono');
      tirar(dona, parada);
    } else soltas.splice(soltas.indexOf(parada), 1);
    // The same object moves over, so its scans and counts go with it. It takes the last place on
    // the new route.
    por(minha, parada);
    return entrou('ENTROU');
  };
  const tirar = (rota: Rota, parada: Parada) => {
    rota.stops = rota.stops.filter(p => p !== parada);
    mudou(rota);
  };

  // ---- notices ----

  const escreverAviso = ({ noticeId, parada, rota, kind, status, por }: Aviso) => {
    const { name, phone } = parada.customer;
    const entregue = kind === 'ENTREGUE';
    const text = entregue
      ? `Olá! Seu pedido ${parada.saleNumber} foi entregue.`
      : `Olá! Seu pedido ${parada.saleNumber} saiu para entrega.`;
    // A stop that has left the route has index -1, which becomes 0 and then null. Without a phone
    // number the status reads SEM_TELEFONE and there is no link, whatever status is stored.
    return {
      noticeId,
      routeId: rota.routeId,
      deliveryId: parada.deliveryId,
      stop: rota.stops.indexOf(parada) + 1 || null,
      kind,
      mode: 'MANUAL',
      status: phone ? status : 'SEM_TELEFONE',
      waMe: phone && `https://wa.me/55${phone}?text=${encodeURIComponent(text)}`,
      customer: { name },
      sentBy: por && { displayName: por.nome },
      text,
    };
  };
  // Builds both the sending and its undoing. The notice must be in the exact starting status, so
  // marking it as sent twice answers 409, and undoing clears who sent it.
  const marcar = (de: Aviso['status'], para: Aviso['status']) => (chamada: Chamada, id: string) => {
    const aviso = avisos.find(a => a.noticeId === id && a.rota.de === chamada.pessoa);
    if (!aviso) throw new Recusa(404, 'NOTICE_NOT_FOUND');
    if (aviso.status !== de) throw new Recusa(409, 'NOTICE_STATE_INVALID');
    aviso.status = para;
    aviso.por = para === 'ENVIADO' ? chamada.pessoa : null;
    return escreverAviso(aviso);
  };

  const entregador = (atender: Parameters<typeof comModulo>[1]) => comModulo('ENTREGAS', atender);
  const rotasDaLoja: Rotas = {
    'GET /v1/delivery/me/routes': entregador(({ pessoa, busca }) => ({
      routes: doDia(pessoa, busca.get('today') ?? '').map(escreverRota),
      courier: { userId: pessoa.login, displayName: pessoa.nome },
    })),
    'POST /v1/delivery/me/routes/:id/load': entregador(carregar),
    'POST /v1/delivery/me/routes/:id/checked': entregador(conferir),
    'POST /v1/delivery/me/routes/:id/order': entregador(ordenar),
    'POST /v1/delivery/me/routes/:id/close': entregador((c, id) =>
      escreverRota(mudou(minhaRota(c, id, 'CONFERIDA'), 'ENCERRADA')),
    ),
    'POST /v1/delivery/me/stops/:id/arrive': entregador((c, id) => {
      const { rota, parada } = minhaParada(c, id);
      // The first reported arrival stands: a repeated report leaves the time alone, though the
      // version still rises.
      parada.arrivedAt ??= texto(c.corpo, 'capturedAt');
      return escreverRota(mudou(rota));
    }),
    'POST /v1/delivery/me/stops/:id/media': entregador(receberFoto),
    'POST /v1/delivery/me/stops/:id/proof': entregador(comprovar),
    'POST /v1/delivery/me/positions': entregador(({ corpo }) => {
      posicoes.push(corpo);
      return null;
    }),
    'POST /v1/delivery/me/claim': entregador(pegar),
    'GET /v1/delivery/me/notices': entregador(({ pessoa, busca }) => ({
      items: avisos.filter(a => a.rota.de === pessoa && a.rota.routeId === busca.get('routeId')).map(escreverAviso),
    })),
    'POST /v1/delivery/me/notices/:id/sent': entregador(marcar('A_ENVIAR', 'ENVIADO')),
    'POST /v1/delivery/me/notices/:id/undo': entregador(marcar('ENVIADO', 'A_ENVIAR')),
  };

  /** The newest route of the courier with this login. */
  const rotaDe = (login: string) => {
    const rota = rotas.findLast(r => r.de.login === login);
    if (!rota) throw new Error(`${login} não tem rota`);
    return rota;
  };

  return {
    rotas: rotasDaLoja,
    montar,
    /**
     * The route with all that the store keeps: also the proofs in full, and the label of each delivery's first package.
     */
    ver: (login: string) => {
      const rota = rotaDe(login);
      return {
        ...escreverRota(rota),
        proofs: rota.stops.map(p => p.proof),
        labels: rota.stops.map(p => etiquetaDoVolume(p, 1)),
        posicoes,
      };
    },
    /** The manager changes a route while the courier is at work on it. */
    mudar: (login: string, { tirar: fora, por: mais = 0, ordem }: MudancaDaRota) => {
      // Removes first, then adds, then orders. A given order must therefore name exactly the stops
      // that are left, the added ones included.
      const rota = rotaDe(login);
      for (const parada of rota.stops.filter(p => p.deliveryId === fora)) tirar(rota, parada);
      for (let i = 0; i < mais; i++) por(rota, proximaVenda());
      if (ordem) {
        porNaOrdem(rota, ordem);
        // The manager's order becomes the new suggestion. When the courier reorders, the suggested
        // numbers stay as they were.
        rota.stops.forEach((p, i) => {
          p.suggestedStop = i + 1;
        });
      }
      return escreverRota(rota);
    },
  };
};

export interface MudancaDaRota {
  /** The id of a delivery to take off the route. */
  tirar?: string;
  /** How many new deliveries to add. */
  por?: number;
  ordem?: string[];
}
