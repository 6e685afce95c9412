/*
 * Checks what a courier learns from the store's answers: why codes were not counted, which
 * delivery may be taken over, and what the manager changed on the route. Raw answers pass through
 * the respostaDaCarga schema first, as rows may leave fields out.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { aplicarConferenciaVolumes, diferencaDaRota } from './conferencia';
import { respostaDaCarga } from './contrato';
import { projetarRota } from './modelo';
import { rotaDeTeste } from './rota-de-teste';

const PARADAS = [{ deliveryId: 'a' }, { deliveryId: 'b' }];

test('each code that was not counted gets its reason, and the first delivery of another courier is offered', () => {
  const rota = projetarRota(rotaDeTeste(PARADAS));
  const ler = (route: object) =>
    v.parse(respostaDaCarga, {
      route,
      volumes: [
        { deliveryId: 'a', checkBy: 'ETIQUETA', checked: 1, total: 2, missing: [2] },
        { deliveryId: 'z', checkBy: 'ETIQUETA', checked: 1, total: 2 },
      ],
      rejected: [
        { reason: 'OUTRO_CAMINHO', code: '1', deliveryId: 'a' },
        { reason: 'OUTRO_CAMINHO', code: '2', deliveryId: 'b' },
        { reason: 'NAO_E_SUA', code: 'AE1:X' },
        { reason: 'NAO_E_SUA', code: 'AE1:Y', customerName: 'Bar' },
        { reason: 'constructor', code: '3' },
      ],
      unknown: ['99'],
    });
  // Volumes are applied before the reasons are worded, so `a` is already counted by label and `b`
  // still by product. The reason 'constructor' matches no case and adds no notice. Both NAO_E_SUA
  // codes are reported, but only the first is offered, with a substitute for its missing customer
  // name.
  expect(aplicarConferenciaVolumes(rota, ler(rotaDeTeste(PARADAS)))).toEqual({
    avisos: [
      'Esta entrega está sendo conferida pelas etiquetas de volume.',
      'Esta entrega está sendo conferida pelo código do produto.',
      'Esta entrega ainda não está na sua rota.',
      'Esta entrega ainda não está na sua rota.',
      'Código não reconhecido: 99',
    ],
    pegar: { code: 'AE1:X', cliente: 'este cliente' },
  });
  const volumes = rota.paradas.map(p => p.volumes);
  expect(volumes[0]).toEqual({ modo: 'ETIQUETA', conferidos: 1, total: 2, faltam: [2] });
  expect(() => aplicarConferenciaVolumes(rota, ler(rotaDeTeste([], { routeId: 'outra' })))).toThrow('outra rota');
  expect(rota.paradas.map(p => p.volumes)).toEqual(volumes);
});

test('a new order of the stops is news if the manager has made it, not if the courier has', () => {
  // `suggestedStop` carries the manager's order, the position in the array the courier's.
  const parada = (deliveryId: string, suggestedStop: number) => ({ deliveryId, suggestedStop });
  const [a, b, c] = [parada('a', 1), parada('b', 2), parada('c', 3)] as const;
  const antes = rotaDeTeste([a, b], { status: 'CONFERIDA' });
  const depois = (paradas: (typeof a)[], version = 2) => diferencaDaRota(antes, rotaDeTeste(paradas, { version }));
  const nada = { novas: [], retiradas: [], ordemDoGerente: false };
  expect(depois([b, a])).toEqual(nada);
  // The stops differ, but version 1 is not newer, so the comparison ends before it looks at them.
  expect(depois([c], 1)).toEqual(nada);
  expect(depois([a, c])).toMatchObject({ novas: ['c'], retiradas: ['b'] });
  // Going from 1 to 9 puts `a` behind `b` in the manager's order, although the array has not
  // moved.
  expect(depois([parada('a', 9), b])).toEqual({ ...nada, ordemDoGerente: true });
});
