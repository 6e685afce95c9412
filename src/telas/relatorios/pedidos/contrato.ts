import * as v from 'valibot';
import type { Dia } from '../../../kit/dia';
import { lista, texto, textoOuNada } from '../../../porta/esquemas';
import type { ResultadoDaPorta } from '../../../porta/resultado';

const grupo = {
  name: v.string(),
  /** The product that was asked for; null for something that the store has not registered. */
  productId: textoOuNada,
  onHand: textoOuNada,
  /** How much of the product was asked for in all; decimal text. */
  quantity: v.fallback(v.string(), '—'),
  lastAt: v.string(),
};

export const listaDePedidosDeCompra = v.object({
  items: lista(v.object({ ...grupo, groupId: v.string(), requests: v.number() })),
  totals: v.object({ requests: v.number(), groups: v.number(), unlinked: v.number() }),
});
/** What customers asked for at the registers and the store did not have, one item a product. */
export type ListaDePedidosDeCompra = v.InferOutput<typeof listaDePedidosDeCompra>;

const registro = v.object({
  requestedAt: v.string(),
  station: textoOuNada,
  operator: texto,
  note: textoOuNada,
  quantity: grupo.quantity,
  /** The state of the request: OPEN, FULFILLED or, with any other word, discarded. */
  status: v.string(),
  closeReason: textoOuNada,
});
export type RegistroDoPedido = v.InferOutput<typeof registro>;

export const grupoDePedidosDeCompra = v.object({
  ...grupo,
  sku: textoOuNada,
  openTotal: v.number(),
  entries: lista(registro),
});
export type GrupoDePedidosDeCompra = v.InferOutput<typeof grupoDePedidosDeCompra>;

export const pedidosFechados = v.object({ closed: v.number() });
export type PedidosFechados = v.InferOutput<typeof pedidosFechados>;

/**
 * The calls for purchase requests. Neither write has an `operationId`. A group without open requests refuses both with
 * NOTHING_OPEN.
 */
export interface PortaDosPedidos {
  lista(consulta: { from: Dia; to: Dia; onlyUnlinked?: true }, sinal?: AbortSignal): Promise<ListaDePedidosDeCompra>;
  grupo(groupId: string, sinal?: AbortSignal): Promise<GrupoDePedidosDeCompra>;
  atender(groupId: string): Promise<ResultadoDaPorta<PedidosFechados>>;
  descartar(groupId: string, reason: string): Promise<ResultadoDaPorta<PedidosFechados>>;
}

export const JA_FECHADO = 'Este pedido já foi atendido ou descartado.';
