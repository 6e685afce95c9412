import * as v from 'valibot';
import type { PosicaoDoAparelho } from '../../aparelho/localizacao';
import type { Dia } from '../../kit/dia';
import { dia, dinheiro, lista, numeroEscrito, numeroOuNada, seVier, sim, textoOuNada } from '../../porta/esquemas';
import { recebiveisDoCliente } from '../../porta/recebiveis';
import type { ResultadoDaPorta } from '../../porta/resultado';

// An amount or a count that the store leaves out is zero.
const valor = v.nullish(dinheiro, '0.00');
const conta = v.fallback(v.number(), 0);
const diaOuNada = v.fallback(v.nullable(dia), null);
const valorOuNada = v.fallback(v.nullable(dinheiro), null);

export const cobrador = v.object({ userId: v.string(), displayName: v.string() });
export type Cobrador = v.InferOutput<typeof cobrador>;

const casa = v.object({ latitude: v.number(), longitude: v.number(), accuracyMeters: numeroOuNada });
const casaOuNada = v.fallback(v.nullable(casa), null);
export type GeoDaCasa = v.InferOutput<typeof casa>;

// ---- the portfolio ----

const itemDaCarteira = v.object({
  /** The same customer may appear once for each legal entity. */
  customerId: v.string(),
  fiscalEstablishmentId: v.string(),
  name: v.string(),
  district: textoOuNada,
  address: v.fallback(v.object({ street: textoOuNada, number: textoOuNada, geo: casaOuNada }), {
    street: null,
    number: null,
    geo: null,
  }),
  situation: v.fallback(v.picklist(['A_VISITAR', 'VOLTAR', 'RECEBIDO']), 'A_VISITAR'),
  returnOn: diaOuNada,
  open: valor,
  overdue: valor,
  /** How many days the oldest overdue instalment is late; 0 when none is overdue. */
  overdueDaysMax: conta,
  nextDueDate: diaOuNada,
  blocked: sim,
  /** NAO_ACEITA refuses notices, NUNCA_PERGUNTADO was never asked; anything else restricts nothing. */
  noticeConsent: seVier(textoOuNada),
});
export type ItemDaCarteira = v.InferOutput<typeof itemDaCarteira>;
export type Situacao = ItemDaCarteira['situation'];

export const carteiraDeCobranca = v.object({
  collector: cobrador,
  /** Today by the store's calendar. */
  today: dia,
  items: lista(itemDaCarteira),
  totals: v.object({ customers: conta, overdue: valor }),
});
export type CarteiraDeCobranca = v.InferOutput<typeof carteiraDeCobranca>;

// ---- one customer ----

export const fichaDeCobranca = v.object({
  name: v.string(),
  address: v.object({
    street: textoOuNada,
    number: textoOuNada,
    district: textoOuNada,
    /** What helps to find the house, as a landmark. */
    reference: textoOuNada,
    geo: casaOuNada,
  }),
  limit: v.fallback(v.nullable(v.object({ available: valor })), null),
  /** Whether the customer accepts notices. If present, it counts instead of the portfolio's. */
  noticeConsent: seVier(textoOuNada),
  receivables: recebiveisDoCliente,
});
export interface FichaDeCobranca extends v.InferOutput<typeof fichaDeCobranca> {
  /**
   * Set when this is the phone's own copy of the sheet: the day it was read. Fine and interest have grown since then.
   */
  encargosAte?: Dia;
}

// ---- receipts ----

const forma = v.picklist(['CASH', 'PIX']);
export type FormaDaCobranca = v.InferOutput<typeof forma>;

const linhaDoRecibo = v.object({
  titleId: v.string(),
  reference: textoOuNada,
  number: conta,
  count: conta,
  dueDate: dia,
  principal: valor,
  /** Fine and interest together; a store may send only this sum. */
  fees: valor,
  fine: seVier(dinheiro),
  interest: seVier(dinheiro),
  total: valor,
});
export type LinhaDoRecibo = v.InferOutput<typeof linhaDoRecibo>;

/** Receipts that wait on a phone are read with this schema too: a change must keep them readable. */
export const reciboDeCobranca = v.object({
  /** A provisional receipt keeps this id when the store has taken it. */
  receiptId: v.string(),
  /** The receipt's number: the store's own, or PROV- and a number of this phone's. */
  number: numeroEscrito,
  dayId: v.string(),
  at: v.string(),
  customer: v.object({ customerId: v.string(), name: v.string() }),
  fiscalEstablishmentId: v.string(),
  collector: cobrador,
  lines: v.array(linhaDoRecibo),
  tenders: v.array(v.object({ method: forma, amount: valor, reference: textoOuNada })),
  total: dinheiro,
  openAfter: valor,
  change: valor,
  /** The store does not have the receipt yet. */
  pending: sim,
  storeName: v.string(),
  /** Why the store refused the receipt. */
  refusal: seVier(v.string()),
});
export type ReciboDeCobranca = v.InferOutput<typeof reciboDeCobranca>;

/** What the screen hands over; lines and amounts as the customer's sheet had them. */
export interface EntradaDoRecebimento {
  dayId: string;
  customerId: string;
  customerName: string;
  fiscalEstablishmentId: string;
  /** Today by the device's own calendar. */
  today: Dia;
  lines: {
    titleId: string;
    /** What is received: principal, fine and interest, for an instalment is paid whole. */
    amount: string;
    reference: string | null;
    number: number;
    count: number;
    dueDate: Dia;
    /** Fine and interest together. */
    fees: string;
    fine: string;
    interest: string;
    open: string;
  }[];
  method: FormaDaCobranca;
  amount: string;
  /** The cash that the customer handed over (the change follows from it). */
  tendered: string | null;
  /** The identifier of the Pix. */
  reference: string | null;
  openBefore: string;
  geo: PosicaoDoAparelho | null;
}

