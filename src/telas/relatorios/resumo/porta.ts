/*
 * Asks the server for a period's summary through ler, handing it the schema of the answer.
 */
import type { Nuvem } from '../../../porta/nuvem';
import { type PortaDoResumo, resumoDoPeriodo } from './contrato';

/** What a period sold and left. */
export const resumoNuvem = ({ ler }: Pick<Nuvem, 'ler'>): PortaDoResumo => ({
  resumoPeriodo: ({ from, to }, sinal) =>
    ler(`/v1/reports/period-summary?from=${from}&to=${to}`, resumoDoPeriodo, sinal),
});
