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
  /** Decimal text, as all quantities. */
  quantity: v.string(),
  checkedQty: v.fallback(v.string(), '0'),
});

const parada = v.looseObject({
  deliveryId: v.string(),
  /** Where the manager has put it, whatever order the courier goes by. */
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
  /** How its load is counted: by the store's volume labels or by product; null until the first count. */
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
  /** Of two records of one route the greater is the newer. */
  version: v.number(),
  vehicle: v.fallback(v.nullable(v.looseObject({ plate: v.string() })), null),
  events: ausentes(v.looseObject({ by: v.looseObject({ displayName: v.string() }) })),
  /** In the order in which the courier goes. */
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
  /** PENDING, APPROVED, DENIED, EXPIRED or CANCELLED. */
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
  /** Of the decoded bytes, in lower-case hex. */
  sha256: string;
}

/** What happened at a stop. Its pictures go beside it. */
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
 * Each kind of send: whose it is at the store (`de`: a route, a stop or a notice) and what it says. `cliente` stays
 * here: it names what was refused, when the stop may have left the route.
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

/** What the store answers to each kind; null to those that are not here. */
export interface Respostas {
  leitura: RespostaDaCarga;
  contagem: RespostaDaCarga;
  ordem: RotaDoContrato;
  chegada: RotaDoContrato;
  comprovante: RotaDoContrato;
}
export type RespostaDo<T extends Envio['tipo']> = T extends keyof Respostas ? Respostas[T] : null;

/**
 * How far a send has come when its pass is over. `espera`: it goes out by itself later. A confirmed one may come
 * without an answer that can be read: the next reading of the route shows what it did.
 */
export type Fim<T extends Envio['tipo']> =
  { como: 'confirmado'; resposta: RespostaDo<T> | null } | { como: 'espera' } | { como: 'recusado'; motivo: string };

/** A send that the store does not hold yet. */
export type Esperando = Envio & {
  operationId: string;
  /** Why the store refused it; null while it is on its way. */
  recusa: string | null;
};

/**
 * Sends that outlive the page, in the order in which they were made. What the store refuses holds up nothing else.
 * All here is the logged-in person's; what others have left on this phone is only counted.
 */
export interface FilaDeEntregas {
  /**
   * Answers once the send is kept on the device, with its end to come: nobody needs to wait for that. On a full
   * phone it is kept while the app is open (`soNaMemoria`). Fails for a stop that has a proof on its way; a
   * refused one gives way to the new. `quem` is whose it is, where nobody may be in any more.
   */
  enviar<T extends Envio['tipo']>(
    envio: Envio & { tipo: T },
    fotos?: readonly MidiaDeEntrega[],
    quem?: string | null,
  ): Promise<{ fim: Promise<Fim<T>> }>;
  /** Sends what waits, until all has gone or no answer comes. Fails where the device cannot be read. */
  sincronizar(): Promise<void>;
  /**
   * Oldest first, refused ones too, as of the last change or pass; a new one from the moment that it is sent. A scan
   * whose refusal somebody has waited for is none of them.
   */
  esperam(): readonly Esperando[];
  /** Whose other sends wait on this phone. */
  deOutros(): readonly string[];
  /** The phone is full: something would be lost if the app were closed now. */
  soNaMemoria(): boolean;
  /** Before the app is closed: what the phone is too full for finds room by now, or goes out. */
  salvar(): Promise<void>;
  /** The pictures of a proof that waits. */
  fotos(operationId: string): Promise<MidiaDeEntrega[]>;
  /**
   * Hears that something waits now, or waits no more; with it the route's record where an answer has brought one.
   * What that answer was for waits no more by then, but the device forgets it only once the listener has kept
   * the route: one that fails leaves it there.
   */
  ouvir(ouvinte: (rota: RotaDoContrato | null) => Promise<void>): void;
  /** Gives a refused send up: a proof with its pictures, or anything else once the person has read why. */
  descartar(operationId: string): Promise<void>;
}

/** One record that outlives the page, and only for whose it is. */
export interface Copia<T> {
  guardar(registro: T): Promise<void>;
  ler(): Promise<T | null>;
  apagar(): Promise<void>;
}
/** The last record of the route, for when there is no network. */
export type CopiaDaRota = Copia<RotaDoContrato>;

// ---- the port ----

/** What needs a manager, and the route or stop that it is about. */
export type PedidoDaEntrega = { acao: 'DELIVERY_LOAD_DIFF' | 'DELIVERY_STUB_MISSING'; de: string };

/**
 * The delivery person's day at the store. Everything fails with a `FalhaDaLoja`. `pegar`, `conferir` and `encerrar`
 * need the store's answer; repeated after a lost one, each is still one operation.
 */
export interface PortaDasEntregas {
  rotas(dia: Dia): Promise<RotasDoDia>;
  avisos(routeId: string): Promise<AvisoDoCliente[]>;
  /**
   * Takes a delivery into the route by the code on its package. `visto` names the route as the person has it: one
   * that came in and was taken away again may be claimed anew.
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
