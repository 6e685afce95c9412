/*
 * Checks that no two products of a generated catalogue can be confused, and that search and code
 * lookup agree.
 */
import { expect, test } from 'vitest';
import { criarCatalogo } from './catalogo.ts';

test('each code, number and name leads to one product', () => {
  const { produtos, doCodigo, procurar } = criarCatalogo('centro', 1, () => new Date());
  // A package without a code is dropped, or several would count as duplicates.
  const codigos = produtos.flatMap(p => [p.codigo, p.sku, ...p.embalagens.flatMap(e => e.codigo ?? [])]);
  expect(new Set(codigos).size).toBe(codigos.length);
  expect(new Set(produtos.map(p => p.descricao)).size).toBe(produtos.length);

  const [fita] = procurar('preta isolante');
  expect(procurar('12000002003007')).toEqual([fita]);
  expect(doCodigo('12000002003007')).toEqual({ produto: fita, embalagem: fita?.embalagens[0] });
});
