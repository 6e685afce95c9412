/*
 * Checks how the bell words times and limits, how it reads typed limits, and that the catalogue is
 * in order. Times are built from local date parts, so the expected texts do not hang on the
 * machine's time zone.
 */
import { expect, test } from 'vitest';
import { APP_ALERT_CATALOG, type EntradaDoAlerta, entradaDoAlerta } from './catalogo';
import { chipDoLimite, diaRotulo, haQuanto, lerLimite } from './regras';

/**
 * Months count from 0, so 9 is October.
 */
const AGORA = new Date(2026, 9, 31, 20, 0);
const em = (dia: number, hora: number, minuto: number, segundo = 0) =>
  new Date(2026, 9, dia, hora, minuto, segundo).toISOString();

// Minutes are rounded: 29 seconds give 0 and read as now, 30 seconds give 1.
test.each([
  [em(31, 19, 59, 31), 'agora', 'Hoje, 31/10'],
  [em(31, 19, 59, 30), 'há 1 min', 'Hoje, 31/10'],
  [em(31, 18, 30), 'há 1 h', 'Hoje, 31/10'],
  [em(30, 19, 15), 'ontem 19:15', 'Ontem, 30/10'],
  [em(29, 9, 5), '29/10 09:05', '29/10'],
])('%s was %s', (instante, quanto, dia) => {
  expect([haQuanto(instante, AGORA), diaRotulo(instante, AGORA)]).toEqual([quanto, dia]);
});

test('minutes are minutes also past midnight', () => {
  // Under 60 minutes the calendar day is not looked at; otherwise this would read as yesterday.
  expect(haQuanto(em(31, 23, 50), new Date(2026, 10, 1, 0, 10))).toBe('há 20 min');
});

/**
 * Throws on an unknown kind, so a wrong code in a table fails by its name.
 */
const tipo = (kind: string): EntradaDoAlerta => {
  const e = entradaDoAlerta(kind);
  if (!e) throw new Error(kind);
  return e;
};

test.each([
  ['A01', '100,00', '100'],
  ['A01', ' 1.000,50 ', '1000.5'],
  ['A01', '007', '7'],
  ['A11', '0,5', '0.5'],
  ['A11', '0,4', null],
  ['A05', '73', null],
  ['A01', '12,345', null],
  ['A01', '5000000', null],
  ['A01', '-5', null],
  ['A01', '1e3', null],
  ['A01', '', null],
  ['A02', '5', null],
])('%s takes "%s" as %s', (kind, digitado, valor) => {
  expect(lerLimite(tipo(kind), digitado)).toBe(valor);
});

test.each([
  ['A01', '100000', 'acima de R$ 100.000,00'],
  ['A05', '12', 'mais de 12 h'],
  ['A10', '3', '3 por operador'],
  ['A11', '0.5', 'acima de 0,5%'],
  ['A31', '7', 'em até 7 dias'],
  ['A02', null, 'o limite de cada caixa'],
  ['A20', null, null],
])('the limit of %s at %s reads "%s"', (kind, valor, texto) => {
  expect(chipDoLimite(tipo(kind), valor)).toBe(texto);
});

test('the catalogue has each kind once, in the order of its codes', () => {
  const kinds = APP_ALERT_CATALOG.map(e => e.kind);
  expect(kinds).toHaveLength(37);
  // The set drops duplicates and the sort orders the codes as text, so a repeated or misplaced
  // kind breaks the equality.
  expect(kinds).toEqual([...new Set(kinds)].sort());
});
