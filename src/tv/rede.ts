/** What the page needs of an HTTP client; the demo has its own. */
export type Pedir = (
  endereco: string,
  pedido?: { method?: string; headers?: Readonly<Record<string, string>>; body?: string },
) => Promise<Response>;

/** So long a connection may be silent. */
const SILENCIO_MS = 20_000;

/**
 * As `fetch`, but it ends. Old browsers can't abort one, and six calls that nobody answers leave a page
 * without connections.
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
      // Another origin shows its clock only if it chooses to.
      const [, date = ''] = /^date: (.*)$/im.exec(pedido.getAllResponseHeaders()) ?? [];
      const tipo = pedido.getResponseHeader('content-type') ?? '';
      // What a 204 carries is nothing, not an empty body.
      const corpo = response?.byteLength ? response : null;
      responder(new Response(corpo, { status, headers: { date, 'content-type': tipo } }));
    };
    esperar();
    pedido.send(body);
  });

/** Somebody switched this TV off. */
export const revogada = async (resposta: Response): Promise<boolean> =>
  resposta.status === 401 && (await resposta.json())?.details?.reason === 'TV_REVOKED';
