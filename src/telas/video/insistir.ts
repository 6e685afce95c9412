import { espera } from '../../kit/espera';
import type { Recusa, ResultadoDaPorta } from '../../porta/resultado';
import { FRASES_VIDEO } from './textos';

/** Pauses between the tries. A phone that passes a spot without a network is out of it within this time. */
const PAUSAS_MS = [2000, 5000, 10_000];

/** The request or its answer got lost: this is no refusal of the store's own. */
const semResposta = ({ talvezFeita, codigo = '' }: Recusa): boolean =>
  talvezFeita === true && !Object.hasOwn(FRASES_VIDEO, codigo);

/**
 * Repeats a request while no answer comes, for a voice that is paid for, or minutes of work, depend on it. `procurar`
 * looks for what an unanswered try has done at the store, also one of an earlier call; what it finds is the answer.
 */
export const insistir = async <T>(
  fim: AbortSignal,
  pedir: () => Promise<ResultadoDaPorta<T>>,
  procurar: () => Promise<T | null> = async () => null,
): Promise<ResultadoDaPorta<T>> => {
  for (let vez = 0; ; vez++) {
    const r = await pedir();
    fim.throwIfAborted();
    if (r.ok) return r;
    const feito = await procurar();
    fim.throwIfAborted();
    if (feito) return { ok: true, data: feito };
    const pausa = PAUSAS_MS[vez];
    if (pausa === undefined || !semResposta(r)) return r;
    await espera(pausa);
    fim.throwIfAborted();
  }
};
