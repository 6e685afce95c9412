/*
 * Draws both sales screens straight from demo panels, with no loop, timers or cloud, and compares
 * the words that remain once the tags are gone. A query string picks the demo, and the shared
 * momento fixes the time, the last reading, the connection and the store on show. Tests change one
 * thing by spreading over a copy, so the shared values stay as they are for the next test. A few
 * check the helpers for names, sizes and columns directly.
 */
import { expect, test } from 'vitest';
import type { CaixaDaTv, PainelDaTv } from './contrato';
import { opcoesDemoDaUrl, painelDemo } from './demonstracao';
import { caixasNaColuna, telaLoja } from './loja-visoes';
import { classeValor, nomesDasLojas } from './pecas';
import { telaTodas } from './todas-visoes';

const AGORA = new Date('2026-03-07T15:00:00Z');
const momento = { agora: AGORA, atualizadoEm: AGORA, semConexao: false, lojaAtual: 0 };
const demo = (busca: string) => painelDemo(opcoesDemoDaUrl(new URLSearchParams(busca)), AGORA, AGORA);
/**
 * Each tag becomes a space, so words from neighbouring elements don't run together, and runs of
 * space shrink to one.
 */
const texto = (markup: string) => markup.replace(/<[^>]*>/g, ' ').replace(/\s+/g, ' ');

test('the sales of the demo add up to its known figures', () => {
  const painel = demo('');
  expect(painel.grupo).toEqual({
    total: '34483.90',
    numeroVendas: 539,
    caixasAbertos: 8,
    caixasTotal: 9,
    aprovar: 5,
  });
  // These add up to the group above: 21400.00 + 13083.90 = 34483.90 and 335 + 204 = 539. The
  // average is the total over the sales, 21400.00 / 335 = 63.88.
  expect(painel.lojas.map(l => [l.total, l.numeroVendas, l.ticketMedio])).toEqual([
    ['21400.00', 335, '63.88'],
    ['13083.90', 204, '64.14'],
  ]);
  // Twenty stores are cut to 8, while 0 and an unreadable number fall back to 2.
  expect(['lojas=20', 'lojas=0', 'lojas=x'].map(b => demo(b).lojas.length)).toEqual([8, 2, 2]);
});

test('a sale is as old as the cloud says, whatever the TV takes for the time', () => {
  // Only the TV's time moves, not that of the reading. An age counted from the former would be an
  // hour too long.
  const adiantado = { ...momento, agora: new Date(AGORA.getTime() + 3_600_000) };
  expect(texto(telaLoja(demo(''), adiantado))).toContain('37 vendas · última agora');
  expect(texto(telaLoja(demo('sangria=1'), adiantado))).toContain('99 vendas · há 2 min');
});

test('past midnight a TV without a connection says which day it shows', () => {
  const semConexao = { ...momento, agora: new Date(AGORA.getTime() + 24 * 3_600_000), semConexao: true };
  const telas = texto(telaLoja(demo(''), semConexao) + telaTodas(demo(''), semConexao));
  // One title comes from the single-store screen and three from the other: the group and its two
  // stores. The pattern also matches "hoje", so a title that still said today would fail the
  // comparison.
  expect(telas.match(/Vendas (hoje|em \d\d\/\d\d)/g)).toEqual(Array(4).fill('Vendas em 07/03'));
});

// The pattern also looks for undefined and NaN, which would show up if a screen still used an
// amount that the hidden panel leaves out.
test('where values are hidden no amount is drawn', () => {
  const painel = demo('ocultos=1&sangria=1&lojas=3');
  expect(texto(telaLoja(painel, momento) + telaTodas(painel, momento))).not.toMatch(/R\$|undefined|NaN/);
});

test('a store that never answered shows dashes, not zeros', () => {
  const painel = demo('');
  const [loja] = painel.lojas;
  if (!loja) throw new Error('sem loja');
  // The figures are zeros on purpose: the dashes have to come from temDados, not from the values.
  const calada = {
    ...loja,
    temDados: false,
    caixas: [],
    total: '0.00',
    numeroVendas: 0,
    aprovar: 0,
    variacaoPct: null,
  };
  const tela = texto(telaLoja({ ...painel, lojas: [calada] }, momento));
  expect(tela).toContain('Vendas hoje — Nº de vendas — Ticket médio — Aprovar pendente —');
  expect(tela).not.toContain('Nenhum caixa aberto');
});

