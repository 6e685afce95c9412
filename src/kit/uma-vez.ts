import { comArquivos } from './arquivos';

/** Fetched at the first call and then kept. A failure is not: the network may be back at the next one. */
export const umaVez = <T>(buscar: () => Promise<T>) => {
  let busca: Promise<T> | null = null;
  return () => {
    busca ??= comArquivos(buscar).catch(falha => {
      busca = null;
      throw falha;
    });
    return busca;
  };
};
