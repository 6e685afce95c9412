/**
 * For what is asked at each tap. Each question gets a signal that the next one aborts: a browser has few
 * connections, and while a store is silent those that nobody waits for any more would hold them all.
 */
export const criarSoAUltima = () => {
  let ultima: AbortController | undefined;
  return (): AbortSignal => {
    ultima?.abort();
    ultima = new AbortController();
    return ultima.signal;
  };
};
