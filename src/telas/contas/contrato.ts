import * as v from 'valibot';
import type { Dia } from '../../kit/dia';
import { reais } from '../../kit/visoes';
import { dia, dinheiro, lista, seVier, sim, textoOuNada } from '../../porta/esquemas';
import type { FormaDePagamento } from '../../porta/formas';
import type { Recusa, ResultadoDaPorta } from '../../porta/resultado';

const baixa = v.object({
  date: dia,
  /** By how much this payment lowered the balance. */
  principal: seVier(dinheiro),
  interest: seVier(dinheiro),
  discount: seVier(dinheiro),
  methodId: textoOuNada,
  /** The payment was taken back: it no longer counts. */
  reversed: sim,
});

export const tituloAPagar = v.object({
  titleId: v.string(),
  counterparty: v.object({ name: v.string() }),
  description: v.string(),
  /** The bill is instalment `number` of `count`. */
  group: v.fallback(v.object({ number: v.number(), count: v.number() }), { number: 1, count: 1 }),
  /** The bill's state: OPEN, PARTIAL, SETTLED or CANCELLED. */
  status: v.string(),
  dueDate: dia,
  amount: dinheiro,
  balance: dinheiro,
  paid: dinheiro,
  /** How the bill is expected to be paid. */
  methodId: textoOuNada,
  /** The payments of the bill, the oldest first. */
  settlements: v.fallback(lista(baixa), []),
});
export type TituloAPagar = v.InferOutput<typeof tituloAPagar>;

/** The totals of all open bills, whatever part of them the list was asked for. */
const resumoDasContas = v.object({
  overdueBalance: dinheiro,
  overdueCount: v.number(),
  dueTodayBalance: dinheiro,
  next7Balance: dinheiro,
});
export type ResumoDasContas = v.InferOutput<typeof resumoDasContas>;

export const listaDeContas = v.object({
  items: lista(tituloAPagar),
  summary: v.fallback(v.nullable(resumoDasContas), null),
  /** The store had more bills than it sent. */
  truncated: sim,
});
export type ListaDeContas = v.InferOutput<typeof listaDeContas>;

export const centroDeCusto = v.object({
  costCenterId: v.string(),
  code: v.string(),
  displayName: v.string(),
  /** What the cost centre is for: EXPENSE, BOTH or another word. With another word no bill to pay may have it. */
  kind: v.string(),
  active: sim,
});
export type CentroDeCusto = v.InferOutput<typeof centroDeCusto>;

/** `from` and `to` are due days; all bounds are included. */
export type ConsultaDeContas = { today: Dia } & (
  | { status: 'OPEN_ALL'; from?: Dia; to?: Dia }
  | { status: 'SETTLED'; paidFrom: Dia; paidTo: Dia }
);

export type Parcela = { dueDate: Dia; amount: string };
export type Parcelas = readonly [Parcela, ...Parcela[]];

export type NovaContaAPagar = {
  description: string;
  counterparty: { name: string; document: null };
  documentNumber: null;
  costCenterId: string | null;
  methodId: string | null;
  fiscalEstablishmentId: null;
  issueDate: Dia;
  installments: Parcelas;
};

export type BaixaDeConta = {
  date: Dia;
  /** By how much the payment lowers the balance. */
  principal: string;
  interest: string;
  discount: string;
  methodId: string | null;
  note: string | null;
};

/** Neither write has an `operationId`: the store does it again whenever it comes again. */
export interface PortaDasContas {
  lista(consulta: ConsultaDeContas): Promise<ListaDeContas>;
  centros(): Promise<CentroDeCusto[]>;
  formas(): Promise<FormaDePagamento[]>;
  /** Posts a new bill. Answers what the store has made of it: one bill for each instalment. */
  lancar(conta: NovaContaAPagar): Promise<ResultadoDaPorta<TituloAPagar[]>>;
  /** Pays a bill. `saldo` is the balance as the person was shown it, which a refusal names. */
  pagar(titleId: string, baixa: BaixaDeConta, saldo: string): Promise<ResultadoDaPorta<TituloAPagar>>;
}

/** The code of the app's own refusal, not the store's: the balance is no longer the one that the person was shown. */
export const OUTRO_PAGAMENTO = 'BALANCE_CHANGED';

/** Why a bill does not take a payment; null for the refusals that any route may have. */
export const recusaDaBaixa = (codigo: string | undefined, saldo: string): string | null => {
  switch (codigo) {
    case 'TITLE_NOT_FOUND':
      return 'Conta não encontrada.';
    case 'TITLE_CLOSED':
      return 'Esta conta já está paga.';
    case 'OVERPAYMENT':
      return `O valor passa do saldo da conta (${saldo.replace('.', ',')}).`;
    case OUTRO_PAGAMENTO:
      return `Outro pagamento entrou nesta conta: o saldo agora é ${reais(saldo)}. Confira antes de pagar.`;
    default:
      return null;
  }
};

export const recusarBaixa = (codigo: string, saldo = ''): Recusa => {
  return { ok: false, codigo, motivo: recusaDaBaixa(codigo, saldo) ?? codigo };
};
