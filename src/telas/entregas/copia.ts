import * as v from 'valibot';
import { criarBanco } from '../../aparelho/banco';
import { type Copia, rotaDoContrato } from './contrato';
import { ficha } from './ficha';

const ROTAS = 'rotas';
const FICHAS = 'fichas';
const banco = criarBanco('aruve-entregas-cache-v1', b => {
  for (const colecao of [ROTAS, FICHAS]) b.createObjectStore(colecao);
});

/** Reads a copy that is kept on the phone. Null too for one that this version of the app cannot read. */
const lerGuardada = async <T>(colecao: string, registro: v.GenericSchema<unknown, T>, namespace: string) => {
  const guardada = await banco<unknown>('readonly', t => t.objectStore(colecao).get(namespace));
  const { success, output } = v.safeParse(v.object({ dono: v.string(), registro }), guardada);
  return success ? output : null;
};

const copiaNoAparelho =
  <T>(colecao: string, registro: v.GenericSchema<unknown, T>) =>
  (namespace: string, dono: () => string | null): Copia<T> => {
    const ler = async () => {
      const guardada = await lerGuardada(colecao, registro, namespace);
      return guardada?.dono === dono() ? guardada.registro : null;
    };
    return {
      ler,
      guardar: async novo => {
        const quem = dono();
        // Without a person this is an answer that came after they had logged out: it is not kept.
        if (quem) await banco('readwrite', t => t.objectStore(colecao).put({ dono: quem, registro: novo }, namespace));
      },
      apagar: async () => {
        // Another courier's copy stays: it may be the only thing on this phone that tells of a route that is still out.
        if (await ler()) await banco('readwrite', t => t.objectStore(colecao).delete(namespace));
      },
    };
  };

export const copiaDaRota = copiaNoAparelho(ROTAS, rotaDoContrato);
export const copiaDaFicha = copiaNoAparelho(FICHAS, ficha);

/** The route that is out, and whose it is. Works also while nobody is logged in. */
export const rotaNaRua = async (namespace: string) => {
  const guardada = await lerGuardada(ROTAS, rotaDoContrato, namespace);
  if (guardada?.registro.status !== 'CONFERIDA') return null;
  return { routeId: guardada.registro.routeId, quem: guardada.dono };
};
