/*
 * Builds the side menu for different people and compares its titles and labels, then checks that
 * the action `entradaAcesa` names for an open screen is that of the expected entry.
 */
import { expect, test } from 'vitest';
import type { Modulo, Pessoa } from '../porta/contrato';
import type { Casca } from './casca';
import { gruposDoMenu } from './menu';
import { entradaAcesa } from './telas';

const menu = (modulos: Modulo[], funcoes: NonNullable<Pessoa['funcoes']>) => {
  const estado = { pessoa: { modulos, funcoes } };
  return gruposDoMenu({ estado, dentro: null } as unknown as Casca).map(g => [
    g.titulo,
    ...g.entradas.map(e => e.rotulo),
  ]);
};

test('each person sees their own entries, and a title only over what it names', () => {
  const semScanner = { vender: false, precificar: false, 'scanner.contar': false };
  // Mais belongs to the group Financeiro, but as the only entry showing there it loses the title;
  // groups left empty are dropped.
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

test('while a product is photographed, the menu shows Produtos as open', () => {
  // The tab is still `inicio`, so the lit entry has to follow from `sub`.
  const estado = { pessoa: { modulos: ['PRODUTOS'] }, aba: 'inicio', sub: { t: 'foto' } };
  const c = { estado, dentro: { controles: { catalogo: {} } } } as unknown as Casca;
  const acesa = gruposDoMenu(c)
    .flatMap(g => g.entradas)
    .find(e => e.acao === entradaAcesa(c));
  expect(acesa?.rotulo).toBe('Produtos');
});
