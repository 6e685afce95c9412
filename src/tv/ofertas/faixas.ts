import { deBase64 } from '../../kit/base64';
import { ehObjeto, type Objeto } from '../../kit/objeto';
import { sha256Hex } from '../../kit/resumo';
import { desmascarar } from '../../video/mascara';
import { abrirCache, BASE64, cabecalhosDaTv, type Ligacao, SHA256 } from './arquivos';

/** One of the tracks that come with the page, or the store's own, which is fetched in parts. */
export type FaixaDaTv = { kind: 'ARUVE'; id: string; sha256: string } | { kind: 'LOJA'; parts: number; sha256: string };

export interface FaixasDaTv {
  tracks: readonly FaixaDaTv[];
  random: boolean;
  /** How loud the store wants the music, in percent of `ceiling`. */
  level: number;
  /** The loudest that music gets, of the TV's volume. */
  ceiling: number;
  /** The music stays under these shares of the voice's volume: between the speeches, and while the voice speaks. */
  voiceShare: number;
  underVoice: number;
}

const PARTES_MAX = 64;
const CACHE_MUSICAS = 'aruve-tv-ofertas-musicas';
const ROTA_PARTE = '/v2/tv/offers/asset/:sha256/part/:part';

const lerFaixa = ({ kind, id, parts, sha256 }: Objeto): FaixaDaTv | null => {
  if (typeof sha256 !== 'string' || !SHA256.test(sha256)) return null;
  if (kind === 'ARUVE')
    return typeof id === 'string' && /^aruve-[a-z\d-]{1,40}$/.test(id) ? { kind, id, sha256 } : null;
  const inteiro = typeof parts === 'number' && Number.isInteger(parts) && parts >= 1 && parts <= PARTES_MAX;
  return kind === 'LOJA' && inteiro ? { kind, parts, sha256 } : null;
};

const numero = (x: unknown) => (typeof x === 'number' ? x : 0);

/** Reads the music of the cloud's answer. Null when there is none to play. */
export const lerFaixas = (x: unknown): FaixasDaTv | null => {
  if (!ehObjeto(x) || !Array.isArray(x.tracks) || !(numero(x.level) > 0)) return null;
  const tracks = x.tracks.map(f => (ehObjeto(f) ? lerFaixa(f) : null)).filter((f): f is FaixaDaTv => f !== null);
  if (!tracks.length) return null;
  return {
    tracks,
    random: x.random === true && tracks.length > 1,
    level: numero(x.level),
    ceiling: numero(x.ceiling),
    voiceShare: numero(x.voiceShare),
    underVoice: numero(x.underVoice),
  };
};

export type LimitesDaMusica = Pick<FaixasDaTv, 'ceiling' | 'voiceShare' | 'underVoice'>;

/** How loud the music is, from 0 to 1. `volume` is the voice's, from 0 to 100; null for a TV that does not speak. */
export const ganhosDaMusica = (level: number, volume: number | null, limites: LimitesDaMusica) => {
  const { ceiling, voiceShare, underVoice } = limites;
  const fracao = (porCento: number) => Math.max(0, Math.min(100, porCento)) / 100;
  const arredondar = (ganho: number) => Math.round(ganho * 10_000) / 10_000;
  const sem = ceiling * fracao(level);
  if (volume === null) return { between: arredondar(sem), underVoice: arredondar(sem) };
  const between = Math.min(sem, fracao(volume) * voiceShare);
  return { between: arredondar(between), underVoice: arredondar(Math.min(between, fracao(volume) * underVoice)) };
};

export type Bytes = Uint8Array<ArrayBuffer>;
/** "faltou": the track did not come, but may another time. "errada": it came, and is not the one that was named. */
export type SemFaixa = 'faltou' | 'errada';

