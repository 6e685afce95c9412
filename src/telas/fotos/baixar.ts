import { FUNDO } from '../../sw/fundo';

/** A network that has sent nothing for so long has gone. */
const SILENCIO_MS = 30_000;
/** As often as somebody may want to read how much is there. */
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

/** Runtime and network, `total` bytes together. Tells meanwhile how many of them are there. */
export const baixar = async (
  { motor, modelo }: { motor: string; modelo: readonly string[] },
  total: number,
  aoChegar: (tem: number) => void,
): Promise<{ motor: ArrayBuffer; modelo: ArrayBuffer }> => {
  const guardados = await Promise.all([motor, ...modelo].map(url => caches.match(url, { ignoreVary: true })));
  // Of what the device has already nothing is told: it would look as if it were paid for again.
  const vemDeFora = guardados.includes(undefined);
  let tem = 0;
  let dito = performance.now();
  const contar = (bytes: number) => {
    tem += bytes;
    if (!vemDeFora || performance.now() - dito < ENTRE_RECADOS_MS) return;
    dito = performance.now();
    aoChegar(tem);
  };
  const doMotor = await baixarUm(motor, contar);
  const pedacos: Blob[] = [];
  for (const url of modelo) pedacos.push(await baixarUm(url, contar));
  if (tem !== total) {
    // A server may end half a file as if it were whole, which would then stay on the device for good.
    await caches.delete(FUNDO);
    throw new Error(`${tem} of ${total} bytes`);
  }
  aoChegar(total);
  return { motor: await doMotor.arrayBuffer(), modelo: await new Blob(pedacos).arrayBuffer() };
};
