import * as v from 'valibot';
import { dia, seVier, textoOuNada } from './esquemas';

export const ESTADOS_DO_ORCAMENTO = [
  'VALID',
  /** The quote is kept, but the register charges the day's prices. */
  'PRICE_EXPIRED',
  'IN_SALE',
  'EXPIRED',
  'CONVERTED',
  'CANCELLED',
] as const;
export type EstadoDoOrcamento = (typeof ESTADOS_DO_ORCAMENTO)[number];

const item = v.object({
  line: v.number(),
  presentationId: seVier(v.string()),
  code: textoOuNada,
  ean: textoOuNada,
  quantity: v.string(),
  unit: v.string(),
  unitPrice: v.string(),
  /** The line's total as the store has rounded it; never worked out again here. */
  lineTotal: v.string(),
  description: v.string(),
});

/**
 * A sales quote as the store keeps it: money and quantities are decimal texts with a point. A quote with a line that
 * cannot be read is not shown at all: the lines are what the customer is promised.
 */
export const orcamento = v.object({
  quoteId: v.string(),
  number: v.string(),
  /** The quote's state; null for one that this app does not know. */
  state: v.fallback(v.nullable(v.picklist(ESTADOS_DO_ORCAMENTO)), null),
  createdAt: v.string(),
  /** The last calendar day on which the prices hold. */
  priceValidUntil: dia,
  priceValidityDays: v.number(),
  /** The last day on which the register still finds the quote. */
  validUntil: dia,
  fiscalEstablishment: v.object({ fiscalEstablishmentId: v.string(), displayName: v.string(), cnpj: v.string() }),
  customer: v.fallback(v.nullable(v.object({ name: v.string(), phone: textoOuNada })), null),
  seller: v.object({ displayName: v.string() }),
  items: v.array(item),
  totals: v.object({ itemCount: v.number(), quantityTotal: v.string(), total: v.string() }),
  observation: textoOuNada,
  sale: v.fallback(v.nullable(v.object({ station: textoOuNada })), null),
  cancellation: v.fallback(v.nullable(v.object({ reason: textoOuNada })), null),
  /** The store's drawings of the number; a list comes without them. */
  qrSvg: seVier(v.string()),
  barcodeSvg: seVier(v.string()),
});
export type Orcamento = v.InferOutput<typeof orcamento>;
