/**
 * What the notices sheet shows while `ativar` runs and after it fails.
 */
export interface FolhaDosAvisos {
  t: 'avisos';
  enviando: boolean;
  erro: string | null;
}
