/*
 * Checks the demonstration store against exact figures. The clock is faked because requests arrive
 * and expire by the time that has passed, and because decisions wait on a timer. Each test builds
 * its own data, so sales made in one do not show in another.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { criarDiaDemonstracao } from './demonstracao';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-07T14:22:00Z') });
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Calling this again gives a new day with nothing sold by a panel reading yet.
 */
const dia = (opcoes = {}) => criarDiaDemonstracao(criarDadosDaDemo(), opcoes);
const soma = (partes: readonly { total: string }[]) => partes.reduce((s, p) => s + Number(p.total), 0).toFixed(2);

// The first reading already includes its own sale. The second adds 1990 + 2 * 731 = 3452 cents,
// the 34.52 between the two totals; the summary read in between adds nothing.
test('each reading of the panel makes one sale, and nothing else does', async () => {
  const demo = dia();
  const primeiro = await demo.painel();
  await demo.resumoCaixa('001');
  expect(primeiro).toMatchObject({ vendasHoje: '15730.41', numeroVendas: 359, ticketMedio: '43.82' });
  expect(primeiro.caixas[0]).toMatchObject({ total: '4237.51', vendas: 97 });
  expect((await demo.painel()).vendasHoje).toBe('15764.93');
});

test('a summary adds up to its register', async () => {
  const demo = dia();
  const resumo = await demo.resumoCaixa('002');
  expect(resumo?.formas.map(f => [f.total, f.vendas])).toEqual([
    ['1434.57', 34],
    ['969.28', 22],
    ['697.88', 15],
    ['581.57', 13],
    ['193.85', 4],
  ]);
  // The drawer holds 200.00 to begin with, plus 969.28 in cash, less 500.00 withdrawn: 669.28.
  expect(resumo).toMatchObject({ dinheiroNaGaveta: '669.28', sangrias: '500.00', total: '3877.15' });
  expect(soma(resumo?.porHora ?? [])).toBe('3877.15');
  // Register 003 has no withdrawal until its request is approved.
  expect((await demo.resumoCaixa('003'))?.retiradas).toEqual([]);
  expect(await demo.resumoCaixa('007')).toBeNull();
});

test('the second request arrives after the first question, and both expire', async () => {
  const demo = dia();
  const ids = async () => (await demo.pedidos()).map(p => p.requestId);
  expect(await ids()).toEqual(['req-demo-sangria']);
  // The second request is due 4000 ms after the first question, so one millisecond less must not
  // bring it.
  vi.advanceTimersByTime(3_999);
  expect(await ids()).toEqual(['req-demo-sangria']);
  vi.advanceTimersByTime(1);
  expect(await ids()).toEqual(['req-demo-excluir', 'req-demo-sangria']);

  const decidir = async () => {
    const resposta = demo.decidir('req-demo-excluir', 'APROVAR', null);
    // The decision waits 400 ms on the faked clock; awaiting it without moving the clock would
    // never end.
    await vi.advanceTimersByTimeAsync(400);
    return resposta;
  };
  expect(await decidir()).toEqual({ ok: true, data: null });
  expect(await decidir()).toEqual({ ok: false, motivo: 'Este pedido já foi decidido ou venceu.' });
  // The removal was decided above; the withdrawal request, valid for 4 minutes from the start, now
  // runs out.
  vi.advanceTimersByTime(4 * 60_000);
  expect(await ids()).toEqual([]);
});

test('the Home counts the requests that wait, and an approved withdrawal leaves its drawer', async () => {
  const demo = dia({ novoPedidoEmMs: 1 });
  await demo.pedidos();
  vi.advanceTimersByTime(1);
  // Only asking for the requests lets a new one in; the panel merely counts those already there.
  await demo.pedidos();
  const alertas = [(await demo.painel()).alertas];
  for (const id of ['req-demo-excluir', 'req-demo-sangria']) {
    const decisao = demo.decidir(id, 'APROVAR', null);
    await vi.advanceTimersByTimeAsync(400);
    await decisao;
    alertas.push((await demo.painel()).alertas);
  }
  const falta = 'Caixa 003 com sangria pendente';
  // Approving the item removal leaves the withdrawal notice standing; approving the withdrawal
  // clears both.
  expect(alertas).toEqual([['2 aprovações esperando você', falta], ['1 aprovação esperando você', falta], []]);
  expect(await demo.resumoCaixa('003')).toMatchObject({ estado: 'ABERTO', sangrias: '300.00', retiradas: [{}] });
});

test('a seller is shown no requests at all', async () => {
  // Help is switched on here, and being a seller still outweighs it.
  const demo = dia({ vendedor: true, ajuda: true });
  expect((await demo.painel()).alertas.join()).not.toContain('esperando você');
  expect(await demo.pedidos()).toEqual([]);
  expect(demo.ajudas).toBeUndefined();
});
