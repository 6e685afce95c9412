/*
 * Drives `criarRotaDoDia` through its readings with a scripted store, a phone copy made of spies
 * and a clock that the tests set. Each `ler` takes the next scripted answer, and the tests then
 * look at the record shown, the calls to the copy and the day asked for. The readings of one
 * `abrir` share their state, so their order is part of each test. They cover which failures drop
 * the copy, which route is kept, what midnight changes and a phone that is full.
 */
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import type { Dia } from '../../kit/dia';
import { FalhaDaLoja } from '../../porta/resultado';
import { type FilaDeEntregas, type RotaDoContrato, rotaDoContrato } from './contrato';
import { criarRotaDoDia } from './rota';

/**
 * Parsing with the real schema keeps these records in the shape that the store's answers must
 * have.
 */
const rota = (routeId: string, status = 'CONFERIDA', version = 1): RotaDoContrato =>
  v.parse(rotaDoContrato, { routeId, status, version, date: '2026-03-07', stops: [] });

/**
 * `ouvir` drops its listener, so no answer to a send ever reaches the route here: records come
 * only from the copy and from `rotas`.
 */
const FILA = { ouvir() {}, esperam: () => [] } as Partial<FilaDeEntregas> as FilaDeEntregas;

/** A phone that has a copy of the route r, and a store that gives these answers, one a reading. */
const abrir = (...respostas: (RotaDoContrato[] | Error)[]) => {
  // One minute before midnight on 7 March, as months count from 0. This is the same day as the
  // `date` of the routes.
  let hora = new Date(2026, 2, 7, 23, 59);
  const copia = {
    ler: vi.fn(async () => rota('r')),
    guardar: vi.fn(async () => {}),
    apagar: vi.fn(async () => {}),
  };
  const rotas = vi.fn(async (_: Dia) => {
    // Once the script has run out, the store answers with no routes, which is a good answer and
    // not a failure.
    const routes = respostas.shift() ?? [];
    if (routes instanceof Error) throw routes;
    return { routes, courier: { displayName: 'Caio' } };
  });
  const acertar = (...dia: [number, number, number]) => {
    hora = new Date(...dia);
  };
  const porta = { fila: FILA, copia, rotas };
  return { copia, rotas, acertar, dia: criarRotaDoDia({ porta, agora: () => hora, desenhar() {}, mudou() {} }) };
};

// Only an answer in which the store itself refuses the person may delete the copy. The status
// alone does not decide it: a bare 403 keeps the route, while a 403 with `access` or with the code
// FORBIDDEN removes it.
test.each<[string, Error, 'fica' | 'sai']>([
  ['nobody answers', new FalhaDaLoja('', 0, 'STORE_OFFLINE'), 'fica'],
  ['the store is in trouble', new FalhaDaLoja('', 503), 'fica'],
  ['the cloud asks for a pause', new FalhaDaLoja('', 429, 'RATE_LIMITED'), 'fica'],
  ['the connection broke and the browser asked again', new FalhaDaLoja('', 409, 'NONCE_REUSED'), 'fica'],
  ["a café's network wants a login first", new FalhaDaLoja('', 403), 'fica'],
  ['another store was chosen', new FalhaDaLoja('', 0, 'STORE_CHANGED'), 'fica'],
  ['the store turns the person away', new FalhaDaLoja('Fora de hora.', 403, null, { access: 'OUT_OF_HOURS' }), 'sai'],
  ['the person delivers no more', new FalhaDaLoja('Sem permissão.', 403, 'FORBIDDEN'), 'sai'],
])('when %s the copy of the route: %s', async (_, falha, destino) => {
  const { dia, copia } = abrir(falha);
  const { erro, aviso } = await dia.ler();
  const fica = destino === 'fica';
  // A kept route means the record r and no deletion; a refused one means no record and exactly one
  // deletion.
  expect([dia.registro()?.routeId, copia.apagar.mock.calls.length]).toEqual(fica ? ['r', 0] : [undefined, 1]);
  expect(fica ? aviso : erro).toMatch(fica ? /^Sem resposta da loja. Cópia guardada/ : falha.message);
});

// Reading 1 leaves the copied r for b, the first open route. Reading 2 stays on b although c is
// listed first, and reading 3 fails and changes nothing. In reading 4 b is closed, so c takes
// over; in reading 5 closed b is the only one left and is shown again.
test('the person stays on their route until it is closed, and only a changed one is copied', async () => {
  const { dia, copia } = abrir(
    [rota('a', 'ENCERRADA'), rota('b'), rota('c')],
    [rota('c'), rota('b')],
    new FalhaDaLoja('', 0, 'STORE_OFFLINE'),
    [rota('b', 'ENCERRADA', 2), rota('c', 'LIBERADA')],
    [rota('b', 'ENCERRADA', 2)],
  );
  const vistas: unknown[] = [];
  for (let i = 0; i < 5; i++) {
    await dia.ler();
    vistas.push(dia.registro()?.routeId);
  }
  expect(vistas).toEqual(['b', 'b', 'b', 'c', 'b']);
  // The copies are b, c and b again. Reading 2 brought the same text and reading 3 no record, so
  // neither wrote.
  expect(copia.guardar).toHaveBeenCalledTimes(3);
  // After the first reading there is a record in memory, and the copy, which may be older, is not
  // read again.
  expect(copia.ler).toHaveBeenCalledOnce();
});

// The day asked for follows the last known record: its own date while it is CONFERIDA, otherwise
// the clock's day. The third answer closes a, so only the fourth question is about 8 March.
test('a route that is out when midnight passes is still the one that is asked for, until it is closed', async () => {
  const { dia, rotas, acertar } = abrir([rota('a')], [rota('a')], [rota('a', 'ENCERRADA', 2)], [rota('b')]);
  await dia.ler();
  acertar(2026, 2, 8);
  for (let i = 0; i < 3; i++) await dia.ler();
  expect(rotas.mock.calls.flat()).toEqual(['2026-03-07', '2026-03-07', '2026-03-07', '2026-03-08']);

  // The phone has thrown the page away, and has only the copy.
  const reaberto = abrir([rota('r')]);
  reaberto.acertar(2026, 2, 8);
  await reaberto.dia.ler();
  expect(reaberto.rotas).toHaveBeenCalledWith('2026-03-07');
});

// The failed write does not make `ler` fail. It also forgets what was copied, so the second
// reading writes the same route again although nothing in it changed.
test('the courier is told that the phone has no room for the route, until it has', async () => {
  const { dia, copia } = abrir([rota('r')], [rota('r')]);
  copia.guardar.mockRejectedValueOnce(new Error('cheio'));
  await dia.ler();
  expect(dia.semCopia()).toBe(true);
  await dia.ler();
  expect(dia.semCopia()).toBe(false);
});
