import { ehObjeto, lerObjeto } from '../kit/objeto';
import { avisoDoPush } from './aviso';
import { FUNDO } from './fundo';
import { abreAvisos, painelDoAviso } from './toque';

declare const self: ServiceWorkerGlobalScope & {
  /** The build writes the list of its files here. A file without a revision has it in its name. */
  readonly __WB_MANIFEST: readonly { url: string; revision: string | null }[];
};

const TODOS = self.__WB_MANIFEST;
const ehDoFundo = ({ url }: (typeof TODOS)[number]) => url.startsWith('vendor/fundo/');
const ARQUIVOS = TODOS.filter(a => !ehDoFundo(a));
/** `TROCAVEIS` keep their name when they change. `FIXOS` get another name, so a copy is right wherever it was kept. */
const TROCAVEIS = ['./', './tv/', ...ARQUIVOS.filter(a => a.revision).map(a => a.url)];
const FIXOS = ARQUIVOS.filter(a => !a.revision).map(a => a.url);

/** Any change of the files makes another number, and so a cache of its own. */
const numero = Array.from(JSON.stringify(ARQUIVOS)).reduce((n, c) => (Math.imul(n, 31) + c.charCodeAt(0)) >>> 0, 0);
const VERSAO = `aruve-app-${numero}`;

/** Low priority: what the person is waiting for comes first. */
const pedir = (cache: RequestCache) => (url: string) => fetch(new Request(url, { cache, priority: 'low' }));
const guardado = (url: string) => caches.match(url, { ignoreVary: true });
const doNavegador = pedir('default');
const doServidor = pedir('reload');

/**
 * Whether an answer is the file that this version names. A server that is half updated or under maintenance may send a
 * page in place of a missing file, or the page of another version. Kept here, that would shut everybody out.
 */
const ehDestaVersao = async (url: string, resposta: Response) => {
  if (!resposta.ok) return false;
  if (!/(\/|\.html)$/.test(url)) return !resposta.headers.get('content-type')?.includes('html');
  const pagina = await resposta.clone().text();
  const pasta = url.includes('tv/') ? '../' : './';
  return FIXOS.some(nome => nome.endsWith('.js') && pagina.includes(pasta + nome));
};

/** The file from the first of `lugares` that has the one of this version. */
const buscar = async (url: string, ...lugares: ((url: string) => Promise<Response | undefined>)[]) => {
  for (const ler of lugares) {
    const resposta = await ler(url).catch(() => undefined);
    if (resposta && (await ehDestaVersao(url, resposta))) return resposta;
  }
  throw new Error(`${url} is not there, or not in this version`);
};

/**
 * The person is using the app meanwhile, perhaps for the first time and on a bad network: so one file after the other,
 * and none that an older version, an installation that broke off or the page itself has fetched already.
 */
const instalar = async () => {
  const cache = await caches.open(VERSAO);
  for (const url of FIXOS) await cache.put(url, await buscar(url, guardado, doNavegador, doServidor));
  // These files are replaced all together: until the last one has come, the version in use stays whole.
  const novos = await Promise.all(TROCAVEIS.map(async url => [url, await buscar(url, doServidor)] as const));
  for (const [url, novo] of novos) await cache.put(url, novo);
  await self.skipWaiting();
};

/**
 * An offers TV keeps every photo that it has shown until a new version takes over (`assumir`). When they leave no room
 * to install that version, they go first.
 */
const instalarOndeCabe = async () => {
  try {
    await instalar();
  } catch (falha) {
    if (!(falha instanceof DOMException && falha.name === 'QuotaExceededError')) throw falha;
    const daTv = (await caches.keys()).filter(nome => nome.startsWith('aruve-tv-'));
    await Promise.all(daTv.map(nome => caches.delete(nome)));
    await instalar();
  }
};

/** Deletes the files that this version does not name, for it never asks for them. */
const limparFundo = async () => {
  const nomes = TODOS.filter(ehDoFundo).map(a => new URL(a.url, self.registration.scope).href);
  const cache = await caches.open(FUNDO);
  for (const pedido of await cache.keys()) if (!nomes.includes(pedido.url)) await cache.delete(pedido);
};

const assumir = async () => {
  const velhos = (await caches.keys()).filter(nome => nome !== VERSAO && nome !== FUNDO);
  await Promise.all(velhos.map(nome => caches.delete(nome)));
  if (await caches.has(FUNDO)) await limparFundo();
  await self.clients.claim();
};

const daCasca = async (pedido: Request) => (await caches.match(pedido, { ignoreVary: true })) ?? fetch(pedido);

/** Passes a file on while it is still arriving, for the person sees how much is there. It is kept once it is whole. */
const doFundo = async (evento: FetchEvent) => {
  const pedido = evento.request;
  const cache = await caches.open(FUNDO);
  const guardado = await cache.match(pedido, { ignoreVary: true });
  if (guardado) return guardado;
  const resposta = await fetch(pedido);
  // Some servers answer a missing file with a page, which would stay in its place for good.
  const inteira = resposta.status === 200 && !resposta.headers.get('content-type')?.includes('html');
  // A full phone still gets the file, and fetches it again next time.
  if (inteira) evento.waitUntil(cache.put(pedido, resposta.clone()).catch(() => {}));
  return resposta;
};

/**
 * A page that its server isolates starts no worker whose own answer lacks this header. A copy on the device may be older
 * than the server's headers, so each worker gets it here; other pages take it all the same.
 */
const paraPaginaIsolada = ({ body, status, statusText, headers: recebidos }: Response) => {
  const headers = new Headers(recebidos);
  headers.set('cross-origin-embedder-policy', 'require-corp');
  return new Response(body, { status, statusText, headers });
};

const abrir = async (url: string) => {
  const painel = painelDoAviso(url);
  if (painel) return self.clients.openWindow(painel);
  const { scope } = self.registration;
  const endereco = new URL(url, scope).href;
  const janelas = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  const app = janelas.find(j => abreAvisos(j.url, scope));
  if (!app) return self.clients.openWindow(endereco);
  // The page takes every message of this worker for a tapped notice: nothing else may be sent to it.
  app.postMessage({ url: endereco });
  return app.focus();
};

self.addEventListener('install', evento => evento.waitUntil(instalarOndeCabe()));
self.addEventListener('activate', evento => evento.waitUntil(assumir()));

self.addEventListener('fetch', evento => {
  const { method, url } = evento.request;
  const { scope } = self.registration;
  // This worker leaves store data alone: the app asks for it with POST, and a TV at an address outside the app's
  // folder.
  if (method !== 'GET' || !url.startsWith(scope)) return;
  // People type this address with a remote control, and the TV may keep it as its start page.
  if (url === `${scope}tv`) return evento.respondWith(Response.redirect(`${url}/`));
  const resposta = url.includes('/vendor/fundo/') ? doFundo(evento) : daCasca(evento.request);
  evento.respondWith(evento.request.destination === 'worker' ? resposta.then(paraPaginaIsolada) : resposta);
});

self.addEventListener('push', evento => {
  const { titulo, opcoes } = avisoDoPush(lerObjeto(evento.data?.text() ?? '') ?? {});
  evento.waitUntil(self.registration.showNotification(titulo, opcoes));
});

self.addEventListener('notificationclick', evento => {
  evento.notification.close();
  const dados: unknown = evento.notification.data;
  evento.waitUntil(abrir(ehObjeto(dados) && typeof dados.url === 'string' ? dados.url : './'));
});
