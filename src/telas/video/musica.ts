/*
 * Gets the music of a video as MP3 bytes from one of three places: a gallery track that comes with
 * the app, the store's own track sent in parts, or the track of `trilhaAnimada`. `trazerMusica`
 * goes by the person's options and runs ahead of the plan, while `musicaDoPlano` goes by the plan.
 * The bytes are handed on after a comparison with the expected checksum.
 */
import { deBase64 } from '../../kit/base64';
import { sha256Hex } from '../../kit/resumo';
import type { MusicaDaGaleria, PlanoDoVideo } from '../../video/plano';
import type { PortaDoVideo } from './contrato';
import type { OpcoesDoVideo } from './estado';
import { abrirFaixa, faixaDaGaleria, trilhaAnimada } from './faixas';
import { insistir } from './insistir';
import { Parou } from './parou';
import { FRASES_VIDEO } from './textos';

type Mp3 = Uint8Array<ArrayBuffer>;

const naoEssa = () => new Parou(FRASES_VIDEO.MUSIC_NOT_FOUND);

/** Fetches the track, if it comes with the app, before the store spends a voice on this video. */
export const trazerMusica = async ({ music, galleryTrack }: OpcoesDoVideo): Promise<void> => {
  // The store's own track comes later, with the plan.
  if (galleryTrack?.startsWith('aruve-') && !(await faixaDaGaleria(galleryTrack))) throw naoEssa();
  if (music === 'ANIMADA_1') await trilhaAnimada();
};

const daLoja = async (
  porta: Pick<PortaDoVideo, 'musica'>,
  videoId: string,
  { sha256, parts }: MusicaDaGaleria,
  fim: AbortSignal,
  andar: (parte: number, partes: number) => void,
): Promise<Mp3> => {
  // Without a number of parts nothing is fetched, and the empty result is left to the caller's
  // checksum test.
  const partes = parts ?? 0;
  const pedacos: Mp3[] = [];
  for (let part = 0; part < partes; part++) {
    // Told before the part is fetched, counting from 0: three parts give 0, 1 and 2 of 3.
    andar(part, partes);
    const r = await insistir(fim, () => porta.musica({ videoId, part }));
    if (!r.ok) throw new Parou(r.motivo);
    // Each answer repeats the checksum of the track, so parts of two different tracks are not
    // joined when the store's music changes between two requests.
    if (r.data.sha256 !== sha256 || r.data.part !== part) throw naoEssa();
    pedacos.push(deBase64(r.data.audioBase64));
  }
  return new Uint8Array(await new Blob(pedacos).arrayBuffer());
};

/** The plan's own music and no other; null for a video without any. */
export const musicaDoPlano = async (
  porta: Pick<PortaDoVideo, 'musica'>,
  { videoId, music, galleryMusic }: PlanoDoVideo,
  fim: AbortSignal,
  andar: (parte: number, partes: number) => void,
): Promise<Mp3 | null> => {
  if (galleryMusic?.kind === 'ARUVE') {
    const faixa = await faixaDaGaleria(galleryMusic.id);
    const mp3 = faixa && (await abrirFaixa(faixa, galleryMusic.sha256));
    if (!mp3) throw naoEssa();
    return mp3;
  }
  if (galleryMusic) {
    const mp3 = await daLoja(porta, videoId, galleryMusic, fim, andar);
    // The checksum in the answers is only what they claim, so the joined bytes are hashed
    // themselves.
    if ((await sha256Hex(mp3)) !== galleryMusic.sha256) throw naoEssa();
    return mp3;
  }
  if (music === 'SEM_MUSICA') return null;
  const trilha = await trilhaAnimada();
  const mp3 = await abrirFaixa(trilha, trilha.sha256);
  if (!mp3) throw new Error('trilha alterada');
  return mp3;
};
