/*
 * Checks the centred crop with plain numbers, no camera needed.
 */
import { expect, test } from 'vitest';
import { recorte } from './camera-de-foto';

// 960 × 360 / 420 rounds to 823 across, and (1280 − 823) / 2 = 228.5 rounds to 229.
test.each([
  [1280, 960, { x: 229, y: 0, larga: 823, alta: 960 }],
  [960, 1280, { x: 0, y: 80, larga: 960, alta: 1120 }],
  [640, 480, { x: 115, y: 0, larga: 411, alta: 480 }],
])('the photo is cut from the middle of %i × %i', (largura, altura, parte) => {
  expect(recorte(largura, altura)).toEqual(parte);
});
