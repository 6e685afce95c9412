import { centavos, decimal } from '../dinheiro.ts';

/*
 * The store reckons with whole numbers only, because binary fractions could be wrong by a cent. Percentages are in
 * hundredths of a percent.
 */

const TUDO = 100_00;

/** The price that a rule gives, in cents; null where it gives none. */
export const precoPelaRegra = (kind: unknown, value: unknown, de: number, custo: number | null): number | null => {
  const v = centavos(value);
  if (v === null || v < 0) return null;
  switch (kind) {
    case 'PERCENTUAL':
      // Half a cent is rounded up.
      return v > 0 && v < TUDO ? Math.floor((de * (TUDO - v) * 2 + TUDO) / (TUDO * 2)) : null;
    case 'VALOR_MENOS':
      return v > 0 ? de - v : null;
    case 'PRECO_FINAL':
      return v > 0 ? v : null;
    case 'MARGEM_MINIMA':
      return custo && v < TUDO ? Math.floor((custo * TUDO) / (TUDO - v)) : null;
    default:
      return null;
  }
};

/** A percentage as text, cut after two decimals. */
const parte = (quanto: number, deQuanto: number) => decimal(Math.trunc((quanto * TUDO) / deQuanto));

export const margem = (venda: number, custo: number | null) => (custo === null ? null : parte(venda - custo, venda));
export const markup = (venda: number, custo: number | null) => (custo ? parte(venda - custo, custo) : null);

/** The discount that may be advertised: whole percents, null below one. */
export const anunciado = (de: number, por: number): number | null => Math.floor(((de - por) * 100) / de) || null;
