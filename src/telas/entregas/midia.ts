import { deBase64url } from '../../kit/base64';
import { sha256Hex } from '../../kit/resumo';
import type { MidiaDeEntrega } from './contrato';

/** The largest picture, in base64, that still fits with its envelope into one request through the cloud. */
const MAX_BASE64 = 180_000;
const MAIOR_ARQUIVO = 25_000_000;
const LADOS = [1280, 960, 720, 540, 405];
const QUALIDADES = [0.78, 0.65, 0.5];

const TIPOS = ['image/jpeg', 'image/png', 'image/webp'] as const;
const FORMA = /^data:(image\/(?:jpeg|png|webp));base64,([A-Za-z0-9+/]+={0,2})$/;

/** A picture as the store takes it. */
export const midiaDeDataUrl = async (kind: MidiaDeEntrega['kind'], url: string): Promise<MidiaDeEntrega> => {
  const [, tipo, dataBase64 = ''] = FORMA.exec(url) ?? [];
  const contentType = TIPOS.find(t => t === tipo);
  if (!contentType || dataBase64.length > MAX_BASE64)
    throw new Error('A imagem excede o limite do envio. Tire outra foto ou reduza a imagem.');
  let bytes: Uint8Array<ArrayBuffer>;
  try {
    bytes = deBase64url(dataBase64);
  } catch {
    throw new Error('A imagem não pôde ser lida.');
  }
  return { kind, contentType, dataBase64, sha256: await sha256Hex(bytes) };
};

/**
 * A photo small enough for one request. It is always drawn anew, so that nothing but the picture leaves the phone:
 * the camera writes into its files where and when they were taken.
 */
export const reduzirFotoEntrega = async (kind: MidiaDeEntrega['kind'], arquivo: File): Promise<MidiaDeEntrega> => {
  if (!TIPOS.some(t => t === arquivo.type) || arquivo.size > MAIOR_ARQUIVO)
    throw new Error('Escolha uma foto JPEG, PNG ou WebP de até 25 MB.');
  const imagem = await createImageBitmap(arquivo).catch(() => {
    throw new Error('A imagem não pôde ser lida.');
  });
  try {
    const tela = document.createElement('canvas');
    const pincel = tela.getContext('2d');
    if (!pincel) throw new Error('Este aparelho não conseguiu preparar a foto.');
    for (const lado of LADOS) {
      const escala = Math.min(1, lado / Math.max(imagem.width, imagem.height));
      tela.width = Math.max(1, Math.round(imagem.width * escala));
      tela.height = Math.max(1, Math.round(imagem.height * escala));
      // A JPEG has no transparency: what shows through a PNG would be black.
      pincel.fillStyle = '#fff';
      pincel.fillRect(0, 0, tela.width, tela.height);
      pincel.drawImage(imagem, 0, 0, tela.width, tela.height);
      for (const qualidade of QUALIDADES) {
        const url = tela.toDataURL('image/jpeg', qualidade);
        if (url.length - url.indexOf(',') - 1 <= MAX_BASE64) return midiaDeDataUrl(kind, url);
      }
    }
    throw new Error('A foto ainda está grande. Tire outra, mais próxima do comprovante.');
  } finally {
    imagem.close();
  }
};
