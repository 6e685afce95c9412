import type { ResultadoDaPorta } from '../../porta/resultado';
import type { LeituraDoAbastecimento, ReferenciaDaLoja } from './contrato';

export interface LojaDoAbastecimento {
  id: string;
  nome: string;
  atual: boolean;
  /** How links name this store. Null when its ids are not known: it then can't be part of a link. */
  ref: ReferenciaDaLoja | null;
  /** The store's last answer about its side of the link. */
  leitura: ResultadoDaPorta<LeituraDoAbastecimento>;
}

export interface TelaDoAbastecimento {
  t: 'abastecimento';
  /** The stores to link; null until they were read. */
  lojas: readonly LojaDoAbastecimento[] | null;
  /** The store that supplies the others, as the person has chosen it. It counts only while no store has a link. */
  principal: string | null;
  marcadas: readonly string[];
  enviando: boolean;
  erro: string | null;
}
