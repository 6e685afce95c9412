/*
 * Loads the virtual module from a Vite server that has the plugin, then reads the pieces it names
 * from disk and compares them with the source bytes.
 */
import { randomBytes } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { createServer } from 'vite';
import { expect, onTestFinished, test } from 'vitest';
import { silueta } from './silueta.ts';

test('the published model is split into pieces of less than 5 MB, which together are the whole of it', async () => {
  const pasta = mkdtempSync(join(tmpdir(), 'aruve-silueta-'));
  const publicado = join(pasta, 'silueta.onnx');
  // At 4,000,000 bytes a piece this makes three: 4, 4 and 1 million. Random bytes also get a cache
  // folder of their own, named by their hash, which the cleanup can delete whole.
  const modelo = randomBytes(9_000_000);
  writeFileSync(publicado, modelo);
  const servidor = await createServer({
    configFile: false,
    logLevel: 'error',
    server: { middlewareMode: true, ws: false },
    optimizeDeps: { noDiscovery: true },
    plugins: [silueta(publicado)],
  });
  const { MODELO } = await servidor.ssrLoadModule('virtual:silueta');
  // A URL starts at the server's root, here the working directory, so a dot makes it a file path.
  const arquivos = MODELO.map(({ url }: { url: string }) => `.${url}`);
  onTestFinished(async () => {
    await servidor.close();
    for (const p of [pasta, dirname(arquivos[0])]) rmSync(p, { recursive: true, force: true });
  });
  const pedacos: Buffer[] = arquivos.map((a: string) => readFileSync(a));
  expect(Math.max(...pedacos.map(p => p.length))).toBeLessThan(5_000_000);
  expect(Buffer.concat(pedacos).equals(modelo)).toBe(true);
});
