import { expect, test } from 'vitest';
import { estadoVideoAppInicial } from './estado';
import { trazerMusica } from './musica';
import { FRASES_VIDEO } from './textos';

test('a missing track of the gallery ends the work before a voice is spent', async () => {
  const { opcoes } = estadoVideoAppInicial();
  const comFaixa = (galleryTrack: string) => trazerMusica({ ...opcoes, music: 'GALERIA', galleryTrack });
  await expect(comFaixa('aruve-sumiu')).rejects.toThrow(FRASES_VIDEO.MUSIC_NOT_FOUND);
  // The store's own track is not fetched here: it comes with the plan, part by part.
  await expect(comFaixa('tvmu-da-loja')).resolves.toBeUndefined();
});
