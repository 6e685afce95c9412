import type { Nuvem } from './nuvem';
import { CALADA_MS } from './prazo';
import { FalhaDaLoja } from './resultado';

/**
 * For what is read again and again, by polls and at taps. A silent store is asked one thing at a time: repeats that
 * pile up would take the connections from what the person asks for (conexoes.ts).
 */
export const criarLerSempre = (ler: Nuvem['ler']): Nuvem['ler'] => {
  let aCaminho = 0;
  /** Since when the store owes an answer; null while it owes none. */
  let deveDesde: number | null = null;
  let esperando: (() => void)[] = [];

  const calada = () => deveDesde !== null && performance.now() - deveDesde > CALADA_MS;

  const acabou = (respondeu: boolean) => {
    aCaminho--;
    if (respondeu) deveDesde = aCaminho ? performance.now() : null;
    const agora = esperando;
    esperando = [];
    for (const continuar of agora) continuar();
  };

  return async (rota, esquema, sinal) => {
    while (aCaminho && calada()) await new Promise<void>(continuar => esperando.push(continuar));
    aCaminho++;
    deveDesde ??= performance.now();
    try {
      const lida = await ler(rota, esquema, sinal);
      acabou(true);
      return lida;
    } catch (falha) {
      // A reading that was given up here does not mean that the store is silent.
      acabou(sinal?.aborted || !(falha instanceof FalhaDaLoja) || falha.status > 0);
      throw falha;
    }
  };
};
