import type { Corpo } from './rotas.ts';

/**
 * How an answer goes wrong. `recusar`: the cloud refuses, nothing is done. `calar`: the connection breaks,
 * nothing is done. `prender`: the call is taken and never answered. `demorar`: all is done, `ms` later.
 * `atrasar`: the work is done, and its answer arrives `ms` later, when it may be outdated.
 * `perder`: the work is done and its answer never arrives.
 */
export type Falha = {
  /**
   * The store route or the cloud's endpoint that fails ("/v1/app/me", "/pair"), with the method where a route has
   * several ("POST /v1/…"). Without it every call to the store fails, while the cloud's own endpoints still answer.
   */
  caminho?: string;
  /** How many calls fail; one when absent. */
  vezes?: number | 'sempre';
} & (
  | { tipo: 'recusar'; status: number; details?: Corpo; message?: string; retryAfter?: string }
  | { tipo: 'demorar' | 'atrasar'; ms: number }
  | { tipo: 'calar' | 'prender' | 'perder' }
);

/** What a client sees of a broken connection. */
export class SemResposta extends TypeError {
  override message = 'Failed to fetch';
}

export const criarFalhas = () => {
  const falhas: { falha: Falha; restam: number }[] = [];
  return {
    marcar: (falha: Falha) => {
      falhas.push({ falha, restam: falha.vezes === 'sempre' ? Number.POSITIVE_INFINITY : (falha.vezes ?? 1) });
    },
    limpar: () => {
      falhas.length = 0;
    },
    /** True while the store leaves every call without an answer. */
    emSilencio: () =>
      falhas.some(
        ({ falha: f }) => !f.caminho && f.vezes === 'sempre' && !['demorar', 'atrasar', 'recusar'].includes(f.tipo),
      ),
    /**
     * The failure that this call meets, if any. `rota` is the store's route with its method, null when the cloud
     * answers the call itself.
     */
    proxima: (servico: string, rota: string | null): Falha | null => {
      const nomes = [servico, rota, rota?.split(' ')[1]];
      const i = falhas.findIndex(({ falha: { caminho } }) => (caminho ? nomes.includes(caminho) : rota !== null));
      const achada = falhas[i];
      if (!achada) return null;
      if (--achada.restam <= 0) falhas.splice(i, 1);
      return achada.falha;
    },
  };
};
