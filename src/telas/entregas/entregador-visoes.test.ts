/*
 * Checks that the screen for a courier without a route still carries both kinds of message: what
 * the store refused and what this phone has to say.
 */
import { expect, test } from 'vitest';
import { semRota } from './entregador-visoes';
import { andamentoInicial } from './estado';

test('a courier without a route is told, too, what was refused and what still waits on this phone', () => {
  // The last argument is false because the refusals belong to the list itself: while a search is
  // under way, the search text takes its place and only the phone's notices remain.
  const { corpo } = semRota(
    {
      ...andamentoInicial(),
      demonstracao: false,
      nome: 'Iracema',
      combinado: false,
      comAbas: false,
      largo: false,
      podePegar: true,
      avisosClientes: [],
      avisosErro: null,
      localizacaoAviso: null,
      codigo: '',
      pedido: null,
      ocupado: null,
      guardando: false,
      recusados: [{ texto: 'A loja recusou o comprovante de Zilda', comprovante: 'r' }],
      avisosDoAparelho: ['Há envios de Caio neste celular'],
    },
    false,
  );
  expect(corpo).toContain('Há envios de Caio neste celular');
  expect(corpo).toContain('A loja recusou o comprovante de Zilda');
});
