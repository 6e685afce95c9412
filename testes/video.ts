import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { createCanvas } from '@napi-rs/canvas';
import { prepareZXingModule, type WriteInputBarcodeFormat, writeBarcode } from 'zxing-wasm/writer';

const { buffer } = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'));
prepareZXingModule({ overrides: { wasmBinary: buffer } });

/** Starts Chromium with a camera that plays this file, written by `gravarVideo` or `gravarCenas`. */
export const cameraQueMostra = (arquivo: string) => [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  `--use-file-for-fake-video-capture=${arquivo}`,
];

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

const CENAS = {
  /** A red tin with its label, upright on white paper. */
  produto: [
    [0.36, 0.2, 0.28, 0.62, '#b3261e'],
    [0.36, 0.4, 0.28, 0.2, '#f2c230'],
  ],
  /** The same, with the hand that holds it. */
  mao: [
    [0.3, 0.2, 0.4, 0.62, '#b3261e'],
    [0, 0.5, 0.5, 0.5, '#8d5a3c'],
  ],
  mesa: [],
} as const;

/** The fake camera sees these one after the other, a second each, in a picture that is wider than high. */
export const gravarCenas = (arquivo: string, ...cenas: (keyof typeof CENAS)[]) => {
  const [largura, altura] = [640, 360];
  const tela = createCanvas(largura, altura);
  const pincel = tela.getContext('2d');
  const quadros = cenas.flatMap(cena => {
    pincel.fillStyle = '#efece6';
    pincel.fillRect(0, 0, largura, altura);
    for (const [x, y, larga, alta, cor] of CENAS[cena]) {
      pincel.fillStyle = cor;
      pincel.fillRect((largura - altura) / 2 + x * altura, y * altura, larga * altura, alta * altura);
    }
    const { data } = pincel.getImageData(0, 0, largura, altura);
    const plano = (passo: number, [r = 0, g = 0, b = 0, mais = 0]: readonly number[]) =>
      Uint8Array.from({ length: (largura / passo) * (altura / passo) }, (_, n) => {
        const i = 4 * (Math.floor(n / (largura / passo)) * passo * largura + (n % (largura / passo)) * passo);
        return mais + r * (data[i] ?? 0) + g * (data[i + 1] ?? 0) + b * (data[i + 2] ?? 0);
      });
    const planos = [
      plano(1, [0.257, 0.504, 0.098, 16]),
      plano(2, [-0.148, -0.291, 0.439, 128]),
      plano(2, [0.439, -0.368, -0.071, 128]),
    ];
    return [Buffer.from('FRAME\n'), ...planos];
  });
  writeFileSync(arquivo, Buffer.concat([Buffer.from(`YUV4MPEG2 W${largura} H${altura} F1:1 C420\n`), ...quadros]));
};
