/*
 * Checks the demo modules through their one public call, on fresh demo data for each case: how the
 * receivables list is paged, and that answers follow later changes to the shared data.
 */
import { expect, test } from 'vitest';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import type { PerguntaAoModulo } from './contrato';
import { criarModulosDemonstracao } from './demonstracao';

// A page past the end falls back to the last one, so page 3 of a single page becomes 1. With 30
// records a page, 14 on page 3 means 74 in all.
test.each<[PerguntaAoModulo, number, object]>([
  [{ days: 7, page: 3 }, 11, { page: 1, pages: 1 }],
  [{ days: 30, page: 3 }, 14, { page: 3, pages: 3 }],
])('what customers owe, asked for with %j, ends with %d on its last page', async (pergunta, quantos, paging) => {
  const { consultarModulo } = criarModulosDemonstracao(criarDadosDaDemo());
  const { sections } = await consultarModulo('finance', { filter: 'RECEIVABLE', ...pergunta });
  expect(sections).toHaveLength(1);
  expect(sections[0]).toMatchObject({ paging, more: false });
  expect(sections[0]?.items).toHaveLength(quantos);
});

test('a change made on another screen shows in the modules at once', async () => {
  const dados = criarDadosDaDemo();
  const { consultarModulo } = criarModulosDemonstracao(dados);
  const feijao = async () => (await consultarModulo('stock', { id: 'demo-p-feijao' })).sections[0]?.items[0];
  expect(await feijao()).toMatchObject({ value: '-2', badge: 'Negativo' });
  dados.estoque.saldos.set('demo-p-feijao', '5');
  expect(await feijao()).toMatchObject({ value: '5', badge: '' });

  // Only the limit changes, and the last figure follows it: 1500.00 - 380.50 = 1119.50.
  const [rosana] = dados.clientes;
  if (rosana) rosana.info.limit.amount = '1500.00';
  const { metrics } = await consultarModulo('customers', { id: 'demo-cli-1' });
  expect(metrics.map(m => m.value)).toEqual(['380.50', '180.50', '1500.00', '1119.50']);
});
