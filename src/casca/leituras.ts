import { recado } from '../kit/aviso';
import type { Casca } from './casca';
import { mudar } from './estado';
import { podePrecificar } from './permissoes';

/** What a USB reader typed beside all fields: an invoice's access key, a product's code, or neither. */
export interface LeituraUsb {
  tipo: 'CHAVE' | 'EAN' | 'OUTRO';
  codigo: string;
}

/** True ends the reading; false lets it go on to the next row. */
type Le = (c: Casca, leitura: LeituraUsb) => boolean | undefined;

/** Who takes a reading. Rows of the open screen stand before those that open another. */
export const LEITURAS: readonly Le[] = [
  (c, { tipo, codigo }) => {
    if (tipo !== 'CHAVE' || !podePrecificar(c)) return false;
    c.dentro?.controles.precificar?.com(k => {
      mudar(c, { sub: { t: 'precificar' }, folha: null, aviso: recado('Leitor: chave do DANFE lida.') });
      k.abrirChave(codigo);
    });
    return true;
  },
];
