import { type Dia, diaLocal, diasEntre, inicioDoMes, somarMeses } from '../../../kit/dia';
import type { IntervaloDeDias } from '../periodo';

/** Two days being chosen in a calendar, wherever it is shown. */
export interface Calendario {
  /** The month that is shown, by its first day. */
  mes: Dia;
  /** The first and the last chosen day. A start without an end means that one day. */
  ini: Dia | null;
  fim: Dia | null;
  erro: string | null;
}

/** The calendar with this period marked. A single day is a start without an end. */
export const calendarioDoPeriodo = ({ de, ate }: IntervaloDeDias): Calendario => ({
  mes: inicioDoMes(ate),
  ini: de,
  fim: de === ate ? null : ate,
  erro: null,
});

/** The longest period that a store answers for, both ends included. */
export const RESUMO_MAX_DIAS = 366;

export const tocarDia = (c: Calendario, dia: Dia): void => {
  c.erro = null;
  if (c.ini && !c.fim && dia >= c.ini) c.fim = dia;
  else {
    c.ini = dia;
    c.fim = null;
  }
};

/** One month on or back: never past the current month, but back without limit. */
export const mudarMes = (c: Calendario, delta: number, agora: Date): void => {
  const mes = somarMeses(c.mes, delta);
  if (mes <= diaLocal(agora)) c.mes = mes;
};

export const escolhaCalendario = ({ ini, fim }: Calendario): IntervaloDeDias | { erro: string } => {
  if (!ini) return { erro: 'Toque no dia de início.' };
  const ate = fim ?? ini;
  if (diasEntre(ini, ate) >= RESUMO_MAX_DIAS) return { erro: `Escolha até ${RESUMO_MAX_DIAS} dias.` };
  return { de: ini, ate };
};
