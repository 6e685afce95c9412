import * as v from 'valibot';
import type { PosicaoDoAparelho } from '../../aparelho/localizacao';
import type { Dia } from '../../kit/dia';
import { dia, lista, numeroOuNada, seVier, sim, texto, textoOuNada } from '../../porta/esquemas';
import type { Ficha } from './ficha';

// ---- the store's records ----

const numero = v.fallback(v.number(), 0);
const ausentes = <T>(registro: v.GenericSchema<unknown, T>) => v.fallback(lista(registro), []);
const modoDeConferir = v.fallback(v.nullable(v.picklist(['ETIQUETA', 'PRODUTO'])), null);

const item = v.looseObject({
  saleItemId: v.string(),
  description: texto,
  presentation: textoOuNada,
  codes: ausentes(v.string()),
  /** How much was ordered. Decimal text, as all quantities. */
  quantity: v.string(),
  checkedQty: v.fallback(v.string(), '0'),
});

const parada = v.looseObject({
  deliveryId: v.string(),
  /** The stop's place in the manager's order. The courier may go in another one. */
  suggestedStop: numero,
  saleNumber: textoOuNada,
  customer: v.looseObject({ customerId: texto, name: texto, phone: textoOuNada }),
  address: v.looseObject({
    street: textoOuNada,
    number: textoOuNada,
    reference: textoOuNada,
    district: textoOuNada,
    geo: v.fallback(v.nullable(v.looseObject({ latitude: v.number(), longitude: v.number() })), null),
  }),
  payment: v.fallback(v.object({ kind: v.string() }), { kind: '' }),
  needsStub: sim,
  items: ausentes(item),
  /** How the load of the stop is counted: by the store's volume labels or by product; null until the first count. */
  checkBy: modoDeConferir,
  volumes: numero,
  volumesChecked: numero,
  volumesMissing: ausentes(v.number()),
  arrivedAt: textoOuNada,
  proof: v.fallback(v.nullable(v.looseObject({ outcome: v.string() })), null),
});
export type ParadaDoContrato = v.InferOutput<typeof parada>;

/** A route as the store keeps it. What the app does not know of it stays in the record. */
export const rotaDoContrato = v.looseObject({
  routeId: v.string(),
  number: texto,
  date: dia,
  window: texto,
  /** MONTANDO, LIBERADA, CONFERIDA, ENCERRADA or ACERTADA; a newer store may know more. */
  status: v.string(),
  /** Counts the changes of the route: of two records the one with the greater version is the newer. */
  version: v.number(),
  vehicle: v.fallback(v.nullable(v.looseObject({ plate: v.string() })), null),
  events: ausentes(v.looseObject({ by: v.looseObject({ displayName: v.string() }) })),
  /** The stops, in the order in which the courier goes. */
  stops: lista(parada),
});
export type RotaDoContrato = v.InferOutput<typeof rotaDoContrato>;

export const rotasDoDia = v.object({
  routes: lista(rotaDoContrato),
  courier: v.fallback(v.object({ displayName: v.string() }), { displayName: '' }),
});
export type RotasDoDia = v.InferOutput<typeof rotasDoDia>;

/** What the store makes of a scan or a count at loading. */
export const respostaDaCarga = v.object({
  route: rotaDoContrato,
  accepted: numero,
  volumes: ausentes(
    v.object({
      deliveryId: v.string(),
      checkBy: modoDeConferir,
      checked: v.number(),
      total: v.number(),
      missing: ausentes(v.number()),
    }),
  ),
  rejected: ausentes(v.object({ reason: v.string(), code: texto, customerName: textoOuNada, deliveryId: textoOuNada })),
  unknown: ausentes(v.string()),
});
export type RespostaDaCarga = v.InferOutput<typeof respostaDaCarga>;

export const respostaDoPegar = v.object({
  /** ENTROU, JA_ERA_SUA, PEDIU_APROVACAO or RECUSADA. */
  result: v.string(),
  reason: textoOuNada,
  route: v.fallback(v.nullable(rotaDoContrato), null),
  stop: numeroOuNada,
  approvalRequestId: textoOuNada,
  customerName: textoOuNada,
});
export type RespostaDoPegar = v.InferOutput<typeof respostaDoPegar>;

