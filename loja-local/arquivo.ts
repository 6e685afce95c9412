import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Guardados } from './index.ts';

/** Null when the file is missing or damaged: the local store then starts anew, and devices have to pair again. */
export const lerGuardados = (arquivo: string): Guardados | null => {
  try {
    return JSON.parse(readFileSync(arquivo, 'utf8'));
  } catch {
    return null;
  }
};

/**
 * The rename puts the new file in place only once it is complete. The file holds the store's private key, hence mode
 * 600.
 */
export const guardar = (arquivo: string, guardados: Guardados) => {
  mkdirSync(dirname(arquivo), { recursive: true });
  writeFileSync(`${arquivo}.novo`, JSON.stringify(guardados, null, 2), { mode: 0o600 });
  renameSync(`${arquivo}.novo`, arquivo);
};
