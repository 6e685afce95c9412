import type { ResumoDoCaixa } from '../../porta/contrato';

/** The live summary of one register. `r` is absent while the first answer is awaited, null when the store has none. */
export interface FolhaDoInicio {
  t: 'caixa';
  numero: string;
  cashSessionId: string;
  r?: ResumoDoCaixa | null;
  erro: boolean;
}
