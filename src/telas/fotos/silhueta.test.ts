/*
 * Checks the arithmetic of the cut-out at its limits: the verdict on a mask, the values into and
 * out of the network, the framing and the choice of quality. Masks are painted from rectangles, so
 * each case sits a known number of points from a threshold.
 */
import { expect, test } from 'vitest';
import {
  avaliarMascara,
  enquadrar,
  entradaDoModelo,
  mascaraDaSaida,
  medirMascara,
  LADO_MODELO as N,
  reduzirAteCaber,
} from './silhueta';

/** A mask that is all background, but for rectangles of one value each. */
const mascara = (...partes: [x: number, y: number, largura: number, altura: number, valor?: number][]) => {
  // Where rectangles overlap, the later one overwrites the earlier.
  const pontos = new Uint8ClampedArray(N * N);
  for (const [x, y, largura, altura, valor = 255] of partes)
    for (let linha = y; linha < y + altura; linha++) pontos.fill(valor, linha * N + x, linha * N + x + largura);
  return pontos;
};

// Of 102400 points, 1% is 1024, so 1023 count as empty. The strip along an edge is 6 points wide
// and needs 320 * 6 * 0.08 = 153.6 points: 154 touch, 153 do not. The least size is 0.3 * 320 = 96
// points. Doubt may reach a quarter of the product: 2500 uncertain points beside 10000 pass, 3400
// do not.
test.each([
  ['nothing', 'VAZIA', mascara()],
  ['1023 points', 'VAZIA', mascara([100, 100, 31, 33])],
  ['all but a strip, on three edges: its size is judged first', 'GRANDE', mascara([0, 0, 320, 272])],
  ['two edges, each by 154 points', 'BORDAS', mascara([60, 0, 77, 2], [0, 60, 1, 154], [100, 100, 100, 100])],
  ['one edge by 154 points, the other by 153', 'BOA', mascara([60, 0, 77, 2], [0, 60, 1, 153], [100, 100, 100, 100])],
  ['95 points high', 'PEQUENO', mascara([100, 100, 90, 95])],
  ['96 points high', 'BOA', mascara([100, 100, 90, 96])],
  ['a blurred quarter', 'DUVIDA', mascara([100, 100, 100, 100], [100, 200, 100, 34, 127])],
  ['a shadow', 'BOA', mascara([100, 100, 100, 100], [100, 200, 100, 25, 127])],
])('%s: %s', (_, avaliacao, pontos) => {
  expect(avaliarMascara(medirMascara(pontos))).toBe(avaliacao);
});

test('a dark picture is read against its brightest colour, and one that is all the same is all background', () => {
  const [r, g, b] = [100, 50, 0];
  // With 4 points per colour, indexes 0, 4 and 8 are the first point's red, green and blue.
  // Divided by the brightest value, 100, they are 1, 0.5 and 0.
  const entrada = entradaDoModelo([r, g, b, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255], 2);
  expect([entrada[0], entrada[4], entrada[8]]).toEqual(
    [(1 - 0.485) / 0.229, (0.5 - 0.456) / 0.224, -0.406 / 0.225].map(Math.fround),
  );
  expect(entradaDoModelo(new Uint8Array(16), 2).every(Number.isFinite)).toBe(true);
  expect([...mascaraDaSaida([1, 2, 3, 1], 2)]).toEqual([0, 128, 255, 0]);
  // The values differ by less than 0.000001; stretched to 0 to 255, such noise would look like a
  // product.
  expect([...mascaraDaSaida([0.5, 0.5000005, 0.5, 0.5], 2)]).toEqual([0, 0, 0, 0]);
  expect(() => mascaraDaSaida([1], 2)).toThrow();
});

test('the product stands in the middle of the photo, as large as its longer side allows', () => {
  // The longer side is 0.5, so the picture is drawn 800 * 0.88 / 0.5 = 1408 wide, at x = -128 and
  // y = -92.8.
  const { x, y, lado } = enquadrar({ x0: 0.25, y0: 0.1, x1: 0.5, y1: 0.6 });
  const bordas = [x + 0.25 * lado, x + 0.5 * lado, y + 0.1 * lado, y + 0.6 * lado];
  expect(bordas.map(Math.round)).toEqual([224, 576, 48, 752]);
});

test('a photo gets the best quality that the store takes, and is not sent when none is small enough', async () => {
  // The text's length follows the quality: 90, 82 and 74 exceed 70, and 66 fits. The lowest
  // quality gives 34, which is over 33.
  const codificar = async (qualidade: number) => 'x'.repeat(qualidade * 100);
  expect(await reduzirAteCaber(codificar, 70)).toHaveLength(66);
  expect(await reduzirAteCaber(codificar, 33)).toBeNull();
});
