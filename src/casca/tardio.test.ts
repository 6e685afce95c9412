/*
 * Exercises features that load on first use: what becomes of a tap while the files are on their
 * way, and after they were fetched early. The tests tap through `com` and let the pending loads
 * settle before they look.
 */
import { expect, test } from 'vitest';
import { deuCerto } from '../kit/aviso';
import { umaVez } from '../kit/uma-vez';
import { assentar, contextoDeTeste } from './contexto-de-teste';
import type { Controle } from './contrato';
import { criarTardios } from './tardio';

test('taps that wait for a feature are all done, in their order, unless the person has gone elsewhere', async () => {
  const ctx = contextoDeTeste();
  const { tarde } = criarTardios(ctx, '');
  const feitos: string[] = [];
  const abrir = (t: 'setores' | 'etiquetas') => () => {
    feitos.push(t);
    ctx.casca.sub = t === 'setores' ? { t, lista: { fase: 'buscando' }, abrindo: null } : { t };
  };
  // A new one for each part: a feature that has loaded runs its action at once, and nothing would
  // wait.
  const tardio = () =>
    tarde(
      async () => null,
      async () => null,
      (): Controle => ({}),
    );
  const um = tardio();
  um?.com(abrir('setores'));
  // The first action replaces `sub`, so this one is done only because both checked the place
  // before either ran.
  um?.com(abrir('etiquetas'));
  await assentar();
  expect(feitos).toEqual(['setores', 'etiquetas']);

  tardio()?.com(abrir('setores'));
  ctx.casca.aba = 'mais';
  await assentar();
  expect(feitos).toEqual(['setores', 'etiquetas']);
});

test('news that comes while a feature loads is still read on the screen that opens', async () => {
  const { casca, ...ctx } = contextoDeTeste();
  const { tarde } = criarTardios({ ...ctx, casca }, '');
  const tardio = tarde(
    async () => null,
    async () => null,
    (): Controle => ({}),
  );
  // Empties the status line as an opening screen does; the news set below has to survive that.
  tardio?.com(() => Object.assign(casca, { sub: { t: 'etiquetas' }, aviso: null }));
  const recebido = deuCerto('Recebido R$ 5,00.');
  casca.aviso = recebido;
  await assentar();
  expect(casca).toMatchObject({ sub: { t: 'etiquetas' }, aviso: recebido });
});

test('a feature whose files were fetched early opens without a network', async () => {
  let rede = true;
  const buscar = umaVez(async () => {
    if (!rede) throw new Error('offline');
  });
  const { tarde } = criarTardios(contextoDeTeste(), '');
  const tardio = tarde(
    buscar,
    async () => null,
    (): Controle => ({}),
  );
  // This fetches but does not build the feature, so `com` still calls `buscar` again. That call
  // must be answered from the first one, for running the body anew would throw.
  await tardio?.aquecer();
  rede = false;
  let aberto = false;
  tardio?.com(() => {
    aberto = true;
  });
  await assentar();
  expect(aberto).toBe(true);
});
