import * as v from 'valibot';
import { criarBanco } from '../../aparelho/banco';
import { type CopiaDaRota, rotaDoContrato } from './contrato';

const ROTAS = 'rotas';
const banco = criarBanco('aruve-entregas-cache-v1', b => b.createObjectStore(ROTAS));

/** Perhaps written by an older version of the app. */
const copia = v.object({ dono: v.string(), rota: rotaDoContrato });

export const copiaNoAparelho = (namespace: string, dono: () => string | null): CopiaDaRota => ({
  guardar: async rota => {
    const quem = dono();
    // An answer that came after the person had left.
    if (quem) await banco('readwrite', t => t.objectStore(ROTAS).put({ dono: quem, rota }, namespace));
  },
  ler: async () => {
    const guardada = await banco<unknown>('readonly', t => t.objectStore(ROTAS).get(namespace));
    const { success, output } = v.safeParse(copia, guardada);
    return success && output.dono === dono() ? output.rota : null;
  },
  apagar: async () => {
    await banco('readwrite', t => t.objectStore(ROTAS).delete(namespace));
  },
});
