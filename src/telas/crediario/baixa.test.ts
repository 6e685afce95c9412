/*
 * Checks how a customer's payment is spread over marked instalments, what is then sent to the
 * store, and how the receipt prints it. The plan comes first: `primeiraAberta` and
 * `entradaDaBaixa` both work from the items it returns. Amounts typed or planned are whole cents,
 * while those of the instalments and of the store are decimal strings.
 */
import { expect, test } from 'vitest';
import type { Dia } from '../../kit/dia';
import type { ParcelaEmAberto } from '../../porta/recebiveis';
import { entradaDaBaixa, planoDaBaixaApp, primeiraAberta } from './baixa';
import { linhasDoRecibo } from './recibo';

const parcela = (titleId: string, dueDate: Dia, mudanca: Partial<ParcelaEmAberto> = {}): ParcelaEmAberto => ({
  titleId,
  number: 1,
  count: 3,
  dueDate,
  open: '100.00',
  fine: '0.00',
  interest: '0.00',
  daysLate: 0,
  ...mudanca,
});
/**
 * Costs 103,50 in all, or 10350 cents. The interest has a single decimal so that 1.5 is seen to be
 * read as 150 cents.
 */
const A = parcela('a', '2026-10-05', { fine: '2.00', interest: '1.5' });
const B = parcela('b', '2026-11-05', { number: 3 });
/**
 * Due on the same day as the one above but with a lower number, so it must be paid before it.
 */
const C = parcela('c', '2026-11-05', { number: 2 });

// With 15000 the first instalment takes 150 + 200 + 10000, and the 4650 left go to `c`, where
// 10000 − 4650 = 5350 stay open.
test.each<[valor: number, pagas: string]>([
  // instalment: interest + fine + principal, what stays open
  [100, 'a: 100 + 0 + 0, 10000'],
  [250, 'a: 150 + 100 + 0, 10000'],
  [350, 'a: 150 + 200 + 0, 10000'],
  [10350, 'a: 150 + 200 + 10000, 0'],
  [15000, 'a: 150 + 200 + 10000, 0 | c: 0 + 0 + 4650, 5350'],
  [30350, 'a: 150 + 200 + 10000, 0 | c: 0 + 0 + 10000, 0 | b: 0 + 0 + 10000, 0'],
])('%i cents go to the oldest instalment first, and there to its charges: %s', (valor, pagas) => {
  // Handed over in the wrong order, so the order of the result can only come from the sorting by
  // due date and number.
  const plano = planoDaBaixaApp([B, C, A], valor);
  const itens = plano.ok ? plano.itens : [];
  expect(itens.map(i => `${i.titleId}: ${i.juros} + ${i.multa} + ${i.principal}, ${i.resta}`).join(' | ')).toBe(pagas);
});

// The amounts are cents, so 0.5 is no amount at all, and 10351 is a single cent above what the
// instalment costs.
test.each<[valor: number | null, motivo: string]>([
  [null, 'Informe o valor que o cliente está pagando.'],
  [0, 'Informe o valor que o cliente está pagando.'],
  [0.5, 'Informe o valor que o cliente está pagando.'],
  [10351, 'Passa do total das parcelas marcadas (R$ 103,50).'],
])('%s is refused: %s', (valor, motivo) => {
  expect(planoDaBaixaApp([A], valor)).toEqual({ ok: false, motivo });
});

test('a marked instalment that gets nothing stays open', () => {
  // The amount is used up by the first instalment, so the second has no item in the plan. What
  // stays on it is then read from the instalment itself: 100.00, or 10000 cents.
  const plano = planoDaBaixaApp([A, B], 10350);
  expect(plano.ok && primeiraAberta([A, B], plano.itens)).toEqual({ parcela: B, resta: 10000 });
  expect(plano.ok && primeiraAberta([A], plano.itens)).toBeNull();
});

test('the store gets fine and interest as one amount, and the sum of all', () => {
  // Of the 15000 cents, 10350 settle the first and 4650 go to the second. Its charges of 150 + 200
  // leave as 3.50, and the tender must equal all the lines together.
  const plano = planoDaBaixaApp([A, B], 15000);
  expect(plano.ok && entradaDaBaixa(plano.itens, '2026-10-20', 'pix')).toMatchObject({
    lines: [
      { titleId: 'a', principal: '100.00', interest: '3.50', discount: '0.00' },
      { titleId: 'b', principal: '46.50', interest: '0.00' },
    ],
    tenders: [{ methodId: 'pix', amount: '150.00' }],
  });
});

test('the receipt keeps to the paper, whatever the names are', () => {
  // `encargos` is the sum of `juros` and `multa`, and with the principal of 4650 it makes the R$
  // 50,00 of the receipt.
  const item = { titleId: 'a', ref: '3/10', encargos: 350, juros: 150, multa: 200, quita: false };
  const linhas = linhasDoRecibo({
    loja: 'Mercado Bom Preço',
    cliente: 'Maria do Perpétuo Socorro Vasconcelos de Albuquerque',
    quando: '2026-03-07T14:05:00',
    forma: 'Cartão de crédito da própria loja',
    quem: 'Helena',
    numero: 'APP-1A2B3C',
    itens: [{ ...item, principal: 4650, resta: 5350 }],
    saldoCliente: 123456789012,
  });
  // The paper is 42 characters wide. The customer's name is cut at that edge and the method after
  // 20 characters, while amounts end at the right edge. The text closes with a line break.
  expect(linhas.join('\n')).toBe(`MERCADO BOM PREÇO
RECIBO DE PARCELA
------------------------------------------
Cliente: Maria do Perpétuo Socorro Vasconc
07/03/2026 14:05 · APP-1A2B3C
------------------------------------------
Parcela 3/10
  Parcela                         R$ 46,50
  Multa                            R$ 2,00
  Juros                            R$ 1,50
  Fica nesta parcela              R$ 53,50
------------------------------------------
VALOR PAGO                        R$ 50,00
Forma                 Cartão de crédito da
Saldo do cliente       R$ 1.234.567.890,12
Recebido por Helena
`);
});
