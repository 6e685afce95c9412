import { comVirgula } from './quantidade';
import { lerDinheiro } from './reais';

/*
 * Money travels as decimal text with a point and is worked out in whole cents, never in binary fractions.
 * What people type is read by more than one rule, on purpose: the table in dinheiro.test.ts shows where
 * they differ.
 */

/** NaN for what is no amount, and so is each sum with it: an unknown value must not pass for a total. */
export const centavos = (valor: string): number => {
  const lido = lerDinheiro(valor);
  return lido ? Number(lido.centavos) * (lido.negativo ? -1 : 1) : Number.NaN;
};

export const deCentavos = (centavos: number): string => {
  const digitos = String(Math.abs(centavos)).padStart(3, '0');
  return `${centavos < 0 ? '-' : ''}${digitos.slice(0, -2)}.${digitos.slice(-2)}`;
};

/** An amount as a field shows it, without points, which not every rule reads back; empty for none. */
export const campoDinheiro = (valor: string | null | undefined): string =>
  valor ? comVirgula(deCentavos(centavos(valor))) : '';

// ---- what people type ----

/** An amount with its decimal point. Where it has a comma, its points only group thousands. */
export const comPonto = (texto: string) => (texto.includes(',') ? texto.replaceAll('.', '').replace(',', '.') : texto);

/** Prices, costs and percentages: without a comma a point is always decimal. Null for anything else. */
export const decimal = (texto: string): string | null => {
  const valor = comPonto(texto.replace(/\s/g, ''));
  return /^\d{1,7}(\.\d{1,4})?$/.test(valor) ? valor : null;
};

/**
 * As `decimal`, but without parts of a cent: no store takes them, and "1.500" would ask for R$ 1,50. A number that
 * begins with a zero is refused too: it is a code, which a scanner typed.
 */
export const valorDigitado = (texto: string): string | null => {
  const valor = decimal(texto);
  return valor !== null && !/^0\d|\.\d{3}/.test(valor) ? valor : null;
};

/** A price that may be asked for: as `valorDigitado`, but more than zero. */
export const precoDigitado = (texto: string): string | null => {
  const valor = valorDigitado(texto);
  return Number(valor) > 0 ? valor : null;
};

/** Bills and store credit, in cents: points before three digits group thousands. */
export const lerValorApp = (texto: string): number | null => {
  const limpo = texto.trim().replace(/^r\$/i, '').replace(/\s/g, '');
  const valor = /^\d{1,3}(\.\d{3})+$/.test(limpo) ? limpo.replaceAll('.', '') : comPonto(limpo);
  return /^\d{1,12}(\.\d{1,2})?$/.test(valor) ? centavos(valor) : null;
};

/**
 * A product's edit and a customer's limit: a point is decimal only before one or two last digits. Null for an empty
 * field, undefined for a wrong one.
 */
export const dinheiroContrato = (texto: string): string | null | undefined => {
  const limpo = texto.replace(/[R$\s]/g, '');
  if (!limpo) return null;
  const valor = limpo.includes(',') || /^\d+\.\d{1,2}$/.test(limpo) ? comPonto(limpo) : limpo.replaceAll('.', '');
  return /^\d{1,9}(\.\d{1,2})?$/.test(valor) ? deCentavos(centavos(valor)) : undefined;
};

/** Cash that a collector counts at the customer's door. "1.000" is refused: it could be a thousand or one. */
export const reaisNum = (texto: string): string | null => {
  const valor = comPonto(texto.replace(/\s|R\$/g, ''));
  return /^\d+(\.\d{1,2})?$/.test(valor) ? valor : null;
};
