import type { ContextoDoControle, PartesDaTela } from '../casca/contrato';
import type { EtiquetasPendentes, PortaDasEtiquetas } from '../estoque/contrato';
import { type Marcacao, VAZIO } from '../kit/marcacao';

export type ContextoDasEtiquetas = Pick<ContextoDoControle, 'estado' | 'desenhar'> & { porta: PortaDasEtiquetas };
export type ControleEtiquetas = ReturnType<typeof criarControleEtiquetas>;

export const botaoEtiquetas = (_n: number): Marcacao => VAZIO;

export const criarControleEtiquetas = (_ctx: ContextoDasEtiquetas) => ({
  lista: (): EtiquetasPendentes | null => null,
  atualizar: async (): Promise<EtiquetasPendentes | null> => null,
  abrir: () => {},
  tela: (): PartesDaTela => ({ corpo: VAZIO, titulo: '', subtitulo: '' }),
  folha: (): Marcacao => VAZIO,
  clique: (_acao: string, _arg?: string) => false,
});
