import * as v from 'valibot';
import { criarBanco } from '../../aparelho/banco';
import { type Copia, rotaDoContrato } from './contrato';
import { ficha } from './ficha';

const ROTAS = 'rotas';
const FICHAS = 'fichas';
const banco = criarBanco('aruve-entregas-cache-v1', b => {
  for (const colecao of [ROTAS, FICHAS]) b.createObjectStore(colecao);
});

const copiaNoAparelho =
  <T>(colecao: string, registro: v.GenericSchema<unknown, T>) =>
  (namespace: string, dono: () => string | null): Copia<T> => {
    /** Perhaps written by an older version of the app. */
    const copia = v.object({ dono: v.string(), registro });
    return {
      guardar: async novo => {
        const quem = dono();
        // An answer that came after the person had left.
        if (quem) await banco('readwrite', t => t.objectStore(colecao).put({ dono: quem, registro: novo }, namespace));
      },
      ler: async () => {
        const guardada = await banco<unknown>('readonly', t => t.objectStore(colecao).get(namespace));
        const { success, output } = v.safeParse(copia, guardada);
        return success && output.dono === dono() ? output.registro : null;
      },
      apagar: async () => {
        await banco('readwrite', t => t.objectStore(colecao).delete(namespace));
      },
    };
  };

export const copiaDaRota = copiaNoAparelho(ROTAS, rotaDoContrato);
export const copiaDaFicha = copiaNoAparelho(FICHAS, ficha);
