import { deBase64 } from '../../kit/base64';
import { espera } from '../../kit/espera';
import { ehObjeto } from '../../kit/objeto';
import { criarVagas } from '../../kit/vagas';
import type { Pedir } from '../rede';
import { duracaoDoAudio } from './audio';
import { LIMITES_OFERTAS } from './memoria';
import type { Foto, SomDaTv } from './resposta';

const CACHE_FOTOS = 'aruve-tv-ofertas-fotos';
const ROTA_ARQUIVO = '/v2/tv/offers/asset/';
export const SHA256 = /^[\da-f]{64}$/;
export const BASE64 = /^[A-Za-z\d+/]+={0,2}$/;
const IMAGENS = ['image/png', 'image/jpeg', 'image/webp'];
const AUDIOS = ['audio/mpeg', 'audio/wav'];

/** How a TV reaches the cloud: the address, the client, and the key that the cloud knows this TV by. */
export interface Ligacao {
  nuvem: string;
  fetch: Pedir;
  chave: string;
}

export const cabecalhosDaTv = (chave: string) => ({ 'x-api-version': '1', authorization: `Bearer ${chave}` });

/** Opens a cache. Null where the page is not secure, or the TV has no room. */
export const abrirCache = async (nome: string): Promise<Cache | null> => {
  try {
    return await caches.open(nome);
  } catch {
    return null;
  }
};

export interface Clip {
  url: string;
  /**
   * The clip's length in seconds. Null when it is unknown or two minutes long: no scene can be made to last like that.
   */
  duracao: number | null;
}

type Imagem = { t: 'buscando' } | { t: 'pronta'; url: string } | { t: 'falhou'; vezes: number; denovoEm: number };

const UM_PIXEL = 'R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';

const embutido = (tipo: string, base64: string) => `data:${tipo};base64,${base64}`;

/** An address in memory for a file. It is short, for each redraw compares all markup. */
const enderecoDe = (tipo: string, base64: string) => {
  try {
    return URL.createObjectURL(new Blob([deBase64(base64)], { type: tipo }));
  } catch {
    return embutido(tipo, base64);
  }
};

/** Whether images may have such addresses: a page that a TV has kept for years may forbid them. */
const aceitaEnderecos = () =>
  Promise.race([
    espera(3000).then(() => false),
    new Promise<boolean>(responder => {
      const imagem = new Image();
      imagem.onload = () => responder(true);
      imagem.onerror = () => responder(false);
      imagem.src = enderecoDe('image/gif', UM_PIXEL);
    }),
  ]);

/** The files that an answer names by their digest. They are fetched once and outlive a power cut. */
export const criarArquivos = ({ nuvem, fetch, chave }: Ligacao, aoChegarFoto: () => void) => {
  const imagens = new Map<string, Imagem>();
  const clips = new Map<string, Clip | 'buscando'>();
  const porEndereco = aceitaEnderecos();
  // A hundred photos may be missing, and a browser has six connections: the next reading needs one.
  const comVaga = criarVagas(3);

  const buscar = async (endereco: string): Promise<unknown> => {
    const cache = await abrirCache(CACHE_FOTOS);
    const guardada = await cache
      ?.match(endereco)
      .then(copia => copia?.json())
      .catch(() => null);
    if (guardada) return guardada;
    const resposta = await fetch(endereco, { headers: cabecalhosDaTv(chave) });
    if (resposta.status !== 200) throw new Error(`HTTP ${resposta.status}`);
    const { contentType, imageBase64 } = await resposta.json();
    const headers = { 'content-type': 'application/json' };
    const copia = new Response(JSON.stringify({ contentType, imageBase64 }), { headers });
    await cache?.put(endereco, copia).catch(() => {});
    return { contentType, imageBase64 };
  };

  /** Reads a file. Null when it did not come, or is of another kind. */
  const ler = async (sha256: string, tipos: readonly string[]) => {
    if (!SHA256.test(sha256)) return null;
    const arquivo = await comVaga(() => buscar(nuvem + ROTA_ARQUIVO + sha256)).catch(() => null);
    if (!ehObjeto(arquivo)) return null;
    const { contentType: tipo, imageBase64: base64 } = arquivo;
    if (typeof tipo !== 'string' || !tipos.includes(tipo)) return null;
    return typeof base64 === 'string' && BASE64.test(base64) ? { tipo, base64 } : null;
  };

  const lerFoto = async (sha256: string, falhas: number) => {
    imagens.set(sha256, { t: 'buscando' });
    const arquivo = await ler(sha256, IMAGENS);
    if (!arquivo) {
      const denovoEm = performance.now() + (falhas ? LIMITES_OFERTAS.pollMs : 3000);
      imagens.set(sha256, { t: 'falhou', vezes: falhas + 1, denovoEm });
      return;
    }
    const fazer = (await porEndereco) ? enderecoDe : embutido;
    imagens.set(sha256, { t: 'pronta', url: fazer(arquivo.tipo, arquivo.base64) });
    aoChegarFoto();
  };

  const lerAudio = async (sha256: string) => {
    clips.set(sha256, 'buscando');
    const arquivo = await ler(sha256, AUDIOS);
    if (!arquivo) return clips.delete(sha256);
    const url = enderecoDe(arquivo.tipo, arquivo.base64);
    const duracao = await duracaoDoAudio(url);
    return clips.set(sha256, { url, duracao: duracao !== null && duracao < 120 ? duracao : null });
  };

  /** The address of a photo. Null while it has not come; then this also fetches it. */
  const fotoDe: Foto = sha256 => {
    const imagem = imagens.get(sha256);
    if (imagem?.t === 'pronta') return imagem.url;
    if (!imagem) lerFoto(sha256, 0);
    else if (imagem.t === 'falhou' && performance.now() >= imagem.denovoEm) lerFoto(sha256, imagem.vezes);
    return null;
  };

  return {
    fotoDe,
    /** Called with each fresh answer, so clips that did not come are tried again. */
    pedirClips: (pedidos: SomDaTv['clips']) => {
      for (const { sha256 } of pedidos) if (!clips.has(sha256)) lerAudio(sha256);
    },
    /** A TV runs for months, so files that the answer no longer names give their memory back. */
    soltar: (nomeado: (sha256: string) => boolean) => {
      for (const [sha256, imagem] of Array.from(imagens)) {
        if (nomeado(sha256) || imagem.t === 'buscando') continue;
        if (imagem.t === 'pronta') URL.revokeObjectURL(imagem.url);
        imagens.delete(sha256);
      }
      for (const [sha256, clip] of Array.from(clips)) {
        if (nomeado(sha256) || clip === 'buscando') continue;
        URL.revokeObjectURL(clip.url);
        clips.delete(sha256);
      }
    },
    clipDe: (sha256: string): Clip | null => {
      const clip = clips.get(sha256);
      return clip && clip !== 'buscando' ? clip : null;
    },
  };
};
