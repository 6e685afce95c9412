/*
 * Drives the whole promotions demo through its calls, with a fixed clock and a made-up address,
 * and compares answers and refusal codes. Within a test the steps build on one another, because
 * the demo remembers each change, so moving or dropping one alters what later ones should expect.
 * Each test creates its own demo.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import type { EntradaDaPromocao, ItemDaPromocao } from './contrato';
import { criarPromocoesDemonstracao } from './demonstracao';

beforeEach(() => {
  // Without a zone this is noon in local time, so the day is 7 March wherever the tests run, and
  // P-0001 ends on the 8th.
  vi.useFakeTimers({ now: new Date('2027-03-07T12:00:00') });
  // Deliberately close to the word 'estoque' that the demo looks for, but not equal: estoqueLigado
  // must stay false below.
  vi.stubGlobal('location', { search: '?demo=1&tv=estoques' });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** What the demo answers after its pretended wait. */
const responder = async <T>(pergunta: Promise<{ ok: true; data: T } | { ok: false; codigo?: string }>) => {
  // Under fake timers the pretended wait would not end by itself, and awaiting the question first
  // would hang.
  await vi.runAllTimersAsync();
  const r = await pergunta;
  return r.ok ? r.data : r.codigo;
};

const itens = (...ids: string[]): ItemDaPromocao[] =>
  ids.map(id => ({ productId: `demo-pr-${id}`, labelModel: 'GONDOLA', labelQty: 1 }));
/**
 * Today and tomorrow, so a promotion created from this is running at once and appears on the TVs.
 */
const entrada = (items: ItemDaPromocao[], belowCost = false): EntradaDaPromocao => ({
  name: 'Ofertas',
  startsOn: '2027-03-07',
  endsOn: '2027-03-08',
  where: 'AMBOS',
  scope: 'TODAS',
  rule: { kind: 'PERCENTUAL', value: '10' },
  items,
  belowCost,
  totem: null,
});

test('each demo product is a case of its own, and one in a created promotion is refused in the next until that one ends', async () => {
  const demo = criarPromocoesDemonstracao(criarDadosDaDemo());
  const todos = itens('cafe', 'biscoito', 'arroz', 'sal', 'detergente', 'leite', 'banana', 'bala');
  // The counts cover all eight products: 4 fine, 1 below cost, 3 refused. Coffee goes from 16.90
  // to 15.21 on a cost of 12.00, so 3.21 / 15.21 gives the margin of 21.10 and 3.21 / 12.00 the
  // markup of 26.75.
  expect(await responder(demo.previa(entrada(todos)))).toMatchObject({
    ok: 4,
    belowCost: 1,
    refused: 3,
    labels: 5,
    items: [
      { to: '15.21', discountPercent: 10, margin: '21.10', markupBefore: '40.83', markupAfter: '26.75' },
      {},
      {},
      { to: '1.80', margin: '-5.55', outcome: 'ABAIXO_DO_CUSTO' },
      {},
      { to: '5.12', reason: expect.stringContaining('até 08/03/2027') },
      { reason: expect.stringContaining('Pesável') },
      { to: null },
    ],
  });
  // Milk alone gets the whole promotion refused, so coffee stays free for the one created below.
  expect(await responder(demo.criar(entrada(itens('cafe', 'leite'))))).toBe('ALREADY_IN_PROMOTION');
  expect(await responder(demo.criar(entrada(itens('sal'))))).toBe('BELOW_COST');
  expect(await responder(demo.criar(entrada(itens('cafe', 'sal'), true)))).toMatchObject({ code: 'P-0002' });
  expect(await responder(demo.criar(entrada(itens('cafe'))))).toBe('ALREADY_IN_PROMOTION');
  expect(await responder(demo.tv.naTv())).toMatchObject({
    ofertas: [{ nome: 'LEITE INTEGRAL 1L' }, { preco: '2.49' }, { preco: '15.21' }, { preco: '1.80' }],
    estoqueLigado: false,
  });

  // P-0001 and P-0002 have the same status and last day, so they stay in the order in which they
  // were made.
  expect(await responder(demo.listar())).toMatchObject([{ code: 'P-0001' }, { code: 'P-0002', items: 2 }, {}, {}]);
  const reason = { kind: 'ERRO_PRECO' };
  const sal = { items: [{ productId: 'demo-pr-sal', to: '1.95' }], reason };
  expect(await responder(demo.editar('promo-demo-0002', sal))).toMatchObject({ outcome: 'ALTERADA' });
  expect(await responder(demo.excluir('promo-demo-0002', { reason }))).toMatchObject({ outcome: 'ENCERRADA' });
  // With P-0002 ended, only the two products of P-0001 remain, and coffee can be promoted again.
  expect(await responder(demo.tv.naTv())).toMatchObject({ ofertas: [{}, { preco: '2.49' }] });
  expect(await responder(demo.criar(entrada(itens('cafe'))))).toMatchObject({ code: 'P-0003' });
});

test('a higher price than customers have seen takes a reason, and a printed label keeps the old one', async () => {
  const demo = criarPromocoesDemonstracao(criarDadosDaDemo());
  const preco = (to: string) => ({ items: [{ productId: 'demo-pr-leite', to }] });
  const reason = { kind: 'ERRO_PRECO' };
  // The calls run one after another, as each await ends before the next element begins. The two
  // tries at 5.29 start from 4.89, so they are raises: the first lacks the reason, the second has
  // it and leaves one printed label held. The rice also goes up, but its promotion is only
  // scheduled and has no printed label, so no correction arises.
  const mudancas = [
    await responder(demo.editar('promo-demo-0001', preco('4.79'))),
    await responder(demo.editar('promo-demo-0001', preco('4.89'))),
    await responder(demo.editar('promo-demo-0001', preco('5.29'))),
    await responder(demo.editar('promo-demo-0001', { ...preco('5.29'), reason, labelsRemoved: false })),
    await responder(demo.editar('promo-demo-0901', { items: [{ productId: 'demo-pr-arroz', to: '23.90' }] })),
    await responder(demo.editar('promo-demo-0001', { remove: ['demo-pr-leite', 'demo-pr-detergente'], reason })),
    await responder(demo.excluir('promo-demo-0901', {})),
    await responder(demo.excluir('promo-demo-0900', {})),
    await responder(demo.excluir('promo-demo-0900', {})),
  ];
  expect(mudancas).toMatchObject([
    'BELOW_COST',
    { correctionId: null, labelsHolding: 0, media: [] },
    'REASON_REQUIRED',
    { correctionId: 'cor-demo-1', labelsHolding: 1, media: ['WHATSAPP', 'PANFLETO', 'REDE_SOCIAL'] },
    { correctionId: null },
    'LAST_ITEM',
    { outcome: 'APAGADA' },
    { outcome: 'ARQUIVADA' },
    'ALREADY_ARCHIVED',
  ]);
});
