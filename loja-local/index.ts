import { type Destino, ehObjeto } from './assinatura.ts';
import { criarControle } from './controle.ts';
import { criarFalhas, type Falha, SemResposta } from './falhas.ts';
import type { Autorizacao } from './familias/tv.ts';
import { type ChaveDaLoja, criarChaveDaLoja } from './lacre.ts';
import { criarLoja, type Ficha } from './loja.ts';
import { criarNuvem, type Filial } from './nuvem.ts';
import { type Aparelho, criarPortaria } from './portaria.ts';
import { procurarRota, Recusa } from './rotas.ts';
import type { Sessao } from './sessoes.ts';
import { criarTvs, type Tv } from './tvs.ts';
import type { TvDeOfertas } from './tvs-de-ofertas.ts';

/** What outlives the process, so that paired browsers and linked TVs still work after a restart. */
export interface Guardados {
  chave: ChaveDaLoja;
  aparelhos: Aparelho[];
  sessoes: Sessao[];
  tvs: Tv[];
  tvsDeOfertas: TvDeOfertas[];
  autorizacoes: Autorizacao[];
}

export interface Opcoes {
  /** Where the app and this cloud are served. Each invite names this address. */
  origem?: string;
  agora?: () => Date;
  /** The owner's login, and the password of everybody in the store. */
  usuario?: string;
  senha?: string;
  /** Requests of the registers arrive by themselves, as in a real store. */
  movimento?: boolean;
  guardados?: Guardados | null;
  aoMudar?: (guardados: Guardados) => void;
  aoParear?: (codigo: string) => void;
}

const BASE_ANTIGA = /^\/v1\/mobile\/organizations\/([^/]+)(\/.+)$/;
const BASE = /^\/v2\/mobile\/organizations\/([^/]+)\/sites\/([^/]+)\/nodes\/([^/]+)(\/.+)$/;

const lerEndereco = (caminho: string): { destino: Destino; servico: string } => {
  const [, organizacao, physicalSiteId, storeNodeId, servico] = BASE.exec(caminho) ?? [];
  if (organizacao && physicalSiteId && storeNodeId && servico)
    return { destino: { organizacao, escopo: { physicalSiteId, storeNodeId } }, servico };
  const [, antiga, seuServico] = BASE_ANTIGA.exec(caminho) ?? [];
  if (antiga && seuServico) return { destino: { organizacao: antiga, escopo: null }, servico: seuServico };
  throw new Recusa(404, 'ROUTE_NOT_ALLOWED');
};

const responder = (status: number, corpo: unknown, retryAfter?: string) =>
  new Response(corpo === null ? null : JSON.stringify(corpo), {
    status,
    headers: {
      'content-type': 'application/json',
      'cache-control': 'no-store',
      'access-control-allow-origin': '*',
      'access-control-allow-headers': 'content-type, x-api-version, authorization, x-tv-pairing-secret',
      'access-control-expose-headers': 'retry-after',
      'access-control-max-age': '600',
      ...(retryAfter !== undefined && { 'retry-after': retryAfter }),
    },
  });

/** Method and store route of an envelope that the cloud hands on; null when the cloud answers by itself. */
const rotaDe = (servico: string, corpo: unknown) =>
  /^\/(call|assistant\/.*)$/.test(servico) && ehObjeto(corpo)
    ? `${corpo.method} ${String(corpo.path).split('?')[0]}`
    : null;

/** The routes that TVs call. `falhar` knows them by their path, with ":id" in place of the code's or the file's id. */
const DA_TV = /^\/v2\/tv\//;

/** The first store is meant when a link names no site and node, and when a command names no store. */
const LOJAS: readonly (Ficha & { ligada: boolean })[] = [
  { id: 'centro', nome: 'Albuquerque Materiais · Centro', semente: 1, clientela: 3000, nova: true, ligada: true },
  {
    id: 'distrito',
    nome: 'Albuquerque Materiais · Distrito Industrial e Atacado',
    semente: 2,
    clientela: 400,
    nova: false,
    ligada: true,
  },
  { id: 'praia', nome: 'Albuquerque Materiais · Praia Grande', semente: 3, clientela: 40, nova: false, ligada: false },
];

const espera = (ms: number) => new Promise<void>(pronto => setTimeout(pronto, ms));

/** Fails when the caller gives the request up, as a browser's own fetch does. */
const desistencia = ({ signal }: Request) =>
  new Promise<never>((_, falhar) => signal.addEventListener('abort', () => falhar(signal.reason)));

/**
 * The cloud and the stores behind it, as the app meets them, on invented data. It shares no code with the app: so each
 * side checks what the other writes, above all signatures and sealed logins.
 */
