import { diaLocal } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import type { DadosDaLoja } from './estado';

/** One store's part of the day's sales. */
export interface Parte {
  /** Its place in the list, which gives it its colour. */
  i: number;
  dados: DadosDaLoja;
  centavos: number;
  /** Of the whole; 0 while nothing was sold. */
  fracao: number;
}

export interface Grupo {
  /** In cents; null while no store has told what it sold today. */
  total: number | null;
  /** In whole percent, against the same day of last week. */
  variacao: number | null;
  partes: readonly Parte[];
}

/** Figures of yesterday are not this day's, though they are the last that came. */
export const deHoje = ({ painel }: Pick<DadosDaLoja, 'painel'>, agora: Date): boolean =>
  painel !== null && diaLocal(new Date(painel.atualizadoEm)) === diaLocal(agora);

export const grupo = (lojas: readonly DadosDaLoja[], agora: Date): Grupo => {
  const vendas = lojas.flatMap((dados, i) => {
    const vendido = deHoje(dados, agora) ? centavos(dados.painel?.vendasHoje ?? '') : Number.NaN;
    // What is kept from the person, or not known, is not zero.
    return Number.isNaN(vendido) ? [] : [{ i, dados, centavos: vendido }];
  });
  const total = vendas.reduce((soma, v) => soma + v.centavos, 0);
  return {
    total: vendas.length ? total : null,
    variacao: vendas.length === lojas.length ? variacaoDoGrupo(vendas, total) : null,
    partes: vendas.map(v => ({ ...v, fracao: total > 0 ? v.centavos / total : 0 })),
  };
};

/** Last week's sales follow from what each store sold and how that compares. Of a store that lost all of them they don't. */
const variacaoDoGrupo = (vendas: readonly Pick<Parte, 'dados' | 'centavos'>[], total: number) => {
  const base = vendas.reduce((soma, { dados, centavos }) => {
    const pct = dados.painel?.variacao ?? -100;
    return soma + (pct > -100 ? centavos / (1 + pct / 100) : Number.NaN);
  }, 0);
  return base > 0 ? Math.round((total / base - 1) * 100) : null;
};
