export const HORA = 3_600_000;
const DIA = 24 * HORA;

/** The calendar day at the stores, wherever the server runs. They are in Manaus, four hours behind UTC all year. */
export const diaLocal = (instante: Date): string => new Date(instante.getTime() - 4 * HORA).toISOString().slice(0, 10);

/** A day of the calendar, `dias` later. */
export const somarDias = (dia: string, dias: number): string =>
  new Date(Date.parse(dia) + dias * DIA).toISOString().slice(0, 10);

/** How many days lie between two days; negative when `ate` lies before `de`. */
export const diasEntre = (de: string, ate: string): number => (Date.parse(ate) - Date.parse(de)) / DIA;

/** The midnight that a day begins with, as an instant. */
export const meiaNoite = (dia: string): number => Date.parse(dia) + 4 * HORA;

export const horaLocal = (instante: number): string => new Date(instante - 4 * HORA).toISOString().slice(11, 16);

export const diaBR = (dia: string): string => dia.split('-').reverse().join('/');
