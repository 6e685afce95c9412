import { type Dia, dataValida, diaLocal, fimDoMes, inicioDoMes, somarDias } from '../../kit/dia';

/** A range of days. Both ends belong to it. */
export interface IntervaloDeDias {
  de: Dia;
  ate: Dia;
}

/** A range that is counted from today. */
export type PeriodoDeHoje = 'HOJE' | 'ONTEM' | '7' | '15' | 'MES';
/** The period of a report. With DATAS the person has chosen both days. */
export type PeriodoDoRelatorio = PeriodoDeHoje | 'DATAS';

export const periodoDias = (dias: number, agora: Date): { from: Dia; to: Dia } => {
  const to = diaLocal(agora);
  return { from: somarDias(to, 1 - dias), to };
};

export const periodoFluxo = (periodo: PeriodoDeHoje, agora: Date): IntervaloDeDias => {
  const hoje = diaLocal(agora);
  switch (periodo) {
    case 'HOJE':
      return { de: hoje, ate: hoje };
    case 'ONTEM':
      return { de: somarDias(hoje, -1), ate: somarDias(hoje, -1) };
    case '7':
    case '15':
      return { de: somarDias(hoje, 1 - Number(periodo)), ate: hoje };
    case 'MES':
      return { de: inicioDoMes(hoje), ate: hoje };
  }
};

/** The days of a period in the summary. There a month runs to its last day, not to today. */
export const periodoResumo = (periodo: PeriodoDeHoje, agora: Date): IntervaloDeDias => {
  const { de, ate } = periodoFluxo(periodo, agora);
  return { de, ate: periodo === 'MES' ? fimDoMes(ate) : ate };
};

export const DATAS_INVALIDAS = 'Datas inválidas: a final precisa ser igual ou depois da inicial.';

/** The typed dates as a range; null when they are none. */
export const lerIntervalo = (de: string, ate: string): IntervaloDeDias | null =>
  dataValida(de) && dataValida(ate) && de <= ate ? { de, ate } : null;
