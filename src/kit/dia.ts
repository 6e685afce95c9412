const doisDigitos = (n: number) => String(n).padStart(2, '0');

/** The device's own calendar day of an instant, as 2026-03-07. */
export const diaLocal = (instante: Date): string =>
  `${instante.getFullYear()}-${doisDigitos(instante.getMonth() + 1)}-${doisDigitos(instante.getDate())}`;
