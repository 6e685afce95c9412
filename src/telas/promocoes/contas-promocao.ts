import type { RegraDaPromocao } from './contrato';

export { deCentavos as decCent } from '../../kit/dinheiro';

/*
 * The prices and margins of a promotion, in whole cents. The store calculates them too, and its figures count. Each
 * function here rounds as the store does in that place. They differ on purpose, so none is built on another one.
 */

/** Decimal text in cents; half a cent is rounded away from zero. */
export const cent = (valor: string | null | undefined): number | null => {
  if (!valor) return null;
  const n = Number(valor);
  // In binary 1.005 * 100 is a little less than 100.5. The tiny extra makes it 101 cents all the same.
  return Number.isFinite(n) ? Math.floor(n * 100 + 1e-7 * Math.sign(n) + 0.5) : null;
};

/** The price that leaves this margin. Parts of a cent are cut off, never rounded up. Null from 100% on. */
export const vendaPorMargem = (custoC: number, margem: number): number | null => {
  const m = Math.floor(margem * 100 + 0.5);
  return m >= 10_000 ? null : Math.trunc((custoC * 10_000) / (10_000 - m));
};

/** The price that a rule gives, or why it gives none. */
export type PrecoDaRegra = { porC: number; motivo: null } | { porC: null; motivo: string };

const preco = (porC: number): PrecoDaRegra => ({ porC, motivo: null });
const recusar = (motivo: string): PrecoDaRegra => ({ porC: null, motivo });

/** The price may be as high as today's or higher, or zero or less: the caller decides what that means. */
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

/** The margin: profit over the price, in percent with two decimals, cut towards zero. */
export const margemDe = (vendaC: number | null, custoC: number | null): number | null =>
  vendaC === null || custoC === null || vendaC <= 0 ? null : Math.trunc(((vendaC - custoC) * 10_000) / vendaC) / 100;

/** The markup: profit over the cost, cut in the same way. */
export const markupDe = (vendaC: number | null, custoC: number | null): number | null =>
  vendaC === null || custoC === null || custoC <= 0 ? null : Math.trunc(((vendaC - custoC) * 10_000) / custoC) / 100;

export const textoPct = (n: number | null): string | null => (n === null ? null : n.toFixed(2));
