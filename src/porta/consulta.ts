import { criarSoAUltima } from '../kit/so-a-ultima';
import { fraseDaFalha, type ResultadoDaPorta } from './resultado';

/** What a list keeps of the question that it asks the store. */
export interface Consulta {
  loading: boolean;
  /** Why the last question has no answer. What came before it stays on screen. */
  erro: string | null;
}

/** For a screen that has nothing to show until the store has answered. */
export type Leitura<T> =
  | { fase: 'buscando' }
  /** `falha`: why the last try has failed, where these data are of an earlier one. */
  | { fase: 'pronta'; dados: T; falha?: string }
  | { fase: 'falhou'; motivo: string };

/** What a screen shows after another try. Where that one failed, an earlier answer stays, and the screen says so. */
export const depoisDeLer = <T>(antes: Leitura<T>, r: ResultadoDaPorta<T>): Leitura<T> => {
  if (r.ok) return { fase: 'pronta', dados: r.data };
  return antes.fase === 'pronta' ? { ...antes, falha: r.motivo } : { fase: 'falhou', motivo: r.motivo };
};

/** What a screen shows while it asks again: an earlier answer stays, why a try has failed does not. */
export const aoLerDeNovo = <T>(antes: Leitura<T>): Leitura<T> =>
  antes.fase === 'pronta' ? { fase: 'pronta', dados: antes.dados } : { fase: 'buscando' };

/**
 * Of all that a screen asks only the latest question counts: its answer, its failure and the end of its
 * loading. So no figure stands under a choice that it does not belong to.
 */
export const criarConsultar = (desenhar: () => void) => {
  const soAUltima = criarSoAUltima();
  return async <T>(
    c: Consulta,
    perguntar: (sinal: AbortSignal) => Promise<T>,
    receber: (resposta: T) => void,
  ): Promise<void> => {
    const sinal = soAUltima();
    c.loading = true;
    c.erro = null;
    desenhar();
    try {
      const resposta = await perguntar(sinal);
      if (sinal.aborted) return;
      receber(resposta);
    } catch (falha) {
      if (sinal.aborted) return;
      c.erro = fraseDaFalha(falha, 'Não deu para falar com a loja agora.');
    }
    c.loading = false;
    desenhar();
  };
};
