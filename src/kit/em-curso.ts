import { espera } from './espera';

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
