import { FUNDO } from '../../sw/fundo';

/** A network that has sent nothing for so long has gone. */
const SILENCIO_MS = 30_000;
/** The progress is told no more often than this. */
const ENTRE_RECADOS_MS = 300;

/** Fetches one large file. */
const baixarUm = async (url: string, aoChegar: (bytes: number) => void): Promise<Blob> => {
  const fim = new AbortController();
  let silencio: ReturnType<typeof setTimeout> | undefined;
  const esperar = () => {
    clearTimeout(silencio);
    silencio = setTimeout(() => fim.abort(), SILENCIO_MS);
  };
  const contar = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform: (pedaco, saida) => {
      esperar();
      aoChegar(pedaco.length);
      saida.enqueue(pedaco);
    },
  });
  try {
    esperar();
    const r = await fetch(url, { signal: fim.signal });
    // A missing file may be answered with a page.
    if (!r.ok || !r.body || r.headers.get('content-type')?.includes('html')) throw new Error(`${url}: ${r.status}`);
    return await new Response(r.body.pipeThrough(contar)).blob();
  } finally {
    clearTimeout(silencio);
  }
};

interface Arquivo {
  url: string;
  bytes: number;
}

/** Fetches files one after the other, and tells meanwhile how many bytes of them all are there. */
export const baixar = async (
  arquivos: readonly Arquivo[],
  aoChegar: (tem: number, total: number) => void,
): Promise<Blob[]> => {
  const cache = await caches.open(FUNDO);
  const guardados = await Promise.all(arquivos.map(({ url }) => cache.match(url, { ignoreVary: true })));
  // When the device has all files already, tell no progress: it would look as if the download were paid for again.
  const vemDeFora = guardados.includes(undefined);
  const total = arquivos.reduce((soma, { bytes }) => soma + bytes, 0);
  let tem = 0;
  let dito = performance.now();
  const contar = (bytes: number) => {
    tem += bytes;
    if (!vemDeFora || performance.now() - dito < ENTRE_RECADOS_MS) return;
    dito = performance.now();
    aoChegar(tem, total);
  };
  const prontos: Blob[] = [];
  for (const { url, bytes } of arquivos) {
    let pronto = await baixarUm(url, contar);
    if (pronto.size !== bytes) {
      // A server may end half a file as if it were whole, and the device would keep that half for good: fetch it again.
      await cache.delete(url, { ignoreVary: true });
      pronto = await baixarUm(url, contar);
    }
    if (pronto.size !== bytes) throw new Error(`${url}: ${pronto.size} of ${bytes} bytes`);
    prontos.push(pronto);
  }
  aoChegar(total, total);
  return prontos;
};
