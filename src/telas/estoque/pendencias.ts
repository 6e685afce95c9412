import { ehObjeto, lerObjeto } from '../../kit/objeto';
import type { Pendencias } from './estado';

/**
 * What a count owes outlives the page: a phone closes it to save memory, and nothing else remembers
 * which pieces were read without an answer. To be called after each change of it.
 */
export const guardarPendencias = ({ chave, soma, faltam }: Pendencias) => {
  if (chave === null) return;
  try {
    if (soma || faltam.length) localStorage.setItem(chave, JSON.stringify({ soma, faltam }));
    else localStorage.removeItem(chave);
  } catch {
    // Without storage it is owed while the app is open.
  }
};

const ehPendencias = (v: unknown): v is Pick<Pendencias, 'soma' | 'faltam'> =>
  ehObjeto(v) && Array.isArray(v.faltam) && (v.soma === null || ehObjeto(v.soma));

/** `chave` is null where nothing may be stored, as in the demo. */
export const lerPendencias = (chave: string | null): Pendencias => {
  let guardadas: unknown = null;
  try {
    guardadas = chave && lerObjeto(localStorage.getItem(chave) ?? '');
  } catch {
    // Without storage nothing was kept.
  }
  return { chave, ...(ehPendencias(guardadas) ? guardadas : { soma: null, faltam: [] }) };
};
