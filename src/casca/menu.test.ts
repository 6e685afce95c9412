import { expect, test } from 'vitest';
import type { Modulo, Pessoa } from '../porta/contrato';
import type { Casca } from './casca';
import { gruposDoMenu } from './menu';

const menu = (modulos: Modulo[], funcoes: NonNullable<Pessoa['funcoes']>) => {
  const estado = { pessoa: { modulos, funcoes } };
  return gruposDoMenu({ estado, dentro: null } as unknown as Casca).map(g => [
    g.titulo,
    ...g.entradas.map(e => e.rotulo),
  ]);
};

test('each person sees their own entries, and a title only over what it names', () => {
  const semScanner = { vender: false, precificar: false, 'scanner.contar': false };
  expect(menu([], semScanner)).toEqual([
    [null, 'Início'],
    [null, 'Mais'],
  ]);
  expect(menu(['INVENTARIO', 'VENDEDOR'], { vender: true })).toEqual([
    [null, 'Início', 'Vender', 'SCANNER'],
    ['Produtos e estoque', 'Inventário'],
    [null, 'Mais'],
  ]);
});
