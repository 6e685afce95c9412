/*
 * Pins down the exact Portuguese texts derived from an approval request: amounts, cash
 * differences, the rows of a cash count, the toast and the countdown. The tables override a few
 * fields of one default request and compare whole strings, so a changed word or space fails here.
 * The clock test passes its own date, so no timer has to be faked.
 */
import { expect, test } from 'vitest';
import type { OperacaoDeCaixa, PedidoDeAprovacao } from '../../porta/contrato';
import { contextoCaixa, diferencaDoCaixa, faltam, textoDoAviso, valorDoPedido } from './pedido';

/**
 * `descricao` is taken out because it belongs inside `assunto`; the other overrides are spread
 * last and replace the defaults.
 */
const pedido = ({ descricao = null, ...p }: Partial<PedidoDeAprovacao> & { descricao?: string | null } = {}) => ({
  requestId: 'p1',
  acao: 'ITEM_REMOVE',
  caixa: 'Caixa 5',
  operador: 'Bruna',
  valor: null,
  motivo: 'Cliente desistiu',
  pedidoEm: '2026-03-07T14:00:00Z',
  venceEm: '2026-03-07T14:02:00Z',
  assunto: { descricao, itens: null, maisLinhas: 0, linhas: [] },
  pedidosHojeDoOperador: 1,
  ...p,
});
/**
 * Has no counted cash, difference or justification, so the texts for missing figures show up. Its
 * `amount` of 9 appears in no expected text.
 */
const fechamento: OperacaoDeCaixa = {
  kind: 'CLOSING',
  stationName: 'Caixa do Fundo',
  expectedCash: '500',
  amount: '9',
};

// A withdrawal without its own amount falls back to the request's 300, while a closing gives null
// even though 300 is there.
test.each<[Partial<PedidoDeAprovacao>, string | null]>([
  [{ valor: '10.98' }, 'R$ 10,98'],
  [{ acao: 'DISCOUNT', valor: '12.5' }, '12,5%'],
  [{ acao: 'DISCOUNT', valor: '10.0' }, '10%'],
  [{ acao: 'DISCOUNT', valor: 'dez' }, 'dez%'],
  [{ acao: 'DISCOUNT' }, null],
  [{ acao: 'WITHDRAWAL', valor: '300', cashOperation: { kind: 'WITHDRAWAL', amount: null } }, 'R$ 300,00'],
  [{ valor: '300', cashOperation: fechamento }, null],
])('%o is worth %s', (dados, valor) => {
  expect(valorDoPedido(pedido(dados))).toBe(valor);
});

// The difference may come as a number or as text; what can't be read as a number counts as not
// given, not as zero.
test.each([
  [-7.5, 'Negativa (falta) · − R$ 7,50'],
  ['0.05', 'Positiva (sobra) · + R$ 0,05'],
  ['0.00', 'Sem diferença · R$ 0,00'],
  [null, 'Não informada'],
  ['?', 'Não informada'],
])('a difference of %s reads %s', (difference, texto) => {
  expect(diferencaDoCaixa(pedido({ cashOperation: { ...fechamento, difference } }))).toBe(texto);
});

test('a cash count that is missing reads "Não informado", not zero', () => {
  // An object ignores the order of the rows; the closing row in the toast table below does check
  // it.
  expect(Object.fromEntries(contextoCaixa(pedido({ cashOperation: fechamento })))).toEqual({
    Esperado: 'R$ 500,00',
    Contado: 'Não informado',
    Diferença: 'Não informada',
    Justificativa: 'Não informada',
  });
});

// "x" is dropped for a return, because that verb says enough, while an unknown kind keeps its
// description.
test.each<[Parameters<typeof pedido>[0], string]>([
  [{ valor: '10.98', descricao: 'CERVEJA' }, 'Bruna quer excluir item: CERVEJA, R$ 10,98. Motivo: Cliente desistiu'],
  [
    { acao: 'PERMISSION_USE', descricao: 'Usar uma vez: Gaveta' },
    'Bruna quer abrir uma função com aprovação: Gaveta. Motivo: Cliente desistiu',
  ],
  [{ acao: 'SALE_RETURN', descricao: 'x' }, 'Bruna quer fazer uma devolução. Motivo: Cliente desistiu'],
  [{ acao: 'NEW_KIND', descricao: 'Algo' }, 'Bruna pede uma aprovação: Algo. Motivo: Cliente desistiu'],
  [{ acao: 'DELIVERY_LOAD_DIFF', descricao: 'Faltam 2' }, 'Bruna: Faltam 2. Motivo: Cliente desistiu'],
  [{ acao: 'DELIVERY_LOAD_DIFF' }, 'Bruna quer sair com a carga com diferença. Motivo: Cliente desistiu'],
  [
    { cashOperation: { ...fechamento, reason: 'Fim do turno' } },
    'Bruna solicita fechamento de caixa. Esperado: R$ 500,00; contado: Não informado; diferença: Não informada; justificativa: Não informada. Motivo: Fim do turno',
  ],
])('the toast of %o', (dados, corpo) => {
  expect(textoDoAviso(pedido(dados)).corpo).toBe(corpo);
});

// 59.2 seconds round up to a full minute, and a time already past stops at zero.
test.each([
  ['2026-03-07T14:02:05Z', '2:05'],
  ['2026-03-07T14:00:59.200Z', '1:00'],
  ['2026-03-07T13:59:00Z', '0:00'],
])('until %s there are %s left', (venceEm, texto) => {
  expect(faltam(venceEm, new Date('2026-03-07T14:00:00Z'))).toBe(texto);
});
