/*
 * Checks the day arithmetic behind the reports: ranges counted from today, typed dates, the label
 * of a range and the taps in the calendar. The clock is always passed in, so the results do not
 * depend on the day of the run.
 */
import { expect, test } from 'vitest';
import type { Dia } from '../../kit/dia';
import { lerIntervalo, periodoDias, periodoFluxo, periodoResumo } from './periodo';
import { type Calendario, escolhaCalendario, mudarMes, tocarDia } from './resumo/calendario';
import { rotuloPeriodo } from './resumo/resumo-visoes';

/**
 * Without a zone the text is read as local time. At 21:30 the UTC date is already the next day in
 * a zone such as UTC-3, so a range built from UTC would show.
 */
const em = (dia: string) => new Date(`${dia}T21:30`);

test("ranges count from the device's own day, over months and years", () => {
  // Today is the seventh day, so the start lies 6 days back, across the end of a 28-day February.
  expect(periodoDias(7, em('2026-03-03'))).toEqual({ from: '2026-02-25', to: '2026-03-03' });
  expect(periodoFluxo('ONTEM', em('2027-01-01'))).toEqual({ de: '2026-12-31', ate: '2026-12-31' });
  expect(periodoFluxo('15', em('2027-01-10'))).toEqual({ de: '2026-12-27', ate: '2027-01-10' });
  // The month ends today, but for the summary.
  expect(periodoFluxo('MES', em('2026-02-20'))).toEqual({ de: '2026-02-01', ate: '2026-02-20' });
  expect(periodoResumo('MES', em('2026-02-20'))).toEqual({ de: '2026-02-01', ate: '2026-02-28' });
});

// The third pair is well formed and in order, so only the check of the date itself can refuse the
// year 0026.
test.each([
  ['2026-10-31', '2026-10-31', true],
  ['2026-10-31', '2026-10-30', false],
  ['0026-10-01', '2026-10-30', false],
  ['', '2026-10-30', false],
])('typed dates %s to %s: %s', (de, ate, vale) => expect(lerIntervalo(de, ate) !== null).toBe(vale));

// Both ends count: 31 + 28 = 59 days, and 17 in December + 14 in January = 31.
test.each<[Dia, Dia, string]>([
  ['2026-10-31', '2026-10-31', '31/10/2026 · sábado'],
  ['2026-10-01', '2026-10-31', '01/10 a 31/10/2026 · mês inteiro'],
  ['2026-01-01', '2026-02-28', '01/01 a 28/02/2026 · 59 dias'],
  ['2026-12-15', '2027-01-14', '15/12/2026 a 14/01/2027 · 31 dias'],
])('%s to %s reads "%s"', (de, ate, rotulo) => expect(rotuloPeriodo({ de, ate })).toBe(rotulo));

test('taps choose a start, an earlier start, an end, and begin anew', () => {
  const c: Calendario = { mes: '2026-10-01', ini: null, fim: null, erro: null };
  const depois = (dia: Dia) => {
    tocarDia(c, dia);
    return [c.ini, c.fim];
  };
  expect(escolhaCalendario(c)).toEqual({ erro: 'Toque no dia de início.' });
  expect(depois('2026-10-10')).toEqual(['2026-10-10', null]);
  expect(depois('2026-10-03')).toEqual(['2026-10-03', null]);
  // A start without an end counts as a range of one day.
  expect(escolhaCalendario(c)).toEqual({ de: '2026-10-03', ate: '2026-10-03' });
  expect(depois('2026-10-12')).toEqual(['2026-10-03', '2026-10-12']);
  expect(depois('2026-10-20')).toEqual(['2026-10-20', null]);
  expect(depois('2026-10-20')).toEqual(['2026-10-20', '2026-10-20']);

  // A year and a day at most; and no month after this one.
  expect(escolhaCalendario({ ...c, ini: '2025-10-20' })).toEqual({ de: '2025-10-20', ate: '2026-10-20' });
  // From 2025-10-20 to 2026-10-20 there are 366 days with both ends; one day earlier makes 367.
  expect(escolhaCalendario({ ...c, ini: '2025-10-19' })).toEqual({ erro: 'Escolha até 366 dias.' });
  mudarMes(c, 1, em('2026-10-31'));
  expect(c.mes).toBe('2026-10-01');
  // Going back and forward again shows that the stop lies at the current month, not at every step
  // forward.
  mudarMes(c, -1, em('2026-10-31'));
  mudarMes(c, 1, em('2026-10-31'));
  expect(c.mes).toBe('2026-10-01');
});
