import { ehObjeto, lerObjeto } from '../kit/objeto';
import type { Setor } from './contrato';
import type { EstadoDaContagem, Pendencias } from './estado';

const chaveDe = ({ id, countId = id }: Setor) => `aruve-app-contagem:${countId}`;

const ehPendencias = (v: unknown): v is Pendencias =>
  ehObjeto(v) && Array.isArray(v.faltam) && (v.soma === null || ehObjeto(v.soma));

/**
 * What a count owes outlives the page: a phone closes it to save memory, and nothing else remembers
 * which pieces were read without an answer. To be called after each change of it.
 */
export const guardarPendencias = ({ setor, pendencias: { soma, faltam } }: EstadoDaContagem) => {
  try {
    if (soma || faltam.length) localStorage.setItem(chaveDe(setor), JSON.stringify({ soma, faltam }));
    else localStorage.removeItem(chaveDe(setor));
  } catch {
    // Without storage it is owed while the app is open.
  }
};

export const lerPendencias = (setor: Setor): Pendencias | null => {
  try {
    const guardadas = lerObjeto(localStorage.getItem(chaveDe(setor)) ?? '');
    return ehPendencias(guardadas) ? guardadas : null;
  } catch {
    return null;
  }
};
