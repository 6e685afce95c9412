import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  export interface ProvidedContext {
    /** The folder of the built app that all journeys share. */
    montado: string;
  }
}

/** Builds the app once for all journeys; each serves it with a store of its own (see app.ts). */
export default async (projeto: TestProject) => {
  const pasta = mkdtempSync(join(tmpdir(), 'aruve-montado-'));
  await build({ logLevel: 'error', build: { outDir: pasta, emptyOutDir: true } });
  projeto.provide('montado', pasta);
  return () => rmSync(pasta, { recursive: true, force: true });
};
