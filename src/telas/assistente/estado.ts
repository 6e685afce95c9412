import type { EstadoDoAssistente, TurnoDaConversa } from './contrato';

export interface TelaDoAssistente {
  t: 'assistente';
}

/** The conversation since the person came in. It is kept nowhere else. */
export interface Conversa {
  /** Questions and answers, the oldest first; while `pensando` the last one is the question that waits. */
  turnos: readonly TurnoDaConversa[];
  /**
   * Whether the assistant is on and how many questions are left, as the store last said; null before its first answer.
   */
  assistente: EstadoDoAssistente | null;
  pensando: boolean;
  /** Why the last reading or question failed. */
  erro: string | null;
  rascunho: string;
}
