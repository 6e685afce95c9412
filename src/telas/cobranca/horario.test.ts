/*
 * Pins down the collection hours with fixed local times on both sides of opening and closing, on a
 * Sunday and on holidays, then checks the sentence built from such a result. The instants carry
 * their own offset, so the outcome does not hang on the time zone of the machine.
 */
import { expect, test } from 'vitest';
import { somarDias } from '../../kit/dia';
import { fraseForaDoHorario, horarioDeCobranca } from './horario';

/**
 * `2026-10-23T18:00` becomes 22:00 UTC, which must come back as minute 1080 of the local day, the
 * first one outside the window.
 */
const em = (local: string) => horarioDeCobranca(Date.parse(`${local}-04:00`));

test.each<[string, string | null, string | null]>([
  ['2026-10-23T17:59', null, null],
  ['2026-10-23T18:00', 'FORA_DO_HORARIO', 'segunda 26/10 às 8h'],
  ['2026-10-26T07:59', 'FORA_DO_HORARIO', 'hoje 26/10 às 8h'],
  ['2026-10-25T10:00', 'DOMINGO', 'amanhã 26/10 às 8h'],
  // On a holiday the answer names the next working day, also before the hour at which a working day begins.
  ['2026-10-24T07:30', 'FERIADO', 'segunda 26/10 às 8h'],
  // Saturdays end at noon; Monday is a holiday.
  ['2026-10-31T11:59', null, null],
  ['2026-10-31T12:00', 'FORA_DO_HORARIO', 'terça 03/11 às 8h'],
  ['2026-12-24T19:00', 'FORA_DO_HORARIO', 'sábado 26/12 às 8h'],
])('%s in Manaus: %s, next %s', (local, motivo, proximoTexto) => {
  expect(em(local)).toMatchObject({ permitido: !motivo, motivo, proximoTexto });
});

test('the collector reads why, and until when', () => {
  expect(fraseForaDoHorario(em('2026-10-24T09:00'))).toBe(
    'Cobrança só de segunda a sexta, das 8h às 18h, e sábado até 12h (Lei AM 4.644/2018): hoje é feriado (Aniversário de Manaus). Próximo horário: segunda 26/10 às 8h.',
  );
  // The search looks at today and the 60 days after it. These 61 closed days fill that range, so
  // there is no next opening and the sentence must end with the reason.
  const recesso = Array.from({ length: 61 }, (_, i) => ({ data: somarDias('2026-10-26', i), nome: 'Recesso' }));
  const parada = horarioDeCobranca(Date.parse('2026-10-26T12:00-04:00'), recesso);
  expect(fraseForaDoHorario(parada)).toMatch(/hoje é feriado \(Recesso\)\.$/);
  expect(fraseForaDoHorario(em('2026-10-23T09:00'))).toBe('');
});
