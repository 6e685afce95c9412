import type { PortaDoEstoque, ProdutoLido } from './contrato';

export interface OpcoesDoEstoqueDemo {
  /** The store counts its whole stock as one sector. */
  estoqueGeral?: boolean;
  /** A label printer takes labels from the app. */
  etiquetadora?: boolean;
}

export const PRODUTOS_DEMO: readonly ProdutoLido[] = [];
/** What the demo's camera reads in turn. */
export const LEITURAS_DEMO: readonly string[] = [];

export declare const criarEstoqueDemonstracao: (agora: () => Date, opcoes: OpcoesDoEstoqueDemo) => PortaDoEstoque;
