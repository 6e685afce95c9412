/*
 * Runs the vault in memory and over IndexedDB, which fake-indexeddb supplies as a global.
 * Databases outlive a single test, so each test that needs one uses its own name. Some tests go
 * past the vault to plant or inspect raw records, or make database calls fail, to see what the
 * vault keeps, remembers or refuses to answer.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { chaveDoAparelho } from './chave';
import { cofreEmMemoria, cofreIndexedDb, type Sessao } from './cofre';
import { identidadeDoVinculo, type Registro } from './vinculos';

const registro = (organizacao: string, loja = 'Loja'): Registro => ({
  nuvem: 'https://n',
  organizacao,
  deviceId: 'd',
  loja,
  pessoa: 'Ana',
  pareadoEm: '2026-01-02T03:04:05.678Z',
});

/** Reads and writes the browser's database past the vault. */
const noBanco = async <T>(nome: string, usar: (colecao: IDBObjectStore) => IDBRequest<T>): Promise<T> => {
  // The collection has to be created here when this helper is the first to open the name; for an
  // existing database the upgrade handler does not run.
  const banco = await new Promise<IDBDatabase>(aberto => {
    const pedido = indexedDB.open(nome, 1);
    pedido.onupgradeneeded = () => pedido.result.createObjectStore('aparelho');
    pedido.onsuccess = () => aberto(pedido.result);
  });
  const transacao = banco.transaction('aparelho', 'readwrite');
  const pedido = usar(transacao.objectStore('aparelho'));
  // Waits for the whole transaction, not just the request, so that a write is committed before the
  // vault looks at it.
  await new Promise(feito => transacao.addEventListener('complete', feito));
  banco.close();
  return pedido.result;
};

test.each([
  ['memory', () => cofreEmMemoria()],
  ['the browser', () => cofreIndexedDb('varias-lojas')],
])('keeps many stores and one active, in %s', async (_, abrir) => {
  const cofre = abrir();
  expect(await cofre.lerRegistro()).toBeNull();
  // Two at once: the second must not write over the first.
  await Promise.all([cofre.guardarRegistro(registro('a')), cofre.guardarRegistro(registro('b'))]);
  // The scope gives this record another identity than the plain one of the same organisation, so
  // it is appended as a third and does not replace the first.
  const comEscopo = { ...registro('a'), physicalSiteId: 's', storeNodeId: 'n' };
  await cofre.guardarRegistro(comEscopo);
  // Only the store's name differs, so the identity stays the same: the record is replaced in its
  // second place and becomes active again.
  await cofre.guardarRegistro(registro('b', 'Nome novo'));
  expect(await cofre.lerRegistros()).toEqual([registro('a'), registro('b', 'Nome novo'), comEscopo]);
  expect(await cofre.lerRegistro()).toEqual(registro('b', 'Nome novo'));

  expect(await cofre.selecionarRegistro('outra')).toBe(false);
  expect(await cofre.selecionarRegistro(identidadeDoVinculo(comEscopo))).toBe(true);
  // Removes the active record, here the scoped one, and leaves none active; no other store moves
  // up.
  await cofre.guardarRegistro(null);
  expect(await cofre.lerRegistro()).toBeNull();
  expect(await cofre.lerRegistros()).toEqual([registro('a'), registro('b', 'Nome novo')]);
});

test('a database with the record of a single store becomes a vault with that store', async () => {
  await noBanco('antigo', c => c.put(registro('a'), 'registro'));
  const cofre = cofreIndexedDb('antigo');
  // Both reads start at once, yet the vault's queue lets the first finish the migration before the
  // second looks for the state.
  expect(await Promise.all([cofre.lerRegistro(), cofre.lerRegistros()])).toEqual([registro('a'), [registro('a')]]);
  expect(await noBanco('antigo', c => c.get('vinculos'))).toEqual({
    versao: 2,
    ativo: identidadeDoVinculo(registro('a')),
    registros: [registro('a')],
  });
  expect(await noBanco('antigo', c => c.get('registro'))).toEqual(registro('a'));
});

