/*
 * Checks how requests laid over the person's work nest and unwind. Each opening keeps the covered
 * tab, screen and sheet in `sobre`, and the views for a feature and for the bell look their place
 * up at every access, so they can be made before a request opens.
 */
import { expect, test } from 'vitest';
import { deuCerto } from '../kit/aviso';
import type { Casca } from './casca';
import { assentar, contextoDeTeste } from './contexto-de-teste';
import type { FolhaAberta } from './contrato';
import { abrirPorCima, deixar, estadoDoSino, estadoDoTrabalho, fecharPedido } from './por-cima';

test('a feature sees its sheet open below two requests until it closes the sheet itself', () => {
  const { casca } = contextoDeTeste({ aba: 'mais', sub: { t: 'promocoes' }, folha: { t: 'relatorios' } });
  const doTrabalho = estadoDoTrabalho(casca);
  const { sub, folha } = casca;
  for (const id of ['1', '2']) abrirPorCima(casca, 'pedido', id);
  expect([doTrabalho.sub, doTrabalho.folha]).toEqual([sub, folha]);
  // Lands in the place kept under request 1, not on the shell. `aviso` is no part of such a place,
  // so the next write goes to the shell itself.
  doTrabalho.folha = null;
  doTrabalho.aviso = deuCerto('Feito.');
  expect(casca).toMatchObject({ sub: { id: '2' }, aviso: { texto: 'Feito.' } });

  // The request below is decided first: closing the upper one must not lead back to it.
  fecharPedido(casca, '1');
  expect(casca.sub).toMatchObject({ id: '2' });
  fecharPedido(casca, '2');
  expect(casca).toMatchObject({ aba: 'mais', sub, folha: null });
});

test('what a write has told below the bell is told again where the person goes from there', async () => {
  const { casca } = contextoDeTeste({ aba: 'mais', folha: { t: 'alertas', numeros: 'lendo' } });
  const feito = deuCerto('Pago.');
  casca.aviso = feito;
  deixar({ estado: casca, desenhar() {} } as unknown as Casca);
  // Plays the tap that clears the status line. `deixar` restores the text from a timeout, so the
  // check has to come after that.
  casca.aviso = null;
  await assentar();
  expect(casca.aviso).toBe(feito);
});

test('the bell opens over a request and over the sheet below it, and finds its own sheet below a request too', () => {
  const { casca } = contextoDeTeste({ aba: 'mais', folha: { t: 'relatorios' } });
  const [doTrabalho, doSino] = [estadoDoTrabalho(casca), estadoDoSino(casca)];
  const sino: FolhaAberta = { t: 'alertas', numeros: 'lendo' };
  abrirPorCima(casca, 'pedido', '1');
  doSino.folha = sino;
  expect([casca.folha, doTrabalho.folha]).toEqual([sino, { t: 'relatorios' }]);
  // Moves the bell's sheet into what request 2 covers and leaves the shell with none; the bell's
  // view then finds it one level down.
  abrirPorCima(casca, 'pedido', '2');
  expect([casca.folha, doSino.folha]).toEqual([null, sino]);
});
