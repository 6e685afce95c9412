import type { Nuvem } from '../../../porta/nuvem';
import { fluxoDeCaixa, type PortaDoFluxo } from './contrato';

/** All ids in one parameter, with the commas between them encoded too. */
const ids = (nome: string, lista: readonly string[] = []) =>
  lista.length ? `&${nome}=${encodeURIComponent(lista.join(','))}` : '';

/** What came into and went out of the registers. */
export const fluxoNuvem = ({ ler }: Pick<Nuvem, 'ler'>): PortaDoFluxo => ({
  fluxoCaixa: ({ from, to, stationIds, operatorIds, mode = 'SUMMARY' }, sinal) => {
    const quem = ids('stationIds', stationIds) + ids('operatorIds', operatorIds);
    return ler(`/v1/reports/cash-flow?from=${from}&to=${to}${quem}&mode=${mode}`, fluxoDeCaixa, sinal);
  },
});
