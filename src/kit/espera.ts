import { SILENCIO_MS } from '../porta/prazo';

export const espera = (ms: number) => new Promise<void>(pronto => setTimeout(pronto, ms));

/** For an answer that one can do without: null when it fails, or takes longer than somebody should wait for it. */
export const semEsperarMuito = <T>(pergunta: Promise<T>, ms = SILENCIO_MS): Promise<T | null> =>
  Promise.race([pergunta.catch(() => null), espera(ms).then(() => null)]);
