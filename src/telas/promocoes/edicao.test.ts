/*
 * Runs mudancasDaEdicao over a table of edits to a test promotion and checks what would be sent to
 * the store, whether the label question comes up, or which error stops the edit. A row overrides a
 * few fields of the promotion and of an empty draft. The draft holds what was typed, so the rows
 * also cover the parsing of prices and dates.
 */
import { expect, test } from 'vitest';
import type { PromocaoDaLoja } from './contrato';
import { mudancasDaEdicao, rascunhoDaEdicao } from './edicao';
import type { RascunhoDaEdicao } from './estado';
import { detalheDeTeste, produtoDeTeste } from './promocao-de-teste';

/**
 * Name and first day reach the request only with this status; rows without it show that the same
 * typing is ignored.
 */
const AGENDADA = { status: 'AGENDADA' } as const;

// The columns are the row's title, the promotion's overrides, the draft's overrides and the
// expected result. Cafe stands at 14,99: typing 15,50 gives 1550 cents against 1499, a rise that
// asks about the label, while 13,99 is sent without the question.
test.each<[string, Partial<PromocaoDaLoja>, Partial<RascunhoDaEdicao>, object]>([
  [
    'nothing typed anew',
    {},
    { por: new Map([['cafe', '14,99']]), ciencia: true },
    { corpo: {}, perguntaEtiqueta: false },
  ],
  [
    'a name and a first day, which can change only before the promotion begins',
    {},
    { nome: 'Outra', de: '2027-03-02' },
    { corpo: {}, perguntaEtiqueta: false },
  ],
  [
    'a lower price asks for no label',
    {},
    { por: new Map([['cafe', '13,99']]) },
    { corpo: { items: [{ productId: 'cafe', to: '13.99' }] }, perguntaEtiqueta: false },
  ],
  [
    'a higher price asks for the label, where one was printed',
    {},
    {
      por: new Map([
        ['cafe', '15,50'],
        ['arroz', '19'],
      ]),
    },
    {
      corpo: {
        items: [
          { productId: 'cafe', to: '15.50' },
          { productId: 'arroz', to: '19.00' },
        ],
      },
      perguntaEtiqueta: true,
    },
  ],
  ['an earlier end', {}, { ate: '2027-03-05' }, { corpo: { endsOn: '2027-03-05' }, perguntaEtiqueta: true }],
  [
    'totems have no labels',
    { where: 'TOTENS' },
    { ate: '2027-03-05', tirar: new Set(['arroz']) },
    { corpo: { endsOn: '2027-03-05', remove: ['arroz'] }, perguntaEtiqueta: false },
  ],
  ['a year typed as 26', {}, { ate: '0026-03-05' }, { erro: 'Confira as datas de e até.' }],
  [
    'a price that may mean 1290 or 1.29',
    {},
    { por: new Map([['cafe', '1.290']]) },
    { erro: 'Preço inválido em CAFE.' },
  ],
  ['a name of one letter', AGENDADA, { nome: ' x ' }, { erro: 'Dê um nome à promoção.' }],
  [
    'a product that somebody else has added meanwhile',
    AGENDADA,
    { incluir: [produtoDeTeste('cafe', '20.00')] },
    { corpo: {}, perguntaEtiqueta: false },
  ],
  [
    'a new name and day',
    AGENDADA,
    { nome: ' Outra ', de: '2027-03-02' },
    { corpo: { name: 'Outra', startsOn: '2027-03-02' }, perguntaEtiqueta: true },
  ],
])('%s', (_, promocao, mudanca, esperado) => {
  const detalhe = detalheDeTeste(promocao);
  // The expected part is spread last, so a row that names an error replaces the null.
  expect(mudancasDaEdicao(detalhe, { ...rascunhoDaEdicao(), ...mudanca })).toEqual({ erro: null, ...esperado });
});
