/*
 * Pins the figures the report demos give for fixed days, so a change in their amounts or rounding
 * shows up as a different number. The demos are asked directly, with no screen: those for
 * purchases and stock are created from a clock function and answer through promises, while those
 * for the cash flow and the summary are plain functions. Many expected objects are partial:
 * toMatchObject ignores fields that are not named, but an array inside it must have the exact
 * length, with {} for an element whose content does not matter.
 */
import { expect, test, vi } from 'vitest';
import type { Dia } from '../../kit/dia';
import { fluxoCaixaDemo } from './fluxo/demonstracao';
import { fluxoDiretoDemo } from './fluxo/demonstracao-direto';
import { criarKardexDemo } from './kardex/demonstracao';
import { criarPedidosComprasDemo } from './pedidos/demonstracao';
import { resumoPeriodoDemo } from './resumo/demonstracao';

// Vitest hoists this call above the imports, so modules loaded by them already get an espera that
// resolves at once.
vi.mock('../../kit/espera', () => ({ espera: async () => {} }));

/**
 * Without an offset the text is read as local time, so it is the 19th in whatever zone the tests
 * run.
 */
const agora = () => new Date('2026-10-19T15:00');
const HOJE = { from: '2026-10-19', to: '2026-10-19' } as const;
/**
 * Seven days with both ends counted, the last being HOJE.
 */
const SEMANA = { from: '2026-10-13', to: '2026-10-19' } as const;

test('purchase requests are counted by period, and two spellings of a name are one product', async () => {
  const porta = criarPedidosComprasDemo(agora);
  const pedidos = async (consulta: Parameters<typeof porta.lista>[0]) => {
    const { items, totals } = await porta.lista(consulta);
    return { totals, primeiros: items.slice(0, 5).map(g => [g.name, g.requests, g.quantity]) };
  };
  expect(await pedidos(SEMANA)).toEqual({
    totals: { requests: 43, groups: 10, unlinked: 4 },
    primeiros: [
      ['CARVÃO VEGETAL 3KG', 9, '14'],
      ['LEITE EM PÓ 380 G', 7, '7'],
      ['AZEITE DE OLIVA 500ML', 6, '6'],
      ['PILHA ALCALINA AAA', 5, '8'],
      ['ÁGUA MINERAL SEM GÁS 1,5L', 4, '21'],
    ],
  });
  // Only today's requests are counted, but the groups with older open ones are still listed.
  expect((await pedidos(HOJE)).totals).toEqual({ requests: 8, groups: 10, unlinked: 4 });
  // The order of the next calls matters because they share one porta: attending closes the 9 open
  // requests, so discarding then finds nothing open, yet the group still lists its 9 entries.
  const carvao = 'p:demo-p-carvao';
  expect(await porta.atender(carvao)).toEqual({ ok: true, data: { closed: 9 } });
  expect(await porta.descartar(carvao, 'x')).toMatchObject({ codigo: 'NOTHING_OPEN' });
  expect(await porta.grupo(carvao)).toMatchObject({ openTotal: 0, quantity: '0', entries: { length: 9 } });
  expect((await pedidos({ ...SEMANA, onlyUnlinked: true })).totals.groups).toBe(4);
});

test('a statement carries its balance from before the period to the end of it', async () => {
  const porta = criarKardexDemo(agora);
  const arroz = (de: Dia, ate: Dia) => porta.produto('demo-kx-arroz', { from: de, to: ate });
  const semana = await arroz(SEMANA.from, SEMANA.to);
  expect(semana).toMatchObject({ initial: '100.000', inflow: '2.000', outflow: '13.000', final: '89.000' });
  // From 100 the steps are −3, −5, +2, −4 and −1: 13 out, 2 in, 89 left.
  expect(semana.entries.map(e => e.balance)).toEqual(['97.000', '92.000', '94.000', '90.000', '89.000']);
  // Ending on the 17th, the statement stops at 94, while systemOnHand stays at 89, the balance
  // after the later −4 and −1.
  expect(await arroz('2026-10-09', '2026-10-17')).toMatchObject({ final: '94.000', systemOnHand: '89.000' });
  const achar = async (q: string) => (await porta.lista({ ...SEMANA, q })).items.map(p => p.sku);
  expect([await achar('feijao'), await achar('0001'), await achar('355')]).toEqual([
    ['000102'],
    ['000101', '000102'],
    ['000355'],
  ]);
});

test('the ladder of one day, of a week and of one register', () => {
  expect(fluxoCaixaDemo(HOJE)).toMatchObject({
    summary: { otherSales: '1188.50', cashTotal: '2313.70', total: '4082.20', grandTotal: '3157.20' },
    totals: { sessions: 2, salesCount: 65 },
  });
  expect(fluxoCaixaDemo(SEMANA)).toMatchObject({
    summary: { grandTotal: '22100.40' },
    blocks: [{ openSessions: 0 }, {}],
  });
  expect(fluxoCaixaDemo({ ...HOJE, stationIds: ['demo-cx-2'] }).summary?.grandTotal).toBe('1337.40');
});

test('money that moved: one day, fifteen different days, and one cashier without the store’s finance', () => {
  // In cents, 3170000 came in, and 15000 of refunds plus 858000 of bills went out, which leaves
  // 2297000.
  expect(fluxoDiretoDemo(HOJE).direct).toMatchObject({
    entries: { total: '31700.00', fee: '241.50' },
    outflows: { total: '8730.00', expenses: '2580.00' },
    result: '22970.00',
    link: { sold: '33000.00' },
    drawer: { expected: '3670.00', difference: '-10.00' },
  });
  const { direct } = fluxoDiretoDemo({ from: '2026-10-05', to: '2026-10-19' });
  const dia = (date: Dia) => direct.days.find(d => d.date === date)?.result;
  expect([dia('2026-10-07'), dia('2026-10-17'), direct.outflows.bills, direct.drawer.difference]).toEqual([
    '-12827.00',
    '-6518.00',
    '128700.00',
    '-144.00',
  ]);
  // A single cashier is a filter, so bills turn null instead of zero, and the refund at another
  // register drops out.
  expect(fluxoDiretoDemo({ ...HOJE, operatorIds: ['u-davi'] }).direct).toMatchObject({
    finance: 'FILTER',
    entries: { fee: '69.00', finance: null },
    outflows: { total: '0.00', bills: null },
    result: '8400.00',
    bills: null,
  });
  expect(fluxoDiretoDemo({ from: '2026-01-01', to: '2026-12-19' }).direct.days).toHaveLength(62);
});

test('a summary counts only the days up to today', () => {
  const resumo = (from: Dia, to: Dia) => resumoPeriodoDemo({ from, to }, agora());
  expect(resumo('2026-10-10', '2026-10-10')).toMatchObject({
    sales: { count: 290, net: '15310.41', averageTicket: '52.79' },
    grossProfit: {
      margin: '4302.33',
      marginPct: 28.38,
      withoutCost: { products: 3, items: [{ net: '50.23' }, {}, {}] },
    },
    result: '3102.33',
  });
  expect(resumo('2026-10-01', '2026-10-31').sales).toEqual(resumo('2026-10-01', '2026-10-19').sales);
  // With no day to count, sums are zero, but the margin and the result are null: unknown, not
  // zero.
  expect(resumo('2026-10-20', '2026-10-31')).toMatchObject({
    sales: { count: 0, averageTicket: '0' },
    grossProfit: { margin: null, marginPct: null },
    outflows: { total: '0.00' },
    result: null,
  });
});
