import * as v from 'valibot';
import type { Dia } from '../../../kit/dia';
import { dia, dinheiroOuNada, lista, seVier, sim, texto, textoOuNada } from '../../../porta/esquemas';

/** A list that the store leaves out is empty, and a count is zero. */
const itens = <T>(registro: v.GenericSchema<unknown, T>) => v.fallback(lista(registro), []);
const conta = v.fallback(v.number(), 0);

const caixa = v.object({ stationId: v.string(), name: v.string() });
const operador = v.object({ userId: v.string(), name: v.string() });

const turno = v.object({ cashSessionId: v.string(), station: v.string(), operator: v.string(), businessDate: dia });

// ---- model 1: the ladder of the cash summary ----

const escada = v.object({
  cashSales: dinheiroOuNada,
  creditSales: dinheiroOuNada,
  otherSales: dinheiroOuNada,
  salesTotal: dinheiroOuNada,
  creditReceiptsCash: dinheiroOuNada,
  supplies: dinheiroOuNada,
  cashTotal: dinheiroOuNada,
  creditReceiptsOther: dinheiroOuNada,
  total: dinheiroOuNada,
  withdrawals: dinheiroOuNada,
  cashRefunds: dinheiroOuNada,
  grandTotal: dinheiroOuNada,
});
export type EscadaDoFluxo = v.InferOutput<typeof escada>;

const bloco = v.object({
  station: v.string(),
  operator: v.string(),
  /** How many shifts this cashier had at the register. */
  sessions: conta,
  openSessions: conta,
  difference: dinheiroOuNada,
  total: v.object({ sales: dinheiroOuNada, withdrawals: dinheiroOuNada, supplies: dinheiroOuNada }),
});
export type BlocoDoFluxo = v.InferOutput<typeof bloco>;

// ---- model 2: only money that really moved ----

const movimento = v.object({
  cashSessionId: v.string(),
  occurredAt: v.string(),
  kind: v.string(),
  formKey: texto,
  document: texto,
  amount: dinheiroOuNada,
  entry: dinheiroOuNada,
  outflow: dinheiroOuNada,
  reversed: sim,
});
export type MovimentoDoFluxo = v.InferOutput<typeof movimento>;

const formaRecebida = v.object({
  formKey: v.string(),
  sales: dinheiroOuNada,
  receipts: dinheiroOuNada,
  total: dinheiroOuNada,
  feePercent: textoOuNada,
  /** The fee of the card machine; null where the store does not know it. */
  fee: dinheiroOuNada,
});
export type FormaRecebida = v.InferOutput<typeof formaRecebida>;

/** What a drawer should hold, and what was counted in it. */
const gaveta = { expected: dinheiroOuNada, counted: dinheiroOuNada, difference: dinheiroOuNada };

const caixaDireto = v.object({
  station: v.string(),
  operator: v.string(),
  sessions: conta,
  byForm: itens(v.object({ formKey: v.string(), amount: dinheiroOuNada })),
  entries: dinheiroOuNada,
  refunds: dinheiroOuNada,
  storeCredit: dinheiroOuNada,
  billed: dinheiroOuNada,
  drawer: v.object(gaveta),
});
export type CaixaDireto = v.InferOutput<typeof caixaDireto>;

const diaDoFluxo = v.object({ date: dia, entries: dinheiroOuNada, outflows: dinheiroOuNada, result: dinheiroOuNada });
export type DiaDoFluxo = v.InferOutput<typeof diaDoFluxo>;

const lancamento = v.object({
  date: dia,
  description: v.string(),
  counterparty: texto,
  merchandise: sim,
  paidWith: textoOuNada,
  amount: dinheiroOuNada,
});
export type LancamentoDoFinanceiro = v.InferOutput<typeof lancamento>;

const direto = v.object({
  /**
   * Whether the store's finance is in the figures. OK; NO_ACCESS when the person may not see it; another word when a
   * filter keeps it out.
   */
  finance: v.string(),
  entries: v.object({
    total: dinheiroOuNada,
    sales: dinheiroOuNada,
    receipts: dinheiroOuNada,
    finance: dinheiroOuNada,
    fee: dinheiroOuNada,
    byForm: itens(formaRecebida),
  }),
  outflows: v.object({
    total: dinheiroOuNada,
    refunds: dinheiroOuNada,
    bills: dinheiroOuNada,
    expenses: dinheiroOuNada,
    merchandise: dinheiroOuNada,
  }),
  result: dinheiroOuNada,
  credit: v.object({ total: dinheiroOuNada, storeCredit: dinheiroOuNada, billed: dinheiroOuNada }),
  link: v.object({ sold: dinheiroOuNada, paidNow: dinheiroOuNada, credit: dinheiroOuNada, matches: sim }),
  drawer: v.object({ opening: dinheiroOuNada, supplies: dinheiroOuNada, withdrawals: dinheiroOuNada, ...gaveta }),
  /** How many settlements outside the registers there are that nothing proves. */
  unproven: conta,
  stations: itens(caixaDireto),
  days: itens(diaDoFluxo),
  /** The bills that were paid; null where the finance part is left out. */
  bills: v.fallback(v.nullable(lista(lancamento)), null),
  receipts: v.fallback(v.nullable(lista(lancamento)), null),
  billsTruncated: sim,
});
export type FluxoDireto = v.InferOutput<typeof direto>;

export const fluxoDeCaixa = v.pipe(
  v.object({
    from: dia,
    to: dia,
    /** The store cut its lists. */
    truncated: sim,
    /** Every register and every person who works at one, whatever was asked for. */
    stations: itens(caixa),
    operators: itens(operador),
    totals: v.fallback(v.object({ stations: conta, sessions: conta, salesCount: conta }), {
      stations: 0,
      sessions: 0,
      salesCount: 0,
    }),
    summary: seVier(escada),
    blocks: itens(bloco),
    forms: itens(v.object({ key: v.string(), kind: v.string() })),
    sessions: itens(turno),
    movements: itens(movimento),
    model: textoOuNada,
    direct: seVier(direto),
  }),
  v.transform(({ model, direct, ...fluxo }) => ({ ...fluxo, direct: (model === 'MODELO_2' && direct) || null })),
);
/** What came into and went out of the registers. The store chooses the model: with `direct` it is the second. */
export type FluxoDeCaixa = v.InferOutput<typeof fluxoDeCaixa>;
export type FluxoModelo2 = FluxoDeCaixa & { direct: FluxoDireto };

export interface ConsultaDoFluxo {
  from: Dia;
  to: Dia;
  /** The registers to cover; all when absent. The same holds for the cashiers. */
  stationIds?: readonly string[];
  operatorIds?: readonly string[];
  /** With DETAIL the second model also sends each movement. */
  mode?: 'DETAIL';
}

export interface PortaDoFluxo {
  fluxoCaixa(consulta: ConsultaDoFluxo, sinal?: AbortSignal): Promise<FluxoDeCaixa>;
}
