import type { ResultadoDaPorta } from '../../porta/resultado';
import type { LeituraDoAbastecimento, ReferenciaDaLoja } from './contrato';

export interface LojaDoAbastecimento {
  id: string;
  nome: string;
  atual: boolean;
  /** Null for a store that no link can name. */
  ref: ReferenciaDaLoja | null;
  /** What it said last of its side. */
  leitura: ResultadoDaPorta<LeituraDoAbastecimento>;
}

export interface TelaDoAbastecimento {
  t: 'abastecimento';
  /** Null until the stores were read. */
  lojas: readonly LojaDoAbastecimento[] | null;
  /** What the person chooses, while no store tells of a link. */
  principal: string | null;
  marcadas: readonly string[];
  enviando: boolean;
  erro: string | null;
}
