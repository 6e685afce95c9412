/**
 * A calendar day as the store writes it: 2026-03-07. It belongs to no time zone, so it never becomes an
 * instant of this device, which may show the day before. Records name their days so, and what takes an
 * instant refuses them.
 */
export type Dia = `${number}-${number}-${number}`;

/** The type of a parameter that takes an instant and refuses a day. */
export type Instante<T> = T extends Dia ? never : T;

const DIA_MS = 86_400_000;

export const doisDigitos = (n: number) => String(n).padStart(2, '0');

/** Writes a day. An instant that cannot be read becomes NaN, and must not keep its whole screen from being drawn. */
const escrever = (ano: number, mes: number, dia: number) => `${ano}-${doisDigitos(mes + 1)}-${doisDigitos(dia)}` as Dia;

/** The day of an instant in UTC, where every day has 24 hours: it has no summer time. */
export const doUTC = (ms: number): Dia => {
  const d = new Date(ms);
  return escrever(d.getUTCFullYear(), d.getUTCMonth(), d.getUTCDate());
};

/** The device's own calendar day of an instant. */
export const diaLocal = (instante: Date): Dia =>
  escrever(instante.getFullYear(), instante.getMonth(), instante.getDate());

/**
 * Whether a date field holds a real day. A year typed as "26" arrives as 0026, and no day that a store writes down lies
 * before 2000.
 */
export const dataValida = (texto: string): texto is Dia =>
  // Some browsers read 30 February as 2 March, others as no day.
  /^[2-9]\d{3}-\d\d-\d\d$/.test(texto) && doUTC(Date.parse(texto)) === texto;

/** The stores' own time, whatever the device's zone: Manaus, all year. */
export const OFFSET_MIN = -240;

/** A date whose UTC fields say what the clock at the stores says. */
export const relogioDaLoja = (instante: number): Date => new Date(instante + OFFSET_MIN * 60_000);

export const diaNaLoja = (instante: number): Dia => doUTC(relogioDaLoja(instante).getTime());

/** The time of day at the stores, as 14:05. */
export const horaNaLoja = (instante: number): string => {
  const d = relogioDaLoja(instante);
  return `${doisDigitos(d.getUTCHours())}:${doisDigitos(d.getUTCMinutes())}`;
};

export const somarDias = (dia: Dia, dias: number): Dia => doUTC(Date.parse(dia) + dias * DIA_MS);

/** How many days lie between two days; negative when `ate` lies before `de`. */
export const diasEntre = (de: Dia, ate: Dia): number => (Date.parse(ate) - Date.parse(de)) / DIA_MS;

/** The last day of the month, or of the one that lies so many months away. */
export const fimDoMes = (dia: Dia, meses = 0): Dia => {
  const d = new Date(dia);
  return doUTC(Date.UTC(d.getUTCFullYear(), d.getUTCMonth() + meses + 1, 0));
};

export const inicioDoMes = (dia: Dia): Dia => somarDias(fimDoMes(dia, -1), 1);

/**
 * The same day of another month, or its last. A series counts each time from its first day:
 * 31 January, 28 February, 31 March.
 */
export const somarMeses = (dia: Dia, meses: number): Dia => {
  const fim = fimDoMes(dia, meses);
  return somarDias(fim, Math.min(0, Number(dia.slice(8)) - Number(fim.slice(8))));
};

/** The number of the weekday, from 0 for Sunday. */
export const diaDaSemana = (dia: Dia): number => new Date(dia).getUTCDay();

const SEMANA = ['domingo', 'segunda', 'terça', 'quarta', 'quinta', 'sexta', 'sábado'];
export const nomeDaSemana = (dia: Dia): string => SEMANA[diaDaSemana(dia)] ?? '';

export const diaBR = (dia: Dia): string => `${dia.slice(8, 10)}/${dia.slice(5, 7)}/${dia.slice(0, 4)}`;

/** The stamp of a document: the device's own date and time, as 07/03/2026 14:05. */
export const dataHora = <T extends Date | string>(instante: Instante<T>): string => {
  const d = new Date(instante);
  return `${diaBR(diaLocal(d))} ${doisDigitos(d.getHours())}:${doisDigitos(d.getMinutes())}`;
};
