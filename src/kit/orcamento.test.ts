/*
 * Fixes the texts that a quote shows: its quantities, its amounts, and the message to the customer
 * with singular and plural forms.
 */
import { expect, test } from 'vitest';
import type { Orcamento } from '../porta/orcamento';
import { din, mensagemOrcamento, qtd } from './orcamento';

// Zeros are cut only behind a point, so 2.000 becomes 2 while 240 keeps its zero; an empty text
// falls back to 0.
test.each([
  ['0.500', '0,5'],
  ['1.250', '1,25'],
  ['2.000', '2'],
  ['240', '240'],
  ['10', '10'],
  ['', '0'],
])('quantity %s', (loja, papel) => expect(qtd(loja)).toBe(papel));

test('money without "R$"', () => {
  expect(['1234.56', '-5', null, undefined].map(din)).toEqual(['1.234,56', '-5,00', '0,00', '0,00']);
});

// The words follow totals.itemCount and priceValidityDays, not the items, so the list can stay
// empty here.
test('the message speaks of one item and one day, or of several', () => {
  const q: Orcamento = {
    quoteId: 'q1',
    number: 'OR-2026-000188',
    state: 'VALID',
    createdAt: '2026-03-07T14:05:00Z',
    priceValidUntil: '2026-03-08',
    priceValidityDays: 1,
    validUntil: '2026-03-17',
    fiscalEstablishment: { fiscalEstablishmentId: 'f1', displayName: 'Mercado Lua', cnpj: '12345678000190' },
    customer: null,
    seller: { displayName: 'Helena' },
    items: [],
    totals: { itemCount: 1, quantityTotal: '1', total: '1234.50' },
    observation: null,
    sale: null,
    cancellation: null,
  };
  expect(mensagemOrcamento(q)).toBe(
    [
      'Olá! Segue o orçamento OR-2026-000188 (Mercado Lua).',
      'Total: R$ 1.234,50 (1 item).',
      'Preços válidos até 08/03/2026 (1 dia). Após essa data, sujeitos a alteração.',
      'Para comprar, mostre o número ou o QR no caixa.',
      'Documento não fiscal.',
    ].join('\n'),
  );
  const outra = mensagemOrcamento({
    ...q,
    customer: { name: 'Ana', phone: '' },
    priceValidityDays: 3,
    totals: { ...q.totals, itemCount: 2 },
  });
  // The s flag lets the dots run over line breaks, since the greeting, the item count and the days
  // stand on three lines.
  expect(outra).toMatch(/^Olá, Ana! Segue.*\(2 itens\).*\(3 dias\)/s);
});
