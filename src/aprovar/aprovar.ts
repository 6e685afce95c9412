import type { ContextoDoControle, PartesDaTela, Valor } from '../casca/contrato';
import { type Marcacao, VAZIO } from '../kit/marcacao';
import type { Porta } from '../porta/contrato';
import type { FolhaDeAprovar, TelaDeAprovar } from './estado';

export type ContextoDeAprovar = Pick<
  ContextoDoControle,
  'estado' | 'agora' | 'desenhar' | 'atualizarSoAvisos' | 'levantarToast' | 'ligada' | 'opcoes' | 'sessaoAcabou'
> & { porta: Pick<Porta, 'pedidos' | 'decidir'> };

export const criarControleAprovar = (_ctx: ContextoDeAprovar) => ({
  entrar: async () => {},
  atualizar: async () => {},
  numero: () => 0,
  lista: (): Marcacao => VAZIO,
  tela: (_sub: TelaDeAprovar): PartesDaTela => ({ corpo: VAZIO, titulo: '', subtitulo: '' }),
  folha: (_f: FolhaDeAprovar): Marcacao => VAZIO,
  clique: (_acao: string, _arg?: string) => false,
  enviar: (_form: string, _valor: Valor, _elemento: HTMLFormElement, _botao: HTMLElement | null) => false,
});
