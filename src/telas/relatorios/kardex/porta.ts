/*
 * Turns the two kardex questions into paths for `ler`, handing it the answer's schema and the
 * abort signal; search words and product id are escaped, days go in unchanged.
 */
import type { Nuvem } from '../../../porta/nuvem';
import { extratoKardex, listaKardex, type PortaDoKardex } from './contrato';

const KARDEX = '/v1/reports/kardex';

/** Each movement of a product's stock. */
export const kardexNuvem = ({ ler }: Pick<Nuvem, 'ler'>): PortaDoKardex => ({
  lista: ({ from, to, q }, sinal) =>
    ler(`${KARDEX}?from=${from}&to=${to}&q=${encodeURIComponent(q)}&order=GROUP`, listaKardex, sinal),
  produto: (productId, { from, to }, sinal) =>
    ler(`${KARDEX}/${encodeURIComponent(productId)}?from=${from}&to=${to}`, extratoKardex, sinal),
});
