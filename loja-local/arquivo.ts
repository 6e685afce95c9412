import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Guardados } from './index.ts';

/** A file that is missing or of no use means a store that begins anew: its devices pair again. */
export const lerGuardados = (arquivo: string): Guardados | null => {
  try {
    return JSON.parse(readFileSync(arquivo, 'utf8'));
  } catch {
    return null;
  }
};

/** The old file stays whole until the new one is. It holds the store's private key: nobody else reads it. */
export const guardar = (arquivo: string, guardados: Guardados) => {
  mkdirSync(dirname(arquivo), { recursive: true });
  writeFileSync(`${arquivo}.novo`, JSON.stringify(guardados, null, 2), { mode: 0o600 });
  renameSync(`${arquivo}.novo`, arquivo);
};
