/*
 * Turns the options and the store's situation into the words and values that the screen shows. The
 * functions keep no state, and those that accept a null situation fall back to the store's colour,
 * no voice or no tracks.
 */
import type { SituacaoDoVideo } from './contrato';
import type { OpcoesDoVideo } from './estado';
import { MUSICA_GALERIA, MUSICAS_VIDEO, nomeDaGaleria, TEXTOS_VIDEO } from './textos';

/** How the person's choices read, on the screen and in its sheets. */

export const COR_DA_LOJA = 'COR_DA_LOJA';

/**
 * `AUTO` is first replaced by the theme in `autoTheme`. If that is null, or the situation has not
 * come, the result is the store's colour.
 */
export const nomeDoTema = (dados: Pick<SituacaoDoVideo, 'autoTheme'> | null, tema: string): string => {
  const id = tema === 'AUTO' ? dados?.autoTheme : tema;
  return !id || id === COR_DA_LOJA ? 'Cor da loja' : nomeDaGaleria(id);
};

export const vozLiberada = (dados: Pick<SituacaoDoVideo, 'voice'> | null): boolean =>
  dados?.voice.status === 'LIGADA' && dados.voice.remaining > 0;

/** The TVs' tracks, as far as a video may have them. */
export const faixasLiberadas = (dados: Pick<SituacaoDoVideo, 'music'> | null) =>
  dados?.music.videoKey ? dados.music.tracks : [];

/**
 * Folds two fields into one value: a gallery track gives the gallery's prefix, a colon and the
 * track's id, and otherwise `music` stands alone.
 */
export const valorDaMusica = ({ music, galleryTrack }: OpcoesDoVideo): string =>
  galleryTrack === null ? music : `${MUSICA_GALERIA}:${galleryTrack}`;

/**
 * A chosen track decides alone, and `music` is not read then. A track that is no longer offered
 * gives an empty name.
 */
export const nomeDaMusica = ({ music, galleryTrack }: OpcoesDoVideo, dados: SituacaoDoVideo): string =>
  (galleryTrack === null
    ? MUSICAS_VIDEO.find(m => m.id === music)?.name
    : faixasLiberadas(dados).find(t => t.id === galleryTrack)?.name) ?? '';

export const fraseDaCota = ({ voice: { status, limit, remaining } }: Pick<SituacaoDoVideo, 'voice'>): string => {
  if (status !== 'LIGADA') return TEXTOS_VIDEO.voiceOff;
  return remaining > 0
    ? `Com voz: faltam ${remaining} de ${limit} neste mês`
    : `Os ${limit} vídeos com voz deste mês acabaram: só "Sem voz"`;
};

/** Tells that the film is made, but not yet registered at the store. */
export const FILME_GUARDADO =
  'O vídeo já está montado: toque em "Gerar vídeo" para registrá-lo na loja. Se mudar alguma opção, será preciso montar outro.';

export const fmtBytes = (bytes: number | null): string => {
  if (bytes === null) return '—';
  // Units are decimal: 2,600,000 bytes read as 3 MB. A file of 300 bytes would round to 0 KB, so 1
  // KB is the least shown.
  return bytes >= 1_000_000 ? `${Math.round(bytes / 1_000_000)} MB` : `${Math.max(1, Math.round(bytes / 1000))} KB`;
};
