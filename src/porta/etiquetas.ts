import * as v from 'valibot';
import { lista, seVier, sim, textoOuNada } from './esquemas';
import type { ResultadoDaPorta } from './resultado';

/** A label of a product's base unit (`presentationId` null) or of one of its packages. */
export interface ItemDaEtiqueta {
  productId: string;
  presentationId?: string | null;
}
const etiquetaPendente = v.object({
  productId: v.string(),
  presentationId: v.nullable(v.string()),
  description: v.string(),
  presentationName: seVier(textoOuNada),
  previousPrice: textoOuNada,
  price: v.string(),
  waitingHours: v.fallback(v.number(), 0),
  by: seVier(textoOuNada),
  effectiveAt: seVier(textoOuNada),
  printJob: seVier(v.nullable(v.picklist(['PENDENTE', 'ENVIANDO', 'ENVIADA', 'INCERTA']))),
  printed: seVier(v.boolean()),
});
export const etiquetasPendentes = v.object({
  /** Prices that went up, and that the register does not charge before the label is changed. */
  holding: v.number(),
  /** Labels still to be changed, decreases included. */
  pending: v.number(),
  /** Some back-office computer prints labels for the app. */
  printer: sim,
  items: lista(etiquetaPendente),
});
export type EtiquetaPendente = v.InferOutput<typeof etiquetaPendente>;
export type EtiquetasPendentes = v.InferOutput<typeof etiquetasPendentes>;

export interface EtiquetaConfirmada {
  confirmed: boolean;
  priceNow?: string | null;
  /** "AGORA", or the instant from which the register charges the new price. */
  inForceAt?: string | null;
  pending: number;
}

export interface PortaDasEtiquetas {
  pendentes(): Promise<EtiquetasPendentes>;
  confirmar(itens: ItemDaEtiqueta[]): Promise<ResultadoDaPorta<{ confirmed: number; pending: number }>>;
  /**
   * Has labels printed. They are sent as the person saw them: with another price, or once printed, a label is a new one
   * to print.
   */
  imprimir(
    itens: readonly EtiquetaPendente[],
  ): Promise<ResultadoDaPorta<{ queued: number; already: number; skipped: number }>>;
}
