/** A network that has sent nothing for so long has gone. */
const SILENCIO_MS = 30_000;
/** As often as somebody may want to read how much is there. */
const ENTRE_RECADOS_MS = 300;

/** Fetches large files and tells meanwhile how many bytes of them all are there. */
export const criarBaixar = (aoChegar: (tem: number) => void) => {
  let tem = 0;
  let dito = performance.now();

  return async (url: string): Promise<Blob> => {
    const fim = new AbortController();
    let silencio: ReturnType<typeof setTimeout> | undefined;
    const esperar = () => {
      clearTimeout(silencio);
      silencio = setTimeout(() => fim.abort(), SILENCIO_MS);
    };
    const contar = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
      transform: (pedaco, saida) => {
        esperar();
        tem += pedaco.length;
        if (performance.now() - dito > ENTRE_RECADOS_MS) {
          dito = performance.now();
          aoChegar(tem);
        }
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
};
