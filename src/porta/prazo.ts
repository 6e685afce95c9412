export type Buscar = (url: string, pedido?: RequestInit) => Promise<Response>;

/** A call that has heard nothing from the cloud for so long is given up as one without an answer. */
export const PRAZO_DE_LEITURA_MS = 15_000;
export const PRAZO_DE_ESCRITA_MS = 30_000;
/** A store that has not answered any call for so long counts as silent. */
export const CALADA_MS = 4000;
/** The time for a reading from another store than the open one. */
export const ESPERA_LOJA_MS = 8000;
/** Where the app can go on without an answer, the person waits for it no longer than this. */
export const SILENCIO_MS = 3000;
/** For so long after a call without an answer the page takes the store for silent (`houveSilencio`). */
const SILENCIO_VALE_MS = 60_000;
/** Bytes that a bad line carries in a millisecond at least. A picture gets the time that it needs at this speed. */
const BYTES_POR_MS = 10;
/** An answer that does not tell its size may be a picture of so many bytes. */
const TAMANHO_POSSIVEL = 500_000;

export interface PedidoComPrazo extends RequestInit {
  prazoMs: number;
  body?: string;
  /** Called as the request goes out, with what gives it up. What it returns is called as the answer begins. */
  aoSair?: ((desistir: () => void) => () => void) | undefined;
}

let caladaAte = 0;
/** Whether a call of this page has just run out of time. What can go on without an answer then waits for less long. */
export const houveSilencio = () => performance.now() < caladaAte;

/**
 * Makes requests that always end. One that gets no sign of an answer is aborted, and so is one that its caller gives
 * up: a browser has few connections to a server, and a silent store would soon hold them all.
 */
export const comPrazo =
  (buscar: Buscar) =>
  async (
    url: string,
    { prazoMs, signal, aoSair, ...pedido }: PedidoComPrazo,
  ): Promise<{ r: Response; texto: string }> => {
    const fim = new AbortController();
    const desistir = () => fim.abort();
    if (signal?.aborted) desistir();
    signal?.addEventListener('abort', desistir);
    let prazo: ReturnType<typeof setTimeout> | undefined;
    const acabarPrazo = () => {
      caladaAte = performance.now() + SILENCIO_VALE_MS;
      desistir();
    };
    const darPrazo = (bytes: number) => {
      clearTimeout(prazo);
      prazo = setTimeout(acabarPrazo, prazoMs + bytes / BYTES_POR_MS);
    };
    try {
      darPrazo(pedido.body?.length ?? 0);
      const aoResponder = aoSair?.(desistir);
      const r = await buscar(url, { ...pedido, signal: fim.signal });
      aoResponder?.();
      darPrazo(Number(r.headers.get('content-length') ?? TAMANHO_POSSIVEL));
      return { r, texto: await r.text() };
    } finally {
      clearTimeout(prazo);
      signal?.removeEventListener('abort', desistir);
    }
  };
