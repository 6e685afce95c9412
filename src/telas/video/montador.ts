import type { Montagem, PedidoDeMontagem, RespostaDoMontador } from './montador.worker';
import type { TamanhoDoVideo } from './tamanhos';

export type Montar = (
  pedido: PedidoDeMontagem,
  andou: (fracao: number, tamanho: TamanhoDoVideo) => void,
) => Promise<Montagem>;

/**
 * Starts the worker that paints and encodes the video, which keeps a phone busy for minutes. Once this answers, the
 * worker needs no network any more. Null where this device encodes no video. `fim` ends the worker at any moment.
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
          // End the worker now: a cheap phone needs its memory, and the store may take its time to register the film.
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
