/**
 * Asks again and again until it is closed, one question at a time: a slow store delays the turns
 * instead of piling them up. Answers what closes it; a question still on its way is then given up.
 */
export const consultarAoVivo = <T>(
  ler: (sinal: AbortSignal) => Promise<T>,
  receber: (valor: T) => void,
  falhar: () => void,
  ms = 10_000,
): (() => void) => {
  const fim = new AbortController();
  let proxima: ReturnType<typeof setTimeout> | undefined;

  const vez = async () => {
    try {
      const valor = await ler(fim.signal);
      if (!fim.signal.aborted) receber(valor);
    } catch {
      if (!fim.signal.aborted) falhar();
    }
    if (!fim.signal.aborted) proxima = setTimeout(vez, ms);
  };
  void vez();

  return () => {
    fim.abort();
    clearTimeout(proxima);
  };
};
