/*
 * Pins the arithmetic of promotions in two ways. Fixed cases hold the rounding of cents and the
 * price or refusal text of a rule, while generated cases give the same input to the local store's
 * module and demand equal answers. Prices are whole cents, but a rule's value travels as decimal
 * text.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import * as daLoja from '../../../loja-local/familias/promocoes-contas.ts';
import { cent, decCent, margemDe, markupDe, percentualAnunciado, precoDaRegra, textoPct } from './contas-promocao';
import type { TipoDeRegra } from './contrato';

test('half a cent is rounded away from zero, also where binary fractions fall short of it', () => {
  const casos = { '1.005': 101, '0.125': 13, '-0.125': -13, '16.90': 1690, '': null, abc: null };
  expect(Object.fromEntries(Object.keys(casos).map(v => [v, cent(v)]))).toEqual(casos);
  expect(decCent(-5)).toBe('-0.05');
});

// The last column is a price in cents or a refusal text. For a 33% margin on a cost of 1000, 1000
// * 10000 / 6700 is about 1492.5, cut to 1492. A margin of 99.995 passes the check against 100 but
// rounds to 10,000 hundredths, so `vendaPorMargem` gives null.
test.each<[TipoDeRegra, string, number, number | null, number | string]>([
  ['PERCENTUAL', '10', 1690, 1200, 1521],
  ['PERCENTUAL', '100', 1690, 1200, 'O percentual vai de 0,01 a 99,99%.'],
  ['VALOR_MENOS', '20.00', 1690, 1200, -310],
  ['PRECO_FINAL', '0', 1690, 1200, 'Digite o preço final (ex.: 4,99).'],
  ['MARGEM_MINIMA', '20', 1690, 1200, 1500],
  ['MARGEM_MINIMA', '33', 1690, 1000, 1492],
  ['MARGEM_MINIMA', '99.995', 1690, 1200, 'Margem inválida.'],
  ['MARGEM_MINIMA', '20', 1690, null, 'Sem custo na ficha: a margem mínima precisa do custo.'],
])('%s of %s', (kind, value, deC, custoC, resultado) => {
  const { porC, motivo } = precoDaRegra({ kind, value }, deC, custoC);
  expect(porC ?? motivo).toBe(resultado);
});

test('the local store, which calculates in whole numbers only, gets the same cents and percents', () => {
  const preco = fc.integer({ min: 1, max: 999_999 });
  const regra = fc.oneof(
    fc.record({
      kind: fc.constantFrom('PERCENTUAL', 'MARGEM_MINIMA'),
      v: fc.integer({ min: 1, max: 99 }).map(n => n * 100),
    }),
    fc.record({ kind: fc.constantFrom('VALOR_MENOS', 'PRECO_FINAL'), v: preco }),
  );
  fc.assert(
    fc.property(preco, preco, regra, (de, custo, { kind, v }) => {
      const value = decCent(v);
      const { porC } = precoDaRegra({ kind: kind as TipoDeRegra, value }, de, custo);
      expect(porC).toBe(daLoja.precoPelaRegra(kind, value, de, custo));
      // Margins and percents are compared only for a price above zero and below today's. For other
      // results, agreeing on the price is enough.
      if (porC === null || porC <= 0 || porC >= de) return;
      expect([textoPct(margemDe(porC, custo)), textoPct(markupDe(porC, custo)), percentualAnunciado(de, porC)]).toEqual(
        [daLoja.margem(porC, custo), daLoja.markup(porC, custo), daLoja.anunciado(de, porC)],
      );
    }),
  );
});
