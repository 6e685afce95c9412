import type { FotoTratada, PedidoDeFoto, RespostaDoFundo } from './fundo.worker';

/** How many bytes of the one large download are there; null when all are, or when it has not begun. */
export type Andamento = { tem: number; total: number } | null;

/**
 * The camera's picture as it is now. To hand a `VideoFrame` over takes a millisecond, to copy the picture some hundred.
 * But with a phone held upright a `VideoFrame` may lie on its side: then the picture is copied.
 */
const quadroDe = async (video: HTMLVideoElement): Promise<PedidoDeFoto['quadro']> => {
  if ('VideoFrame' in window) {
    const quadro = new VideoFrame(video);
    if (quadro.displayWidth === video.videoWidth && quadro.displayHeight === video.videoHeight) return quadro;
    quadro.close();
  }
  return createImageBitmap(video);
};

interface Trabalho {
  worker: Worker;
  fotos: Map<number, { pronta(foto: FotoTratada): void; falhou(falha: Error): void }>;
}

/** Takes the background off photos. What it needs is fetched at the first use and stays for the life of the page. */
export const criarTratadorDeFoto = (aoAndar: () => void) => {
  let trabalho: Trabalho | null = null;
  let andamento: Andamento = null;
  let tiradas = 0;

  /** Ends a worker that has failed, and its photos with it. The next photo starts a new one. */
  const encerrar = ({ worker, fotos }: Trabalho, falha: string) => {
    worker.terminate();
    if (trabalho?.worker === worker) trabalho = null;
    andamento = null;
    for (const foto of fotos.values()) foto.falhou(new Error(falha));
    aoAndar();
  };

  const comecar = (): Trabalho => {
    const worker = new Worker(new URL('./fundo.worker.ts', import.meta.url), { type: 'module' });
    const novo: Trabalho = { worker, fotos: new Map() };
    worker.addEventListener('error', () => {
      // A worker does not tell that an update has replaced its file, as late scripts do
      // (atualizacao/arquivo-antigo.ts).
      dispatchEvent(new Event('vite:preloadError'));
      encerrar(novo, 'worker');
    });
    worker.addEventListener('message', ({ data }: MessageEvent<RespostaDoFundo>) => {
      if ('falhou' in data) encerrar(novo, data.falhou);
      else if ('foto' in data) {
        novo.fotos.get(data.n)?.pronta(data.foto);
        novo.fotos.delete(data.n);
      } else {
        andamento = data.tem < data.total ? data : null;
        aoAndar();
      }
    });
    return novo;
  };

  const preparar = () => {
    trabalho ??= comecar();
    return trabalho;
  };

  return {
    andamento: () => andamento,
    /** Fetches what is missing, while the person is still finding the product. */
    preparar: () => void preparar(),

    /** Takes the camera's picture before it returns: the phone may move after that. */
    fotografar: async (video: HTMLVideoElement): Promise<FotoTratada> => {
      const quadro = await quadroDe(video);
      const { worker, fotos } = preparar();
      const n = ++tiradas;
      return new Promise((pronta, falhou) => {
        fotos.set(n, { pronta, falhou });
        const pedido: PedidoDeFoto = { n, quadro };
        worker.postMessage(pedido, [quadro]);
      });
    },
  };
};
