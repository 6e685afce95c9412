import type { ReadInputBarcodeFormat } from 'zxing-wasm/reader';
import type { PedidoDeLeitura, RespostaDoDecodificador } from './decodificador.worker';

export type LerQuadro = (quadro: ImageData) => Promise<string | null>;

/**
 * Loads the decoder for one reading. A frame without a code takes a cheap phone a good part of a second,
 * so it works on a thread of its own and leaves the page free. Ask for one frame at a time.
 */
export const abrirDecodificador = (formatos: ReadInputBarcodeFormat[], fim: AbortSignal): Promise<LerQuadro> =>
  new Promise((carregado, falhou) => {
    const trabalho = new Worker(new URL('./decodificador.worker.ts', import.meta.url), { type: 'module' });
    fim.addEventListener('abort', () => trabalho.terminate());
    let entregar: (codigo: string | null) => void = () => {};
    const ler: LerQuadro = quadro =>
      new Promise(responder => {
        entregar = responder;
        const pedido: PedidoDeLeitura = { quadro, formatos };
        trabalho.postMessage(pedido, [quadro.data.buffer]);
      });
    trabalho.addEventListener('error', falhou);
    trabalho.addEventListener('message', ({ data }: MessageEvent<RespostaDoDecodificador>) => {
      if ('codigo' in data) entregar(data.codigo);
      else if (data.pronto) carregado(ler);
      else falhou(new Error('decodificador'));
    });
  });
