/*
 * Runs the sector choice against a store that fails or answers an empty list, then renders the
 * state it left, so both are checked together.
 */
import { expect, test } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { SILENCIO } from './contagem-de-teste';
import type { Setor } from './contrato';
import { criarSetores } from './setores';
import { telaSetores } from './setores-visoes';

test.each<[string, () => Promise<Setor[]>, string]>([
  ['is silent', () => Promise.reject(SILENCIO), SILENCIO.motivo],
  ['has no sector', async () => [], 'Nenhum setor para mostrar.'],
])('when the store %s, the screen says so in place of the sectors', async (_, setores, diz) => {
  const ctx = contextoDeTeste();
  await criarSetores({ ...ctx, porta: { setores }, podeContar: () => true, abrir() {} }).escolher();
  const { sub, aviso } = ctx.casca;
  expect(sub?.t === 'setores' && telaSetores(sub)).toContain(`<p>${diz}</p>`);
  // The failure belongs to the list's own state, so the status line stays empty.
  expect(aviso).toBeNull();
});
