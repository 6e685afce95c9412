/*
 * Tests the arithmetic on calendar days under a fixed device time zone, so that a mix-up of UTC
 * and local time shows in the results. Days are counted in UTC; only the device's own day of an
 * instant depends on the stubbed zone.
 */
import { afterAll, expect, test, vi } from 'vitest';
import {
  type Dia,
  dataValida,
  diaLocal,
  diasEntre,
  fimDoMes,
  inicioDoMes,
  nomeDaSemana,
  somarDias,
  somarMeses,
} from './dia';
import { ddmm, ddmmDoDia } from './visoes';

// West of Greenwich, and with a summer time in 2018.
vi.stubEnv('TZ', 'America/Sao_Paulo');
afterAll(() => vi.unstubAllEnvs());

test('in a monthly series 31 March follows 28 February, for each day counts from the first', () => {
  // For n = 1 the month ends on the 28th and min(0, 31 − 28) = 0 leaves it there; a shorter first
  // day would step back from the end.
  const serie = (primeiro: Dia) => [-1, 0, 1, 2, 3, 12].map(n => somarMeses(primeiro, n));
  expect(serie('2026-01-31')).toEqual([
    '2025-12-31',
    '2026-01-31',
    '2026-02-28',
    '2026-03-31',
    '2026-04-30',
    '2027-01-31',
  ]);
  expect(serie('2028-01-31')[2]).toBe('2028-02-29');
  expect([fimDoMes('2026-01-10', -1), inicioDoMes('2026-01-31')]).toEqual(['2025-12-31', '2026-01-01']);
});

test('days are counted over months, leap years and the nights in which clocks change', () => {
  expect(somarDias('2028-02-28', 2)).toBe('2028-03-01');
  expect(somarDias('2026-01-01', -1)).toBe('2025-12-31');
  // Local midnights lie only 47 hours apart here; parsed as UTC the days are 48 hours apart,
  // exactly 2.
  expect(diasEntre('2018-11-03', '2018-11-05')).toBe(2);
  expect(diasEntre('2026-10-31', '2026-10-25')).toBe(-6);
  expect(nomeDaSemana('2026-10-31')).toBe('sábado');
});

test.each([
  ['2026-02-28', true],
  ['2026-02-30', false],
  ['2026-13-01', false],
  ['0026-12-01', false],
  ['1999-12-31', false],
  ['2026-3-7', false],
  ['', false],
])('whether "%s" is a day: %s', (texto, vale) => expect(dataValida(texto)).toBe(vale));

test('a calendar day is shown as it is written, never as an instant of this device', () => {
  expect(ddmmDoDia('2026-03-07')).toBe('07/03');
  // @ts-expect-error this shows the day before
  expect(ddmm('2026-03-07')).toBe('06/03');
  // 02:59 UTC is 23:59 of the previous day in São Paulo, three hours behind.
  expect(diaLocal(new Date('2026-03-07T02:59Z'))).toBe('2026-03-06');
  // One bad record must not keep its screen from being drawn.
  expect(() => ddmm('')).not.toThrow();
});
