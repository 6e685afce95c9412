/*
 * Feeds criarNovidades three successive versions of one route, with a queue that holds no sends,
 * to check how unread sentences add up and when they are cleared.
 */
import { expect, test } from 'vitest';
import { andamentoInicial } from './estado';
import { criarNovidades } from './novidades';
import { rotaDeTeste } from './rota-de-teste';

test('the news that an open form was closed stays until it is read, even if the manager changes more', () => {
  const e = { ...andamentoInicial(), tela: 'comprovante' as const, paradaId: 'a' };
  const fila = { esperam: () => [], descartar: async () => {} };
  const n = criarNovidades({ e, fila, registro: () => null, irPara() {}, avisar() {} });
  const [antes, sem, com] = [['a', 'b'], ['b'], ['b', 'c']].map((ids, i) =>
    rotaDeTeste(
      ids.map(deliveryId => ({ deliveryId })),
      { status: 'CONFERIDA', version: i + 1 },
    ),
  );
  if (!antes || !sem || !com) throw new Error();
  n.comparar(antes, sem);
  // The first comparison has set paradaId to null, so this one only adds the new stop's sentence
  // behind the unread one.
  n.comparar(sem, com);
  const dito = n.aviso(true)?.texto;
  expect(dito).toBe('Esta parada foi retirada. A ficha foi fechada; consulte o gerente. Nova parada na sua rota.');
  // Each sentence contained in the given line is dropped, so one call clears both.
  n.marcarLida(dito, false);
  expect(n.aviso(true)).toBeNull();
});
