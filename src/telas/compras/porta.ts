/*
 * Reads the list of purchases through the cloud's `ler`, handing it the reply's schema and the
 * abort signal; `nota` has to come from another port.
 */
import type { Nuvem } from '../../porta/nuvem';
import { daTelaNova } from '../../porta/tela-nova';
import { listaDeCompras, type PortaDasCompras } from './contrato';

/** The suppliers' invoices of a period. */
export const comprasNuvem = ({ ler }: Pick<Nuvem, 'ler'>): Pick<PortaDasCompras, 'lista'> => ({
  lista: ({ from, to, q }, sinal) => {
    // An empty `q` spreads to nothing, so the parameter is left out instead of being sent empty.
    const busca = new URLSearchParams({ from, to, ...(q && { q }) });
    return daTelaNova(ler(`/v1/app/purchases?${busca}`, listaDeCompras, sinal));
  },
});
