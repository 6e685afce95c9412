/**
 * Asks again and again until it is closed, one question at a time: a slow store delays the turns
 * instead of piling them up. Answers what closes it; an answer still on its way is then dropped.
 */
export const consultarAoVivo = <T>(
  ler: () => Promise<T>,
  receber: (valor: T) => void,
  falhar: () => void,
  ms = 10_000,
): (() => void) => {
  let fechada = false;
  let proxima: ReturnType<typeof setTimeout> | undefined;

  const vez = async () => {
    try {
      const valor = await ler();
      if (!fechada) receber(valor);
    } catch {
      if (!fechada) falhar();
    }
    if (!fechada) proxima = setTimeout(vez, ms);
  };
  void vez();

  return () => {
    fechada = true;
    clearTimeout(proxima);
  };
};
