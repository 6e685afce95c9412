import type { RecursosDoQuadro } from '../../video/plano.ts';

/** The pictures that a video shows, as files: these go to another thread at once, while each decoded one is copied. */
export interface Figuras {
  fundo: Blob | null;
  /** By `photoSha256`. */
  fotos: ReadonlyMap<string, Blob>;
}

/** Null for a file that is no picture. */
export const abrirFigura = (arquivo: Blob): Promise<ImageBitmap | null> => createImageBitmap(arquivo).catch(() => null);

/** Ready to be drawn. */
export const abrirFiguras = async ({ fundo, fotos }: Figuras, abrir = abrirFigura): Promise<RecursosDoQuadro> => {
  const abertas = new Map<string, ImageBitmap>();
  for (const [sha, arquivo] of fotos) {
    const foto = await abrir(arquivo);
    if (foto) abertas.set(sha, foto);
  }
  return { fundo: fundo && (await abrir(fundo)), fotos: abertas };
};
