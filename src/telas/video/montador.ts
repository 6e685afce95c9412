import type { Montagem, PedidoDeMontagem, RespostaDoMontador } from './montador.worker';
import type { TamanhoDoVideo } from './tamanhos';

export type Montar = (
  pedido: PedidoDeMontagem,
  andou: (fracao: number, tamanho: TamanhoDoVideo) => void,
) => Promise<Montagem>;

/**
 * Painting and encoding take minutes of a phone's whole attention, so they have a thread of their own. It is ready
 * once this answers: from then on no network is needed. Null where this device encodes no video. `fim` ends it at
 * any moment.
 */
export const abrirMontador = (fim: AbortSignal): Promise<Montar | null> =>
  new Promise((carregado, falhou) => {
    const trabalho = new Worker(new URL('./montador.worker.ts', import.meta.url), { type: 'module' });
    let responder: (resposta: RespostaDoMontador) => void = () => {};
    let quebrou: (erro: unknown) => void = falhou;
    fim.addEventListener('abort', () => {
      trabalho.terminate();
      quebrou(fim.reason);
    });
    const montar: Montar = (pedido, andou) =>
      new Promise((montado, falhou) => {
        quebrou = falhou;
        responder = resposta => {
          if (resposta.t === 'andou') return andou(resposta.fracao, resposta.tamanho);
          // The store may take its time with the film: till then a cheap phone needs this memory.
          trabalho.terminate();
          if (resposta.t === 'montado') montado(resposta.montagem);
          else if (resposta.t === 'falhou') falhou(resposta.erro);
        };
        trabalho.postMessage(pedido);
      });
    trabalho.addEventListener('error', e => quebrou(new Error(e.message || 'montador')));
    trabalho.addEventListener('message', ({ data }: MessageEvent<RespostaDoMontador>) => {
      if (data.t === 'carregado') carregado(data.codifica ? montar : null);
      else responder(data);
    });
  });
