import * as v from 'valibot';
import type { Dia } from '../../../kit/dia';
import { dia, dinheiroOuNada, lista, numeroLido, sim, texto } from '../../../porta/esquemas';

const semCusto = v.object({
  description: v.string(),
  sku: texto,
  quantity: texto,
  baseUnit: texto,
  net: dinheiroOuNada,
});
export type ProdutoSemCusto = v.InferOutput<typeof semCusto>;

export const resumoDoPeriodo = v.object({
  from: dia,
  to: dia,
  sales: v.object({ net: dinheiroOuNada, count: v.number(), averageTicket: dinheiroOuNada }),
  outflows: v.object({
    total: dinheiroOuNada,
    /** Paid bills, except those for merchandise. */
    payables: dinheiroOuNada,
    refunds: dinheiroOuNada,
  }),
  grossProfit: v.object({
    margin: dinheiroOuNada,
    marginPct: v.fallback(v.nullable(numeroLido), null),
    /** What was sold of products whose cost nobody has registered: it is not in the profit. */
    withoutCost: v.fallback(
      v.object({
        products: v.number(),
        net: dinheiroOuNada,
        /** The products without a cost, the one with the largest sales first. */
        items: lista(semCusto),
        truncated: sim,
      }),
      { products: 0, net: null, items: [], truncated: false },
    ),
  }),
  result: dinheiroOuNada,
});
/** What a period sold and left. Null is what the person may not see, or what nobody knows. */
export type ResumoDoPeriodo = v.InferOutput<typeof resumoDoPeriodo>;

export interface PortaDoResumo {
  resumoPeriodo(consulta: { from: Dia; to: Dia }, sinal?: AbortSignal): Promise<ResumoDoPeriodo>;
}
