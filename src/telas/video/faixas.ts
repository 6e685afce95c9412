import * as v from 'valibot';
import { sha256Hex } from '../../kit/resumo';
import { desmascarar, type FaixaMascarada } from '../../video/mascara';

const faixa = v.object({
  id: v.string(),
  credito: v.exactOptional(v.string()),
  semente: v.number(),
  sha256: v.string(),
  dados: v.string(),
});

/** Each track is a module of its own, in a file beside the page. The browser keeps what it has loaded. */
const lerFaixa = async (arquivo: string): Promise<FaixaMascarada> => {
  const modulo: object = await import(/* @vite-ignore */ new URL(arquivo, document.baseURI).href);
  return v.parse(faixa, Object.values(modulo)[0]);
};

/** The track that comes with the video: "Animada 1". */
export const trilhaAnimada = () => lerFaixa('video/trilha-animada-1.js');

/** A track of the TVs' gallery; null when the gallery has none of that name. */
export const faixaDaGaleria = async (id: string): Promise<FaixaMascarada | null> => {
  if (!/^aruve-[a-z0-9-]{1,40}$/.test(id)) return null;
  const lida = await lerFaixa(`tv/musicas/${id}.js`).catch(() => null);
  return lida?.id === id ? lida : null;
};

/** Loads the MP3 of a track; null when it is not the one that `sha256` names. */
export const abrirFaixa = async (
  { dados, semente }: FaixaMascarada,
  sha256: string,
): Promise<Uint8Array<ArrayBuffer> | null> => {
  const mp3 = desmascarar(dados, semente);
  return (await sha256Hex(mp3)) === sha256 ? mp3 : null;
};
