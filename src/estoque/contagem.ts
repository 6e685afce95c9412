import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../casca/contrato';
import { type Marcacao, VAZIO } from '../kit/marcacao';
import type { ControleEtiquetas } from '../precos/etiquetas';
import type { PortaDoEstoque } from './contrato';
import type { FolhaDoEstoque, TelaDoEstoque } from './estado';

export type ContextoDaContagem = Pick<
  ContextoDoControle,
  'estado' | 'desenhar' | 'ligada' | 'opcoes' | 'raiz' | 'sessaoAcabou'
> & {
  porta: PortaDoEstoque;
  /** Absent where the port has no shelf labels. */
  etiquetas?: Pick<ControleEtiquetas, 'lista' | 'atualizar'> | undefined;
};

type TelaDaContagem = Exclude<TelaDoEstoque, { t: 'etiquetas' }>;

export const criarControleContagem = (_ctx: ContextoDaContagem) => ({
  /** The sheet that asks what will be read. */
  abrirScanner: () => {},
  /** The kept sector, else the choice of one. */
  abrirInventario: () => {},
  tela: (_sub: TelaDaContagem): PartesDaTela => ({ corpo: VAZIO, titulo: '', subtitulo: '' }),
  folha: (_f: FolhaDoEstoque): Marcacao => VAZIO,
  podeFecharFolha: () => true,
  clique: (_acao: string, _arg?: string) => false,
  enviar: (_form: string, _valor: Valor, _elemento: HTMLFormElement, _botao: HTMLElement | null) => false,
  digitar: (_campo: Campo, _form: string) => false,
});
