import { type Destino, ehObjeto } from './assinatura.ts';
import { criarControle } from './controle.ts';
import { criarFalhas, SemResposta } from './falhas.ts';
import { type ChaveDaLoja, criarChaveDaLoja } from './lacre.ts';
import { criarLoja } from './loja.ts';
import { criarNuvem } from './nuvem.ts';
import { type Aparelho, criarPortaria } from './portaria.ts';
import { Recusa } from './rotas.ts';
import type { Sessao } from './sessoes.ts';

/** What outlives the process, so that a paired browser still works after a restart. */
export interface Guardados {
  chave: ChaveDaLoja;
  aparelhos: Aparelho[];
  sessoes: Sessao[];
}

export interface Opcoes {
  /** Where the app and this cloud are served: an invite names it. */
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
      'access-control-allow-headers': 'content-type, x-api-version',
      'access-control-expose-headers': 'retry-after',
      'access-control-max-age': '600',
      ...(retryAfter !== undefined && { 'retry-after': retryAfter }),
    },
  });

/** What a fault can be set for: the store route inside an envelope, or the cloud's endpoint itself. */
const alvoDe = (servico: string, corpo: unknown) =>
  servico === '/call' && ehObjeto(corpo) ? (String(corpo.path).split('?')[0] ?? servico) : servico;

/**
 * The cloud and the stores behind it, as the app meets them, on invented data. It shares no code with
 * the app: what both sides write on their own, signatures and seals above all, they check in each other.
 */
export const criarLojaLocal = (opcoes: Opcoes = {}) => {
  const { agora = () => new Date(), origem = 'http://localhost', usuario = 'dona', senha = 'loja1234' } = opcoes;
  const { guardados, movimento = false } = opcoes;
  const aparelhos = guardados?.aparelhos ?? [];
  const sessoes = guardados?.sessoes.filter(s => s.venceEm > agora().getTime()) ?? [];
  const chave = guardados ? Promise.resolve(guardados.chave) : criarChaveDaLoja();
  const aoMudar = () => void chave.then(c => opcoes.aoMudar?.({ chave: c, aparelhos, sessoes }));
  const aoParear = (codigo: string) => {
    aoMudar();
    opcoes.aoParear?.(codigo);
  };

  const abrir = (id: string, nome: string, semente: number) =>
    criarLoja({ ficha: { id, nome, semente }, agora, movimento, usuario, senha, chave, sessoes, aoMudar });
  const matriz = abrir('centro', 'Albuquerque Materiais · Centro', 1);
  const lojas = [
    { ...matriz, ligada: true },
    { ...abrir('distrito', 'Albuquerque Materiais · Distrito Industrial e Atacado', 2), ligada: true },
    { ...abrir('praia', 'Albuquerque Materiais · Praia Grande', 3), ligada: false },
  ];
  const falhas = criarFalhas();
  const nuvem = criarNuvem({ portaria: criarPortaria({ agora, aparelhos, aoParear }), lojas });
  const controle = criarControle({ origem, usuario, falhas, nuvem, loja: matriz, aparelhos, aoMudar });

  const atender = async (pedido: Request): Promise<Response> => {
    const url = new URL(pedido.url);
    const { destino, servico } = lerEndereco(url.pathname);
    const corpo: unknown = pedido.method === 'POST' ? await pedido.json() : null;
    const falha = falhas.proxima(alvoDe(servico, corpo));
    if (falha?.tipo === 'calar') throw new SemResposta();
    if (falha?.tipo === 'recusar') return responder(falha.status, { details: falha.details }, falha.retryAfter);
    const resposta = await nuvem.atender(pedido.method, servico, destino, corpo, url.origin);
    if (falha?.tipo === 'perder') throw new SemResposta();
    return responder(200, resposta);
  };

  return {
    controle,
    fetch: async (pedido: Request): Promise<Response> => {
      if (pedido.method === 'OPTIONS') return responder(204, null);
      try {
        return await atender(pedido);
      } catch (erro) {
        if (erro instanceof SemResposta) throw erro;
        if (erro instanceof Recusa) return responder(erro.status, { details: erro.details });
        if (erro instanceof SyntaxError || erro instanceof URIError)
          return responder(400, { details: { reason: 'FIELD_INVALID' } });
        console.error(erro);
        return responder(500, { details: { reason: 'UNKNOWN' } });
      }
    },
  };
};
