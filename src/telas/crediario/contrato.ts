import * as v from 'valibot';
import type { Dia } from '../../kit/dia';
import type { FotoDoCliente } from '../../porta/cliente';
import { dia, dinheiro, lista, numeroOuNada, seVier, sim, textoOuNada } from '../../porta/esquemas';
import type { FormaDePagamento } from '../../porta/formas';
import type { RecebiveisDoCliente } from '../../porta/recebiveis';
import type { ResultadoDaPorta } from '../../porta/resultado';

const quantos = v.fallback(v.number(), 0);

const linha = v.object({
  customerId: v.string(),
  name: v.string(),
  /** The bank by which the customer pays; null if there is none, or if the store doesn't run its credit by bank. */
  bankId: textoOuNada,
  /** The day of the month on which the customer pays. */
  payDay: numeroOuNada,
  situation: v.fallback(v.picklist(['EM_ATRASO', 'VENCE_HOJE', 'EM_DIA']), 'EM_DIA'),
  /** The customer has an instalment that is due within seven days. */
  dueNext7: sim,
  overdue: dinheiro,
  open: dinheiro,
  daysLate: quantos,
  /** How many instalments are open. */
  titles: quantos,
  oldestDue: v.fallback(v.nullable(dia), null),
  hasPhoto: sim,
});
const banco = v.object({
  bankId: textoOuNada,
  nome: v.string(),
  sigla: seVier(textoOuNada),
  /** The bank's colour: AMARELO, VERMELHO, AZUL, CINZA or another word. */
  cor: textoOuNada,
  clientes: quantos,
  emAtraso: quantos,
  dias: v.fallback(lista(v.object({ dia: v.number() })), []),
});
/** Everybody who owes, as it stands today. */
export const crediarioDeHoje = v.object({
  porBanco: sim,
  bancos: v.fallback(lista(banco), []),
  linhas: lista(linha),
  totais: v.object({ emAberto: dinheiro, vencido: dinheiro, venceHoje: dinheiro }),
  /** Numbers of customers, for the tabs of a store without banks. */
  geral: v.fallback(v.object({ vencidos: quantos, venceHoje: quantos, proximos7: quantos }), {
    vencidos: 0,
    venceHoje: 0,
    proximos7: 0,
  }),
  alerta: v.object({ clientesEmAtraso: v.number() }),
});

/** The day of the whole store. A part that it doesn't send, or a figure that the person may not see, isn't drawn. */
export const resumoDoDia = v.object({
  sales: seVier(v.object({ net: textoOuNada, count: numeroOuNada })),
  cash: seVier(v.object({ openSessions: v.number(), expectedCash: textoOuNada })),
  finance: seVier(v.object({ receivableDueToday: dinheiro, payableDueToday: dinheiro, payableOverdue: dinheiro })),
  stock: seVier(v.object({ zero: v.number(), negative: v.number() })),
});

export const caixaDoRecibo = v.object({ stationId: v.string(), displayName: v.string() });
/** What the store grants this person; only a plain true counts. */
export const concessoes = v.record(v.string(), v.unknown());

export type LinhaDoCrediario = v.InferOutput<typeof linha>;
export type BancoDoCrediario = v.InferOutput<typeof banco>;
export type CrediarioDeHoje = v.InferOutput<typeof crediarioDeHoje>;
export type ResumoDoDia = v.InferOutput<typeof resumoDoDia>;
export type CaixaDoRecibo = v.InferOutput<typeof caixaDoRecibo>;
export type Concessoes = v.InferOutput<typeof concessoes>;

/** A payment as the back office settles it; amounts are decimal texts. */
export interface BaixaEmLote {
  date: Dia;
  methodId: string;
  note: string;
  /** `interest` holds fine and interest together. */
  lines: { titleId: string; principal: string; interest: string; discount: '0.00' }[];
  tenders: { methodId: string; amount: string }[];
}
export interface BaixaFeita {
  items?: { settlements?: { settlementId: string }[] }[];
}

export interface PortaDoCrediario {
  hoje(today: Dia): Promise<ResultadoDaPorta<CrediarioDeHoje>>;
  resumoDia(today: Dia): Promise<ResultadoDaPorta<ResumoDoDia>>;
  parcelas(customerId: string, today: Dia, sinal?: AbortSignal): Promise<ResultadoDaPorta<RecebiveisDoCliente>>;
  /** How the store takes payment. Throws, as every plain reading does. */
  formas(sinal?: AbortSignal): Promise<FormaDePagamento[]>;
  /** Settles a payment. The store cannot tell a repeated one from a second one. */
  receber(input: BaixaEmLote): Promise<ResultadoDaPorta<BaixaFeita>>;
  caixas(sinal?: AbortSignal): Promise<ResultadoDaPorta<CaixaDoRecibo[]>>;
  /** Puts a receipt into a register's print queue, and answers that register. */
  imprimirNoCaixa(input: {
    stationId: string;
    title: string;
    lines: string[];
  }): Promise<ResultadoDaPorta<{ displayName: string }>>;
  foto(customerId: string, sinal?: AbortSignal): Promise<ResultadoDaPorta<FotoDoCliente>>;
  acesso(): Promise<ResultadoDaPorta<Concessoes>>;
}