test.each(['sangria=1', 'sangria=1&ocultos=1'])('with %s amounts that come as null are dashed', busca => {
  const valor = /^(total|ticketMedio|dinheiro|limite|sugerido|pct.*)$/;
  // The reviver runs for each key at any depth, so amounts in registers and drawers become null as
  // well. Keys that were undefined vanish in the round trip and stay absent. variacaoPct is
  // untouched, as the pattern is tied to the start of the name.
  const painel: PainelDaTv = JSON.parse(JSON.stringify(demo(busca)), (campo, x) => (valor.test(campo) ? null : x));
  const telas = texto(telaLoja(painel, momento) + telaTodas(painel, momento));
  expect(telas).toContain('—');
  expect(telas).not.toMatch(/null|NaN/);
});

test('registers beyond what has room are counted', () => {
  // Up to 6 registers fit as they are, 7 to 9 get a column layout for 9, and 10 gets one for 18.
  // So 20 registers leave the 2 counted below.
  expect([6, 7, 9, 10].map(n => caixasNaColuna(n).mostra)).toEqual([6, 9, 9, 18]);
  const painel = demo('caixas=20&lojas=9');
  expect(texto(telaLoja(painel, momento))).toContain('+2 caixas');
  // The demo stops at 8 stores, so the ninth is the first one repeated. Seven cards are drawn and
  // two stores counted.
  const nove = { ...painel, lojas: [...painel.lojas, ...painel.lojas.slice(0, 1)] };
  expect(texto(telaTodas(nove, momento))).toContain('+2 lojas');
  // Five registers wait for approval but four are listed; the fifth, Balcão, is only counted.
  const aprovarPorCaixa = ['1', '2', '3', '4', 'Balcão'].map(caixa => ({ caixa, pedidos: 1 }));
  const lojas = painel.lojas.map(l => ({ ...l, aprovar: 5, aprovarPorCaixa }));
  expect(texto(telaLoja({ ...painel, lojas }, momento))).toContain('Caixa 4 1 pedido +1 caixa');
});

test.each([
  ['above its limit fills its bar and no more', 130, 100],
  ['with less than nothing in it has an empty bar', -20, 0],
])('a drawer %s', (_, pct, largura) => {
  const painel = demo('sangria=1');
  // A register without a drawer reading keeps none, so the new percentage reaches only bars that
  // exist.
  const assim = (c: CaixaDaTv) => ({ ...c, sangria: c.sangria && { ...c.sangria, pct } });
  const lojas = painel.lojas.map(l => ({ ...l, caixas: l.caixas.map(assim) }));
  // The limits have to hold in the markup, because the loop copies data-largura into the bar's
  // width unchanged.
  expect(telaLoja({ ...painel, lojas }, momento)).toContain(`data-largura="${largura}"`);
});

test('large amounts are written smaller', () => {
  // Seven and nine digits before the point share passo-3, so the size stops shrinking there.
  const valores = ['18452.90', '118452.90', '1234567.89', '123456789.00'];
  expect(valores.map(classeValor)).toEqual(['valor', 'valor passo-1', 'valor passo-3', 'valor passo-3']);
});

// What the names share at the start is dropped, unless nothing would remain, as with "Rede Sol"
// beside "Rede Sol Praia". "Loja" stays in front of its number although both names have it. A
// single name, or names with nothing in common, are kept whole.
test.each([
  [['Rede Sol · Centro', 'Rede Sol · Praia'], 'Centro'],
  [['Rede Sol Loja 1', 'Rede Sol Loja 2'], 'Loja 1'],
  [['Rede Sol', 'Rede Sol Praia'], 'Rede Sol'],
  [['Rede Sol'], 'Rede Sol'],
  [['Sol', 'Mar'], 'Sol'],
])('of %j the first is called "%s"', (nomes, chamada) => {
  const [modelo] = demo('').lojas;
  if (!modelo) throw new Error('sem loja');
  // Only the first name is compared, but the whole list is passed, since the short form depends on
  // the others.
  const [primeira = ''] = nomesDasLojas(nomes.map(nome => ({ ...modelo, nome })));
  expect(texto(primeira).trim()).toBe(chamada);
});
