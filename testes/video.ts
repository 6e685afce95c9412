import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { prepareZXingModule, type WriteInputBarcodeFormat, writeBarcode } from 'zxing-wasm/writer';

const LARGURA = 1280;
const ALTURA = 720;

const { buffer } = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'));
prepareZXingModule({ overrides: { wasmBinary: buffer } });

/** Chromium's fake camera plays this recording: a code on white paper, on a grey table, a little noise over all. */
export const gravarVideo = async (arquivo: string, formato: WriteInputBarcodeFormat, texto: string) => {
  const { symbol, error } = await writeBarcode(texto, { format: formato, scale: 1, withQuietZones: true });
  if (error) throw new Error(error);
  const escala = Math.floor(Math.min((LARGURA * 0.6) / symbol.width, (ALTURA * 0.6) / symbol.height));
  const esquerda = (LARGURA - symbol.width * escala) >> 1;
  const topo = (ALTURA - symbol.height * escala) >> 1;
  const luz = Uint8Array.from({ length: LARGURA * ALTURA }, (_, i) => {
    const x = Math.floor(((i % LARGURA) - esquerda) / escala);
    const y = Math.floor((Math.floor(i / LARGURA) - topo) / escala);
    const dentro = x >= 0 && y >= 0 && x < symbol.width && y < symbol.height;
    return 30 + (dentro ? (symbol.data[y * symbol.width + x] ?? 0) * 0.7 : 90) + Math.random() * 20;
  });
  const cor = new Uint8Array((LARGURA * ALTURA) / 2).fill(128);
  writeFileSync(
    arquivo,
    Buffer.concat([Buffer.from(`YUV4MPEG2 W${LARGURA} H${ALTURA} F10:1 C420\nFRAME\n`), luz, cor]),
  );
};
