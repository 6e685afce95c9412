/*
 * Drives the debt reader with a clock and an answer that the test changes by hand, to pin down who
 * counts as a debtor and when a new reading is made.
 */
import { expect, test } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import type { CarteiraDeCobranca } from '../cobranca/contrato';
import { criarDevedores } from './devedores';

/**
 * Ids follow the position of the amounts: c0 gets the first and c1 the second. The total stays at
 * 0.00 because the reader looks at the items alone.
 */
const carteira = (...overdue: string[]): CarteiraDeCobranca => ({
  collector: { userId: 'iracema', displayName: 'Iracema' },
  today: '2026-01-05',
  items: overdue.map((vencido, i) => ({
    customerId: `c${i}`,
    fiscalEstablishmentId: 'matriz',
    name: '',
    district: null,
    address: { street: null, number: null, geo: null },
    situation: 'A_VISITAR',
    returnOn: null,
    open: '90.00',
    overdue: vencido,
    overdueDaysMax: 0,
    nextDueDate: null,
    blocked: false,
  })),
  totals: { customers: overdue.length, overdue: '0.00' },
});

test('only overdue debts count, and they are read at most once a minute', async () => {
  let hora = 0;
  let lida = carteira('0.00', '0.01');
  const casca = contextoDeTeste();
  const devedores = criarDevedores({
    ...casca,
    agora: () => new Date(hora),
    carteira: async () => ({ carteira: async () => lida }),
  });
  const devem = () => ['c0', 'c1'].filter(devedores.deve);

  await devedores.ler();
  expect(devem()).toEqual(['c1']);
  lida = carteira('5.00');
  // Still inside the minute that began at 0, so the changed answer must go unseen.
  hora = 59_000;
  await devedores.ler();
  expect(devem()).toEqual(['c1']);

  // At exactly 60 000 ms the age is no longer below the limit, and the store is read again.
  hora = 60_000;
  await devedores.ler();
  expect(devem()).toEqual(['c0']);
});
