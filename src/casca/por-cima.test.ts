import { expect, test } from 'vitest';
import { deuCerto } from '../kit/aviso';
import { contextoDeTeste } from './contexto-de-teste';
import { abrirPorCima, estadoDoTrabalho, fecharPedido } from './por-cima';

test('below a request, and another one over it, a sheet is open until its own answer closes it', () => {
  const { estado } = contextoDeTeste({ aba: 'mais', sub: { t: 'promocoes' }, folha: { t: 'relatorios' } });
  const doTrabalho = estadoDoTrabalho(estado);
  const { sub, folha } = estado;
  for (const id of ['1', '2']) abrirPorCima(estado, 'pedido', id);
  expect([doTrabalho.sub, doTrabalho.folha]).toEqual([sub, folha]);
  doTrabalho.folha = null;
  doTrabalho.aviso = deuCerto('Feito.');
  expect(estado).toMatchObject({ sub: { id: '2' }, aviso: { texto: 'Feito.' } });

  // The one below is decided first: nobody comes back to it.
  fecharPedido(estado, '1');
  expect(estado.sub).toMatchObject({ id: '2' });
  fecharPedido(estado, '2');
  expect(estado).toMatchObject({ aba: 'mais', sub, folha: null });
});
