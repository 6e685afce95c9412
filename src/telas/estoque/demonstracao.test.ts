/*
 * Exercises the demo's price changes and label confirmations through the port's own methods. Each
 * case opens a new port on newly created demo data, so a price changed in one does not carry over
 * into the next.
 */
import { expect, test } from 'vitest';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { LEITURAS_DEMO } from '../../demonstracao/estoque';
import { criarEstoqueDemonstracao } from './demonstracao';

const [CAFE = ''] = LEITURAS_DEMO;
const abrir = () => criarEstoqueDemonstracao(criarDadosDaDemo(), {});

// The product starts with 19.90 at the till and 21.90 in the catalogue, with its label waiting. So
// 22.50 leaves the till at 19.90, while 18 ends that wait: `holding` falls to 1 and the reduction
// counts in `pending` instead.
test.each([
  ['above what the till charges waits for its label', '22.50', '19.90', { holding: 2, pending: 3 }],
  ['below what the till charges is valid at once', '18', '18.00', { holding: 1, pending: 3 }],
  ['that the till charges already needs no new label', '19.90', '19.90', { holding: 1, pending: 2 }],
])('a price %s', async (_, preco, noCaixa, etiquetas) => {
  const porta = abrir();
  const r = await porta.alterarPreco('demo-p-cafe', preco, { expectedPrice: '21.90', printLabel: false });
  expect(r).toMatchObject({ ok: true, data: { antes: '21.90', priceNow: noCaixa } });
  expect(await porta.produto(CAFE)).toMatchObject({ preco: noCaixa, catalogPrice: Number(preco).toFixed(2) });
  expect(await porta.etiquetas.pendentes()).toMatchObject(etiquetas);
});

test('a label is confirmed once, and then the register charges its price', async () => {
  const porta = abrir();
  const confirmar = () => porta.confirmarEtiqueta(CAFE);
  expect(await confirmar()).toMatchObject({ data: { confirmed: true, priceNow: '21.90', pending: 1 } });
  expect(await confirmar()).toMatchObject({ data: { confirmed: false, priceNow: '21.90', pending: 1 } });
});
