/** Money is whole cents inside the store and decimal text on the wire: 1690 is "16.90". */
export const decimal = (centavos: number): string => {
  const digitos = String(Math.abs(centavos)).padStart(3, '0');
  return `${centavos < 0 ? '-' : ''}${digitos.slice(0, -2)}.${digitos.slice(-2)}`;
};

export const decimalOuNada = (centavos: number | null) => (centavos === null ? null : decimal(centavos));

/** Cents of a decimal text; null for anything else. */
export const centavos = (valor: unknown): number | null =>
  typeof valor === 'string' && /^-?\d{1,12}(\.\d{1,2})?$/.test(valor) ? Math.round(Number(valor) * 100) : null;
