/**
 * A database of this browser. `preparar` makes its collections, the first time that it is opened. Every use is one
 * transaction, and ends with it: only then is a write safe.
 */
export const criarBanco = (nome: string, preparar: (banco: IDBDatabase) => unknown) => {
  let banco: Promise<IDBDatabase> | null = null;

  const abrir = () => {
    banco ??= new Promise<IDBDatabase>((aberto, falhou) => {
      const pedido = indexedDB.open(nome, 1);
      pedido.onupgradeneeded = () => preparar(pedido.result);
      pedido.onerror = () => falhou(pedido.error);
      pedido.onsuccess = () => {
        // Another page that deletes or upgrades the database must not wait for this one.
        pedido.result.onversionchange = () => pedido.result.close();
        aberto(pedido.result);
      };
    }).catch(erro => {
      banco = null;
      throw erro;
    });
    return banco;
  };

  const transacao = async (modo: IDBTransactionMode): Promise<IDBTransaction> => {
    // What a phone has taken must outlast its battery too.
    const comecar = (b: IDBDatabase) => b.transaction([...b.objectStoreNames], modo, { durability: 'strict' });
    try {
      return comecar(await abrir());
    } catch (erro) {
      // The browser closes databases of pages that it put to sleep.
      if (!(erro instanceof DOMException && erro.name === 'InvalidStateError')) throw erro;
      banco = null;
      return comecar(await abrir());
    }
  };

  /** `pedir` asks all that it needs at once or from within the answers; its `result` is read at the end. */
  return async <T>(modo: IDBTransactionMode, pedir: (t: IDBTransaction) => { readonly result: T }): Promise<T> => {
    const esta = await transacao(modo);
    return new Promise((feito, falhou) => {
      esta.onabort = () => falhou(esta.error);
      try {
        const pedido = pedir(esta);
        esta.oncomplete = () => feito(pedido.result);
      } catch (erro) {
        falhou(erro);
        // All or nothing: what was asked before must not stay.
        esta.abort();
      }
    });
  };
};
