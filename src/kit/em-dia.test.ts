import { expect, test } from 'vitest';
import { criarEmDia, mudando } from './em-dia';

test('a screen reads again what was changed since its last reading began, at once or once the person is back', async () => {
  const tela = {};
  let aberta: typeof tela | null = tela;
  const lidas: unknown[] = [];
  const { lendo, conferir } = criarEmDia(
    () => aberta,
    () => ['clientes'],
    t => lidas.push(t),
  );
  lendo(tela);
  await mudando('produtos', Promise.resolve());
  conferir();
  expect(lidas).toEqual([]);

  await mudando('clientes', Promise.reject()).catch(() => {});
  conferir();
  conferir();
  expect(lidas).toEqual([tela]);

  aberta = null;
  await mudando('clientes', Promise.resolve());
  conferir();
  aberta = tela;
  conferir();
  expect(lidas).toEqual([tela, tela]);
});