const sessao: Sessao = { token: 't', expiraEm: '', pessoa: '', perfil: '', loja: '', vinculo: '', entrouEm: '' };

test('the key, the login and the passkey outlive the page; the last two can be forgotten', async () => {
  const antes = cofreIndexedDb('recarga');
  const par = await chaveDoAparelho(antes);
  await antes.guardarSessao(sessao);
  await antes.guardarCredencial('c');

  // A second vault object stands for the reloaded page. Known keys are remembered per vault
  // object, so this one has to fetch the pair from the database.
  const depois = cofreIndexedDb('recarga');
  const dados = new Uint8Array([1, 2, 3]);
  const ecdsa = { name: 'ECDSA', hash: 'SHA-256' };
  const assinatura = await crypto.subtle.sign(ecdsa, (await chaveDoAparelho(depois)).privateKey, dados);
  expect(await crypto.subtle.verify(ecdsa, par.publicKey, assinatura, dados)).toBe(true);
  expect([await depois.lerSessao(), await depois.lerCredencial()]).toEqual([sessao, 'c']);
  await depois.mudarSessao(s => s && { ...s, pessoa: 'Ana' });
  // Undefined must change nothing, so the name written just before is still there in the next
  // check.
  await depois.mudarSessao(() => undefined);
  expect([await antes.lerSessao(), await antes.lerCredencial()]).toEqual([{ ...sessao, pessoa: 'Ana' }, 'c']);
  // Null takes the passkey along with the login.
  await depois.mudarSessao(() => null);
  expect([await antes.lerSessao(), await antes.lerCredencial()]).toEqual([null, null]);
});

test('a vault whose database was closed opens it again, and a failed operation holds back no other', async () => {
  const cofre = cofreIndexedDb('fechado');
  await cofre.guardarRegistro(registro('a'));
  // To delete a database, the browser has every page close it.
  await new Promise(feito => indexedDB.deleteDatabase('fechado').addEventListener('success', feito));
  // The read from the new, empty database succeeds, so its null wins over the remembered record.
  // It also writes the empty state, which makes the failing put below hit the write of b and not a
  // migration.
  expect(await cofre.lerRegistro()).toBeNull();

  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new Error('sem espaço');
  });
  const falha = cofre.guardarRegistro(registro('b'));
  // Queued before the first one has failed; it must still run, and start from a state without b.
  const seguinte = cofre.guardarRegistro(registro('c'));
  await expect(falha).rejects.toThrow('sem espaço');
  await seguinte;
  expect(await cofre.lerRegistros()).toEqual([registro('c')]);
});

test('once a full disk has closed the database for good, the vault still knows what this page has read and written', async () => {
  const cofre = cofreIndexedDb('cheio');
  await cofre.guardarRegistro(registro('a'));
  // Leaves a remembered null for the login, which the write on the next line has to replace.
  expect(await cofre.lerSessao()).toBeNull();
  await cofre.guardarSessao(sessao);
  // The browser closes the database in the middle of a write, and tells only the database itself.
  vi.spyOn(IDBDatabase.prototype, 'addEventListener').mockImplementationOnce((_, aoFechar) => {
    if (typeof aoFechar === 'function') aoFechar(new Event('close'));
  });
  await expect(cofre.guardarCredencial('c')).rejects.toThrow();
  vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(() => {
    throw new DOMException('fechado', 'InvalidStateError');
  });
  // Both answers come from memory: the list of stores and the login were remembered when their
  // writes succeeded.
  expect([await cofre.lerRegistro(), await cofre.lerSessao()]).toEqual([registro('a'), sessao]);
  // Not as if there were none: the device would get a new key, which no store knows.
  await expect(cofre.lerChave()).rejects.toThrow();
  // The spies sit on the shared prototype and would break every other database.
  vi.restoreAllMocks();
});
