import {
  prepareZXingModule,
  type ReaderOptions,
  type ReadInputBarcodeFormat,
  type ReadResult,
  readBarcodes,
} from 'zxing-wasm/reader';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url';

/** Which kinds of codes are looked for. */
export interface Procura {
  barras: ReadInputBarcodeFormat[];
  /** QR and other square codes. */
  quadrados: ReadInputBarcodeFormat[];
  /**
   * Which code counts where the picture has several.
   * - `barras-antes`: the barcode, for a square code beside a product's barcode is an advertisement.
   * - `na-mira`: the one that is aimed at, for a delivery's label may be a QR on a box with a barcode of its own.
   * - `qualquer`: any square code, wherever it is in the picture.
   */
  qual: 'barras-antes' | 'na-mira' | 'qualquer';
}
export interface PedidoDeLeitura extends Procura {
  quadro: ImageData;
}
/** The first message tells whether the decoder is there; each later one answers a frame. */
export type RespostaDoDecodificador = { pronto: boolean } | { codigos: string[] };

/** A code is aimed at when its middle is at most this far from the picture's, as a part of the picture's long side. */
const MIRA = 0.1;
/**
 * A barcode counts only if this many lines of the picture show it. With fewer, bars that are blurred or askew pass for
 * another code, even one whose check digit is right. Code 128 needs no such rule: its own check is better, and its
 * labels are often too low for so many lines.
 */
const LINHAS = 8;

const responder = (resposta: RespostaDoDecodificador) => postMessage(resposta);

const ler = async ({ quadro, barras, quadrados, qual }: PedidoDeLeitura): Promise<ReadResult[]> => {
  // To the decoder no format means every format.
  const procurar = async (formats: ReadInputBarcodeFormat[], opcoes: ReaderOptions) =>
    formats.length ? readBarcodes(quadro, { formats, textMode: 'Plain', ...opcoes }) : [];
  if (qual === 'qualquer') return procurar(quadrados, { maxNumberOfSymbols: 1 });

  const { width, height } = quadro;
  const distancia = ({ position: { topLeft, bottomRight } }: ReadResult) =>
    Math.hypot(topLeft.x + bottomRight.x - width, topLeft.y + bottomRight.y - height) / 2;
  const naMira = (lidos: ReadResult[]) => lidos.filter(l => distancia(l) <= MIRA * Math.max(width, height));

  // In a smaller copy of the picture, which it searches by default, the decoder finds a second code in the same bars.
  const lidas = await procurar(barras, { tryDownscale: false });
  const certas = naMira(lidas).filter(l => l.format === 'Code128' || l.lineCount >= LINHAS);
  const bastam = qual === 'barras-antes' && certas.length > 0;
  const outros = bastam ? [] : naMira(await procurar(quadrados, {}));
  return [...certas, ...outros].sort((a, b) => distancia(a) - distancia(b));
};

/** The decoder gives a UPC as an EAN-13 with a leading zero. Phones' own scanners leave that out, and so does this. */
const textoDe = ({ symbology, text }: ReadResult) =>
  symbology === 'EANUPC' ? text.replace(/^0(?=\d{12}$)/, '') : text;

addEventListener('message', async ({ data }: MessageEvent<PedidoDeLeitura>) => {
  // A frame that the decoder fails on counts as one without a code: the next one follows at once.
  const lidos = await ler(data).catch(() => []);
  responder({ codigos: lidos.map(textoDe).filter(Boolean) });
});

prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true }).then(
  () => responder({ pronto: true }),
  () => responder({ pronto: false }),
);
