import type { Consulta } from '../../../porta/consulta';
import type { IntervaloDeDias, PeriodoDoRelatorio } from '../periodo';
import type { FluxoDeCaixa } from './contrato';
import type { Escolha } from './filtro';

/** The views of the second model: the totals, by register, by day, or each movement. */
export type VisaoDoFluxo = 'resumo' | 'caixa' | 'dia' | 'lanc';

export interface EstadoDoFluxo extends Consulta, IntervaloDeDias, Escolha {
  periodo: PeriodoDoRelatorio;
  /** The last answer of the store. */
  view: FluxoDeCaixa | null;
  /** The last answer was asked for with its movements. */
  detalhada: boolean;
  visao: VisaoDoFluxo;
  /** What is wrong with the typed dates. */
  falta: string | null;
}
export interface TelaDoFluxo {
  t: 'fluxo';
  f: EstadoDoFluxo;
}

/** The sheet of the filter. Its ticks count once they are applied. */
export interface FolhaDoFiltro extends Escolha {
  t: 'fd-filtro';
  erro: string | null;
}
export type FolhaDoFluxo = { t: 'fd-entrou' } | { t: 'fd-gaveta' } | FolhaDoFiltro;
