import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { prepareZXingModule, type WriteInputBarcodeFormat, writeBarcode } from 'zxing-wasm/writer';

const { buffer } = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'));
prepareZXingModule({ overrides: { wasmBinary: buffer } });

/**
 * Chromium's fake camera plays this recording: a code on white paper, on a grey table, a little noise over all.
 * `parte` is how much of the width the code takes at most.
 */
export const gravarVideo = async (
  arquivo: string,
  formato: WriteInputBarcodeFormat,
  texto: string,
  { largura = 1280, parte = 0.6 } = {},
) => {
  const altura = (largura * 9) / 16;
  const { symbol, error } = await writeBarcode(texto, { format: formato, scale: 1, withQuietZones: true });
  if (error) throw new Error(error);
  const escala = Math.floor(Math.min((largura * parte) / symbol.width, (altura * 0.6) / symbol.height));
  const esquerda = (largura - symbol.width * escala) >> 1;
  const topo = (altura - symbol.height * escala) >> 1;
  const luz = Uint8Array.from({ length: largura * altura }, (_, i) => {
    const x = Math.floor(((i % largura) - esquerda) / escala);
    const y = Math.floor((Math.floor(i / largura) - topo) / escala);
    const dentro = x >= 0 && y >= 0 && x < symbol.width && y < symbol.height;
    return 30 + (dentro ? (symbol.data[y * symbol.width + x] ?? 0) * 0.7 : 90) + Math.random() * 20;
  });
  const cor = new Uint8Array((largura * altura) / 2).fill(128);
  writeFileSync(
    arquivo,
    Buffer.concat([Buffer.from(`YUV4MPEG2 W${largura} H${altura} F10:1 C420\nFRAME\n`), luz, cor]),
  );
};