// ---- the day ----

const diaAberto = v.object({
  dayId: v.string(),
  fiscalEstablishmentId: v.string(),
  date: dia,
  totals: v.object({ total: valor, cash: valor, pix: valor, receipts: conta }),
});
export type DiaAberto = v.InferOutput<typeof diaAberto>;

export const diaPelaLoja = v.object({
  /** The open days, one for each legal entity. */
  open: lista(diaAberto),
  /** An earlier day that is still open: nothing is received until its accounts are rendered. */
  pendingClose: v.fallback(v.nullable(diaAberto), null),
  /** The cash that the store has not counted yet, also from days already closed. */
  cashInHands: valor,
  cashLimit: valorOuNada,
  /** False when the store takes no more cash from this collector now. */
  cashAllowed: v.fallback(v.boolean(), true),
  visits: v.fallback(v.array(v.unknown()), []),
  commissionPercent: valorOuNada,
});
export type DiaPelaLoja = v.InferOutput<typeof diaPelaLoja>;

/** The collector's day with what this phone knows of it. */
export interface DiaDeCobranca extends DiaPelaLoja {
  /** The receipts made since the app was opened, and older ones that wait or were refused; the oldest first. */
  receipts: ReciboDeCobranca[];
  pendingSync: number;
  refused: number;
  /** Payments that the store neither confirmed nor refused. The app does not ask it by itself to book them. */
  semResposta: ReciboDeCobranca[];
  /** Names of other collectors whose receipts wait on this phone until they log in again. */
  deOutros: string[];
}

export interface ContasDoDia {
  dia: DiaDeCobranca;
  /** The cash that the store has as handed in for this day; null while it has no accounts of it. */
  declarado: string | null;
}

// ---- the month ----

export const mesDeCobranca = v.object({
  days: lista(
    v.object({
      date: dia,
      /** The state of the day. CLOSED: the store has not counted the money yet. */
      status: v.picklist(['OPEN', 'CLOSED', 'SETTLED']),
      totals: v.object({ total: valor, cash: valor, pix: valor, reversed: valor, receipts: conta }),
      settlement: v.fallback(v.nullable(v.object({ commission: valor })), null),
    }),
  ),
  /** The commission on what the store has counted: still to be paid, and paid. */
  commission: v.object({ pending: valor, paid: valor }),
  entries: lista(
    v.object({
      receiptNumber: numeroEscrito,
      customerName: v.string(),
      amount: valor,
      at: v.string(),
      /** The kind of entry. REVERSAL takes a commission back. */
      kind: v.string(),
      percent: v.string(),
      base: valor,
      paid: sim,
    }),
  ),
});
export type MesDeCobranca = v.InferOutput<typeof mesDeCobranca>;

// ---- the port ----

export type ResultadoDaVisita = 'NAO_ESTAVA' | 'PEDIU_VOLTAR' | 'ENDERECO_NAO_ACHADO' | 'NAO_QUIS_PAGAR' | 'OUTRO';

export interface Visita {
  customerId: string;
  fiscalEstablishmentId: string;
  outcome: ResultadoDaVisita;
  returnOn: Dia | null;
  note: string | null;
  geo: PosicaoDoAparelho | null;
}

export interface MarcaDaCasa {
  customerId: string;
  posicao: PosicaoDoAparelho;
  consentRecorded: boolean | null;
}

/** The collector's round. Portfolio, day and a customer's sheet are read, cash is received, also without a network. */
export interface PortaDaCobranca {
  /** Asks for the customer's consent before a house is marked. */
  readonly consentimento: boolean;
  /** Whether receipts wait on this phone, answered without asking the store. Reading the day sends them. */
  guardaRecebimentos?(): boolean;
  /** The deliveries ask for it too. So a new question does not abort the one before: each caller has its `sinal`. */
  carteira(sinal?: AbortSignal): Promise<CarteiraDeCobranca>;
  ficha(customerId: string): Promise<ResultadoDaPorta<FichaDeCobranca>>;
  dia(): Promise<DiaDeCobranca>;
  abrirDia(cnpjs: readonly string[]): Promise<ResultadoDaPorta<DiaDeCobranca>>;
  /** The receipt is among the `novidades` until the screen that shows it to the customer calls `ciente`. */
  receber(entrada: EntradaDoRecebimento): Promise<ResultadoDaPorta<ReciboDeCobranca>>;
  /** Receipts that the collector has to be told of: refused later, or never shown. Each stays until `ciente`. */
  novidades?(): Promise<ReciboDeCobranca[]>;
  ciente?(receiptId: string): Promise<void>;
  /** The page is ending: receipts that a full phone has only in memory are stored now, or sent to the store. */
  terminar?(): Promise<void>;
  visita(visita: Visita): Promise<ResultadoDaPorta>;
  /** Absent where the store keeps no month report. */
  mes?(month: string): Promise<MesDeCobranca>;
  marcarCasa?(marca: MarcaDaCasa): Promise<ResultadoDaPorta>;
  /** The day as the store has it, to the cent. Refused where the store does not answer. */
  contas(dayId: string): Promise<ResultadoDaPorta<ContasDoDia>>;
  /** `declarado`: the cash that the collector hands in. If the answer to an earlier try got lost, its amount counts. */
  prestarContas(dayId: string, declarado: string, nota: string | null): Promise<ResultadoDaPorta<ContasDoDia>>;
  /** What the phone remembers, at once: shown while the store is asked, which may take a minute without an answer. */
  readonly daqui?: {
    carteira(): Promise<CarteiraDeCobranca | null>;
    ficha(customerId: string): Promise<FichaDeCobranca | null>;
    dia(): Promise<DiaDeCobranca | null>;
  };
}
