import { SILENCIO_MS } from '../../porta/prazo';
import type { Presenca } from '../../porta/presenca';
import { semResposta } from '../../porta/resultado';

/** How long the phone goes by a silence that it has met. */
const VALE_MS = 60_000;

/** Notices when the store lets a call run into its deadline. */
export const criarSilencio = () => {
  let ate = 0;

  const ouvir = async <T>(resposta: Promise<T>, sinal?: AbortSignal): Promise<T> => {
    const saiu = performance.now();
    try {
      return await resposta;
    } catch (falha) {
      // Without a network a call fails at once, and one that was given up tells nothing of the store.
      const esperou = performance.now() - saiu >= SILENCIO_MS && !sinal?.aborted;
      if (esperou && semResposta(falha)) ate = performance.now() + VALE_MS;
      throw falha;
    }
  };

  return {
    houve: () => performance.now() < ate,
    escutar: (p: Presenca): Presenca => ({
      ...p,
      chamar: (metodo, rota, corpo) => ouvir(p.chamar(metodo, rota, corpo)),
      ler: (rota, esquema, sinal) => ouvir(p.ler(rota, esquema, sinal), sinal),
    }),
  };
};
