import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { create } from 'qrcode';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';

const { buffer } = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'));
prepareZXingModule({ overrides: { wasmBinary: buffer } });

// The store sends a quote's number as two drawings, a QR and a barcode. The app accepts only an SVG of exactly this
// form.

const desenho = (colunas: number, linhas: number, medida: string, tracos: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${colunas} ${linhas}" ${medida} shape-rendering="crispEdges"><rect width="100%" height="100%" fill="#fff"/><path d="${tracos}" fill="#000"/></svg>`;

const BORDA_DO_QR = 4;

/** A square for each dark module. */
export const desenharQr = (numero: string): string => {
  const { size, data } = create([{ data: numero, mode: 'alphanumeric' }], {
    version: 1,
    errorCorrectionLevel: 'M',
  }).modules;
  const quadrados = Array.from(data, (escuro, i) =>
    escuro ? `M${(i % size) + BORDA_DO_QR} ${Math.floor(i / size) + BORDA_DO_QR}h1v1h-1z` : '',
  );
  const lado = size + 2 * BORDA_DO_QR;
  return desenho(lado, lado, 'width="30mm" height="30mm"', quadrados.join(''));
};

/** The number in Code 128, for readers that see no QR. */
export const desenharBarras = async (numero: string): Promise<string> => {
  const { svg, error } = await writeBarcode(numero.replaceAll('-', ''), { format: 'Code128', scale: 1 });
  if (error) throw new Error(error);
  const largura = Number(/<svg width="(\d+)"/.exec(svg)?.[1]);
  const barras = [...svg.matchAll(/M(\d+) 0h(\d+)/g)].map(([inicio, , l]) => `${inicio}v32h-${l}z`);
  return desenho(largura, 32, 'width="54mm" height="12mm"', barras.join(''));
};
