import type { Filial } from './nuvem.ts';
import { Recusa } from './rotas.ts';
import type { AjusteDaTv } from './tela-da-tv.ts';

/** A TV that the back office has linked to show one store's offers. Only the digest of its token is kept. */
export interface TvDeOfertas {
  readonly resumo: string;
  readonly loja: string;
  ajuste: AjusteDaTv;
}

interface Opcoes {
  agora(): Date;
  filiais: readonly Filial[];
  tvs: TvDeOfertas[];
  aoMudar(): void;
  /** The digest of the token that a request carries. */
  resumoDe(cabecalhos: Headers): Promise<string>;
}

export const criarTvsDeOfertas = ({ agora, filiais, tvs, aoMudar, resumoDe }: Opcoes) => {
  /** The last answer for each TV. It is sent again while the store is silent. */
  const ultimas = new Map<string, { resposta: object; em: string }>();

  const daChave = async (cabecalhos: Headers) => {
    const resumo = await resumoDe(cabecalhos);
    const tv = tvs.find(t => t.resumo === resumo);
    const filial = filiais.find(f => f.id === tv?.loja);
    if (!tv || !filial) throw new Recusa(401, 'TV_REVOKED');
    return { tv, filial };
  };

  const ofertas = async (cabecalhos: Headers) => {
    const { tv, filial } = await daChave(cabecalhos);
    const serverTime = agora().toISOString();
    if (filial.ligada && !filial.falhas.emSilencio()) {
      const resposta = await filial.abrir().telaDaTv.responder(tv.ajuste);
      ultimas.set(tv.resumo, { resposta, em: serverTime });
      return { ...resposta, serverTime };
    }
    const ultima = ultimas.get(tv.resumo);
    if (!ultima) throw new Recusa(503, 'STORE_OFFLINE');
    return { ...ultima.resposta, serverTime, staleSince: ultima.em };
  };

  /**
   * A store makes the files together with its answer, and keeps them in memory only. After a restart it has to make the
   * answer once before a file can be sent.
   */
  const telaDe = async (cabecalhos: Headers) => {
    const { tv, filial } = await daChave(cabecalhos);
    const { telaDaTv } = filial.abrir();
    if (!ultimas.has(tv.resumo)) await telaDaTv.responder(tv.ajuste);
    return telaDaTv;
  };

  const achado = <T>(arquivo: T | undefined): T => {
    if (!arquivo) throw new Recusa(404, 'ASSET_NOT_FOUND');
    return arquivo;
  };

  return {
    conhece: (resumo: string) => tvs.some(t => t.resumo === resumo),
    ligar: (tv: TvDeOfertas) => {
      tvs.push(tv);
      aoMudar();
    },
    /** Changes the given settings on all offers TVs of the store, and leaves the others. */
    ajustar: (loja: string, { config, ...ajuste }: AjusteDaTv) => {
      for (const tv of tvs.filter(t => t.loja === loja))
        tv.ajuste = { ...tv.ajuste, ...ajuste, config: { ...tv.ajuste.config, ...config } };
      aoMudar();
    },
    desligarTodas: () => {
      tvs.length = 0;
    },
    rotas: {
      'GET /v2/tv/offers': ofertas,
      'GET /v2/tv/offers/asset/:sha256': async (cabecalhos: Headers, sha256: string) =>
        achado((await telaDe(cabecalhos)).arquivo(sha256)),
      'GET /v2/tv/offers/asset/:sha256/part/:part': async (cabecalhos: Headers, sha256: string, parte: string) =>
        achado((await telaDe(cabecalhos)).parte(sha256, Number(parte))),
    },
  };
};
