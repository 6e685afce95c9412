import * as v from 'valibot';
import { dia, dinheiro, lista, seVier, textoOuNada } from './esquemas';

/** Fine or interest of an instalment; the store may leave out what is zero. */
const encargo = v.nullish(dinheiro, '0.00');

const parcelaEmAberto = v.object({
  titleId: v.string(),
  /** It is instalment `number` of `count`. */
  number: v.number(),
  count: v.number(),
  dueDate: dia,
  /** The principal still owed. Fine and interest come on top, reckoned by the store for the day that was asked for. */
  open: dinheiro,
  fine: encargo,
  interest: encargo,
  daysLate: v.fallback(v.number(), 0),
});

/** What a customer owes the store, as the counter and the collectors receive it. */
export const recebiveisDoCliente = v.object({
  customer: seVier(
    v.object({
      name: textoOuNada,
      /** The customer's CPF or CNPJ. The number comes partly hidden. */
      document: seVier(v.nullable(v.object({ kind: v.string(), masked: v.string() }))),
      status: textoOuNada,
    }),
  ),
  /** What the customer still owes, without fine and interest. The same holds for `overdue`. */
  open: dinheiro,
  overdue: seVier(dinheiro),
  purchases: lista(v.object({ reference: textoOuNada, installments: lista(parcelaEmAberto) })),
});

export type ParcelaEmAberto = v.InferOutput<typeof parcelaEmAberto>;
export type RecebiveisDoCliente = v.InferOutput<typeof recebiveisDoCliente>;
