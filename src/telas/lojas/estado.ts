import type { LojaPareada, PainelDoDia, PedidoDeAprovacao } from '../../porta/contrato';

/** The list of stores to choose from. */
export interface FolhaDoSeletor {
  t: 'lojas-seletor';
}

/** How the last reading ended: not asked yet, answered, no answer, or refused by the store, with its reason. */
export type Resposta =
  { tipo: 'nenhuma' } | { tipo: 'certa' } | { tipo: 'calada' } | { tipo: 'recusa'; motivo: string };

export interface DadosDaLoja {
  loja: LojaPareada;
  /** The last figures that came. They stay while the store is silent. */
  painel: PainelDoDia | null;
  pedidos: readonly PedidoDeAprovacao[];
  resposta: Resposta;
}

/** The Home's view: of all stores, or of the open one alone. */
export type Vista = 'TODAS' | 'LOJA';
