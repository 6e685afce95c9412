/** Whoever asks for what is already under way gets that one's answer. */
export const criarJunto = <T>() => {
  const aCaminho = new Map<string, Promise<T>>();
  return (qual: string, fazer: () => Promise<T>): Promise<T> => {
    const este = aCaminho.get(qual) ?? fazer().finally(() => aCaminho.delete(qual));
    aCaminho.set(qual, este);
    return este;
  };
};
