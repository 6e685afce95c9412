import type { Consulta } from '../../../porta/consulta';
import type { IntervaloDeDias, PeriodoDoRelatorio } from '../periodo';
import type { Calendario } from './calendario';
import type { ResumoDoPeriodo } from './contrato';

export interface EstadoDoResumo extends Consulta, IntervaloDeDias {
  periodo: PeriodoDoRelatorio;
  /** The figures of exactly these days; null until they arrive. */
  view: ResumoDoPeriodo | null;
  /** The calendar of a wide window: what was tapped on it since the period last changed. */
  cal: Calendario | null;
}
export interface TelaDoResumo {
  t: 'resumo';
  r: EstadoDoResumo;
}

export interface FolhaDoCalendario extends Calendario {
  t: 'rp-cal';
}
export type FolhaDoResumo = FolhaDoCalendario | { t: 'rp-semcusto' };
