/*
 * Pins down the small views at their edges: rounding, hidden amounts, unknown icon names and
 * figures outside a scale. Most cases compare finished text or markup, so a changed word or
 * attribute order can fail them too.
 */
import { expect, test } from 'vitest';
import { barra } from './graficos';
import { emBlocos } from './lista';
import { esc } from './marcacao';
import { botaoOlho, haQuanto, reais, reaisOu, svg } from './visoes';

// Strings keep what a float would lose: as a number 1.005 lies just below the half cent, and the
// longest amount is beyond 2^53. The float subtraction leaves about -2.8e-17, which must read as
// zero without a minus sign.
test.each([
  ['16.9', 'R$ 16,90'],
  ['999.999', 'R$ 1.000,00'],
  ['1.005', 'R$ 1,01'],
  ['1.00499', 'R$ 1,00'],
  ['90071992547409931.25', 'R$ 90.071.992.547.409.931,25'],
  ['-0.50', '-R$ 0,50'],
  ['-0.00', 'R$ 0,00'],
  [0, 'R$ 0,00'],
  [-1234.5, '-R$ 1.234,50'],
  [0.3 - 0.1 - 0.2, 'R$ 0,00'],
  [1_000_000, 'R$ 1.000.000,00'],
])('money %s reads %s', (valor, escrito) => expect(reais(valor)).toBe(escrito));

test('a hidden value tells nothing, not even its sign', () => {
  expect(reaisOu('-10.00', true)).toBe(reaisOu('0', true));
});

// Minutes are rounded, so 30 seconds make one; hours are cut down, so 119 minutes are still one. A
// time in the future reads as now.
test.each([
  [-60, 'agora'],
  [29, 'agora'],
  [30, 'há 1 min'],
  [59 * 60 + 29, 'há 59 min'],
  [59 * 60 + 30, 'há 1 h'],
  [119 * 60, 'há 1 h'],
])('%i seconds ago reads "%s"', (segundos, escrito) => {
  const agora = new Date('2026-01-01T12:00:00Z');
  expect(haQuanto(new Date(agora.getTime() - segundos * 1000).toISOString(), agora)).toBe(escrito);
});

test('a name cannot turn the amount beside it around', () => {
  expect(esc('CAFÉ \u202e500G\u200f <b>')).toBe('CAFÉ 500G &lt;b&gt;');
});

test('a long list in blocks shows each row once', () => {
  const itens = Array.from({ length: 51 }, (_, i) => i);
  expect(
    emBlocos(itens, esc)
      .map(b => b.replace(/<[^>]+>/g, ''))
      .join(''),
  ).toBe(itens.join(''));
});

test('a bar never leaves its scale, whatever the store sends', () => {
  // `slice(1)` drops the first match, which belongs to no part.
  const lados = (escala: number, ...valores: number[]) =>
    [...barra({ escala, partes: valores.map(valor => ({ valor })) }).matchAll(/ x="(.*?)%" width="(.*?)%"/g)]
      .slice(1)
      .map(([, x, largura]) => [Number(x), Number(largura)]);
  // On a scale of 200 the first two parts take 25% and 50%; 500 would be 250%, but gets only the
  // 25% left.
  expect(lados(200, 50, 100, 500)).toEqual([
    [0, 25],
    [25, 50],
    [75, 25],
  ]);
  expect(lados(0, 5, Number.NaN)).toEqual([
    [0, 0],
    [0, 0],
  ]);
});

// A plain lookup of `constructor` would find what each object inherits; `svg` asks `Object.hasOwn`
// first.
test('a name that no icon has draws nothing, inherited names included', () => {
  // @ts-expect-error: a misspelt name does not compile.
  expect(svg('constructor')).toBe(svg('nenhum'));
});

test('the eye offers to show hidden values and to hide shown ones', () => {
  expect(botaoOlho(true)).toMatch(/aria-pressed="false".*Mostrar valores/);
  expect(botaoOlho(false)).toMatch(/aria-pressed="true".*Ocultar valores/);
});
