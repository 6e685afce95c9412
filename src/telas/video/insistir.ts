import { espera } from '../../kit/espera';
import type { Recusa, ResultadoDaPorta } from '../../porta/resultado';
import { FRASES_VIDEO } from './textos';

/** A dead spot is left within this time, or it is none. */
const PAUSAS_MS = [2000, 5000, 10_000];

/** Nobody at the store has judged it. */
const semResposta = ({ talvezFeita, codigo = '' }: Recusa): boolean =>
  talvezFeita === true && !Object.hasOwn(FRASES_VIDEO, codigo);

/**
 * Asks the same again while no answer comes: a voice that is paid for, or minutes of work, hang on it.
 * `procurar` looks for what an unanswered try has done, also one of an earlier call; what it finds is the answer.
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
