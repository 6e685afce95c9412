import { criarBanco } from '../../aparelho/banco';
import type { Envio, MidiaDeEntrega } from './contrato';

/** A send that waits on the phone. What it says never changes: the store may have it under this `operationId`. */
export interface EnvioGuardado {
  operationId: string;
  dono: string;
  envio: Envio;
  recusa: string | null;
  /** The pictures of a proof, each with its id at the store once it is there. */
  fotos: FotoGuardada[];
}
export interface FotoGuardada {
  operationId: string;
  mediaId: string | null;
}
/** What changes of a send that waits: the store has refused it, or has taken some of its pictures. */
export type Mudanca = Partial<Pick<EnvioGuardado, 'recusa' | 'fotos'>>;
export type Imagens = ReadonlyMap<string, MidiaDeEntrega>;

/** Where sends wait. `listar` answers them without their pictures, which are read one by one. */
export interface Armazem {
  /** The sends in the order in which they came. */
  listar(): Promise<EnvioGuardado[]>;
  /**
   * Keeps the send with all its pictures, or nothing of it. False for a proof whose stop already has one on its way; a
   * refused proof is replaced.
   */
  incluir(novo: EnvioGuardado, imagens: Imagens): Promise<boolean>;
  /** Changes a send; false when it is no longer here. */
  mudar(operationId: string, mudanca: Mudanca): Promise<boolean>;
  tirar(operationId: string): Promise<void>;
  imagem(operationId: string): Promise<MidiaDeEntrega | null>;
}

export const mesmoComprovante = (a: EnvioGuardado, b: EnvioGuardado) =>
  a.envio.tipo === 'comprovante' && b.envio.tipo === 'comprovante' && a.envio.de === b.envio.de && a.dono === b.dono;

const daLugar = (antes: EnvioGuardado, novo: EnvioGuardado) => antes.recusa !== null && novo.recusa === null;

/** Holds what the phone has no room for, as long as the page is open. */
export const armazemEmMemoria = (): Armazem => {
  const envios = new Map<string, EnvioGuardado>();
  const imagens = new Map<string, MidiaDeEntrega>();
  const tirar = async (operationId: string) => {
    for (const foto of envios.get(operationId)?.fotos ?? []) imagens.delete(foto.operationId);
    envios.delete(operationId);
  };
  return {
    listar: async () => [...envios.values()],
    incluir: async (novo, suas) => {
      const outro = [...envios.values()].find(e => mesmoComprovante(e, novo));
      if (outro && !daLugar(outro, novo)) return false;
      if (outro) await tirar(outro.operationId);
      envios.set(novo.operationId, novo);
      for (const [id, imagem] of suas) imagens.set(id, imagem);
      return true;
    },
    mudar: async (operationId, mudanca) => {
      const envio = envios.get(operationId);
      if (envio) envios.set(operationId, { ...envio, ...mudanca });
      return envio !== undefined;
    },
    tirar,
    imagem: async operationId => imagens.get(operationId) ?? null,
  };
};

const ENVIOS = 'envios';
const IMAGENS = 'imagens';

/** The database numbers the rows as they come. Their time would not do: a phone's clock may stand still or go back. */
type Linha = EnvioGuardado & { numero?: number; namespace: string };

const banco = criarBanco('aruve-entregas-v1', b => {
  const envios = b.createObjectStore(ENVIOS, { keyPath: 'numero', autoIncrement: true });
  envios.createIndex('namespace', 'namespace');
  envios.createIndex('operationId', 'operationId', { unique: true });
  b.createObjectStore(IMAGENS);
});

/** The id of the route, stop or notice that a send is about. */
const assunto = ({ envio }: EnvioGuardado) => (envio.tipo === 'posicao' ? envio.corpo.routeId : envio.de);

/**
 * Moves sends that this person has left under other links of the device to this link, if they are about one of `ids`.
 * Answers how many were moved, and how many stay where they are.
 */
export const assumirEnvios = (namespace: string, dono: string, ids: ReadonlySet<string>) =>
  banco('readwrite', t => {
    const colecao = t.objectStore(ENVIOS);
    const todas: IDBRequest<Linha[]> = colecao.getAll();
    const fim = { result: { vieram: 0, ficam: 0 } };
    todas.onsuccess = () => {
      for (const linha of todas.result) {
        if (linha.namespace === namespace || linha.dono !== dono) continue;
        const vem = ids.has(assunto(linha));
        fim.result[vem ? 'vieram' : 'ficam']++;
        if (vem) colecao.put({ ...linha, namespace });
      }
    };
    return fim;
  });

/** One store's sends in the browser's database. Each operation is one transaction. */
export const armazemNoAparelho = (namespace: string): Armazem => {
  const apagar = (t: IDBTransaction, linha: Linha) => {
    for (const foto of linha.fotos) t.objectStore(IMAGENS).delete(foto.operationId);
    if (linha.numero !== undefined) t.objectStore(ENVIOS).delete(linha.numero);
  };
  /** Does something with the row of a send, and answers whether it was still there. */
  const comLinha = (operationId: string, fazer: (t: IDBTransaction, linha: Linha) => void) =>
    banco('readwrite', t => {
      const achar: IDBRequest<Linha | undefined> = t.objectStore(ENVIOS).index('operationId').get(operationId);
      const fim = { result: false };
      achar.onsuccess = () => {
        if (!achar.result) return;
        fazer(t, achar.result);
        fim.result = true;
      };
      return fim;
    });
  const todas = (t: IDBTransaction): IDBRequest<Linha[]> => t.objectStore(ENVIOS).index('namespace').getAll(namespace);

  return {
    listar: () => banco('readonly', todas),
    incluir: (novo, imagens) =>
      banco('readwrite', t => {
        const fim = { result: true };
        const incluir = () => {
          t.objectStore(ENVIOS).add({ ...novo, namespace });
          for (const [id, imagem] of imagens) t.objectStore(IMAGENS).add(imagem, id);
        };
        if (novo.envio.tipo !== 'comprovante') {
          incluir();
          return fim;
        }
        const lidas = todas(t);
        lidas.onsuccess = () => {
          const outro = lidas.result.find(l => mesmoComprovante(l, novo));
          fim.result = !outro || daLugar(outro, novo);
          if (!fim.result) return;
          if (outro) apagar(t, outro);
          incluir();
        };
        return fim;
      }),
    mudar: (operationId, mudanca) =>
      comLinha(operationId, (t, linha) => t.objectStore(ENVIOS).put({ ...linha, ...mudanca })),
    tirar: async operationId => {
      await comLinha(operationId, apagar);
    },
    imagem: async operationId =>
      (await banco<MidiaDeEntrega | undefined>('readonly', t => t.objectStore(IMAGENS).get(operationId))) ?? null,
  };
};
