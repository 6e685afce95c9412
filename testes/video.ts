import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { createCanvas } from '@napi-rs/canvas';
import { prepareZXingModule, type WriteInputBarcodeFormat, writeBarcode } from 'zxing-wasm/writer';

const { buffer } = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'));
prepareZXingModule({ overrides: { wasmBinary: buffer } });

/** Starts Chromium with a camera that plays this file, written by one of the functions below. */
export const cameraQueMostra = (arquivo: string) => [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  `--use-file-for-fake-video-capture=${arquivo}`,
];

const gravar = (arquivo: string, largura: number, altura: number, porSegundo: number, quadros: Uint8Array[][]) => {
  const cabeca = `YUV4MPEG2 W${largura} H${altura} F${porSegundo}:1 C420\n`;
  const partes = quadros.flatMap(planos => [Buffer.from('FRAME\n'), ...planos]);
  writeFileSync(arquivo, Buffer.concat([Buffer.from(cabeca), ...partes]));
};

/** A code on white paper. Its place and size are parts of the picture's width, the place from the picture's middle. */
export interface Etiqueta {
  formato: WriteInputBarcodeFormat;
  texto: string;
  x?: number;
  y?: number;
  /** How much of the picture's width the code takes at most. */
  parte?: number;
  /** How high bars are, as a part of their width. */
  alta?: number;
  /** By how many degrees the code is turned. */
  giro?: number;
}

/** Chromium's fake camera plays these pictures, over and over: labels on a dark table, a little noise over all. */
export const gravarFilme = async (
  arquivo: string,
  quadros: readonly (readonly Etiqueta[])[],
  { largura = 1280, porSegundo = 10 } = {},
) => {
  const altura = (largura * 9) / 16;
  const tela = createCanvas(largura, altura);
  const pincel = tela.getContext('2d');

  const desenhar = async ({ formato, texto, x = 0, y = 0, parte = 0.6, alta, giro = 0 }: Etiqueta) => {
    const { symbol, error } = await writeBarcode(texto, { format: formato, scale: 1, withQuietZones: true });
    if (error) throw new Error(error);
    const codigo = createCanvas(symbol.width, symbol.height);
    const pontos = codigo.getContext('2d').createImageData(symbol.width, symbol.height);
    pontos.data.forEach((_, i) => {
      pontos.data[i] = i % 4 === 3 ? 255 : (symbol.data[i >> 2] ?? 0);
    });
    codigo.getContext('2d').putImageData(pontos, 0, 0);
    // Whole dots for each bar, unless it is turned.
    const escala = Math.floor(Math.min((largura * parte) / symbol.width, (altura * 0.6) / symbol.height)) || 1;
    const [w, h] = [symbol.width * escala, alta ? symbol.width * escala * alta : symbol.height * escala];
    pincel.save();
    pincel.translate(Math.round(largura / 2 + x * largura), Math.round(altura / 2 + y * largura));
    pincel.rotate((giro * Math.PI) / 180);
    pincel.fillStyle = '#fff';
    const papel = 10 * escala;
    pincel.fillRect(-w / 2 - papel, -h / 2 - papel, w + 2 * papel, h + 2 * papel);
    pincel.imageSmoothingEnabled = false;
    pincel.drawImage(codigo, Math.round(-w / 2), Math.round(-h / 2), w, h);
    pincel.restore();
  };

  const cor = new Uint8Array((largura * altura) / 2).fill(128);
  const filme = [];
  for (const etiquetas of quadros) {
    pincel.fillStyle = '#303030';
    pincel.fillRect(0, 0, largura, altura);
    for (const etiqueta of etiquetas) await desenhar(etiqueta);
    const { data } = pincel.getImageData(0, 0, largura, altura);
    filme.push([
      Uint8Array.from({ length: largura * altura }, (_, i) => 30 + (data[4 * i] ?? 0) * 0.7 + Math.random() * 20),
      cor,
    ]);
  }
  gravar(arquivo, largura, altura, porSegundo, filme);
};

/** One label, held still. */
export const gravarVideo = (
  arquivo: string,
  formato: WriteInputBarcodeFormat,
  texto: string,
  { largura = 1280, parte = 0.6 } = {},
) => gravarFilme(arquivo, [[{ formato, texto, parte }]], { largura });

const CENAS = {
  /** A red tin with its label, upright on white paper. */
  produto: [
    [0.36, 0.2, 0.28, 0.62, '#b3261e'],
    [0.36, 0.4, 0.28, 0.2, '#f2c230'],
  ],
  /** The same tin, with the hand that holds it. */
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
    return [planos];
  });
  gravar(arquivo, largura, altura, 1, quadros);
};
