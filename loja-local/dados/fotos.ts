/*
 * Encodes a PNG by hand from a function that gives each pixel's colour, and does so once, when the
 * module loads, for the one picture it exports.
 */
import { crc32, deflateSync } from 'node:zlib';

/** A product's picture in the catalogue. */
export interface FotoDoProduto {
  contentType: string;
  imageBase64: string;
}

/**
 * The PNG header below holds it in a single byte, so it cannot exceed 255.
 */
const LADO = 160;
const BRANCO = [255, 255, 255];
const LATA = [28, 122, 82];
const ROTULO = [227, 241, 234];

const corEm = (x: number, y: number) => {
  // The tin covers x 42 to 118 and y 14 to 146, its label y 57 to 103.
  if (Math.abs(x - LADO / 2) > 38 || Math.abs(y - LADO / 2) > 66) return BRANCO;
  return Math.abs(y - LADO / 2) < 24 ? ROTULO : LATA;
};

const png = (cor: (x: number, y: number) => number[]): string => {
  const parte = (tipo: string, dados: Uint8Array) => {
    const corpo = Buffer.concat([Buffer.from(tipo), dados]);
    const numeros = Buffer.alloc(8);
    numeros.writeUInt32BE(dados.length, 0);
    // The checksum covers type and data, while the length above counts the data alone.
    numeros.writeUInt32BE(crc32(corpo), 4);
    return [numeros.subarray(0, 4), corpo, numeros.subarray(4)];
  };
  // Each row starts with a 0, PNG's filter type for unfiltered bytes.
  const linhas = Array.from({ length: LADO }, (_, y) => [
    0,
    ...Array.from({ length: LADO }, (_, x) => cor(x, y)).flat(),
  ]);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    ...parte('IHDR', Uint8Array.of(0, 0, 0, LADO, 0, 0, 0, LADO, 8, 2, 0, 0, 0)),
    ...parte('IDAT', deflateSync(Uint8Array.from(linhas.flat()))),
    ...parte('IEND', new Uint8Array()),
  ]).toString('base64');
};

/** A tin on white. It stands for every photo that the back office has taken. */
export const LATA_NO_BRANCO: FotoDoProduto = { contentType: 'image/png', imageBase64: png(corEm) };
