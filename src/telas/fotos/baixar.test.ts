/*
 * Checks the download of several files against a faked cache, network and clock. The set of kept
 * files plays the device's storage, and a test prepares it before calling the download.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { baixar } from './baixar';

const ARQUIVOS = [
  { url: 'motor', bytes: 3 },
  { url: 'a', bytes: 4 },
  { url: 'b', bytes: 2 },
];
const TEXTOS: Record<string, string> = { motor: 'mmm', a: 'aaaa', b: 'bb' };
const guardados = new Set<string>();
/** Files of which the device has kept only a half. */
const metades = new Set<string>();
const chegou = vi.fn();

beforeEach(() => {
  const cache = {
    match: async (url: string) => (guardados.has(url) ? {} : undefined),
    delete: async (url: string) => guardados.delete(url),
  };
  vi.stubGlobal('caches', { open: async () => cache });
  vi.stubGlobal('fetch', async (url: string) => {
    // A half is served only while the file counts as kept. Once the download has deleted it, the
    // second fetch gets the whole text.
    const metade = metades.has(url) && guardados.has(url);
    return new Response(metade ? 'x' : TEXTOS[url]);
  });
  let agora = 0;
  // Each look at the clock moves it on by a second, more than the pause between two messages, so
  // none is held back.
  vi.spyOn(performance, 'now').mockImplementation(() => (agora += 1000));
  metades.clear();
  for (const { url } of ARQUIVOS) guardados.add(url);
});

test('half a file that was kept as if it were whole is fetched again, and the others are not', async () => {
  metades.add('a');
  const prontos = await baixar(ARQUIVOS, chegou);
  expect(await Promise.all(prontos.map(b => b.text()))).toEqual(['mmm', 'aaaa', 'bb']);
  // The faked fetch stores nothing, so the deleted file stays missing here.
  expect([...guardados]).toEqual(['motor', 'b']);
});

test('progress is told only while something comes from the network', async () => {
  const recados = async () => {
    chegou.mockClear();
    await baixar(ARQUIVOS, chegou);
    return chegou.mock.calls.map(([tem]) => tem);
  };
  expect(await recados()).toEqual([9]);
  guardados.delete('b');
  // The files add up to 3, 7 and 9 bytes; the last 9 is the closing message, which comes even when
  // all files were kept.
  expect(await recados()).toEqual([3, 7, 9, 9]);
});
