/*
 * Pins the rules of the bills screen with fixed days, so no result depends on the clock. The
 * tables cover the query behind each tab, the wording of due dates, the split into instalments,
 * and the way from typed fields to what is sent. Typed fields start from a valid set, and each row
 * changes only what it is about.
 */
import { expect, test } from 'vitest';
import type { Dia } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import type { AbaDasContas, CamposDaNova, CamposDoPagamento, FiltroDasContas } from './estado';
import {
  consultaContas,
  entradaNovaConta,
  entradaPagar,
  folhaNovaContaInicial,
  parcelarApp,
  quandoVence,
  totalPagar,
} from './regras';

/**
 * The last day of a month, so the filter MES begins and ends on the same day.
 */
const HOJE: Dia = '2026-10-31';

// The first row steps back over the end of February, and the last one goes from January into
// December of the year before.
test.each<[Dia, AbaDasContas, FiltroDasContas, object]>([
  ['2026-03-01', 'VENCIDAS', 'TODOS', { status: 'OPEN_ALL', to: '2026-02-28' }],
  [HOJE, 'AVENCER', 'TODOS', { status: 'OPEN_ALL', from: HOJE }],
  [HOJE, 'AVENCER', '7', { status: 'OPEN_ALL', from: HOJE, to: '2026-11-07' }],
  [HOJE, 'AVENCER', 'MES', { status: 'OPEN_ALL', from: HOJE, to: HOJE }],
  ['2026-02-10', 'PAGAS', 'MES', { status: 'SETTLED', paidFrom: '2026-02-01', paidTo: '2026-02-28' }],
  ['2026-01-10', 'PAGAS', 'MES_ANT', { status: 'SETTLED', paidFrom: '2025-12-01', paidTo: '2025-12-31' }],
])('on %s the tab %s with the filter %s asks for %j', (today, aba, filtro, consulta) =>
  expect(consultaContas({ aba, filtro }, today)).toEqual({ today, ...consulta }),
);

// The last row is more than a year ahead and still reads as a weekday, because days ahead are not
// counted out beyond tomorrow. Dates in this form compare correctly as text, which gives the
// expected `vencida`.
test.each<[Dia, string, string]>([
  ['2026-10-31', 'vence hoje · 31/10', 'hoje'],
  ['2026-10-30', 'venceu 30/10 · ontem', 'ontem'],
  ['2026-10-25', 'venceu 25/10 · há 6 dias', 'há 6 dias'],
  ['2026-11-01', 'vence 01/11 · amanhã', 'amanhã'],
  ['2027-11-04', 'vence 04/11 · quinta', 'quinta'],
])('due on %s: %s', (due, texto, relativo) =>
  expect(quandoVence(due, HOJE)).toEqual({ texto, relativo, vencida: due < HOJE }),
);

// 1000 cents in 7 give 142 each, and the last gets 1000 − 6 × 142 = 148. Five cents in 5 is the
// smallest amount that still leaves a cent for each.
test.each([
  [90_000, 3, ['300.00', '300.00', '300.00']],
  [1000, 7, ['1.42', '1.42', '1.42', '1.42', '1.42', '1.42', '1.48']],
  [5, 5, ['0.01', '0.01', '0.01', '0.01', '0.01']],
])('%d cents in %d instalments add up', (total, n, valores) => {
  const parcelas = parcelarApp(total, n, '2026-01-31');
  expect(parcelas.map(p => p.amount)).toEqual(valores);
  expect(parcelas.reduce((s, p) => s + centavos(p.amount), 0)).toBe(total);
  // March is back on the 31st, which would fail if each month were counted from the shortened
  // February date.
  expect(parcelas.slice(0, 3).map(p => p.dueDate)).toEqual(['2026-01-31', '2026-02-28', '2026-03-31']);
});

/**
 * The spaces around the name must be trimmed, and the dot in 1.234 separates thousands: it means
 * 1234 reais.
 */
const LUZ = { ...folhaNovaContaInicial(HOJE).r, nome: ' Luz ', descricao: 'Outubro', valor: '1.234' };

// The rows with two mistakes fix the order of the checks: the name comes before the description,
// and the amount before the instalments. 1e2 would be 100 as a JavaScript number but is refused,
// as only digits count.
test.each<[Partial<CamposDaNova>, boolean, string]>([
  [{ nome: ' ', descricao: '' }, false, 'Informe o fornecedor ou credor.'],
  [{ descricao: ' ' }, false, 'Diga o que é a conta (ex.: aluguel, NF 4581).'],
  [{ valor: '0,00', parcelas: '0' }, false, 'Informe o valor total.'],
  [{ parcelas: '121' }, false, 'Parcelas: de 1 a 120.'],
  [{ parcelas: '1e2' }, false, 'Parcelas: de 1 a 120.'],
  [{ vencimento: '0026-11-10' }, false, 'Informe o primeiro vencimento (dia/mês/ano).'],
  [{ valor: '0,02', parcelas: '3' }, false, 'O valor é pequeno demais para tantas parcelas.'],
  [{ parcelas: '2' }, true, 'Já está paga: só com 1 parcela.'],
  [{ data: '' }, true, 'Data do pagamento inválida (dia/mês/ano).'],
])('a new bill with %j (paid: %s) is not sent: %s', (mudanca, paga, falta) =>
  expect(entradaNovaConta({ ...LUZ, ...mudanca }, paga, HOJE)).toEqual({ ok: false, falta }),
);

test('a bill that is paid already goes with the method of its payment, any other with the expected one', () => {
  // Both methods are filled in so that a mix-up would show, and the empty `parcelas` has to count
  // as 1.
  const v = { ...LUZ, parcelas: '', forma: 'boleto', formaPaga: 'pix', data: '2026-10-30' };
  const installments = [{ dueDate: HOJE, amount: '1234.00' }];
  const input = { counterparty: { name: 'Luz', document: null }, costCenterId: null, installments };
  expect(entradaNovaConta(v, true, HOJE)).toMatchObject({
    input: { ...input, methodId: 'pix' },
    baixa: { date: '2026-10-30', methodId: 'pix' },
  });
  expect(entradaNovaConta(v, false, HOJE)).toMatchObject({ input: { ...input, methodId: 'boleto' }, baixa: null });
});

/**
 * The empty discount must become 0.00 and the blank note null.
 */
const PAGAMENTO = { data: HOJE, forma: '', valor: '312,40', juros: '2,50', desconto: '', nota: ' ' };

// The total shown and the outcome are checked side by side because they treat bad input
// differently: abc as charges counts as zero in the total, yet the payment is refused. A discount
// of 315 exceeds 314,90, so the total stops at zero.
test.each<[Partial<CamposDoPagamento>, string, object]>([
  [{}, 'R$ 314,90', { input: { principal: '312.40', interest: '2.50', discount: '0.00', methodId: null, note: null } }],
  [{ data: '2026-02-30' }, 'R$ 314,90', { falta: 'Data inválida (dia/mês/ano).' }],
  [{ valor: '0' }, 'R$ 2,50', { falta: 'Informe o valor baixado (maior que zero).' }],
  [{ juros: 'abc' }, 'R$ 312,40', { falta: 'Juros/multa e desconto: valores em reais, ou zero.' }],
  [{ desconto: '315' }, 'R$ 0,00', { falta: 'O desconto não pode passar do total.' }],
])('a payment with %j shows %s and ends in %j', (mudanca, total, fim) => {
  const v = { ...PAGAMENTO, ...mudanca };
  expect(totalPagar(v)).toBe(total);
  expect(entradaPagar(v)).toMatchObject(fim);
});
