/*
 * Checks the order in which sizes and codecs are asked about, and that only supported ones are
 * yielded, with a stubbed `VideoEncoder`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { configDoVideo, tamanhosSuportados } from './tamanhos';

afterEach(() => vi.unstubAllGlobals());

test('the largest size and the best profile come first, and one whose check fails counts as unsupported', async () => {
  const perguntas: string[] = [];
  vi.stubGlobal('VideoEncoder', {
    isConfigSupported: async ({ width, codec }: VideoEncoderConfig) => {
      perguntas.push(`${width} ${codec}`);
      // A rejected check must not end the search: the generator turns it into null and goes on to
      // the next codec.
      if (codec === 'avc1.4d0028') throw new Error('unknown');
      return { supported: width === 720 && codec === 'avc1.42001f' };
    },
  });
  const tamanhos = [];
  for await (const tamanho of tamanhosSuportados()) tamanhos.push(tamanho);
  // Two sizes times four codecs make eight questions, since the caller here reads the generator to
  // its end.
  expect(perguntas).toHaveLength(8);
  expect(perguntas.slice(0, 5)).toEqual([
    '1080 avc1.640028',
    '1080 avc1.4d0028',
    '1080 avc1.42e028',
    '1080 avc1.42001f',
    '720 avc1.640028',
  ]);
  expect(tamanhos.map(configDoVideo)).toMatchObject([{ width: 720, height: 1280, bitrate: 1_800_000 }]);
});
