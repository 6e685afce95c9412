/*
 * Follows one screen that shows `clientes` through a series of writes and counts its readings in
 * `lidas`; each step builds on the counts left by the one before.
 */
import { expect, test } from 'vitest';
import { criarEmDia, mudando } from './em-dia';

test('a screen reads again what was changed since its last reading began, at once or once the person is back', async () => {
  const tela = { loading: false };
  let aberta: typeof tela | null = tela;
  const lidas: unknown[] = [];
  const { lendo, conferir } = criarEmDia(
    () => aberta,
    () => ['clientes'],
    t => lidas.push(t),
  );
  lendo(tela);
  // This write raises the shared count, but the screen does not show `produtos`, so nothing is
  // read.
  await mudando('produtos', Promise.resolve());
  conferir();
  expect(lidas).toEqual([]);

  // A rejected write counts too; the `catch` only keeps its rejection from failing the test.
  await mudando('clientes', Promise.reject()).catch(() => {});
  conferir();
  // The first call has already noted a new reading, so this one finds nothing newer.
  conferir();
  expect(lidas).toEqual([tela]);

  aberta = null;
  await mudando('clientes', Promise.resolve());
  conferir();
  aberta = tela;
  conferir();
  expect(lidas).toEqual([tela, tela]);

  // The person's own question is on its way: another reading would end it.
  tela.loading = true;
  // The change is not lost while `loading` holds: the next `conferir` after it finds it.
  await mudando('clientes', Promise.resolve());
  conferir();
  expect(lidas).toHaveLength(2);
  tela.loading = false;
  conferir();
  expect(lidas).toHaveLength(3);
});
