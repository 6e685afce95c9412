import * as v from 'valibot';
import type { Dia } from '../../../kit/dia';
import { dia, lista, sim, texto } from '../../../porta/esquemas';

/** Quantities are decimal text. */
const produto = v.object({
  productId: v.string(),
  sku: texto,
  description: v.string(),
  group: texto,
  baseUnit: texto,
  /** How many movements the product had in the period. */
  movements: v.fallback(v.number(), 0),
  /** The stock balance at the end of the period. */
  final: v.string(),
});
export type ProdutoDoKardex = v.InferOutput<typeof produto>;

export const listaKardex = v.object({
  items: lista(produto),
  /** The store found more products than it sent. */
  truncated: sim,
});
export type ListaKardex = v.InferOutput<typeof listaKardex>;

const movimento = v.object({
  kind: v.string(),
  document: texto,
  at: v.string(),
  by: texto,
  detail: texto,
  inflow: v.fallback(v.string(), '0'),
  outflow: v.fallback(v.string(), '0'),
  /** The stock balance after this movement. */
  balance: v.string(),
});
export type MovimentoDoKardex = v.InferOutput<typeof movimento>;

export const extratoKardex = v.object({
  from: dia,
  to: dia,
  product: v.object({ sku: texto, baseUnit: texto, group: texto }),
  initial: v.string(),
  final: v.string(),
  inflow: v.string(),
  outflow: v.string(),
  /** False when the stock on record is not what the movements add up to. */
  consistent: v.fallback(v.boolean(), true),
  systemOnHand: texto,
  /** The movements, the oldest first. */
  entries: lista(movimento),
  truncated: sim,
});
export type ExtratoKardex = v.InferOutput<typeof extratoKardex>;

export interface PortaDoKardex {
  lista(consulta: { from: Dia; to: Dia; q: string }, sinal?: AbortSignal): Promise<ListaKardex>;
  produto(productId: string, consulta: { from: Dia; to: Dia }, sinal?: AbortSignal): Promise<ExtratoKardex>;
}
