/*
 * Gives its caller a notices controller that does nothing: preparing resolves at once, opening a
 * destination has no effect, and clicks are answered with false. Its strip and sheet are empty
 * markup, so a page can place them without a check.
 */
import type { DestinoDoAviso } from '../aparelho/contrato';
import type { ContextoDoControle } from '../casca/contrato';
import { type Marcacao, VAZIO } from '../kit/marcacao';
import type { FolhaDosAvisos } from './estado';

export type ContextoDosAvisos = Pick<ContextoDoControle, 'estado' | 'agora' | 'desenhar' | 'ligada' | 'opcoes'> & {
  atualizarPainel(): Promise<void>;
  atualizarPedidos(): Promise<void>;
  abrirCaixa(cashSessionId: string): void;
  abrirAjuda(id: string): void;
};

export const criarControleAvisos = (_ctx: ContextoDosAvisos) => ({
  preparar: async () => {},
  abrirDestino: (_d: DestinoDoAviso) => {},
  faixa: (): Marcacao => VAZIO,
  folha: (_f: FolhaDosAvisos): Marcacao => VAZIO,
  clique: (_acao: string, _arg?: string) => false,
});
