/*
 * Checks the lines that itensAlertas builds from a day and the store's figures, as plain text:
 * their order, wording, plurals and tap actions.
 */
import { expect, test } from 'vitest';
import { type DiaNosAlertas, itensAlertas } from './alertas-visoes';
import type { NumerosDosAlertas } from './contrato';

const NADA: NumerosDosAlertas = {
  caixasComDiferenca: 0,
  negativos: 0,
  contasVencidas: '0.00',
  notasPendentes: 0,
  notasComProblema: 0,
};
const DIA: DiaNosAlertas = { sangrias: [], aprovacoes: 0, aprovacao: null, avisos: [], vai: () => true };
/**
 * A line without an action ends after its detail, so two parts instead of three show that a tap
 * leads nowhere.
 */
const ver = (dia: Partial<DiaNosAlertas>, n: Partial<NumerosDosAlertas>) =>
  itensAlertas({ ...DIA, ...dia }, { ...NADA, ...n }).map(i => [i.titulo, ...i.caminho].join(' | '));

test('each line says what waits, and leads there where the person may go', () => {
  const sangria = { cashSessionId: 'c1', titulo: 'Caixa 002 — efetuar sangria', limite: '4000' };
  const tudo = {
    dia: { sangrias: [{ ...sangria, abre: true }], aprovacoes: 2, aprovacao: 'Caixa 003 · sangria' },
    loja: { caixasComDiferenca: 1, negativos: 2, contasVencidas: '3120.00', notasPendentes: 1, notasComProblema: 2 },
  };
  // The comparison covers the whole list, so the order counts too: the register's line stands
  // between the cash differences and the approvals.
  expect(ver(tudo.dia, tudo.loja)).toEqual([
    '1 caixa fechado com diferença hoje | abre o Fluxo de caixa de hoje | al-fluxo',
    'Caixa 002 — efetuar sangria | limite R$ 4.000,00 · abre o resumo do caixa | sangria-caixa:c1',
    '2 aprovações esperando você | Caixa 003 · sangria · abre Aprovar | modulo:APROVAR',
    '2 produtos com saldo negativo | abre Estoque › Negativos | al-estoque',
    'Contas a pagar vencidas: R$ 3.120,00 | abre Contas a pagar | al-contas',
    '1 nota fiscal pendente · 2 com problema agora | ver na Dervona',
  ]);
  // Without a limit the detail loses its "limite … · " prefix, and abre decides the tap here: vai
  // is not asked for this line.
  const sangrias = [{ ...sangria, limite: null, abre: false }];
  expect(ver({ sangrias, vai: () => false }, { caixasComDiferenca: 2, notasComProblema: 2 })).toEqual([
    '2 caixas fechados com diferença hoje | confira na Dervona',
    'Caixa 002 — efetuar sangria | confira na Dervona',
    '2 com problema agora | ver na Dervona',
  ]);
});
