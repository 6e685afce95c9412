/*
 * Plays the device's part in memory: the state begins at PEDIR and becomes ATIVO once `ativar` has
 * run.
 */
import { destinoDoEndereco } from '../../aparelho/avisos-destino';
import type { AvisosDoAparelho, SituacaoDosAvisos } from '../../aparelho/contrato';

/** Notices that only pretend: no push service is called. */
export const avisosDemonstracao = (): AvisosDoAparelho => {
  // Each provider has its own state, so a new one asks again.
  let situacao: SituacaoDosAvisos = 'PEDIR';
  return {
    meio: 'DEMONSTRACAO',
    situacao: async () => situacao,
    ativar: async () => {
      situacao = 'ATIVO';
      return { ok: true, data: null };
    },
    aoTocar: destinoDoEndereco,
  };
};
