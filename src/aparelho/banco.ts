/**
 * A database of this browser. `preparar` makes its collections, the first time that it is opened. Every use is one
 * transaction, and its promise waits for the end of that: only then is a write safe.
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
    // `strict`: on the disk before the transaction ends, so that an empty battery loses nothing.
    const comecar = (b: IDBDatabase) => b.transaction([...b.objectStoreNames], modo, { durability: 'strict' });
    try {
      return comecar(await abrir());
    } catch (erro) {
      // The browser closes the database of a page that it has put to sleep: open it again.
      if (!(erro instanceof DOMException && erro.name === 'InvalidStateError')) throw erro;
      banco = null;
      return comecar(await abrir());
    }
  };

  /**
   * `pedir` makes all its requests at once, or in the handler of an earlier one: the transaction does not wait for
   * later ones. The `result` of what it returns is read at the end.
   */
  return async <T>(modo: IDBTransactionMode, pedir: (t: IDBTransaction) => { readonly result: T }): Promise<T> => {
    const esta = await transacao(modo);
    const fimDaTransacao = new AbortController();
    return new Promise<T>((feito, falhou) => {
      // The browser may close the database, as on a full disk: the transaction itself gets no event then.
      const aoFechar = () => falhou(new DOMException('o banco foi fechado', 'AbortError'));
      esta.db.addEventListener('close', aoFechar, { signal: fimDaTransacao.signal });
      esta.onabort = () => falhou(esta.error);
      try {
        const pedido = pedir(esta);
        esta.oncomplete = () => feito(pedido.result);
      } catch (erro) {
        falhou(erro);
        // What `pedir` had written before it failed must not stay either.
        esta.abort();
      }
    }).finally(() => fimDaTransacao.abort());
  };
};
