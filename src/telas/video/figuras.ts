import type { RecursosDoQuadro } from '../../video/plano.ts';

/** The pictures that a video shows, as files: a worker gets a file at once, while a decoded picture would be copied. */
export interface Figuras {
  fundo: Blob | null;
  /** The photos by their `photoSha256`. */
  fotos: ReadonlyMap<string, Blob>;
}

/** Decodes a picture. Null for a file that is none. */
export const abrirFigura = (arquivo: Blob): Promise<ImageBitmap | null> => createImageBitmap(arquivo).catch(() => null);

/** Decodes the pictures, so that they are ready to be drawn. */
export const abrirFiguras = async ({ fundo, fotos }: Figuras, abrir = abrirFigura): Promise<RecursosDoQuadro> => {
  const abertas = new Map<string, ImageBitmap>();
  for (const [sha, arquivo] of fotos) {
    const foto = await abrir(arquivo);
    if (foto) abertas.set(sha, foto);
  }
  return { fundo: fundo && (await abrir(fundo)), fotos: abertas };
};
