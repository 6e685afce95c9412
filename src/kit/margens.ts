import { centavos, deCentavos } from './dinheiro';
import { comVirgula } from './quantidade';

/*
 * Prices, costs and percentages of them. A figure that is absent is NaN, with which every comparison is
 * false. Amounts are whole ten-thousandths, for costs have four decimals: each result is one division of
 * whole numbers, so that 3% is 3 and half a cent is half a cent.
 */

type Valor = string | null | undefined;

const UM = 10_000;
const partes = (valor: Valor): number => (valor ? Math.round(Number(valor) * UM) : Number.NaN);

/** By how many percent `depois` is more than `antes`. */
export const variacaoPct = (antes: Valor, depois: Valor): number => {
  const [a, d] = [partes(antes), partes(depois)];
  return a > 0 && d > 0 ? ((d - a) * 100) / a : Number.NaN;
};

export const markupPct = (preco: Valor, custo: Valor): number => variacaoPct(custo, preco);

export const margemPct = (preco: Valor, custo: Valor): number => {
  const [p, c] = [partes(preco), partes(custo)];
  return p > 0 && c >= 0 ? ((p - c) * 100) / p : Number.NaN;
};

export const menor = (a: Valor, b: Valor): boolean => partes(a) < partes(b);

/** Exact cents as money with two decimals; half a cent is rounded up. */
const emReais = (centavosExatos: number): string | null =>
  Number.isFinite(centavosExatos) ? deCentavos(Math.round(centavosExatos)) : null;

export const precoPeloMarkupNota = (custo: Valor, markup: number): string | null => {
  const c = partes(custo);
  return c > 0 ? emReais((c * (100 * UM + Math.round(markup * UM))) / (UM * UM)) : null;
};

export const precoPelaMargem = (custo: Valor, margem: number): string | null => {
  const c = partes(custo);
  return c > 0 && margem < 100 ? emReais((c * UM) / (100 * UM - Math.round(margem * UM))) : null;
};

/** A package's new price, with the discount that it has today against its units bought singly. */
export const apresentacaoAcompanhando = (novo: string, hoje: Valor, pacoteHoje: Valor, fator: Valor): string => {
  const [unidade, pacote] = [centavos(hoje ?? ''), centavos(pacoteHoje ?? '')];
  const unidades = partes(fator) > 0 ? partes(fator) : UM;
  const exato = unidade > 0 && pacote > 0 ? (centavos(novo) * pacote) / unidade : (centavos(novo) * unidades) / UM;
  return deCentavos(Math.round(exato));
};

/** Signs that a new price was mistyped: less than half of today's, or below the cost. */
export const quedaSuspeita = (novo: string, hoje: Valor, custo: Valor) => ({
  grande: 2 * partes(novo) < partes(hoje),
  abaixoDoCusto: partes(novo) < partes(custo),
});

/** A percentage with one decimal, halves upward: "33,8%". */
export const pct = (valor: number): string => `${umaCasa(valor)}%`;

/** A percentage for a form field, which stays empty where there is no figure. */
export const campoPct = (valor: number): string => (Number.isNaN(valor) ? '' : umaCasa(valor));

/**
 * Moves the decimal point in the text: a multiplication by ten could miss the exact half, for binary fractions are not
 * exact.
 */
const umaCasa = (valor: number): string => {
  const decimos = Math.round(Number(`${valor.toFixed(6)}e1`));
  return comVirgula((decimos / 10).toFixed(1));
};

/** A percentage with its sign, as a change is told. */
export const pctComSinal = (valor: number): string => (valor > 0 ? `+${pct(valor)}` : pct(valor));
