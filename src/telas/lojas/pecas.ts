import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ddmm, hhmm } from '../../kit/visoes';
import type { CaixaAoVivo } from '../../porta/contrato';
import type { DadosDaLoja } from './estado';
import { deHoje } from './grupo';

/** How the Home of all stores is drawn. */
export interface Como {
  agora: Date;
  ocultar: boolean;
  /** The window is wide enough for two columns. */
  larga: boolean;
}

export const NADA = html`—`;

/** The store has answered the last question: what is shown of it is how things are now. */
export const viva = ({ resposta }: Pick<DadosDaLoja, 'resposta'>): boolean => resposta.tipo === 'certa';

export const abertos = (caixas: readonly CaixaAoVivo[]): number => caixas.filter(c => c.estado !== 'FECHADO').length;

/** When the figures came: the time, as 14h05, or the date if that was not today. */
export const desde = (dados: DadosDaLoja, agora: Date): Marcacao | null => {
  if (!dados.painel) return null;
  const { atualizadoEm } = dados.painel;
  return deHoje(dados, agora) ? esc(hhmm(atualizadoEm).replace(':', 'h')) : ddmm(atualizadoEm);
};

export const offline = (dados: DadosDaLoja, agora: Date): Marcacao => {
  const quando = desde(dados, agora);
  return quando ? html`offline desde ${quando}` : html`offline`;
};
