import type { Corpo } from './rotas.ts';

/**
 * How the next answer goes wrong. `recusar`: the cloud refuses, nothing is done. `calar`: no answer,
 * nothing is done. `perder`: the work is done and its answer never arrives.
 */
export type Falha = {
  /** The store route or the cloud's endpoint that fails ("/v1/app/me", "/pair"); without it, whatever comes next. */
  caminho?: string;
  /** How many times; once when absent. */
  vezes?: number;
} & (
  | { tipo: 'recusar'; status: number; details?: Corpo; retryAfter?: string }
  | { tipo: 'calar' }
  | { tipo: 'perder' }
);

/** What a client sees of a broken connection. */
export class SemResposta extends TypeError {
  override message = 'Failed to fetch';
}

export const criarFalhas = () => {
  const falhas: { falha: Falha; restam: number }[] = [];
  return {
    marcar: (falha: Falha) => {
      falhas.push({ falha, restam: falha.vezes ?? 1 });
    },
    limpar: () => {
      falhas.length = 0;
    },
    proxima: (caminho: string): Falha | null => {
      const i = falhas.findIndex(({ falha }) => falha.caminho === undefined || falha.caminho === caminho);
      const achada = falhas[i];
      if (!achada) return null;
      if (--achada.restam <= 0) falhas.splice(i, 1);
      return achada.falha;
    },
  };
};
