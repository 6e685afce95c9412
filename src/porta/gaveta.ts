/**
 * Records in the browser's storage, where they outlive the page and other pages see them. Memory holds only
 * what the storage did not take. `ler` answers null for a text that is no such record.
 */
export const criarGaveta = <T>(ler: (texto: string) => T | null) => {
  const naMemoria = new Map<string, T>();

  /** The keys of the records in the storage, without those that only the memory has. */
  const guardadas = (prefixo: string): string[] => {
    try {
      return Object.keys(localStorage).filter(c => c.startsWith(prefixo));
    } catch {
      return [];
    }
  };

  return {
    ler(chave: string): T | null {
      try {
        return naMemoria.get(chave) ?? ler(localStorage.getItem(chave) ?? '');
      } catch {
        return null;
      }
    },
    /** Keeps a record; false when it lasts only as long as the page. */
    guardar(chave: string, valor: T): boolean {
      try {
        localStorage.setItem(chave, JSON.stringify(valor));
        naMemoria.delete(chave);
        return true;
      } catch {
        naMemoria.set(chave, valor);
        return false;
      }
    },
    apagar(chave: string) {
      naMemoria.delete(chave);
      try {
        localStorage.removeItem(chave);
      } catch {
        // Storage that refuses this never took the record.
      }
    },
    guardadas,
    chaves: (prefixo: string): string[] => [
      ...new Set([...guardadas(prefixo), ...[...naMemoria.keys()].filter(c => c.startsWith(prefixo))]),
    ],
    esquecerMemoria: () => naMemoria.clear(),
  };
};
export type Gaveta<T> = ReturnType<typeof criarGaveta<T>>;
