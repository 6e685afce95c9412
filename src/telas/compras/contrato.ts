import * as v from 'valibot';
import type { Dia } from '../../kit/dia';
import { dia, dinheiroOuNada, lista, sim, texto } from '../../porta/esquemas';
import type { PortaDoPrecificar } from '../precificar/contrato';

const notaDeCompra = v.object({
  documentId: v.string(),
  issueDate: v.fallback(v.nullable(dia), null),
  number: texto,
  series: texto,
  supplier: v.fallback(v.object({ name: texto, cnpj: texto }), { name: '', cnpj: '' }),
  total: dinheiroOuNada,
  cancelled: sim,
  /** The last review of the invoice's prices; null until somebody has made one. */
  priceReview: v.fallback(v.nullable(v.object({})), null),
  /** How far the goods are received. With RECEIVED and REFUSED_CLOSED nothing is left to be received. */
  receivingStatus: texto,
});
/** A supplier's invoice, as the list has it. */
export type NotaDeCompra = v.InferOutput<typeof notaDeCompra>;

export const listaDeCompras = v.object({
  items: lista(notaDeCompra),
  /** The store found more invoices than it sent. */
  truncated: sim,
});
export type ListaDeCompras = v.InferOutput<typeof listaDeCompras>;

export interface ConsultaDeCompras {
  from: Dia;
  to: Dia;
  /** A part of the supplier's name, the invoice's number or its key; empty for all. */
  q: string;
}

export interface PortaDasCompras {
  lista(consulta: ConsultaDeCompras, sinal?: AbortSignal): Promise<ListaDeCompras>;
  /** One invoice with its items, as pricing reads it. */
  nota: PortaDoPrecificar['nota'];
}