export const avisoDoCliente = v.object({
  noticeId: v.string(),
  routeId: textoOuNada,
  deliveryId: v.string(),
  stop: numeroOuNada,
  kind: v.string(),
  mode: v.string(),
  status: v.string(),
  waMe: textoOuNada,
  customer: v.fallback(v.object({ name: v.string() }), { name: '' }),
  sentBy: seVier(v.nullable(v.object({ displayName: v.string() }))),
  text: texto,
});
export type AvisoDoCliente = v.InferOutput<typeof avisoDoCliente>;

export interface SituacaoDaAprovacao {
  requestId: string;
  /** What has become of the request: PENDING, APPROVED, DENIED, EXPIRED or CANCELLED. */
  state: string;
  approvalId: string | null;
}

// ---- what is sent when the network allows ----

export const DESFECHOS = ['ENTREGUE', 'PARCIAL', 'RECUSADO', 'AVARIA', 'CLIENTE_AUSENTE', 'REAGENDADO'] as const;
export type Desfecho = (typeof DESFECHOS)[number];

export interface MidiaDeEntrega {
  kind: 'SIGNATURE' | 'STUB' | 'OCCURRENCE';
  contentType: 'image/jpeg' | 'image/png' | 'image/webp';
  dataBase64: string;
  /** The checksum of the decoded bytes, in lower-case hex. */
  sha256: string;
}

/** The proof of what happened at a stop. Its pictures are sent before it, each by itself. */
export interface CorpoDoComprovante {
  outcome: Desfecho;
  receiverName: string | null;
  items: { saleItemId: string; deliveredQty: string; returnedQty: string; reason: 'AVARIA' | 'FALTA' }[];
  geo: PosicaoDoAparelho | null;
  capturedAt: string;
  note: string | null;
  rescheduleTo: Dia | null;
  approvalId: string | null;
}

/**
 * Each kind of send. `de` is the route, stop or notice that it is about, `corpo` what the store gets. `cliente` stays
 * on the phone: it names the customer if the store refuses the send, when the stop may have left the route.
 */
export type Envio =
  | { tipo: 'leitura'; de: string; corpo: { scans: string[] } }
  | { tipo: 'contagem'; de: string; cliente?: string; corpo: { lines: LinhaContada[] } }
  | { tipo: 'ordem'; de: string; corpo: { deliveryIds: string[] } }
  | { tipo: 'chegada'; de: string; cliente?: string; corpo: { geo: PosicaoDoAparelho | null; capturedAt: string } }
  | { tipo: 'comprovante'; de: string; cliente?: string; corpo: CorpoDoComprovante }
  | { tipo: 'aviso-enviado' | 'aviso-desfeito'; de: string; cliente?: string; corpo: Record<string, never> }
  | { tipo: 'posicao'; de: null; corpo: { routeId: string; points: PontoDaRota[] } };
interface LinhaContada {
  deliveryId: string;
  saleItemId: string;
  checkedQty: string;
}
export type PontoDaRota = PosicaoDoAparelho & { at: string; source: 'PERIODIC' };

/** What the app reads of the store's answer to each kind of send: nothing (null) for kinds that are missing here. */
export interface Respostas {
  leitura: RespostaDaCarga;
  contagem: RespostaDaCarga;
  ordem: RotaDoContrato;
  chegada: RotaDoContrato;
  comprovante: RotaDoContrato;
}
export type RespostaDo<T extends Envio['tipo']> = T extends keyof Respostas ? Respostas[T] : null;

/**
 * What has become of a send after the queue has tried it. `espera`: it goes out by itself later. A confirmed one may
 * lack an answer that the app can read: then the next reading of the route shows what it did.
 */
export type Fim<T extends Envio['tipo']> =
  { como: 'confirmado'; resposta: RespostaDo<T> | null } | { como: 'espera' } | { como: 'recusado'; motivo: string };

/** A send that the store does not hold yet. */
export type Esperando = Envio & {
  operationId: string;
  /** Why the store refused the send; null while it is on its way. */
  recusa: string | null;
};

/**
 * The queue of sends. It outlives the page and keeps their order; one that the store refuses holds up no other. Only
 * the logged-in person's sends are shown and sent. Of other people's it tells whose they are.
 */
