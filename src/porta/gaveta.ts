/**
 * Records in the browser's storage, where they outlive the page and other pages see them. Memory holds only
 * what the storage did not take. `ler` answers null for a text that is no such record.
 */
export const criarGaveta = <T>(ler: (texto: string) => T | null) => {
  const naMemoria = new Map<string, T>();
  return {
    ler(chave: string): T | null {
      try {
        return naMemoria.get(chave) ?? ler(localStorage.getItem(chave) ?? '');
      } catch {
        return null;
      }
    },
    /** False when it lasts only as long as the page. */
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
    chaves(prefixo: string): string[] {
      let guardadas: string[] = [];
      try {
        guardadas = Object.keys(localStorage);
      } catch {
        // Then all there is lies in memory.
      }
      return [...new Set([...guardadas, ...naMemoria.keys()])].filter(c => c.startsWith(prefixo));
    },
    esquecerMemoria: () => naMemoria.clear(),
  };
};
export type Gaveta<T> = ReturnType<typeof criarGaveta<T>>;
