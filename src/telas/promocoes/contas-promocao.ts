import type { RegraDaPromocao } from './contrato';

export { deCentavos as decCent } from '../../kit/dinheiro';

/*
 * The money of a promotion, in whole cents. The store works it out too, and its figures count: each of these
 * rounds as the store does, on purpose in its own way, so none is built on another one's rounding.
 */

/** Cents of a decimal text; half a cent goes away from zero. */
export const cent = (valor: string | null | undefined): number | null => {
  if (!valor) return null;
  const n = Number(valor);
  // What a fraction in binary lacks: 1.005 is 101 cents.
  return Number.isFinite(n) ? Math.floor(n * 100 + 1e-7 * Math.sign(n) + 0.5) : null;
};

/** The price that leaves this margin, at the most: cut, never rounded up. Null from 100% on. */
export const vendaPorMargem = (custoC: number, margem: number): number | null => {
  const m = Math.floor(margem * 100 + 0.5);
  return m >= 10_000 ? null : Math.trunc((custoC * 10_000) / (10_000 - m));
};

/** The price that a rule gives, or why it gives none. */
export type PrecoDaRegra = { porC: number; motivo: null } | { porC: null; motivo: string };

const preco = (porC: number): PrecoDaRegra => ({ porC, motivo: null });
const recusar = (motivo: string): PrecoDaRegra => ({ porC: null, motivo });

/** It may lie at or above today's price, or be zero and less: what that means is for the caller to say. */
export const precoDaRegra = ({ kind, value }: RegraDaPromocao, deC: number, custoC: number | null): PrecoDaRegra => {
  const v = Number(value);
  if (!Number.isFinite(v) || v < 0) return recusar('Valor da regra inválido.');
  const c = cent(value) ?? 0;
  switch (kind) {
    case 'PERCENTUAL':
      if (v <= 0 || v >= 100) return recusar('O percentual vai de 0,01 a 99,99%.');
      return preco(Math.floor((deC * (100 - v)) / 100 + 0.5));
    case 'VALOR_MENOS':
      return c > 0 ? preco(deC - c) : recusar('Digite quanto a menos (ex.: 1,00).');
    case 'PRECO_FINAL':
      return c > 0 ? preco(c) : recusar('Digite o preço final (ex.: 4,99).');
    case 'MARGEM_MINIMA': {
      if (custoC === null || custoC <= 0) return recusar('Sem custo na ficha: a margem mínima precisa do custo.');
      if (v >= 100) return recusar('A margem vai de 0 a 99,99%.');
      const porC = vendaPorMargem(custoC, v);
      return porC === null ? recusar('Margem inválida.') : preco(porC);
    }
  }
};

/** What may be advertised: whole percents, never rounded up. Null for less than one. */
export const percentualAnunciado = (deC: number, porC: number): number | null => {
  if (deC <= 0 || porC >= deC) return null;
  const p = Math.floor(((deC - porC) * 100) / deC + 1e-9);
  return p >= 1 ? p : null;
};

/** Over the price, in percent with two decimals, cut towards zero. */
export const margemDe = (vendaC: number | null, custoC: number | null): number | null =>
  vendaC === null || custoC === null || vendaC <= 0 ? null : Math.trunc(((vendaC - custoC) * 10_000) / vendaC) / 100;

/** Over the cost. */
export const markupDe = (vendaC: number | null, custoC: number | null): number | null =>
  vendaC === null || custoC === null || custoC <= 0 ? null : Math.trunc(((vendaC - custoC) * 10_000) / custoC) / 100;

export const textoPct = (n: number | null): string | null => (n === null ? null : n.toFixed(2));
