import { criarVez } from '../kit/vez';
import { fraseDaFalha } from './resultado';

/** What a list keeps of the question that it asks the store. */
export interface Consulta {
  loading: boolean;
  /** Why the last question has no answer. What came before it stays on screen. */
  erro: string | null;
}

/**
 * Of all that a screen asks only the latest question counts: its answer, its failure and the end of its
 * loading. So no figure stands under a choice that it does not belong to. The question before is given up by its
 * signal: while a store is silent, those of one tap after another would hold all the connections that a browser has.
 */
export const criarConsultar = (desenhar: () => void) => {
  const novaVez = criarVez();
  let pedido: AbortController | undefined;
  return async <T>(
    c: Consulta,
    perguntar: (sinal: AbortSignal) => Promise<T>,
    receber: (resposta: T) => void,
  ): Promise<void> => {
    const vale = novaVez();
    pedido?.abort();
    pedido = new AbortController();
    c.loading = true;
    c.erro = null;
    desenhar();
    try {
      const resposta = await perguntar(pedido.signal);
      if (!vale()) return;
      receber(resposta);
    } catch (falha) {
      if (!vale()) return;
      c.erro = fraseDaFalha(falha, 'Não deu para falar com a loja agora.');
    }
    c.loading = false;
    desenhar();
  };
};
