/** So many at once: whoever comes when all places are taken waits for one. */
export const criarVagas = (livres: number) => {
  const fila: (() => void)[] = [];
  return async <T>(fazer: () => Promise<T>): Promise<T> => {
    if (livres > 0) livres--;
    else await new Promise<void>(entrar => fila.push(entrar));
    try {
      return await fazer();
    } finally {
      const entrar = fila.shift();
      if (entrar) entrar();
      else livres++;
    }
  };
};
