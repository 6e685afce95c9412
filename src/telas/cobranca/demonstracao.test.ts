/*
 * Drives the demo's port through its own methods, with a fixed clock and a network that a test can
 * switch off. `abrir` builds a new port for each test, so balances, receipts and numbers start
 * afresh. Customers are addressed by their place in the portfolio, counted from 1. Within a test
 * the order of calls matters, since each receipt changes what the next one meets.
 */
import { expect, test, vi } from 'vitest';
import type { EntradaDoRecebimento, FichaDeCobranca } from './contrato';
import { criarCobrancaDemonstracao, type OpcoesDaCobrancaDemo } from './demonstracao';
import { parcelasDaFicha } from './somas';

// Without this each call would really wait as long as the demo pretends the store takes.
vi.mock('../../kit/espera', () => ({ espera: async () => {} }));

const abrir = async (opcoes: Partial<OpcoesDaCobrancaDemo> = {}) => {
  // An object, not a plain boolean, so that a test can change it after the port has been built.
  const rede = { online: true };
  // A time without an offset is read as local time, so the day is 10 March in whatever time zone
  // the tests run.
  const agora = () => new Date('2026-03-10T12:00:00');
  const porta = criarCobrancaDemonstracao(agora, { cobrador: 'Otávio', online: () => rede.online, ...opcoes });
  const { items } = await porta.carteira();
  const ficha = async (n: number): Promise<FichaDeCobranca> => {
    const r = await porta.ficha(items[n - 1]?.customerId ?? '');
    if (!r.ok) throw new Error(r.motivo);
    return r.data;
  };
  // In cents, rounded because adding decimal amounts as floating-point numbers can miss the exact
  // cent.
  const devido = async (n: number) =>
    parcelasDaFicha(await ficha(n)).map(p => Math.round(100 * (Number(p.open) + Number(p.fine) + Number(p.interest))));
  /** Receives the first instalment of customer `n`, unless the test wants something else. */
  const receber = async (n: number, outro: Partial<EntradaDoRecebimento> = {}) => {
    const [p] = parcelasDaFicha(await ficha(n));
    if (!p) throw new Error('nada em aberto');
    const amount = (((await devido(n))[0] ?? 0) / 100).toFixed(2);
    return porta.receber({
      dayId: 'dia-1',
      customerId: items[n - 1]?.customerId ?? '',
      customerName: '',
      fiscalEstablishmentId: 'demo-fe-01',
      today: '2026-03-10',
      lines: [{ ...p, amount, reference: null, fees: '0.00' }],
      method: 'CASH',
      amount,
      tendered: null,
      reference: null,
      openBefore: '0.00',
      geo: null,
      ...outro,
    });
  };
  return { porta, rede, devido, receber };
};

test('the portfolio owes what it should, with fine and interest floored to the cent', async () => {
  const { porta, devido, receber } = await abrir();
  const { items, totals } = await porta.carteira();
  expect(totals).toEqual({ customers: 6, overdue: '3511.90' });
  expect(items.reduce((s, i) => s + Number(i.open), 0)).toBeCloseTo(5243.8);
  // 441.90 at 4 days late: fine 8.838 becomes 8.83, interest 0.5892 becomes 0.58, together 451.31.
  expect([await devido(1), await devido(2), await devido(3)]).toEqual([
    [459_90, 451_31, 450_00, 441_90],
    [1339_86],
    [240_00, 240_00],
  ]);
  expect(await receber(1)).toMatchObject({ codigo: 'DAY_NOT_OPEN' });
});

test('cash up to the limit, with its change; above it only Pix', async () => {
  const { porta, receber } = await abrir();
  await porta.abrirDia([]);
  expect(await receber(1, { tendered: '400.00' })).toMatchObject({ motivo: 'O valor entregue é menor que o total.' });
  // 1400.00 less 1339.86 leaves 60.14. The number is the first one, as the refused try before it
  // used none.
  expect(await receber(2, { tendered: '1400.00' })).toMatchObject({ data: { number: 'COB-000001', change: '60.14' } });
  // 1339.86 in hand plus 240.00 would make 1579.86.
  expect(await receber(3)).toMatchObject({ codigo: 'CASH_LIMIT_REACHED', motivo: /\(R\$ 1\.500,00\)/ });
  expect(await receber(3, { method: 'PIX' })).toMatchObject({ ok: true });
  expect(await receber(6)).toMatchObject({ codigo: 'APPROVAL_REQUIRED' });
});

test('a receipt made without a network gets its number when there is one; only then the accounts close', async () => {
  const { porta, rede, receber } = await abrir();
  await porta.abrirDia([]);
  rede.online = false;
  expect(await receber(1)).toMatchObject({
    data: { number: 'PROV-0001', pending: true, lines: [{ fine: '9.00', interest: '0.90', principal: '450.00' }] },
  });
  // This refusal must leave the day open, or the same call could not succeed below.
  expect(await porta.prestarContas('dia-1', '459.90', null)).toMatchObject({ codigo: 'STORE_OFFLINE' });
  rede.online = true;
  expect(await porta.dia()).toMatchObject({ pendingSync: 0, receipts: [{ number: 'COB-000001' }] });
  expect(await porta.prestarContas('dia-1', '459.90', null)).toMatchObject({
    data: { dia: { open: [], cashInHands: '459.90' } },
  });
});

test('the month has what was counted before today, and yesterday waits for its accounts', async () => {
  const { porta } = await abrir({ diaAnteriorAberto: true });
  const mes = await porta.mes('2026-03');
  // 3% of 2800.00 and of 3500.00. The history's entry for the 9th drops out because the port has a
  // day of its own on that date.
  expect(mes.commission).toEqual({ paid: '84.00', pending: '105.00' });
  expect(mes.days.map(d => `${d.date} ${d.status}`)).toEqual([
    '2026-03-09 OPEN',
    '2026-03-05 SETTLED',
    '2026-03-02 SETTLED',
  ]);
  expect((await porta.mes('2026-04')).days).toEqual([]);
  expect(await porta.abrirDia([])).toMatchObject({ motivo: /^O dia de 09\/03 ainda está aberto/ });
});
