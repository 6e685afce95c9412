import type { LogoDoPdf } from './pdf';

/** Finer than any receipt printer at the size a logo is drawn. */
const LADO_MAXIMO = 300;

/** The store's logo as the JPEG that a PDF takes; null, and no logo on the document, when it is no such picture. */
export const logoParaPdf = async (dataUrl: string | null): Promise<LogoDoPdf | null> => {
  if (!dataUrl || !/^data:image\/(jpeg|png);base64,[A-Za-z0-9+/]+={0,2}$/.test(dataUrl)) return null;
  try {
    const imagem = new Image();
    imagem.src = dataUrl;
    await imagem.decode();
    const escala = Math.min(1, LADO_MAXIMO / Math.max(imagem.naturalWidth, imagem.naturalHeight));
    const folha = document.createElement('canvas');
    folha.width = Math.max(1, Math.round(imagem.naturalWidth * escala));
    folha.height = Math.max(1, Math.round(imagem.naturalHeight * escala));
    const pincel = folha.getContext('2d');
    if (!pincel) return null;
    // JPEG has no transparency: without a white ground the transparent parts would turn black.
    pincel.fillStyle = '#fff';
    pincel.fillRect(0, 0, folha.width, folha.height);
    pincel.drawImage(imagem, 0, 0, folha.width, folha.height);
    const jpeg = await new Promise<Blob | null>(pronto => folha.toBlob(pronto, 'image/jpeg', 0.92));
    return jpeg && { jpeg: new Uint8Array(await jpeg.arrayBuffer()), largura: folha.width, altura: folha.height };
  } catch {
    return null;
  }
};
