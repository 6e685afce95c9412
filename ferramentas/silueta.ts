import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join, resolve } from 'node:path';
import type { Plugin } from 'vite';

/*
 * The network that tells a product from its background. The published one is 43 MB and no package has it, so the
 * build takes it from the file that ARUVE_SILUETA names. Without that it publishes one of its own: under 1 KB, with the
 * same input and output, good enough for a coloured box on white paper.
 */

// ---- a model file, as the runtime reads it: nested fields, each with its number ----

type Campo = readonly [numero: number, valor: number | string | Uint8Array];

const varint = (n: number): number[] => (n < 128 ? [n] : [(n % 128) + 128, ...varint(Math.floor(n / 128))]);
const decimais = (...numeros: number[]) => new Uint8Array(Float32Array.from(numeros).buffer);
const registro = (...campos: Campo[]): Uint8Array =>
  Uint8Array.from(
    campos.flatMap(([numero, valor]) => {
      if (typeof valor === 'number') return [...varint(numero * 8), ...varint(valor)];
      const bytes = typeof valor === 'string' ? new TextEncoder().encode(valor) : valor;
      return [...varint(numero * 8 + 2), ...varint(bytes.length), ...bytes];
    }),
  );

const FLOAT = 1;
const INT64 = 7;
const INTEIROS = 7;
const UM_INTEIRO = 2;

/** An attribute is a whole number or a list of them; the model needs no other kinds. */
const atributo = (nome: string, valor: number | number[]) =>
  Array.isArray(valor)
    ? registro([1, nome], [20, INTEIROS], ...valor.map(n => [8, n] as const))
    : registro([1, nome], [20, UM_INTEIRO], [3, valor]);

const no = (tipo: string, entradas: string[], saida: string, atributos: Record<string, number | number[]> = {}) =>
  registro(
    ...entradas.map(e => [1, e] as const),
    [2, saida],
    [4, tipo],
    ...Object.entries(atributos).map(([nome, valor]) => [5, atributo(nome, valor)] as const),
  );

const constante = (nome: string, valor: number) => registro([2, FLOAT], [4, decimais(valor)], [8, nome]);
const indices = (nome: string, valores: number[]) =>
  registro([1, valores.length], [2, INT64], ...valores.map(n => [7, n] as const), [8, nome]);

const imagem = (nome: string, cores: number) => {
  const lados = registro(...[1, cores, LADO, LADO].map(n => [1, registro([1, n])] as const));
  return registro([1, nome], [2, registro([1, registro([1, FLOAT], [2, lados])])]);
};

const LADO = 320;
/** How many points along each edge of the picture count as background. */
const BORDA = 8;
const MIOLO = (1 - (2 * BORDA) / LADO) ** 2;
const PLANO = { axes: [2, 3], keepdims: 1 };

/**
 * The build's own model: how far each point's colour is from the mean of the edge, averaged over 5 × 5 points, through
 * a steep sigmoid.
 */
const modeloProprio = () =>
  registro(
    [1, 8],
    [
      7,
      registro(
        [1, no('ReduceMean', ['foto'], 'media', PLANO)],
        [1, no('Slice', ['foto', 'de', 'ate', 'eixos'], 'miolo')],
        [1, no('ReduceMean', ['miolo'], 'mediaDoMiolo', PLANO)],
        [1, no('Mul', ['mediaDoMiolo', 'parteDoMiolo'], 'somaDoMiolo')],
        [1, no('Sub', ['media', 'somaDoMiolo'], 'somaDaBorda')],
        [1, no('Div', ['somaDaBorda', 'parteDaBorda'], 'fundo')],
        [1, no('Sub', ['foto', 'fundo'], 'diferenca')],
        [1, no('ReduceL2', ['diferenca'], 'distancia', { axes: [1], keepdims: 1 })],
        [1, no('AveragePool', ['distancia'], 'calma', { kernel_shape: [5, 5], pads: [2, 2, 2, 2] })],
        [1, no('Sub', ['calma', 'limite'], 'alemDoLimite')],
        [1, no('Mul', ['alemDoLimite', 'rampa'], 'nota')],
        [1, no('Sigmoid', ['nota'], 'produto')],
        [2, 'silueta'],
        [5, indices('de', [BORDA, BORDA])],
        [5, indices('ate', [LADO - BORDA, LADO - BORDA])],
        [5, indices('eixos', [2, 3])],
        [5, constante('parteDoMiolo', MIOLO)],
        [5, constante('parteDaBorda', 1 - MIOLO)],
        [5, constante('limite', 1)],
        [5, constante('rampa', 20)],
        [11, imagem('foto', 3)],
        [12, imagem('produto', 1)],
      ),
    ],
    [8, registro([2, 13])],
  );

// ---- as it is published ----

/**
 * The model is published in pieces of this size. A device keeps each one as soon as it is whole, so a download that
 * broke off goes on after the last one.
 */
const PEDACO = 4_000_000;

const emPedacos = (modelo: Uint8Array) => {
  const pasta = resolve('node_modules/.cache/aruve', createHash('sha256').update(modelo).digest('hex').slice(0, 8));
  mkdirSync(pasta, { recursive: true });
  return Array.from({ length: Math.ceil(modelo.length / PEDACO) }, (_, i) => {
    const arquivo = join(pasta, `silueta-${i + 1}.onnx`);
    const pedaco = modelo.subarray(i * PEDACO, (i + 1) * PEDACO);
    try {
      // An unchanged file is not written again: a server that watches it would start anew.
      if (readFileSync(arquivo).equals(pedaco)) return arquivo;
    } catch {}
    writeFileSync(arquivo, pedaco);
    return arquivo;
  });
};

/** What the photos' worker fetches: the model's pieces, and how many bytes they and the runtime have. */
export const silueta = (publicado: string | undefined): Plugin => {
  const id = 'virtual:silueta';
  return {
    name: 'silueta',
    resolveId: pedido => (pedido === id ? `\0${id}` : null),
    load: pedido => {
      if (pedido !== `\0${id}`) return null;
      const pedacos = emPedacos(publicado ? readFileSync(publicado) : modeloProprio());
      const motor = createRequire(import.meta.url).resolve('onnxruntime-web/ort-wasm-simd-threaded.wasm');
      return [
        ...pedacos.map((arquivo, i) => `import p${i} from ${JSON.stringify(`${arquivo}?url`)};`),
        `export const MODELO = [${pedacos.map((arquivo, i) => `{ url: p${i}, bytes: ${statSync(arquivo).size} }`)}];`,
        `export const BYTES_DO_MOTOR = ${statSync(motor).size};`,
      ].join('\n');
    },
  };
};
