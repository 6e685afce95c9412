/*
 * Builds a controller that keeps no state and leaves the context it receives untouched: what it
 * draws is the empty markup, and its asynchronous methods resolve at once.
 */
import type { ContextoDoControle } from '../casca/contrato';
import { type Marcacao, VAZIO } from '../kit/marcacao';
import type { Porta } from '../porta/contrato';
import type { FolhaDoInicio } from './estado';

export type ContextoDoInicio = Pick<
  ContextoDoControle,
  'estado' | 'agora' | 'desenhar' | 'atualizarSoAvisos' | 'levantarToast' | 'ligada' | 'sessaoAcabou'
> & { porta: Pick<Porta, 'painel' | 'resumoCaixa' | 'reconectar'> };

export const criarControleInicio = (_ctx: ContextoDoInicio) => ({
  entrar: async () => {},
  atualizarPainel: async () => {},
  corpo: (): Marcacao => VAZIO,
  quadro: (): Marcacao => VAZIO,
  alertaNovo: () => false,
  folha: (_f: FolhaDoInicio): Marcacao => VAZIO,
  abrirCaixa: (_id: string) => {},
  parar: () => {},
  // Answers false whatever the action, as a `porNome` table does for a name without a handler.
  clique: (_acao: string, _arg?: string) => false,
});
