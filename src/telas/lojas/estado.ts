import type { LojaPareada, PainelDoDia, PedidoDeAprovacao } from '../../porta/contrato';

/** The list of stores to choose from. */
export interface FolhaDoSeletor {
  t: 'lojas-seletor';
}

/** What came of the last reading. A store that refuses is there: its reason says more than its silence would. */
export type Resposta =
  { tipo: 'nenhuma' } | { tipo: 'certa' } | { tipo: 'calada' } | { tipo: 'recusa'; motivo: string };

export interface DadosDaLoja {
  loja: LojaPareada;
  /** The last one that came, also while the store is silent. */
  painel: PainelDoDia | null;
  pedidos: readonly PedidoDeAprovacao[];
  resposta: Resposta;
}

/** The Home's view: of all stores, or of the open one alone. */
export type Vista = 'TODAS' | 'LOJA';