/** Fetches the tracks: those that lie beside the page, and the store's own. */
export const criarAcervo = ({ nuvem, fetch, chave }: Ligacao) => {
  /** Parts of a store's track whose download broke off: they are kept, so that 15 MB are not fetched twice. */
  const comecadas = new Map<string, Bytes[]>();
  let tentativa = 0;

  const enderecoDe = (sha256: string, parte: number | 'inteira') =>
    nuvem + ROTA_PARTE.replace(':sha256', sha256).replace(':part', String(parte));

  const conferir = async (bytes: Bytes, sha256: string) => ((await sha256Hex(bytes)) === sha256 ? bytes : 'errada');

  const daPagina = async (id: string, sha256: string): Promise<Bytes | SemFaixa> => {
    // A browser remembers for ever that a module did not come, so the next try has another address.
    const busca = tentativa ? `?${tentativa}` : '';
    const endereco = new URL(`musicas/${id}.js${busca}`, document.baseURI).href;
    const modulo: Objeto | null = await import(/* @vite-ignore */ endereco).catch(() => null);
    if (!modulo) {
      tentativa++;
      return 'faltou';
    }
    const faixa = modulo.MUSICA;
    if (!ehObjeto(faixa) || faixa.id !== id || faixa.sha256 !== sha256) return 'errada';
    if (typeof faixa.dados !== 'string' || typeof faixa.semente !== 'number') return 'errada';
    return conferir(desmascarar(faixa.dados, faixa.semente), sha256);
  };

  const lerParte = async (sha256: string, part: number, parts: number): Promise<Bytes | SemFaixa> => {
    const resposta = await fetch(enderecoDe(sha256, part), { headers: cabecalhosDaTv(chave) });
    if (resposta.status !== 200) return 'faltou';
    const parte: Objeto = await resposta.json();
    const certa = parte.contentType === 'audio/mpeg' && parte.part === part && parte.parts === parts;
    const { imageBase64 } = parte;
    if (!certa || typeof imageBase64 !== 'string') return 'errada';
    return imageBase64 === '' || BASE64.test(imageBase64) ? deBase64(imageBase64) : 'errada';
  };

  const daLoja = async (sha256: string, parts: number, vale: () => boolean): Promise<Bytes | SemFaixa> => {
    const cache = await abrirCache(CACHE_MUSICAS);
    const inteira = enderecoDe(sha256, 'inteira');
    const guardada = await cache?.match(inteira).catch(() => undefined);
    if (guardada) {
      const bytes = new Uint8Array(await guardada.arrayBuffer());
      if ((await conferir(bytes, sha256)) === bytes) return bytes;
    }
    const partes = comecadas.get(sha256) ?? [];
    comecadas.set(sha256, partes);
    while (partes.length < parts) {
      const parte = vale() ? await lerParte(sha256, partes.length, parts) : 'faltou';
      if (typeof parte === 'string') return parte;
      partes.push(parte);
    }
    comecadas.delete(sha256);
    const blob = new Blob(partes, { type: 'audio/mpeg' });
    const bytes = await conferir(new Uint8Array(await new Response(blob).arrayBuffer()), sha256);
    if (bytes !== 'errada') await cache?.put(inteira, new Response(blob)).catch(() => {});
    return bytes;
  };

  return {
    /** Fetches the MP3 of a track. `vale` ends a long download that nobody waits for any more. */
    bytesDa: async (faixa: FaixaDaTv, vale: () => boolean): Promise<Bytes | SemFaixa> => {
      // Over plain http nothing can be checked, so nothing is fetched.
      if (!crypto.subtle) return 'errada';
      try {
        return await (faixa.kind === 'ARUVE'
          ? daPagina(faixa.id, faixa.sha256)
          : daLoja(faixa.sha256, faixa.parts, vale));
      } catch {
        return 'faltou';
      }
    },
    /** Forgets the store's tracks that are no longer played. */
    limpar: async (tracks: readonly FaixaDaTv[]) => {
      const ficam = tracks.filter(f => f.kind === 'LOJA').map(f => new URL(enderecoDe(f.sha256, 'inteira')).href);
      comecadas.clear();
      const cache = await abrirCache(CACHE_MUSICAS);
      const pedidos = (await cache?.keys().catch(() => [])) ?? [];
      for (const pedido of pedidos) if (!ficam.includes(pedido.url)) cache?.delete(pedido).catch(() => {});
    },
  };
};
