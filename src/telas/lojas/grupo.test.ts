/*
 * Runs `grupo` on short lists of panels and compares the total in cents, the variation and the
 * shares.
 */
import { expect, test } from 'vitest';
import { painelDeTeste } from '../../casca/contexto-de-teste';
import type { PainelDoDia } from '../../porta/contrato';
import type { DadosDaLoja } from './estado';
import { grupo } from './grupo';

/**
 * Built from local date parts, as days are compared in local time: 21:00 on the 6th is yesterday
 * in whatever time zone the tests run.
 */
const AGORA = new Date(2026, 2, 7, 9);
const hoje = new Date(2026, 2, 7, 8).toISOString();
const ontem = new Date(2026, 2, 6, 21).toISOString();

/**
 * `hoje` stands before the spread so that a row can replace it with `ontem`. All stores are
 * silent, yet count: `grupo` goes by the panel's date.
 */
const loja = (painel: Partial<PainelDoDia> | null): DadosDaLoja => ({
  loja: { id: '', nome: '', online: true, atual: false, legado: false },
  painel: painel && painelDeTeste({ atualizadoEm: hoje, ...painel }),
  pedidos: [],
  resposta: { tipo: 'calada' },
});

// In the first row last week's sales were 10 / 1 and 20 / 2 cents, 20 together, so today's 30 are
// 50% more.
test.each<[string, (Partial<PainelDoDia> | null)[], ReturnType<typeof resumo>]>([
  [
    'cents add up, and each variation weighs by what its store sells',
    [
      { vendasHoje: '0.10', variacao: 0 },
      { vendasHoje: '0.20', variacao: 100 },
    ],
    [30, 50, [1 / 3, 2 / 3]],
  ],
  [
    'without the base of one store the group has none',
    [
      { vendasHoje: '10.00', variacao: 5 },
      { vendasHoje: '10.00', variacao: -100 },
    ],
    [2000, null, [0.5, 0.5]],
  ],
  [
    'what yesterday sold is not in this day',
    [
      { vendasHoje: '10.00', variacao: 5 },
      { vendasHoje: '90.00', variacao: 5, atualizadoEm: ontem },
    ],
    [1000, null, [1]],
  ],
  ['a value that is kept from the person is not zero', [{ vendasHoje: null }, null], [null, null, []]],
  ['of nothing nobody has a share', [{ vendasHoje: '0.00', variacao: 0 }], [0, null, [0]]],
])('%s', (_, paineis, esperado) => {
  expect(resumo(paineis)).toEqual(esperado);
});

const resumo = (paineis: (Partial<PainelDoDia> | null)[]): [number | null, number | null, number[]] => {
  const { total, variacao, partes } = grupo(paineis.map(loja), AGORA);
  return [total, variacao, partes.map(p => p.fracao)];
};