export const criarLojaLocal = (opcoes: Opcoes = {}) => {
  const { origem = 'http://localhost', usuario = 'dona', senha = 'loja1234' } = opcoes;
  const { agora: daMaquina = () => new Date(), guardados, movimento = false } = opcoes;
  let adianto = 0;
  const agora = () => new Date(daMaquina().getTime() + adianto);
  const acertarRelogio = (instante: string) => {
    const ms = Date.parse(instante);
    if (Number.isNaN(ms)) throw new Error(`não é um instante: ${instante}`);
    adianto = ms - daMaquina().getTime();
  };

  const aparelhos = guardados?.aparelhos ?? [];
  const sessoes = guardados?.sessoes.filter(s => s.venceEm > agora().getTime()) ?? [];
  const tvs = guardados?.tvs ?? [];
  const tvsDeOfertas = guardados?.tvsDeOfertas ?? [];
  const autorizacoes = guardados?.autorizacoes ?? [];
  const chave = guardados ? Promise.resolve(guardados.chave) : criarChaveDaLoja();
  const aoMudar = () =>
    void chave.then(c => opcoes.aoMudar?.({ chave: c, aparelhos, sessoes, tvs, tvsDeOfertas, autorizacoes }));
  const aoParear = (codigo: string) => {
    aoMudar();
    opcoes.aoParear?.(codigo);
  };

  const filiais = LOJAS.map(({ ligada, ...ficha }): Filial => {
    let aberta: ReturnType<typeof criarLoja> | undefined;
    return {
      id: ficha.id,
      nome: ficha.nome,
      ligada,
      falhas: criarFalhas(),
      // A store is made at its first call. So the server starts quickly, and tests can set the clock before the store
      // invents its data.
      abrir: () => {
        aberta ??= criarLoja({ ficha, agora, movimento, usuario, senha, chave, sessoes, autorizacoes, aoMudar });
        return aberta;
      },
    };
  });
  const dasTvs = criarTvs({ agora, filiais, tvs, tvsDeOfertas, aoMudar });
  const nuvem = criarNuvem({ portaria: criarPortaria({ agora, aparelhos, aoParear }), filiais, tvs: dasTvs });

  /** What tests do to the cloud and to one of its stores. */
  const controleDe = (loja?: string) => {
    const filial = filiais.find(f => f.id === (loja ?? LOJAS[0]?.id));
    if (!filial) throw new Error(`loja desconhecida: ${loja}`);
    return criarControle({ origem, usuario, nuvem, tvs: dasTvs, filial, aparelhos, aoMudar, acertarRelogio });
  };

  const comFalha = async (falha: Falha | null, fazer: () => Promise<unknown>): Promise<Response> => {
    if (falha?.tipo === 'calar') throw new SemResposta();
    if (falha?.tipo === 'prender') return new Promise(() => {});
    if (falha?.tipo === 'recusar') {
      const { status, details, message, retryAfter } = falha;
      return responder(status, { details, message }, retryAfter);
    }
    if (falha?.tipo === 'demorar') await espera(falha.ms);
    const resposta = responder(200, await fazer());
    if (falha?.tipo === 'atrasar') await espera(falha.ms);
    if (falha?.tipo === 'perder') throw new SemResposta();
    return resposta;
  };

  const atenderTv = async ({ method, headers }: Request, caminho: string): Promise<Response> => {
    const chamar = procurarRota(dasTvs.rotas, method, caminho);
    if (!chamar) throw new Recusa(404, 'ROUTE_NOT_ALLOWED');
    const falha = filiais[0]?.falhas.proxima(caminho.replace(/(?<=(pairing|asset)\/)[^/]+/, ':id'), null) ?? null;
    return comFalha(falha, async () => chamar(headers));
  };

  const atender = async (pedido: Request): Promise<Response> => {
    const url = new URL(pedido.url);
    if (DA_TV.test(url.pathname)) return atenderTv(pedido, url.pathname);
    const { destino, servico } = lerEndereco(url.pathname);
    const corpo: unknown = pedido.method === 'POST' ? await pedido.json() : null;
    const falha = nuvem.acharFilial(destino).falhas.proxima(servico, rotaDe(servico, corpo));
    return comFalha(falha, () => nuvem.atender(pedido.method, servico, destino, corpo, url.origin));
  };

  return {
    controle: controleDe(),
    controleDe,
    fetch: async (pedido: Request): Promise<Response> => {
      if (pedido.method === 'OPTIONS') return responder(204, null);
      try {
        return await Promise.race([atender(pedido), desistencia(pedido)]);
      } catch (erro) {
        if (erro instanceof SemResposta || pedido.signal.aborted) throw erro;
        if (erro instanceof Recusa) return responder(erro.status, { details: erro.details });
        if (erro instanceof SyntaxError || erro instanceof URIError)
          return responder(400, { details: { reason: 'FIELD_INVALID' } });
        console.error(erro);
        return responder(500, { details: { reason: 'UNKNOWN' } });
      }
    },
  };
};
