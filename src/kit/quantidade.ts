import { esc, html, type Marcacao } from './marcacao';

/** Quantities are exact to the thousandth; binary fractions must not leave a trace in a sum. */
export const milesimos = (n: number): number => Math.round(n * 1000) / 1000;

/** A quantity as people read it: 1.234,5. */
export const quantidade = (n: number): string => {
  const [inteiro = '', fracao] = String(milesimos(n)).split('.');
  const milhares = inteiro.replace(/\B(?=(\d{3})+$)/g, '.');
  return fracao ? `${milhares},${fracao}` : milhares;
};

/** A decimal text as people here write it: 2,5 for 2.5. */
export const comVirgula = (decimal: string): string => decimal.replace('.', ',');

/** A number as a field shows it, with a comma and no thousands point: it must read back as the same number. */
export const textoDoCampo = (n: number): string => comVirgula(String(n));

/** A typed quantity, with a comma or a point; NaN for anything else. */
export const lerQuantidade = (texto: string): number => {
  const valor = texto.trim().replace(',', '.');
  return /^(\d+\.?\d*|\.\d+)$/.test(valor) ? Number(valor) : Number.NaN;
};

/** "1.000" is a thousand to some people and one to others: the app asks instead of guessing. */
export const pontoAmbiguo = (texto: string): boolean => /^[1-9]\d{0,2}\.\d{3}$/.test(texto.trim());
export const pontoConfunde = (texto: string): string => {
  const numero = texto.trim();
  return `O ponto de ${numero} confunde. Escreva ${numero.replace('.', '')} ou ${comVirgula(numero)}.`;
};

export const plural = (n: number, um: Marcacao, varios = html`${um}s`): Marcacao =>
  html`${esc(quantidade(n))} ${n === 1 ? um : varios}`;

/** A quantity as the store wrote it, in the form that people read; what is no number stays as it came. */
export const qtd = (texto: string): Marcacao => {
  const n = texto.trim() ? Number(texto) : Number.NaN;
  return esc(Number.isFinite(n) ? quantidade(n) : texto);
};
