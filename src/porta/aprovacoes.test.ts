/*
 * Plays lost connections against a local store and checks that a decision and an answered call for
 * help end with the truth: done if the store shows it, failed if not.
 */
import { expect, test } from 'vitest';
import { criarLojaLocal } from '../../loja-local/index';
import { entrarNaLoja } from './loja-de-teste';

test.each([
  ['whose answer got lost is done', ['perder'], true],
  ['is done also where the line takes a moment to come back', ['perder', 'calar'], true],
  ['that never reached the store is not', ['calar'], false],
] as const)('a decision %s', async (_, falhas, ok) => {
  const local = criarLojaLocal({ agora: () => new Date() });
  const porta = await entrarNaLoja(local, 'dona');
  await porta.pessoa();
  const { requestId } = local.controle.abrirPedido();
  const ajuda = local.controle.abrirAjuda();

  // The failures are used up in order: with "perder" and "calar" the write loses its answer, then
  // the first check gets none, and a later check finds it done.
  for (const tipo of falhas) local.controle.falhar({ tipo });
  // The store does not tell who has decided it.
  expect(await porta.decidir(requestId, 'APROVAR', null)).toMatchObject(ok ? { data: 'por-alguem' } : { ok });
  expect((await porta.pedidos()).some(p => p.requestId === requestId)).toBe(!ok);

  // The decision has used up the first failures, so the call for help needs its own.
  for (const tipo of falhas) local.controle.falhar({ tipo });
  expect(await porta.ajudas.atender(ajuda.requestId)).toMatchObject({ ok });
  expect((await porta.ajudas.lista()).some(p => p.requestId === ajuda.requestId)).toBe(!ok);
});
