/*
 * Runs the quotes part of the cloud port against a fake `fetch` and checks both what it returns
 * and what it asks of the store. `ligar` builds the port anew for each test, with canned answers
 * by route and a log of requests in the order sent. The tests cover the search, a person without a
 * legal entity, and the bodies of a save and a cancel.
 */
import { expect, test } from 'vitest';
import { cofreEmMemoria } from '../../aparelho/cofre';
import { REGISTRO } from '../../porta/loja-de-teste';
import { criarPortaNuvem } from '../../porta/porta-nuvem';

/** The slice of the port over a store that gives these answers by route; what it is asked is noted. */
const ligar = async (cnpjs: readonly string[], respostas: Record<string, unknown> = {}) => {
  const cofre = cofreEmMemoria();
  // Stored before the port is created, so the registration is already there at the first request.
  await cofre.guardarRegistro(REGISTRO);
  // The answer about the signed-in person. An empty `cnpjs` gives someone who has no legal entity.
  const eu = {
    userDisplayName: 'Rita',
    profileDisplayName: 'Vendas',
    storeName: 'Centro',
    modules: ['VENDER'],
    fiscalEstablishments: cnpjs.map(fiscalEstablishmentId => ({ fiscalEstablishmentId })),
  };
  const pedidos: unknown[] = [];
  const porta = criarPortaNuvem({
    cofre,
    // The URL is ignored: the store's route travels inside the JSON body as `path`, with that
    // request's own `body` beside it.
    fetch: async (_, pedido) => {
      const { path, body } = JSON.parse(String(pedido?.body));
      // A request with a body is noted as a pair, one without as its bare path; the expected logs
      // below follow this shape.
      pedidos.push(body ? [path, body] : path);
      // The query is cut off for the lookup only; the log keeps it, so the tests can check its
      // encoding.
      const [rota = ''] = String(path).split('?');
      // `respostas` is spread last and may replace the answer about the person. A route without an
      // answer gets `data: null`.
      return Response.json({ data: { '/v1/app/me': eu, ...respostas }[rota] ?? null });
    },
  });
  const vender = await porta.familias.vender?.();
  if (!vender) throw new Error('the port has no quotes');
  return { porta: vender, pedidos };
};

const CATALOGO = '/v1/sales/quotes/catalog';
const cafe = { productId: 'p', presentationId: 'p-un', description: 'CAFÉ', price: '16.9', fractional: false };

test('a search asks for the first of the person’s legal entities, and leaves out what has no price', async () => {
  // Three products go in and one comes out: a null price and one that is not a plain decimal each
  // drop their product, without failing the search.
  const items = [cafe, { ...cafe, price: null }, { ...cafe, price: 'R$ 1' }];
  const { porta, pedidos } = await ligar(['a/1', 'b'], { [CATALOGO]: { items } });
  // The leading space is trimmed first, then 100 letters are cut to 80. The cut counts letters,
  // not the six characters that each takes once encoded.
  const { itens } = await porta.buscarParaVender(` ${'é'.repeat(100)}`);
  expect(itens).toMatchObject([{ description: 'CAFÉ', onHand: null }]);
  await porta.buscarParaVender(' ');
  // The person is asked about once for two searches: a legal entity that was found is kept.
  expect(pedidos).toEqual([
    '/v1/app/me',
    `${CATALOGO}?fiscalEstablishmentId=a%2F1&q=${'%C3%A9'.repeat(80)}`,
    `${CATALOGO}?fiscalEstablishmentId=a%2F1&q=*`,
  ]);
});

test('a person without a legal entity is told so by every operation, and may get one at any time', async () => {
  const { porta, pedidos } = await ligar([]);
  const motivo = 'Seu usuário não tem um CNPJ da loja para fazer orçamento.';
  await expect(porta.buscarParaVender('café')).rejects.toThrow(motivo);
  await expect(porta.meusOrcamentos()).rejects.toThrow(motivo);
  expect(await porta.salvarOrcamento({ itens: [], cliente: null, observacao: null })).toEqual({ ok: false, motivo });
  // Three operations, three questions: the lack of a legal entity is not remembered, so one
  // granted later is found without a restart.
  expect(pedidos).toEqual(['/v1/app/me', '/v1/app/me', '/v1/app/me']);
});

test('a save and a cancel are sent with the names that the store uses', async () => {
  const { porta, pedidos } = await ligar(['a']);
  const itens = [{ productId: 'p', presentationId: 'p-un', quantidade: '1.25' }];
  await porta.salvarOrcamento({ itens, cliente: { nome: 'Ana', telefone: null }, observacao: null });
  await porta.cancelarOrcamento('q/1', '  cliente desistiu  ');
  // The first request, the one about the person, is left out. Neither write has an answer here, so
  // only what was sent is checked.
  expect(pedidos.slice(1)).toEqual([
    [
      '/v1/sales/quotes',
      {
        fiscalEstablishmentId: 'a',
        items: [{ productId: 'p', presentationId: 'p-un', quantity: '1.25' }],
        customer: { customerId: null, name: 'Ana', phone: null },
        observation: null,
        sellerUserId: null,
      },
    ],
    ['/v1/sales/quotes/q%2F1/cancel', { reason: 'cliente desistiu' }],
  ]);
});
