import { deBase64 } from '../kit/base64.ts';

/** A music track as it comes with the app: the module of each exports one of these. */
export interface FaixaMascarada {
  id: string;
  /** Who made it, and from where: the person who chooses it reads this. */
  credito?: string;
  semente: number;
  /** The checksum of the MP3 that `desmascarar` gives. */
  sha256: string;
  dados: string;
}

/** The mask is a stream of its own, made from the seed by a 32-bit linear congruential generator. */
export const desmascarar = (base64: string, semente: number): Uint8Array<ArrayBuffer> => {
  const bytes = deBase64(base64);
  let estado = semente;
  for (let i = 0; i < bytes.length; i++) {
    estado = (Math.imul(estado, 1_664_525) + 1_013_904_223) | 0;
    bytes[i] = (bytes[i] ?? 0) ^ (estado >>> 24);
  }
  return bytes;
};
