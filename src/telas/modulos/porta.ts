import type { Nuvem } from '../../porta/nuvem';
import { type PortaDosModulos, vistaDoModulo } from './contrato';

/** The read-only screens of the store's modules. */
export const modulosNuvem = ({ ler }: Pick<Nuvem, 'ler'>): PortaDosModulos => ({
  consultarModulo: (modulo, { id, days, q, filter, page = 1 }, sinal) => {
    const busca = new URLSearchParams();
    if (days) busca.set('days', String(days));
    if (q) busca.set('q', q);
    if (filter) busca.set('filter', filter);
    // Older stores refuse a parameter that they don't know.
    if (page > 1) busca.set('page', String(page));
    const rota = `/v1/app/modules/${modulo}${id === undefined ? '' : `/${encodeURIComponent(id)}`}`;
    return ler(`${rota}?${busca}`, vistaDoModulo, sinal);
  },
});
