import { beforeEach, expect, test, vi } from 'vitest';
import { baixar } from './baixar';

const arquivos: Record<string, string> = {};
const guardados = new Set<string>();
const apagar = vi.fn();
const chegou = vi.fn();
const tudo = () => baixar({ motor: 'motor', modelo: ['a', 'b'] }, 9, chegou);

beforeEach(() => {
  vi.stubGlobal('caches', { delete: apagar, match: async (url: string) => (guardados.has(url) ? {} : undefined) });
  vi.stubGlobal('fetch', async (url: string) => new Response(arquivos[url]));
  let agora = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => (agora += 1000));
  Object.assign(arquivos, { motor: 'mmm', a: 'aaaa', b: 'bb' });
});

test('half a file that a server ended as if it were whole does not stay on the device', async () => {
  arquivos.b = 'b';
  await expect(tudo()).rejects.toThrow();
  expect(apagar).toHaveBeenCalledOnce();
  arquivos.b = 'bb';
  const { motor, modelo } = await tudo();
  expect([motor, modelo].map(b => new TextDecoder().decode(b))).toEqual(['mmm', 'aaaabb']);
});

test('only what comes from the network is seen coming', async () => {
  const recados = async () => {
    chegou.mockClear();
    await tudo();
    return chegou.mock.calls.flat();
  };
  expect(await recados()).toEqual([3, 7, 9, 9]);
  for (const url of ['motor', 'a', 'b']) guardados.add(url);
  expect(await recados()).toEqual([9]);
});
