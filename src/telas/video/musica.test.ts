import { expect, test } from 'vitest';
import { estadoVideoAppInicial } from './estado';
import { trazerMusica } from './musica';
import { FRASES_VIDEO } from './textos';

test('a track of the gallery that cannot be had is told before a voice is spent', async () => {
  const { opcoes } = estadoVideoAppInicial();
  const comFaixa = (galleryTrack: string) => trazerMusica({ ...opcoes, music: 'GALERIA', galleryTrack });
  await expect(comFaixa('aruve-sumiu')).rejects.toThrow(FRASES_VIDEO.MUSIC_NOT_FOUND);
  // The store's own comes from the store, part by part.
  await expect(comFaixa('tvmu-da-loja')).resolves.toBeUndefined();
});
