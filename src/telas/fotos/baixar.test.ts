import { expect, test, vi } from 'vitest';
import { baixar } from './baixar';

test('half a file that a server ended as if it were whole does not stay on the device', async () => {
  const apagar = vi.fn();
  vi.stubGlobal('caches', { delete: apagar });
  const arquivos: Record<string, string> = { motor: 'mmm', a: 'aaaa', b: 'b' };
  vi.stubGlobal('fetch', async (url: string) => new Response(arquivos[url]));
  const tudo = () => baixar({ motor: 'motor', modelo: ['a', 'b'] }, 9, () => {});
  await expect(tudo()).rejects.toThrow();
  expect(apagar).toHaveBeenCalledOnce();
  arquivos.b = 'bb';
  const { motor, modelo } = await tudo();
  expect([motor, modelo].map(b => new TextDecoder().decode(b))).toEqual(['mmm', 'aaaabb']);
});
