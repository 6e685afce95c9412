export type Buscar = (url: string, pedido?: RequestInit) => Promise<Response>;

/** Without a sign of the other side for so long, no answer is coming. */
export const PRAZO_DE_LEITURA_MS = 15_000;
export const PRAZO_DE_ESCRITA_MS = 30_000;
/** So long without any answer, and the store counts as silent. */
export const CALADA_MS = 4000;
/** Without a sign of it for so long, another store than the open one counts as silent. */
export const ESPERA_LOJA_MS = 8000;
/** Whoever can go on without it waits no longer for an answer. */
export const SILENCIO_MS = 3000;
/** How long the page goes by a silence that it has met. */
const SILENCIO_VALE_MS = 60_000;
/** What a bad line carries at least: a picture gets the time that it needs. */
const BYTES_POR_MS = 10;
/** An answer that does not tell its size may be a picture. */
const TAMANHO_POSSIVEL = 500_000;

export interface PedidoComPrazo extends RequestInit {
  prazoMs: number;
  body?: string;
  /** Told what gives the request up, as it goes out. What it answers is called as the answer begins. */
  aoSair?: ((desistir: () => void) => () => void) | undefined;
}

let caladaAte = 0;
/** Some call of this page has just run into its deadline: whoever can go on without an answer need not wait as long. */
export const houveSilencio = () => performance.now() < caladaAte;

/**
 * Requests that end. One that goes quiet is aborted, and so is one that its caller gives up: a browser has
 * few connections to a server, and a silent store would soon hold them all.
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