export interface FilaDeEntregas {
  /**
   * Answers once the send is kept on the device; `fim` tells later what became of it. A full phone keeps it only while
   * the app is open (`soNaMemoria`). Fails for a proof whose stop has one on its way; a refused one is replaced. `quem`
   * is the person whose send it is, for callers that had to wait: that person may have logged out since.
   */
  enviar<T extends Envio['tipo']>(
    envio: Envio & { tipo: T },
    fotos?: readonly MidiaDeEntrega[],
    quem?: string | null,
  ): Promise<{ fim: Promise<Fim<T>> }>;
  /**
   * Sends what waits, positions last, until all has gone or no answer comes. Once only positions are left, the caller
   * waits at most `posicoesMs` more, and these follow by themselves. Where the device cannot be read, it sends what
   * this page knows of.
   */
  sincronizar(posicoesMs?: number): Promise<void>;
  /**
   * What waits, oldest first, with the refused sends. A new one is there from the call of `enviar` on; what another
   * window has sent goes with the next `sincronizar`. A scan is dropped if its caller was there to hear the refusal.
   */
  esperam(): readonly Esperando[];
  /** The names of other people whose sends wait on this phone. Positions don't count: nobody has to come for them. */
  deOutros(): readonly string[];
  /** The phone is full: something that the courier did would be lost if the app were closed now. */
  soNaMemoria(): boolean;
  /** Whether a proof of delivery, the only one of its stop, would be lost if the app were closed now. */
  perderiaComprovante(): boolean;
  /**
   * To be called before the page ends. What the phone had no room for is stored there by now, or otherwise sent. For
   * positions alone it does not wait long.
   */
  salvar(): Promise<void>;
  /** The pictures of a proof that waits. */
  fotos(operationId: string): Promise<MidiaDeEntrega[]>;
  /**
   * `ouvinte` is called when a send begins to wait or no longer waits, with the route's record if the store's answer
   * has brought one. The phone deletes that send only once the listener has kept the record. If the listener fails, the
   * send stays on the phone, and goes out again when the app is next opened.
   */
  ouvir(ouvinte: (rota: RotaDoContrato | null) => Promise<void>): void;
  /** Gives a refused send up: a proof with its pictures, or anything else once the person has read why. */
  descartar(operationId: string): Promise<void>;
}

/** One record that is kept on the phone. Only the person who has kept it can read it. */
export interface Copia<T> {
  guardar(registro: T): Promise<void>;
  ler(): Promise<T | null>;
  apagar(): Promise<void>;
}
/** The last record of the route, for when there is no network. */
export type CopiaDaRota = Copia<RotaDoContrato>;

// ---- the port ----

/** What a manager has to approve, and the route or stop that it is about (`de`). */
export type PedidoDaEntrega = { acao: 'DELIVERY_LOAD_DIFF' | 'DELIVERY_STUB_MISSING'; de: string };

/**
 * The courier's day at the store. Everything fails with a `FalhaDaLoja`. `pegar`, `conferir` and `encerrar`
 * need the store's answer; repeated after a lost one, each is still one operation.
 */
export interface PortaDasEntregas {
  rotas(dia: Dia): Promise<RotasDoDia>;
  avisos(routeId: string): Promise<AvisoDoCliente[]>;
  /**
   * Takes a delivery into the route by the code on its package. `visto` is the route and its version as the person sees
   * it: once that has changed, the same code is a new claim, for the delivery may have been taken away again.
   */
  pegar(
    code: string,
    geo: PosicaoDoAparelho | null,
    approvalId: string | null,
    visto: string | null,
  ): Promise<RespostaDoPegar>;
  /** The load is checked and the route leaves the store. */
  conferir(routeId: string, approvalId: string | null): Promise<RotaDoContrato>;
  encerrar(routeId: string): Promise<RotaDoContrato>;
  /** Files the request and does not wait for the manager. */
  pedirAprovacao(pedido: PedidoDaEntrega): Promise<SituacaoDaAprovacao>;
  aprovacao(requestId: string): Promise<SituacaoDaAprovacao>;
  readonly fila: FilaDeEntregas;
  readonly copia: CopiaDaRota;
  /** The proof that is being written. */
  readonly ficha: Copia<Ficha>;
}
