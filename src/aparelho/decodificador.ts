import type { PedidoDeLeitura, Procura, RespostaDoDecodificador } from './decodificador.worker';

/** The codes that count in a frame; the first is the one that is aimed at. */
export type LerQuadro = (quadro: ImageData) => Promise<readonly string[]>;

/**
 * Loads the decoder for one reading. A frame without a code takes a cheap phone a good part of a second,
 * so it works on a thread of its own and leaves the page free. Ask for one frame at a time.
 */
export const abrirDecodificador = (procura: Procura, fim: AbortSignal): Promise<LerQuadro> =>
  new Promise((carregado, falhou) => {
    const trabalho = new Worker(new URL('./decodificador.worker.ts', import.meta.url), { type: 'module' });
    fim.addEventListener('abort', () => trabalho.terminate());
    let entregar: (codigos: readonly string[]) => void = () => {};
    const ler: LerQuadro = quadro =>
      new Promise(responder => {
        entregar = responder;
        const pedido: PedidoDeLeitura = { quadro, ...procura };
        trabalho.postMessage(pedido, [quadro.data.buffer]);
      });
    trabalho.addEventListener('error', falhou);
    trabalho.addEventListener('message', ({ data }: MessageEvent<RespostaDoDecodificador>) => {
      if ('codigos' in data) entregar(data.codigos);
      else if (data.pronto) carregado(ler);
      else falhou(new Error('decodificador'));
    });
  });
