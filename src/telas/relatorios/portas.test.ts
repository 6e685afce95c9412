/*
 * Checks how the reports' ports talk to the store: the paths they ask for, what they make of
 * incomplete answers and refusals, and how many questions stay waiting. Most tests use `ligar`, a
 * false connection with one fixed answer that notes each path. The last one joins the real
 * controllers to a local store that holds its answers back.
 */
import { expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../../loja-local/index';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import type { Controle } from '../../casca/contrato';
import { criarLer } from '../../porta/ler';
import { anotarPedidos, entrarNaLoja } from '../../porta/loja-de-teste';
import { FalhaDaLoja } from '../../porta/resultado';
import { criarControleFluxo } from './fluxo/fluxo';
import { fluxoNuvem } from './fluxo/porta';
import { criarControleKardex } from './kardex/kardex';
import { kardexNuvem } from './kardex/porta';
import { JA_FECHADO } from './pedidos/contrato';
import { criarControlePedidos } from './pedidos/pedidos';
import { pedidosNuvem } from './pedidos/porta';
import { resumoNuvem } from './resumo/porta';
import { criarControleResumo } from './resumo/resumo';

const DIAS = { from: '2026-10-01', to: '2026-10-31' } as const;

/** A store that gives this answer, or refuses with this reason. */
const ligar = (resposta: unknown) => {
  // Reads and writes go through the same `chamar`, so this array holds the paths of both in the
  // order of the calls.
  const rotas: unknown[] = [];
  const chamar = async <T>(_: string, rota: string): Promise<T> => {
    rotas.push(rota);
    // A text as the answer means a refusal, and the text becomes its code.
    if (typeof resposta === 'string') throw new FalhaDaLoja('Não pode.', 409, resposta);
    return resposta as T;
  };
  return { rotas, nuvem: { ler: criarLer(chamar), chamar } };
};

test('ids, searches and lists reach the store whole', async () => {
  const { rotas, nuvem } = ligar({ ...DIAS, items: [], totals: { requests: 0, groups: 0, unlinked: 0 } });
  await pedidosNuvem(nuvem).lista({ ...DIAS, onlyUnlinked: true });
  // The two ids are joined by a comma, encoded as %2C; the empty list of operators leaves its
  // parameter out.
  await fluxoNuvem(nuvem).fluxoCaixa({ ...DIAS, stationIds: ['1', '2'], operatorIds: [] });
  await kardexNuvem(nuvem).lista({ ...DIAS, q: 'pó & 1kg' });
  // The colon in the id must arrive as %3A, within a single part of the path.
  await pedidosNuvem(nuvem).atender('n:LEITE_EM_PO_380_G');
  const dias = 'from=2026-10-01&to=2026-10-31';
  expect(rotas).toEqual([
    `/v1/purchase-requests?${dias}&onlyUnlinked=true`,
    `/v1/reports/cash-flow?${dias}&stationIds=1%2C2&mode=SUMMARY`,
    `/v1/reports/kardex?${dias}&q=p%C3%B3%20%26%201kg&order=GROUP`,
    '/v1/purchase-requests/groups/n%3ALEITE_EM_PO_380_G/fulfill',
  ]);
});

test('a group that is closed already is refused in its own words', async () => {
  const { nuvem } = ligar('NOTHING_OPEN');
  expect(await pedidosNuvem(nuvem).descartar('g', 'x')).toMatchObject({ codigo: 'NOTHING_OPEN', motivo: JA_FECHADO });
});

test('the second model is drawn only when its figures came, and a missing amount is unknown, not zero', async () => {
  const vista = { ...DIAS, summary: { cashSales: '10.00' }, model: 'MODELO_2', direct: { finance: 'OK' } };
  // The answer names the second model but brings no figures for it, so `direct` becomes null. The
  // absent total is null as well, and absent stations are an empty list.
  const lido = await fluxoNuvem(ligar(vista).nuvem).fluxoCaixa(DIAS);
  expect(lido).toMatchObject({ direct: null, summary: { cashSales: '10.00', grandTotal: null }, stations: [] });
});

// The store may send the percentage as text or as a number. An empty text must become null, as
// `Number('')` would make it a profit of 0.
test.each([
  ['28.31', 28.31],
  [28.3, 28.3],
  ['', null],
])('a profit of %j percent is %j', async (marginPct, lida) => {
  const vista = { ...DIAS, sales: { count: 1 }, outflows: {}, grossProfit: { marginPct } };
  expect((await resumoNuvem(ligar(vista).nuvem).resumoPeriodo(DIAS)).grossProfit.marginPct).toBe(lida);
});

test('while the store is silent, one choice after another leaves one connection waiting', async () => {
  const loja = anotarPedidos(criarLojaLocal());
  const { controle, pedidos } = loja;
  const { familias: f } = await entrarNaLoja(loja, 'dona');
  const [fluxo, resumo, kardex, compras] = await Promise.all([
    f.fluxoCaixa?.(),
    f.resumoPeriodo?.(),
    f.kardex?.(),
    f.pedidosCompras?.(),
  ]);
  if (!fluxo || !resumo || !kardex || !compras) throw new Error('the port lacks a report');
  // Still answered; from the next line on the store keeps questions waiting.
  await fluxo.fluxoCaixa(DIAS);
  controle.falhar({ tipo: 'prender', vezes: 'sempre' });

  const ctx = contextoDeTeste();
  // Each text is an action and its argument, tapped in this order. Every row is made to end with
  // three questions asked.
  const telas: [Controle & { abrir(): void }, ...string[]][] = [
    [criarControleFluxo({ ...ctx, porta: fluxo }), 'fx-periodo:7', 'fx-periodo:MES'],
    [criarControleResumo({ ...ctx, porta: resumo }), 'rp-periodo:ONTEM', 'rp-periodo:15'],
    [criarControlePedidos({ ...ctx, porta: compras }), 'pc-periodo:30', 'pc-abrir:p:1'],
    [criarControleKardex({ ...ctx, porta: kardex }), 'kx-abrir:1', 'kx-periodo:MES', 'kx-abrir:2'],
  ];
  // All but the kardex ask as soon as they open.
  for (const [tela, ...toques] of telas) {
    // Emptied in place, because the store goes on adding to this same array.
    pedidos.length = 0;
    tela.abrir();
    for (const [i, toque] of toques.entries()) {
      // Waits until the previous question has gone out. With two taps the opening has asked one
      // already, so 3 - 2 + 0 = 1 is expected before the first tap; the kardex has three taps and
      // starts from 0.
      await vi.waitFor(() => expect(pedidos).toHaveLength(3 - toques.length + i));
      // Splits at the first colon only, so "pc-abrir:p:1" gives the action "pc-abrir" and the id
      // "p:1".
      const [, acao = '', arg] = /^([^:]+):(.+)$/.exec(toque) ?? [];
      tela.clique?.(acao, arg);
    }
    await vi.waitFor(() => expect(pedidos).toHaveLength(3));
    // Each new question must cancel the one before it, so only the third is still alive.
    expect(pedidos.map(p => p.signal.aborted)).toEqual([true, true, false]);
  }
});
