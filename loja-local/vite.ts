import type { IncomingMessage, ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { Server as ServidorTls } from 'node:tls';
import type { Plugin, PreviewServer, ViteDevServer } from 'vite';
import { guardar, lerGuardados } from './arquivo.ts';
import { CAMINHO_DO_CONTROLE, CAMINHO_DO_RECOMECO, type Controle } from './controle.ts';
import { CHAVES } from './dados/notas.ts';
import { desenharBarras, desenharQr } from './desenhos.ts';
import { SemResposta } from './falhas.ts';
import { criarLojaLocal } from './index.ts';
import { VALIDADE_DO_CODIGO_MS } from './portaria.ts';

/**
 * Settings of the local store. `npm start` and `npm run dev` set LOJA_LOCAL_ARQUIVO: devices are then kept in that
 * file, and an invite and the login are printed. Without it each server starts a fresh store and prints nothing.
 */
const {
  LOJA_LOCAL_ARQUIVO: arquivo,
  LOJA_LOCAL_USUARIO: usuario = 'dona',
  LOJA_LOCAL_SENHA: senha = 'loja1234',
} = process.env;

const abrirNoArquivo = (origem: string, caminho: string, aoFechar: (parar: () => void) => void) => {
  let impresso = '';
  let prazo: NodeJS.Timeout | undefined;
  aoFechar(() => clearTimeout(prazo));
  const loja = criarLojaLocal({
    origem,
    usuario,
    senha,
    movimento: true,
    guardados: lerGuardados(caminho),
    aoMudar: guardados => guardar(caminho, guardados),
    aoParear: codigo => {
      if (impresso.includes(codigo)) convidar();
    },
  });
  const convidar = () => {
    clearTimeout(prazo);
    impresso = loja.controle.convite();
    console.log(`Convite: ${impresso}`);
    prazo = setTimeout(convidar, VALIDADE_DO_CODIGO_MS).unref();
  };
  convidar();
  console.log(`Usuário: ${usuario}\nSenha: ${senha}\nChave de uma nota: ${CHAVES.sessenta}`);
  return loja;
};

const comandar = async (controleDe: (loja?: string) => Controle, pedido: Request): Promise<Response> => {
  // Another site's page could send this type only after a preflight request, and none is answered here: so no other
  // site can give commands.
  if (pedido.method !== 'POST' || pedido.headers.get('content-type') !== 'application/json')
    return new Response(null, { status: 405 });
  const { loja, comando, valores = [] } = await pedido.json();
  try {
    const fazer = Object.entries(controleDe(loja)).find(([nome]) => nome === comando)?.[1];
    if (!fazer) return new Response(`comando desconhecido: ${comando}`, { status: 404 });
    return Response.json(Reflect.apply(fazer, null, valores) ?? null);
  } catch (erro) {
    return new Response(String(erro), { status: 400 });
  }
};

const lerPedido = async (req: IncomingMessage): Promise<Request> => {
  const { method = 'GET', url = '/', headers } = req;
  const cabecalhos = new Headers();
  for (const nome of ['content-type', 'user-agent', 'authorization', 'x-tv-pairing-secret'])
    cabecalhos.set(nome, String(headers[nome] ?? ''));
  return new Request(new URL(url, `http://${headers.host}`), {
    method,
    headers: cabecalhos,
    ...(method === 'POST' && { body: await text(req) }),
  });
};

const montar = ({ httpServer, middlewares }: ViteDevServer | PreviewServer) => {
  const origem = new Promise<string>(servida => {
    httpServer?.once('listening', () => {
      const endereco = httpServer.address();
      const protocolo = httpServer instanceof ServidorTls ? 'https' : 'http';
      servida(`${protocolo}://localhost:${typeof endereco === 'object' ? endereco?.port : endereco}`);
    });
  });
  const nova = async () => criarLojaLocal({ origem: await origem, usuario, senha });
  let aberta = arquivo
    ? origem.then(o => abrirNoArquivo(o, arquivo, parar => httpServer?.once('close', parar)))
    : nova();

  const atender = async (req: IncomingMessage, res: ServerResponse) => {
    if (req.url === CAMINHO_DO_RECOMECO && !arquivo) {
      aberta = nova();
      res.writeHead(204).end();
      return;
    }
    const loja = await aberta;
    const pedido = await lerPedido(req);
    const resposta =
      req.url === CAMINHO_DO_CONTROLE ? await comandar(loja.controleDe, pedido) : await loja.fetch(pedido);
    res.writeHead(resposta.status, Object.fromEntries(resposta.headers));
    res.end(await resposta.text());
  };
  middlewares.use((req, res, next) => {
    if (!/^\/(v1|v2|loja-local)\//.test(req.url ?? '')) return next();
    atender(req, res).catch(erro => {
      if (!(erro instanceof SemResposta)) console.error(erro);
      // Break off in the middle of an answer: when a connection ends before any answer has begun, the browser silently
      // sends the request again.
      res.writeHead(200, { 'content-length': '2' }).write('{', () => res.destroy());
    });
  });
};

/** Mounts the local cloud and its stores on the app's own origin. */
export const lojaLocal = (): Plugin => ({
  name: 'loja-local',
  configureServer: montar,
  configurePreviewServer: montar,
});

/** The numbers of the demo's sample quotes, and of the first ones that somebody saves there. */
const ORCAMENTOS_DA_DEMO = [188, 233, 251, 287, 296, ...Array.from({ length: 22 }, (_, i) => 319 + i)];

/** In the demo no store draws the quotes' numbers, so the drawings come with the build. */
export const desenhosDaDemonstracao = (): Plugin => {
  const id = 'virtual:desenhos-da-demonstracao';
  return {
    name: 'desenhos-da-demonstracao',
    resolveId: pedido => (pedido === id ? `\0${id}` : null),
    load: async pedido => {
      if (pedido !== `\0${id}`) return null;
      const numeros = ORCAMENTOS_DA_DEMO.map(n => `OR-2026-${String(n).padStart(6, '0')}`);
      const qr = numeros.map(n => [n, desenharQr(n)]);
      const barras = await Promise.all(numeros.map(async n => [n, await desenharBarras(n)]));
      const tabela = (pares: string[][]) => JSON.stringify(Object.fromEntries(pares));
      return `export const QR_ORCAMENTO_DEMO = ${tabela(qr)}; export const BARRAS_ORCAMENTO_DEMO = ${tabela(barras)};`;
    },
  };
};
