/*
 * Plays a mark whose answer gets lost against a fake store and checks that the message follows
 * what the TV list says. It then checks that a change announced elsewhere makes the open screen
 * read again.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste } from '../../casca/contexto-de-teste';
import { mudou } from '../../kit/em-dia';
import type { EsgotouNaTv, PortaDasPromocoes } from './contrato';
import { criarEsgotou } from './esgotou';

test('when the answer to a mark got lost, the person is told what the TVs show', async () => {
  const ctx = contextoDeTeste({ sub: { t: 'promocoes' } });
  // Reassigned during the test: naTv reads this variable at the time of the call, so a later
  // change acts as a change in the store.
  let dados: EsgotouNaTv = {
    ofertas: [{ productId: 'queijo', nome: 'QUEIJO', preco: '9.90' }],
    tiradas: [],
    podeEsgotar: true,
    estoqueLigado: true,
  };
  const naTv = vi.fn(async () => ({ ok: true as const, data: dados }));
  // The refusal says that the mark may have been done, which leaves the outcome to the list of the
  // TVs.
  const esgotou = vi.fn(async () => ({
    ok: false as const,
    motivo: 'A loja não respondeu.',
    talvezFeita: true as const,
  }));
  const controle = criarEsgotou({
    ...ctx,
    porta: { tv: { naTv, esgotou } as Partial<PortaDasPromocoes['tv']> as PortaDasPromocoes['tv'] },
  });
  controle.abrir();
  await assentar();
  const tirar = async () => {
    controle.clique('pl-esg', 'queijo');
    await assentar();
    return ctx.casca.sub;
  };
  // The second try does not wait for the first: to mark twice does no harm.
  for (let i = 0; i < 2; i++) expect(await tirar()).toMatchObject({ aviso: null, erro: 'A loja não respondeu.' });
  dados = { ...dados, tiradas: [{ productId: 'queijo', descricao: 'QUEIJO', em: '', por: '' }] };
  expect(await tirar()).toMatchObject({ aviso: expect.stringContaining('QUEIJO: tirada'), erro: null });
  // Three taps but two sends: on the third the list already has the product among tiradas, so the
  // mark counts as done without another call.
  expect(esgotou).toHaveBeenCalledTimes(2);

  // A promotion that was still ending when the list was read.
  dados = { ...dados, ofertas: [] };
  // Announces a change under the topic that the controller watches; montar then finds the list out
  // of date and reads it again.
  mudou('promocoes');
  controle.montar();
  await assentar();
  expect(ctx.casca.sub).toMatchObject({ lista: { dados: { ofertas: [] } } });
});
