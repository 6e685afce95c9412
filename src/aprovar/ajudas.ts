/*
 * Gives its caller a help controller that does nothing: its promises resolve at once, its count is
 * 0, its section is empty markup and its click handler answers false.
 */
import type { ContextoDoControle } from '../casca/contrato';
import { type Marcacao, VAZIO } from '../kit/marcacao';
import type { Porta } from '../porta/contrato';

export type ContextoDasAjudas = Pick<
  ContextoDoControle,
  'estado' | 'agora' | 'desenhar' | 'atualizarSoAvisos' | 'levantarToast' | 'ligada' | 'sessaoAcabou'
> & { porta: Pick<Porta, 'ajudas'> };

export const criarControleAjudas = (_ctx: ContextoDasAjudas) => ({
  entrar: async () => {},
  atualizar: async () => {},
  numero: () => 0,
  secao: (): Marcacao => VAZIO,
  abrir: (_id: string) => {},
  limparErro: () => {},
  clique: (_acao: string, _arg?: string) => false,
});
