import media from '@fontsource/inter/files/inter-latin-500-normal.woff2?url';
import seminegrito from '@fontsource/inter/files/inter-latin-600-normal.woff2?url';
import negrito from '@fontsource/inter/files/inter-latin-700-normal.woff2?url';
import { esquecerCamadas } from './camadas.ts';

/** A page has its letters in `document.fonts`, a worker in this global. */
declare const fonts: FontFaceSet;

const carregar = async (peso: number, url: string) => {
  const letras = typeof document === 'undefined' ? fonts : document.fonts;
  const daPagina = await letras.load(`${peso} 40px Inter`);
  if (!daPagina.length) letras.add(await new FontFace('Inter', `url(${url})`, { weight: String(peso) }).load());
};

/**
 * Loads the letters of the video. Wherever it is drawn, this comes before the first picture: a worker does not see the
 * letters of its page. Without a network the texts are drawn in a font of the device.
 */
export const carregarLetras = async (): Promise<void> => {
  const letras = [carregar(500, media), carregar(600, seminegrito), carregar(700, negrito)];
  // Each weight catches its own error: if one fails, the others are still awaited and do not arrive after the first
  // picture.
  await Promise.all(letras.map(peso => peso.catch(() => {})));
  esquecerCamadas();
};
