import { expect, test } from 'vitest';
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
  const tardio = () =>
    tarde(
      async () => null,
      async () => null,
      (): Controle => ({}),
    );
  const um = tardio();
  um?.com(abrir('setores'));
  um?.com(abrir('etiquetas'));
  await assentar();
  expect(feitos).toEqual(['setores', 'etiquetas']);

  tardio()?.com(abrir('setores'));
  ctx.casca.aba = 'mais';
  await assentar();
  expect(feitos).toEqual(['setores', 'etiquetas']);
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
  await tardio?.aquecer();
  rede = false;
  let aberto = false;
  tardio?.com(() => {
    aberto = true;
  });
  await assentar();
  expect(aberto).toBe(true);
});
