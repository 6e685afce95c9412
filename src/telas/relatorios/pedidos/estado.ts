import type { Consulta } from '../../../porta/consulta';
import type { GrupoDePedidosDeCompra, ListaDePedidosDeCompra } from './contrato';

export type JanelaDosPedidos = 1 | 7 | 30;
/** Which requests are counted: those of the last `dias` days; with `soSem` only for products not registered yet. */
export interface EscolhaDosPedidos {
  dias: JanelaDosPedidos;
  soSem: boolean;
}

export interface EstadoDosPedidos extends Consulta, EscolhaDosPedidos {
  /** The last list that arrived, with the choice that it answers and when it was read. */
  lista: (ListaDePedidosDeCompra & { de: EscolhaDosPedidos; em: Date }) | null;
  /** The group that is open, by its id. */
  ficha: string | null;
  grupo: GrupoDePedidosDeCompra | null;
  /** Groups that are being closed, by their ids. */
  readonly fechando: Set<string>;
}
export interface TelaDosPedidos {
  t: 'pedidos';
  p: EstadoDosPedidos;
}

export interface FolhaDescartar {
  t: 'pc-descartar';
  groupId: string;
  nome: string;
  /** The marked reason. One that the person types counts instead of it. */
  motivo: string;
  erro: string | null;
  enviando: boolean;
}
export type FolhaDosPedidos = FolhaDescartar;
