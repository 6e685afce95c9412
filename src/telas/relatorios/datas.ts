import { digitado } from '../../kit/digitado';
import { type IntervaloDeDias, lerIntervalo, type PeriodoDoRelatorio, periodoFluxo } from './periodo';

interface Periodo extends IntervaloDeDias {
  periodo: PeriodoDoRelatorio;
}

/**
 * The days to ask for. Those of a preset are counted anew each time: since the last question midnight may have passed.
 * Those of DATAS are what stands in the fields of `form`, also without a tap on "Ver"; null when that is no range.
 */
export const diasDaPergunta = (
  { periodo, de, ate }: Periodo,
  agora: Date,
  raiz: HTMLElement,
  form: string,
): IntervaloDeDias | null =>
  periodo === 'DATAS'
    ? lerIntervalo(digitado(raiz, form, 'de') ?? de, digitado(raiz, form, 'ate') ?? ate)
    : periodoFluxo(periodo, agora);

/** To be called after the redraw that says what is wrong with the dates: the person may have tapped far below them. */
export const mostrarDatas = (raiz: HTMLElement) =>
  raiz.querySelector('.datas .erro')?.scrollIntoView({ block: 'center' });
