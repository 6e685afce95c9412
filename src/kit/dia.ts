export const doisDigitos = (n: number) => String(n).padStart(2, '0');

/** The device's own calendar day of an instant, as 2026-03-07. */
export const diaLocal = (instante: Date): string =>
  `${instante.getFullYear()}-${doisDigitos(instante.getMonth() + 1)}-${doisDigitos(instante.getDate())}`;

/** A calendar day belongs to no time zone, so its text is turned around and never becomes an instant. */
export const diaBR = (dia: string): string => `${dia.slice(8, 10)}/${dia.slice(5, 7)}/${dia.slice(0, 4)}`;

/** The stamp of a document: the device's own date and time, as 07/03/2026 14:05. */
export const dataHora = (instante: Date | string): string => {
  const d = new Date(instante);
  return `${diaBR(diaLocal(d))} ${doisDigitos(d.getHours())}:${doisDigitos(d.getMinutes())}`;
};
