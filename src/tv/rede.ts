/** What the page needs of an HTTP client; the demo has its own. */
export type Pedir = (
  endereco: string,
  pedido?: { method?: string; headers?: Readonly<Record<string, string>>; body?: string },
) => Promise<Response>;

/** How long a connection may be silent. */
const SILENCIO_MS = 20_000;

/**
 * Like `fetch`, but a call that nobody answers ends after a while. Old browsers cannot abort a `fetch`, and six calls
 * without an answer leave a page without connections.
 */
export const pedir: Pedir = (endereco, { method = 'GET', headers = {}, body } = {}) =>
  new Promise((responder, falhar) => {
    const pedido = new XMLHttpRequest();
    let prazo: number | undefined;
    const esperar = () => {
      clearTimeout(prazo);
      prazo = window.setTimeout(() => pedido.abort(), SILENCIO_MS);
    };
    pedido.open(method, endereco);
    pedido.responseType = 'arraybuffer';
    for (const [nome, valor] of Object.entries(headers)) pedido.setRequestHeader(nome, valor);
    pedido.onprogress = esperar;
    pedido.onloadend = () => {
      clearTimeout(prazo);
      const { status, response } = pedido;
      if (status < 200 || status > 599) return falhar(new Error(`sem resposta: ${endereco}`));
      // A server of another origin may hide the `date` of its answer.
      const [, date = ''] = /^date: (.*)$/im.exec(pedido.getAllResponseHeaders()) ?? [];
      const tipo = pedido.getResponseHeader('content-type') ?? '';
      // An answer with status 204 must have no body at all: with an empty one `Response` throws.
      const corpo = response?.byteLength ? response : null;
      responder(new Response(corpo, { status, headers: { date, 'content-type': tipo } }));
    };
    esperar();
    pedido.send(body);
  });

/** Whether somebody has switched this TV off in the app. */
export const revogada = async (resposta: Response): Promise<boolean> =>
  resposta.status === 401 && (await resposta.json())?.details?.reason === 'TV_REVOKED';
