/*
 * Checks how an app profile's switches change what a person gets: the modules, the tab bar and the
 * withdrawal notices of the registers. The profiles go through lerFuncoes first, as raw values, so
 * the tests cover the reading as well as the decisions built on it. The last test joins
 * painelComFuncoes and caixasDaSangria, since the second reads the list that the first leaves in
 * the panel.
 */
import { describe, expect, test } from 'vitest';
import type { CaixaAoVivo, CaixaComSangria, PainelDoDia, Pessoa } from './contrato';
import {
  caixasDaSangria,
  funcaoLigada,
  lerFuncoes,
  modoSangria,
  nivelDaSangria,
  pessoaComFuncoes,
  sangriaPedeAviso,
  visaoBarra,
} from './funcoes';
import { painelComFuncoes } from './painel-com-funcoes';

const pessoa: Pessoa = {
  nome: 'Rita',
  perfil: 'Gerente',
  loja: 'Centro',
  unidade: '',
  modulos: ['VENDEDOR', 'APROVAR', 'IMPRIMIR', 'RELATORIOS', 'ALERTAS'],
};
const com = (funcoes: unknown): Pessoa => {
  const lidas = lerFuncoes(funcoes);
  // Where lerFuncoes gives undefined, the spread adds nothing and the person has no funcoes key at
  // all.
  return { ...pessoa, ...(lidas && { funcoes: lidas }) };
};

test('a switch that is missing or broken is on', () => {
  // The first four values are no profile, so lerFuncoes gives undefined. The last is an object
  // whose two values are both dropped, which leaves an empty profile; the result must be the same.
  for (const malfeitas of [undefined, null, [], 'vender', { vender: 'false', sangria: 'percentual' }]) {
    expect(funcaoLigada(com(malfeitas), 'vender')).toBe(true);
    expect(modoSangria(com(malfeitas))).toBe('VALORES');
  }
  // Asks for the same object, not an equal copy: nothing was filtered out.
  expect(pessoaComFuncoes(pessoa)).toBe(pessoa);
});

test('a module leaves with its switch, the reports only with their last one', () => {
  // These are the five functions behind the reports module. The live registers, inicio.caixas,
  // stay on here and still do not keep the module.
  const semRelatorios = {
    'rel.resumo': false,
    'rel.vendas': false,
    'rel.estoque': false,
    'rel.fluxoCaixa': false,
    'mais.kardex': false,
  };
  expect(pessoaComFuncoes(com({ aprovar: false })).modulos).toEqual(['VENDEDOR', 'IMPRIMIR', 'RELATORIOS', 'ALERTAS']);
  expect(pessoaComFuncoes(com(semRelatorios)).modulos).not.toContain('RELATORIOS');
  expect(pessoaComFuncoes(com({ ...semRelatorios, 'mais.kardex': true })).modulos).toContain('RELATORIOS');
});

test('the scanner button stays while anything can be scanned', () => {
  expect(visaoBarra(com({ vender: false }))).toEqual({ vender: false, aprovar: true, scanner: true });
  // Counting and prices are both off, so selling alone keeps the scanner.
  expect(visaoBarra(com({ 'scanner.contar': false, precificar: false })).scanner).toBe(true);
  expect(visaoBarra(com({ vender: false, 'scanner.contar': false, precificar: false })).scanner).toBe(false);
});

describe('withdrawals', () => {
  const caixa: CaixaComSangria = { cashSessionId: 'c1', numero: '1', estado: 'ABERTO' };
  // 4120.75 of 4000.00 is about 103%, but the record carries no percentage. In PERCENTUAL mode the
  // notice then depends only on sangria being there.
  const noLimite = { ...caixa, sangria: { limite: '4000.00', dinheiro: '4120.75' } };

  test.each([
    ['at the limit, in money', noLimite, 'VALORES', true],
    ['at the limit, without a percentage', noLimite, 'PERCENTUAL', true],
    ['below attention', { ...caixa, sangriaPct: 94 }, 'PERCENTUAL', false],
    ['at attention', { ...caixa, sangriaPct: 95 }, 'PERCENTUAL', true],
    ['a percentage does not count in money', { ...caixa, sangriaPct: 99 }, 'VALORES', false],
    ['a profile without withdrawals', noLimite, 'NAO', false],
    ['a closed register', { ...noLimite, estado: 'FECHADO' }, 'VALORES', false],
  ] as const)('%s', (_, c, modo, avisa) => expect(sangriaPedeAviso(c, modo)).toBe(avisa));

  // Both thresholds are inclusive, and 250 shows that the top level has no upper end.
  test('levels change at 95 and 100', () =>
    expect([94, 95, 99, 100, 250].map(nivelDaSangria)).toEqual(['normal', 'atencao', 'atencao', 'fazer', 'fazer']));

  const aoVivo = (numero: string, resto: Partial<CaixaAoVivo> = {}): CaixaAoVivo => ({
    cashSessionId: numero,
    numero,
    estado: 'ABERTO',
    operador: 'Bia',
    total: '10.00',
    vendas: 1,
    abertoEm: null,
    ultimaVenda: null,
    pendencia: null,
    ...resto,
  });
  // Registers 1 and 2 have the same withdrawal and differ in state; register 3 has none. Only
  // register 1 is expected in the withdrawal list below.
  const painel: PainelDoDia = {
    loja: 'Centro',
    unidade: '',
    vendasHoje: '30.00',
    numeroVendas: 3,
    ticketMedio: '10.00',
    variacao: null,
    alertas: [],
    aprovacoesPendentes: 0,
    caixas: [
      aoVivo('1', { sangria: noLimite.sangria }),
      aoVivo('2', { estado: 'PENDENCIA', sangria: noLimite.sangria }),
      aoVivo('3'),
    ],
    atualizadoEm: '2026-01-02T12:00:00.000Z',
  };

  test('the demo panel keeps from a profile what a store would keep', () => {
    // The registers are hidden, so caixasDaSangria falls back to the panel's separate list. The
    // number of sales stays, because its own switch, inicio.qtdVendas, is not off.
    const visto = painelComFuncoes(painel, { 'inicio.caixas': false, 'inicio.valores': false, sangria: 'PERCENTUAL' });
    expect(visto).toMatchObject({ caixas: [], vendasHoje: null, ticketMedio: null, numeroVendas: 3 });
    // No money reaches a person who sees percentages only.
    expect(caixasDaSangria(visto)).toEqual([
      {
        cashSessionId: '1',
        numero: '1',
        estado: 'ABERTO',
        sangriaPct: 103,
        sangria: { limite: null, dinheiro: null, pct: 103 },
      },
    ]);
    expect(painelComFuncoes(painel, { 'alertas.ver': false })).toBe(painel);
  });
});
