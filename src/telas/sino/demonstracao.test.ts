/*
 * Runs the demo bell against a fixed clock and two help requests, then checks order and both
 * counts as alerts are seen and requests go. The steps build on each other, since the bell keeps
 * its state between calls.
 */
import { expect, test, vi } from 'vitest';
import type { PedidoDeAjuda } from '../../porta/contrato';
import { criarSinoDemonstracao } from './demonstracao';

// Vitest hoists this above the imports, so the demo's waits end at once.
vi.mock('../../kit/espera', () => ({ espera: async () => {} }));

const ajuda = (requestId: string, pedidoEm: string): PedidoDeAjuda => {
  return { requestId, caixa: 'Caixa 003', operador: 'Davi', motivo: 'SOS', pedidoEm, atendidoPor: null };
};

test('what still holds stays new after it was seen, and a call for help goes when it is attended', async () => {
  const dados = {
    agora: () => new Date('2026-10-31T23:00:00Z'),
    contas: [],
    ajudas: [ajuda('velha', '2026-10-31T22:53:00.000Z'), ajuda('nova', '2026-10-31T22:58:00.000Z')],
  };
  const sino = criarSinoDemonstracao(dados);
  const ver = async (aba: 'NEW' | 'DONE') => {
    const { items, newCount, unseenCount } = await sino.lista(aba);
    return [items.map(a => a.alertId.replace(/^d-/, '')).join(' '), newCount, unseenCount];
  };
  expect(await ver('NEW')).toEqual(['a04-nova a04-velha a14 a08 a05 a12 a20 a16 a27 a33', 10, 10]);
  expect(await ver('DONE')).toEqual(['a02 a01 a31 a35', 10, 10]);
  await sino.vistos({ alertIds: ['d-a04-nova'] });
  dados.ajudas = dados.ajudas.filter(a => a.requestId !== 'velha');
  expect(await ver('NEW')).toEqual(['a04-nova a14 a08 a05 a12 a20 a16 a27 a33', 9, 8]);
  await sino.vistos({ all: true });
  // Seeing everything moves `a08`, `a12`, `a27` and `a33` to DONE; the other five have `state` set
  // and stay new, with none unseen.
  expect(await ver('NEW')).toEqual(['a04-nova a14 a05 a20 a16', 5, 0]);
  expect(await ver('DONE')).toEqual(['a08 a12 a27 a33 a02 a01 a31 a35', 5, 0]);
});
