/** Quantities are exact to the thousandth; binary fractions must not leave a trace in a sum. */
export const milesimos = (n: number): number => Math.round(n * 1000) / 1000;

/** A quantity as people read it: 1.234,5. */
export const quantidade = (n: number): string => {
  const [inteiro = '', fracao] = String(milesimos(n)).split('.');
  const milhares = inteiro.replace(/\B(?=(\d{3})+$)/g, '.');
  return fracao ? `${milhares},${fracao}` : milhares;
};
