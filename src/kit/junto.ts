/** Does the same thing only once at a time: a call for what is already under way gets the answer of the first one. */
export const criarJunto = <T>() => {
  const aCaminho = new Map<string, Promise<T>>();
  return (qual: string, fazer: () => Promise<T>): Promise<T> => {
    const este = aCaminho.get(qual) ?? fazer().finally(() => aCaminho.delete(qual));
    aCaminho.set(qual, este);
    return este;
  };
};
