import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ddmm, hhmm } from '../../kit/visoes';
import type { CaixaAoVivo } from '../../porta/contrato';
import type { DadosDaLoja } from './estado';
import { deHoje } from './grupo';

/** How the Home of all stores is drawn. */
export interface Como {
  agora: Date;
  ocultar: boolean;
  /** There is room for two columns. */
  larga: boolean;
}

export const NADA = html`—`;

/** Its last answer was its day: what is shown of it is so now. */
export const viva = ({ resposta }: Pick<DadosDaLoja, 'resposta'>): boolean => resposta.tipo === 'certa';

export const abertos = (caixas: readonly CaixaAoVivo[]): number => caixas.filter(c => c.estado !== 'FECHADO').length;

/** When the figures came: 14h05, or the day where that was not today. */
export const desde = (dados: DadosDaLoja, agora: Date): Marcacao | null => {
  if (!dados.painel) return null;
  const { atualizadoEm } = dados.painel;
  return deHoje(dados, agora) ? esc(hhmm(atualizadoEm).replace(':', 'h')) : ddmm(atualizadoEm);
};

export const offline = (dados: DadosDaLoja, agora: Date): Marcacao => {
  const quando = desde(dados, agora);
  return quando ? html`offline desde ${quando}` : html`offline`;
};
