import type { EstadoDoAssistente, TurnoDaConversa } from './contrato';

export interface TelaDoAssistente {
  t: 'assistente';
}

/** What one person asked since they came in. It is kept nowhere else. */
export interface Conversa {
  /** The oldest first; while `pensando` the last one is the question that waits. */
  turnos: readonly TurnoDaConversa[];
  /** What the store last said; null until it has said it once. */
  assistente: EstadoDoAssistente | null;
  pensando: boolean;
  /** Why the last reading or question failed. */
  erro: string | null;
  rascunho: string;
}
