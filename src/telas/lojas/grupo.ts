import { diaLocal } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import type { DadosDaLoja } from './estado';

/** One store's part of the day's sales. */
export interface Parte {
  /** The store's place in the list, which gives it its colour. */
  i: number;
  dados: DadosDaLoja;
  centavos: number;
  /** The store's share of what all stores sold, from 0 to 1; 0 while nothing was sold. */
  fracao: number;
}

export interface Grupo {
  /** What all stores sold today, in cents; null while no store has told it. */
  total: number | null;
  /** By how many percent that differs from the same day of last week. */
  variacao: number | null;
  partes: readonly Parte[];
}

/** A store that has been silent since yesterday has a panel too, but it is yesterday's. */
export const deHoje = ({ painel }: Pick<DadosDaLoja, 'painel'>, agora: Date): boolean =>
  painel !== null && diaLocal(new Date(painel.atualizadoEm)) === diaLocal(agora);

export const grupo = (lojas: readonly DadosDaLoja[], agora: Date): Grupo => {
  const vendas = lojas.flatMap((dados, i) => {
    const vendido = deHoje(dados, agora) ? centavos(dados.painel?.vendasHoje ?? '') : Number.NaN;
    // A store whose sales the person may not see, or that has not answered, is left out: it did not sell zero.
    return Number.isNaN(vendido) ? [] : [{ i, dados, centavos: vendido }];
  });
  const total = vendas.reduce((soma, v) => soma + v.centavos, 0);
  return {
    total: vendas.length ? total : null,
    variacao: vendas.length === lojas.length ? variacaoDoGrupo(vendas, total) : null,
    partes: vendas.map(v => ({ ...v, fracao: total > 0 ? v.centavos / total : 0 })),
  };
};

/**
 * Compares the group with last week. What each store sold then follows from today's sales and its percentage; but not at
 * -100 %, when today's are zero: then there is no figure for the group.
 */
const variacaoDoGrupo = (vendas: readonly Pick<Parte, 'dados' | 'centavos'>[], total: number) => {
  const base = vendas.reduce((soma, { dados, centavos }) => {
    const pct = dados.painel?.variacao ?? -100;
    return soma + (pct > -100 ? centavos / (1 + pct / 100) : Number.NaN);
  }, 0);
  return base > 0 ? Math.round((total / base - 1) * 100) : null;
};
