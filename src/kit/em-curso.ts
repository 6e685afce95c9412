import { espera } from './espera';
import { ehObjeto } from './objeto';

/** What has begun and must not be cut off: whoever is about to end the page waits for it. */
export const criarEmCurso = () => {
  const comecados = new Set<Promise<unknown>>();
  return {
    /** Counts a promise as under way until it has ended, and answers the same promise. */
    acompanhar<T>(este: Promise<T>): Promise<T> {
      comecados.add(este);
      const acabou = () => comecados.delete(este);
      este.then(acabou, acabou);
      return este;
    },
    /**
     * Done once nothing is under way, whatever became of it. Also waits for what begins just as something else ends.
     */
    async acabar() {
      while (comecados.size) {
        await Promise.allSettled(comecados);
        await espera(0);
      }
    },
  };
};

const daPagina = criarEmCurso();
/** Why a write was refused, or that it got no answer. Null while all went well. */
let recusa: string | null = null;

/**
 * Keeps the page from ending before this is done: for writes that belong together, and for a reading right before a
 * write. Never for a wait that only a person ends, as a manager's answer, nor for one that itself waits for the page's
 * end.
 */
export const ateOFim = <T>(este: Promise<T>): Promise<T> => {
  const anotar = (fim: unknown) => {
    // Where one write stands inside another, the outer one ends last: its words are those for the person.
    if (ehObjeto(fim) && fim.ok === false && typeof fim.motivo === 'string') recusa = fim.motivo;
  };
  este.then(anotar, () => {});
  return daPagina.acompanhar(este);
};
/**
 * Done once nothing is left that the page must not end before. Answers why a write was refused meanwhile, for the screen
 * that would tell it ends with the page.
 */
export const nadaEmCurso = async () => {
  recusa = null;
  await daPagina.acabar();
  return recusa;
};
