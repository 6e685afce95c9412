import type { Consulta } from '../../../porta/consulta';
import type { IntervaloDeDias, PeriodoDoRelatorio } from '../periodo';
import type { ExtratoKardex, ListaKardex } from './contrato';

export interface EstadoDoKardex extends Consulta, IntervaloDeDias {
  periodo: PeriodoDoRelatorio;
  /** The words that were last searched for. */
  busca: string;
  /** The products found, with what was searched for and the days of their balances; null before any search. */
  lista: (ListaKardex & IntervaloDeDias & { q: string }) | null;
  /** The open product. */
  produto: { productId: string; descricao: string } | null;
  extrato: ExtratoKardex | null;
  /** What is wrong with the typed dates or the search. */
  falta: { em: 'datas' | 'busca'; frase: string } | null;
}
export interface TelaDoKardex {
  t: 'kardex';
  k: EstadoDoKardex;
}
