import type { ResultadoDaPorta } from '../../porta/resultado';

/** How many questions the store has a month, and how many are left. */
interface Cota {
  limite: number;
  restantes: number;
}

export type EstadoDoAssistente = { ligado: false } | ({ ligado: true } & Cota);

export interface TurnoDaConversa {
  role: 'user' | 'assistant';
  content: string;
}

export interface RespostaDoAssistente extends Cota {
  resposta: string;
}

/** Answers questions about the store, and changes nothing there. */
export interface PortaDoAssistente {
  estado(): Promise<ResultadoDaPorta<EstadoDoAssistente>>;
  /** `conversa` is what was said before the question. */
  perguntar(pergunta: string, conversa: readonly TurnoDaConversa[]): Promise<ResultadoDaPorta<RespostaDoAssistente>>;
}

export const PERGUNTA_MAXIMA = 600;

/** The store's reason for a refusal when the month's questions are used up. */
export const COTA_ESGOTADA = 'ASSISTANT_QUOTA_EXHAUSTED';
export const fraseDaCota = (limite: number): string =>
  `Você já usou as ${limite} perguntas deste mês. O contador zera no dia 1º.`;
