import { prepareZXingModule, type ReaderOptions, type ReadInputBarcodeFormat, readBarcodes } from 'zxing-wasm/reader';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url';

export interface PedidoDeLeitura {
  quadro: ImageData;
  formatos: ReadInputBarcodeFormat[];
}
/** The first message tells whether the decoder is there; each later one answers a frame. */
export type RespostaDoDecodificador = { pronto: boolean } | { codigo: string | null };

const responder = (resposta: RespostaDoDecodificador) => postMessage(resposta);

addEventListener('message', async ({ data: { quadro, formatos } }: MessageEvent<PedidoDeLeitura>) => {
  const opcoes: ReaderOptions = { formats: formatos, maxNumberOfSymbols: 1, textMode: 'Plain' };
  // A frame that cannot be read is one without a code: the next one is on its way.
  const [lido] = await readBarcodes(quadro, opcoes).catch(() => []);
  // Every UPC comes as the EAN-13 that it is part of; phones' own scanners leave that leading zero out.
  const codigo = lido?.symbology === 'EANUPC' ? lido.text.replace(/^0(?=\d{12}$)/, '') : lido?.text;
  responder({ codigo: codigo || null });
});

prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true }).then(
  () => responder({ pronto: true }),
  () => responder({ pronto: false }),
);
