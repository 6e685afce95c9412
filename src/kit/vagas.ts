/** Lets so many tasks run at once: each further one waits until another has ended. */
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
