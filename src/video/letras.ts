import media from '@fontsource/inter/files/inter-latin-500-normal.woff2?url';
import seminegrito from '@fontsource/inter/files/inter-latin-600-normal.woff2?url';
import negrito from '@fontsource/inter/files/inter-latin-700-normal.woff2?url';
import { esquecerCamadas } from './camadas.ts';

/** A page has its letters in its document, a worker has them itself. */
declare const fonts: FontFaceSet;

let carregando: Promise<unknown> | undefined;

/**
 * The letters of the video, here where it is drawn: a worker does not see those of its page. Without them the
 * texts are drawn in a font of the device.
 */
export const carregarLetras = async (): Promise<void> => {
  carregando ??= Promise.all(
    [media, seminegrito, negrito].map(async (url, i) => {
      const letra = new FontFace('Inter', `url(${url})`, { weight: String(500 + 100 * i) });
      (typeof document === 'undefined' ? fonts : document.fonts).add(await letra.load());
    }),
  );
  try {
    await carregando;
    esquecerCamadas();
  } catch {
    // The network may be back the next time.
    carregando = undefined;
  }
};
