/*
 * Checks the rules that work on a projected route: load totals, counting by tap or by product
 * code, and the order of the stops. Apart from the tap table, which hands contarUm a bare item,
 * the tests build a contract route and pass it through projetarRota. registrarBipe and
 * ordenarParadas change the route they are given, so the checks that follow them depend on the
 * calls before.
 */
import { expect, test } from 'vitest';
import {
  conferirFaltantes,
  contarUm,
  noLugarDe,
  ordenarParadas,
  projetarRota,
  registrarBipe,
  totaisCarga,
  umaAcima,
} from './modelo';
import { item, rotaDeTeste } from './rota-de-teste';

const COM_ETIQUETAS = { deliveryId: 'a', checkBy: 'ETIQUETA', volumes: 3, items: [item('a1', '9', '0', ['789'])] };

test('a load is complete when nothing is missing and nothing too much, by labels or by pieces', () => {
  const r = projetarRota(
    rotaDeTeste([
      { ...COM_ETIQUETAS, volumesChecked: 3 },
      { deliveryId: 'b', items: [item('b1', '2', '2'), item('b2', '1.5', '0.5')] },
      { deliveryId: 'c', items: [item('c1', '1', '2')] },
      { deliveryId: 'd' },
    ]),
  );
  const { divergencias, ...totais } = totaisCarga(r);
  // Expected is 3 + 3.5 + 1, checked is 3 + 2.5 + 2. The sums agree although b2 lacks 1 and c1 has
  // 1 too many, so equal totals do not prove a complete load. The 2 clients are a, by its labels,
  // and d, which has no items to fail on.
  expect(totais).toEqual({ esperado: 7.5, conferido: 7.5, clientes: 2 });
  expect(divergencias.map(i => i.id)).toEqual(['b2', 'c1']);
  expect(conferirFaltantes(r)).toBe(false);
});

// Columns: counted, ordered, step, result. Only a tap that would cross the ordered quantity stops
// at it: 0.1 + 1 passes 0.3 and gives 0.3, while 1.5 of 1.5 goes on to 2.5. The row with 1.3 needs
// the rounding, as plain subtraction gives 0.30000000000000004.
test.each<[number, number, 1 | -1, number]>([
  [0, 3, 1, 1],
  [3, 3, 1, 4],
  [0, 3, -1, 0],
  [1, 1.5, 1, 1.5],
  [1.5, 1.5, 1, 2.5],
  [0.1, 0.3, 1, 0.3],
  [1.3, 4, -1, 0.3],
])('from %d of %d, a tap of %d counts %d', (conferido, quantidade, passo, depois) => {
  expect(contarUm({ id: '', descricao: '', apresentacao: '', codigo: '', conferido, quantidade }, passo)).toBe(depois);
});

test('a piece goes to the first stop that still needs it, never to one that is counted by labels', () => {
  const deles = (checkedQty: string) => [item('x', '2', checkedQty, ['789'])];
  const r = projetarRota(
    rotaDeTeste([COM_ETIQUETAS, { deliveryId: 'b', items: deles('2') }, { deliveryId: 'c', items: deles('1') }]),
  );
  // Stop a is skipped for its labels and b already has 2 of 2, so c goes from 1 to 2. The second
  // call then finds no stop in need.
  expect([registrarBipe(r, '789'), registrarBipe(r, '789')]).toEqual(['x · c', null]);
  expect(r.paradas.map(p => p.volumes.modo)).toEqual(['ETIQUETA', null, 'PRODUTO']);
});

test('a stop that is let go on another one takes its place, upwards and downwards', () => {
  const r = projetarRota(rotaDeTeste(['a', 'b', 'c', 'd'].map(deliveryId => ({ deliveryId }))));
  // The target's index comes from the full list, but the moved stop goes into the list without it.
  // For a onto c that is index 2 in b, c, d, giving bcad. The first stop and an unknown id leave
  // the order alone.
  const ordens = [noLugarDe(r, 'a', 'c'), noLugarDe(r, 'd', 'b'), umaAcima(r, 'b'), umaAcima(r, 'a'), umaAcima(r, 'z')];
  expect(ordens.map(ids => ids.join(''))).toEqual(['bcad', 'adbc', 'bacd', 'abcd', 'abcd']);
  // The first list is too short; the second has four ids, but the repeated c leaves only three
  // distinct stops.
  expect([ordenarParadas(r, ['b', 'a', 'c']), ordenarParadas(r, ['b', 'a', 'c', 'c'])]).toEqual([false, false]);
  expect(ordenarParadas(r, ['b', 'a', 'd', 'c'])).toBe(true);
  expect(r.paradas.map(p => p.id).join('')).toBe('badc');
});

test('fields that a store leaves out are no failure, and the manager’s order is kept beside the courier’s', () => {
  const r = projetarRota(
    rotaDeTeste(
      [
        { deliveryId: 'a', suggestedStop: 3 },
        { deliveryId: 'b', suggestedStop: 1, address: { street: 'Rua A', number: '', reference: 'portão' } },
        { deliveryId: 'c', suggestedStop: 1 },
      ],
      { status: 'ACERTADA' },
    ),
  );
  // Stops b and c both have suggestedStop 1, and the stable sort keeps them in route order.
  expect(r).toMatchObject({
    estado: 'ENCERRADA',
    veiculo: 'Sem veículo',
    gerente: 'Loja',
    ordemGerente: ['b', 'c', 'a'],
  });
  expect(r.paradas.map(p => p.endereco)).toEqual(['', 'Rua A · portão', '']);
});
