import * as v from 'valibot';
import { lista, sim } from './esquemas';

/** How this store takes and pays money: read by every feature that books a payment. */
const formaDePagamento = v.object({
  methodId: v.string(),
  /** The kind of payment: CASH, PIX, DEBIT, CREDIT or another one. */
  kind: v.string(),
  displayName: v.string(),
  active: sim,
});
export const formasDePagamento = v.object({ items: lista(formaDePagamento) });
export const ROTA_DAS_FORMAS = '/v1/finance/payment-methods';

export type FormaDePagamento = v.InferOutput<typeof formaDePagamento>;
