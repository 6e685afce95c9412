/*
 * Holds the memory store and the browser store to the same rules for proofs of delivery, then
 * checks what concerns the database alone: namespaces kept apart, and sends written whole or not
 * at all. The first import puts an IndexedDB in the global scope, so the browser store runs its
 * real transactions here.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { type Armazem, armazemEmMemoria, armazemNoAparelho, type EnvioGuardado } from './armazem';
import { COMPROVANTE } from './comprovante-de-teste';
import type { MidiaDeEntrega } from './contrato';

const FOTO: MidiaDeEntrega = { kind: 'STUB', contentType: 'image/jpeg', dataBase64: 'AAAA', sha256: '' };

/**
 * The picture's id follows from the send's: `a` has `a-foto`, which the tests later look up.
 */
const comprovante = (operationId: string, de: string, dono = 'Caio'): EnvioGuardado => {
  const fotos = [{ operationId: `${operationId}-foto`, mediaId: null }];
  return { operationId, dono, envio: { tipo: 'comprovante', de, corpo: COMPROVANTE }, recusa: null, fotos };
};
const incluir = (armazem: Armazem, novo: EnvioGuardado) =>
  armazem.incluir(novo, new Map(novo.fotos.map(f => [f.operationId, FOTO])));
const ids = async (armazem: Armazem) => (await armazem.listar()).map(e => e.operationId);

test.each([
  ['memory', armazemEmMemoria],
  ['the browser', () => armazemNoAparelho('uma')],
])('a stop has one proof on its way, in %s', async (_, abrir) => {
  const armazem = abrir();
  // `a` and `c` are for the same stop, but from different people, so neither blocks the other.
  for (const novo of [comprovante('a', 'p1'), comprovante('b', 'p2'), comprovante('c', 'p1', 'Iracema')])
    expect(await incluir(armazem, novo)).toBe(true);
  expect(await incluir(armazem, comprovante('d', 'p1'))).toBe(false);
  expect(await ids(armazem)).toEqual(['a', 'b', 'c']);

  // A corrected proof replaces the refused one and its pictures.
  expect(await armazem.mudar('a', { recusa: 'Sem canhoto.' })).toBe(true);
  // A change leaves the send in its place: the map keeps its key, and the database row its number.
  expect((await armazem.listar())[0]).toMatchObject({ operationId: 'a', recusa: 'Sem canhoto.' });
  // `d` was turned away above; it gets in now because `a` carries a refusal. It joins at the end,
  // not where `a` stood.
  expect(await incluir(armazem, comprovante('d', 'p1'))).toBe(true);
  expect(await ids(armazem)).toEqual(['b', 'c', 'd']);
  expect([await armazem.imagem('a-foto'), await armazem.imagem('d-foto')]).toEqual([null, FOTO]);
  await armazem.tirar('d');
  expect(await armazem.imagem('d-foto')).toBeNull();
  expect(await armazem.mudar('d', { recusa: 'Tarde.' })).toBe(false);
  expect(await ids(armazem)).toEqual(['b', 'c']);
});

test('the browser keeps the sends of each store apart, and each send whole or not at all', async () => {
  await incluir(armazemNoAparelho('x'), comprovante('x1', 'p1'));
  await incluir(armazemNoAparelho('y'), comprovante('y1', 'p1'));
  expect(await ids(armazemNoAparelho('x'))).toEqual(['x1']);

  const add = IDBObjectStore.prototype.add;
  // The row of the send is added before its pictures. Failing only on `imagens` thus leaves a
  // half-written send, which the transaction has to undo.
  vi.spyOn(IDBObjectStore.prototype, 'add').mockImplementation(function (this: IDBObjectStore, ...a) {
    if (this.name === 'imagens') throw new DOMException('cheio', 'QuotaExceededError');
    return add.apply(this, a);
  });
  await expect(incluir(armazemNoAparelho('x'), comprovante('x2', 'p2'))).rejects.toThrow();
  vi.restoreAllMocks();
  expect(await ids(armazemNoAparelho('x'))).toEqual(['x1']);
});
