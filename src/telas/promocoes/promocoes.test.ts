/*
 * Tests the controller of the promotions screens from outside: the tests type, tap and submit as a
 * person would, and then look at the state, the drawn markup and the calls that reached the store.
 * `abrir` builds a controller with a mocked store whose answers a test can replace, hold back or
 * lose. Calling it twice within one test imitates a page that was thrown away, because both
 * controllers share the `sessionStorage` of that test. Much of the weight lies on answers that
 * come late or not at all.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, pendente, tocarEm } from '../../casca/contexto-de-teste';
import type { Campo } from '../../casca/contrato';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import type { EntradaDaPrevia, EntradaDaPromocao, PortaDasPromocoes, PreviaDaPromocao } from './contrato';
import { detalheDeTeste, itemDeTeste, produtoDeTeste, promocaoDeTeste } from './promocao-de-teste';
import { criarControlePromocoes } from './promocoes';

/**
 * `talvezFeita` marks a failure after which the request may still have been carried out.
 */
const SEM_RESPOSTA = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;
const CAFE = produtoDeTeste('cafe', '16.90', '12.00');
const ARROZ = produtoDeTeste('arroz', '24.90', '19.50');

// A fresh storage for each test: a draft left by one would otherwise be taken up by the next.
beforeEach(() => {
  vi.stubGlobal('sessionStorage', armazemDeTeste());
});
// Runs after a failed test too, so the fake clock of one test does not slow or stop the others.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** The store's calculation for ten percent off. */
const prever = ({ items }: EntradaDaPrevia): PreviaDaPromocao => ({
  items: items.map(({ productId }) => {
    // The fixed prices are the ones for ten percent: 16.90 × 0.9 = 15.21 and 24.90 × 0.9 = 22.41.
    // They do not follow the rule that was sent, so a test with another discount has to expect a
    // difference from what the screen shows.
    const p = productId === 'cafe' ? CAFE : ARROZ;
    const to = productId === 'cafe' ? '15.21' : '22.41';
    return {
      productId,
      description: p.description,
      cost: p.cost,
      from: p.price,
      to,
      discountPercent: 10,
      margin: null,
      markupBefore: undefined,
      markupAfter: undefined,
      outcome: 'OK',
      reason: null,
    };
  }),
  ok: items.length,
  belowCost: 0,
  refused: 0,
  labels: items.length,
});

const abrir = ({ needsApproval = false, nome = 'Helena' } = {}) => {
  const ctx = contextoDeTeste({ sub: { t: 'promocoes' } });
  const promocoes = { canCreate: true, needsApproval, belowCost: true };
  // The person is set before the controller opens, because a kept draft is given back only to the
  // one who made it.
  Object.assign(ctx.casca, { pessoa: { ...ctx.casca.pessoa, nome, promocoes } });
  // Numbers the approvals `ap-1`, `ap-2` and so on, so that a test can tell which one a save used.
  let pedidas = 0;
  // The mocks without a body give `undefined`; these tests do not call them, or set an answer
  // first.
  const porta = {
    buscar: vi.fn<PortaDasPromocoes['buscar']>(async texto => ({
      ok: true,
      data: [CAFE, ARROZ].filter(p => p.sku === texto),
    })),
    previa: vi.fn<PortaDasPromocoes['previa']>(async e => ({ ok: true, data: prever(e) })),
    criar: vi.fn<PortaDasPromocoes['criar']>(async ({ name }: EntradaDaPromocao) => ({
      ok: true,
      data: promocaoDeTeste({ name }),
    })),
    listar: vi.fn<PortaDasPromocoes['listar']>(async () => ({ ok: true, data: [] })),
    detalhe: vi.fn<PortaDasPromocoes['detalhe']>(async () => ({ ok: true, data: detalheDeTeste() })),
    editar: vi.fn<PortaDasPromocoes['editar']>(),
    excluir: vi.fn<PortaDasPromocoes['excluir']>(),
    conferirAnuncios: vi.fn<PortaDasPromocoes['conferirAnuncios']>(),
    pedirAprovacao: vi.fn<NonNullable<PortaDasPromocoes['pedirAprovacao']>>(async () => ({
      ok: true,
      data: { approvalId: `ap-${++pedidas}` },
    })),
    tv: {
      naTv: vi.fn<PortaDasPromocoes['tv']['naTv']>(),
      esgotou: vi.fn<PortaDasPromocoes['tv']['esgotou']>(),
      estoque: vi.fn<PortaDasPromocoes['tv']['estoque']>(async () => ({ ok: true, data: { on: true } })),
      tenhoProdutos: vi.fn<PortaDasPromocoes['tv']['tenhoProdutos']>(async () => ({ ok: true, data: { on: true } })),
    },
  } satisfies PortaDasPromocoes;
  // Finds no element and ignores listeners, so the tests judge the state and the markup as text
  // and need no real page.
  const raiz = { querySelector: () => null, addEventListener() {} } as unknown as HTMLElement;
  const controle = criarControlePromocoes({ ...ctx, raiz, porta });
  controle.abrir();
  // A field that the test does not name reads as empty. Waiting for `assentar` lets answers that
  // are already there take effect; one that is held back stays open, and the helper returns all
  // the same.
  const enviar = async (form: string, campos: Record<string, string> = {}) => {
    controle.enviar(form, nome => campos[nome] ?? '', { querySelector: () => null } as unknown as HTMLFormElement);
    await assentar();
  };
  const tocar = tocarEm(controle);
  // Typing does not wait for anything: the state has to be right at once. The field carries no
  // `checked`, so a test that ticks a box calls the controller itself.
  const digitar = (form: string, name: string, value: string) =>
    controle.digitar({ name, value, scrollIntoView() {} } as unknown as Campo, form);
  // One word serves as search text and as id, which works because the sample products have the
  // same value for both.
  const escolher = async (sku: string) => {
    await enviar('pr-busca', { termo: sku });
    await tocar('pr-add', sku);
  };
  /** Goes up to the last step, with a name for the promotion. */
  const ateValidade = async () => {
    // `cafe` goes in before `arroz`, and expectations on `escolhidos` or on the prices follow that
    // order.
    await escolher('cafe');
    await escolher('arroz');
    await tocar('pr-desconto');
    digitar('pr-desconto', 'valor', '10');
    await enviar('pr-desconto');
    digitar('pr-salvar', 'nome', 'Ofertas');
  };
  return {
    controle,
    estado: controle.estado,
    casca: ctx.casca,
    porta,
    enviar,
    tocar,
    digitar,
    escolher,
    ateValidade,
  };
};

test('a person who reads three codes gets three products, or sees which code has none', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const { controle, estado, porta, enviar, tocar } = abrir();
  const [cafe, arroz, nada] = ['2000002001003', '2000002002000', '2000002003007'];
  // Each code gets its own open answer, so the test can let them arrive in another order than they
  // were sent.
  const respostas = new Map([cafe, arroz, nada].map(c => [c, pendente<{ ok: true; data: (typeof CAFE)[] }>()]));
  porta.buscar.mockImplementation(async codigo => (await respostas.get(codigo)?.resposta) ?? SEM_RESPOSTA);
  for (const termo of [cafe, arroz, nada]) await enviar('pr-busca', { termo });
  const responder = async (codigo: string, ...data: (typeof CAFE)[]) => {
    respostas.get(codigo)?.responder({ ok: true, data });
    await assentar();
  };
  await responder(nada);
  await responder(cafe, CAFE);
  // One code is still open, so the tap cannot lead on yet. It is remembered: the step follows
  // without another tap as soon as the last answer is there.
  await tocar('pr-desconto');
  expect(estado.tela).toBe('produtos');
  // A slow code is not mentioned straight away; the notice comes only after the three seconds that
  // the fake clock skips.
  expect(controle.tela().corpo).not.toContain(arroz);
  await vi.advanceTimersByTimeAsync(3000);
  expect(controle.tela().corpo).toContain(`${arroz}: a loja ainda não respondeu.`);

  // When the phone has thrown the page away, the next page asks again for the codes without a product.
  const depois = abrir();
  await assentar();
  // `cafe` is missing from the calls because its product was already found and kept with the
  // draft.
  expect(depois.porta.buscar.mock.calls).toEqual([[arroz], [nada]]);

  // This answers the first controller, whose tap was waiting. A code with no product does not hold
  // the step back, but it is named in the error.
  await responder(arroz, ARROZ);
  expect(estado).toMatchObject({
    tela: 'desconto',
    escolhidos: [CAFE, ARROZ],
    erro: `Nenhum produto com o código ${nada}.`,
  });
});

test('the figures of the store open the next step only while the person waits for them', async () => {
  const { controle, estado, porta, enviar, tocar, escolher, digitar } = abrir();
  const lenta = pendente<Awaited<ReturnType<PortaDasPromocoes['previa']>>>();
  await escolher('cafe');
  await tocar('pr-desconto');
  digitar('pr-desconto', 'valor', '10');
  // Holds back the first calculation, so that the person can leave the step and come back before
  // it arrives.
  porta.previa.mockReturnValueOnce(lenta.resposta);
  await enviar('pr-desconto');
  await tocar('pr-voltar-produtos');
  await tocar('pr-desconto');
  lenta.responder({ ok: true, data: prever({ rule: { kind: 'PERCENTUAL', value: '10' }, scope: 'TODAS', items: [] }) });
  await assentar();
  // The late figures end the calculation but do not open the next step, although the person is on
  // the same screen again: the wish to go on ended when they left it.
  expect([estado.tela, estado.calculando]).toEqual(['desconto', false]);

  // The store calculates another price than was shown: the person sees it first, and has to tap again.
  porta.previa.mockImplementationOnce(async e => {
    const previa = prever(e);
    return { ok: true, data: { ...previa, items: previa.items.map(i => ({ ...i, to: '15.20' })) } };
  });
  await enviar('pr-desconto');
  expect([estado.tela, estado.erro]).toEqual([
    'desconto',
    'A loja conferiu com outros valores: veja e toque em Validade de novo.',
  ]);
  // The price 15.20 is now the one on the screen, so this submit accepts it. The count stays at
  // two, the slow calculation and the changed one, since no third is needed.
  await enviar('pr-desconto');
  expect([estado.tela, porta.previa.mock.calls.length]).toEqual(['validade', 2]);

  // The person has confirmed one product below cost: with a second one they have to confirm again.
  await tocar('pr-voltar-desconto');
  // Ninety percent off leaves 1.69 of 16.90, well below the cost of 12.00, and so the box to
  // confirm appears.
  digitar('pr-desconto', 'valor', '90');
  controle.tela();
  controle.digitar({ name: 'ciencia', checked: true } as unknown as Campo, 'pr-desconto');
  expect(estado.ciencia).toBe(true);
  await tocar('pr-voltar-produtos');
  // 2.49 of 24.90 is below the cost of 19.50 as well, so the earlier confirmation no longer covers
  // the whole list.
  await escolher('arroz');
  await tocar('pr-desconto');
  controle.tela();
  expect(estado.ciencia).toBe(false);
});

test('a save whose answer got lost makes one promotion, with one approval', async () => {
  const { estado, porta, enviar, digitar, tocar, ateValidade } = abrir({ needsApproval: true });
  await ateValidade();
  // Stays in force for later calls too: a second save would also get no answer, and the count of
  // calls would show it.
  porta.criar.mockResolvedValue(SEM_RESPOSTA);
  porta.listar.mockResolvedValueOnce(SEM_RESPOSTA);
  await enviar('pr-salvar');
  expect(estado).toMatchObject({ tela: 'validade', enviando: false, erro: 'A loja não respondeu.' });
  // While the store cannot say whether the first save was done, no second one is sent.
  porta.listar.mockResolvedValueOnce(SEM_RESPOSTA);
  await enviar('pr-salvar');
  // One save with one approval after two submits: the second submit only looked for the first save
  // and got no answer.
  expect(porta.criar.mock.calls.map(([, approvalId]) => approvalId)).toEqual(['ap-1']);

  // Takes the dates from what was really sent, because the controller chooses them and the look
  // for the lost save has to recognise them.
  const nova = promocaoDeTeste({ name: 'Ofertas', startsOn: porta.criar.mock.calls[0]?.[0].startsOn ?? '2027-01-01' });
  const salva = { ...nova, endsOn: porta.criar.mock.calls[0]?.[0].endsOn ?? nova.endsOn };
  // Two promotions agree in name and dates, so these alone cannot decide which one is the lost
  // save.
  porta.listar.mockResolvedValue({ ok: true, data: [{ ...salva, promotionId: 'outra' }, salva] });
  porta.detalhe.mockImplementation(async id => {
    // `outra` has only one of the two products. The right one lists them in the opposite order
    // from the choice, so the match must not depend on order.
    const produtos = id === 'outra' ? ['cafe'] : ['arroz', 'cafe'];
    return {
      ok: true,
      data: detalheDeTeste(
        salva,
        produtos.map(p => itemDeTeste(p, '15.21')),
      ),
    };
  });
  // The person changes the discount. While the first save is in doubt, the store is not asked to calculate: it might
  // refuse the products because of that very promotion.
  await tocar('pr-voltar-desconto');
  digitar('pr-desconto', 'valor', '12');
  porta.listar.mockResolvedValueOnce(SEM_RESPOSTA);
  await enviar('pr-desconto');
  // The two calculations are the one of the discount step and the check just before the first
  // save; this submit adds none.
  expect([estado.erro, porta.previa.mock.calls.length]).toEqual(['A loja não respondeu.', 2]);
  // The first save reaches the store only after the look for it: the refused products lead to a second look.
  porta.listar.mockResolvedValueOnce({ ok: true, data: [] });
  porta.previa.mockImplementationOnce(async e => ({ ok: true, data: { ...prever(e), refused: 2 } }));
  await enviar('pr-desconto');
  // `p1` is the promotion with both products, and `deAntes` tells that it came from the earlier
  // save and not from a new one.
  const salvaAntes = { promocao: { promotionId: 'p1' }, deAntes: true };
  expect(estado).toMatchObject({ tela: 'salva', salva: salvaAntes, tv: { lembrete: true } });
  expect([porta.criar.mock.calls.length, porta.pedirAprovacao.mock.calls.length]).toEqual([1, 1]);
  // Once the promotion is saved nothing is kept, so a new page starts empty instead of looking for
  // it again.
  expect(sessionStorage).toEqual({});
});

test("somebody else's prices are shown before the save, and a refused product leads back to the prices", async () => {
  const { estado, porta, enviar, ateValidade } = abrir();
  await ateValidade();
  porta.previa.mockImplementation(async e => {
    const previa = prever(e);
    return { ok: true, data: { ...previa, items: previa.items.map(i => ({ ...i, to: '9.00' })) } };
  });
  // Saving asks for the prices once more. They now differ from those the person accepted, so the
  // screen goes back and `criar` is not called.
  await enviar('pr-salvar');
  expect([estado.tela, estado.previa?.dados.items[0]?.to, porta.criar.mock.calls.length]).toEqual([
    'desconto',
    '9.00',
    0,
  ]);
  await enviar('pr-desconto');
  porta.criar.mockResolvedValueOnce({ ok: false, motivo: 'Tire-o da lista.', codigo: 'ALREADY_IN_PROMOTION' });
  await enviar('pr-salvar');
  expect(estado).toMatchObject({ tela: 'desconto', previa: null, erro: 'Tire-o da lista.' });
  // The refusal has cleared the calculation. The first submit brings 9.00, which differs from the
  // person's own ten percent and is only shown; the second accepts it.
  await enviar('pr-desconto');
  await enviar('pr-desconto');
  await enviar('pr-salvar');
  // The last step shows the prices that the store has saved.
  expect(estado.salva?.itens.map(i => i.to)).toEqual(['14.99', '18.00']);
});

test('a promotion cannot change while it is saved, and a person who has left only gets a notice', async () => {
  const { controle, estado, casca, porta, enviar, tocar, ateValidade } = abrir();
  await ateValidade();
  const lenta = pendente<Awaited<ReturnType<PortaDasPromocoes['criar']>>>();
  porta.criar.mockReturnValueOnce(lenta.resposta);
  await enviar('pr-salvar');
  // The second submit and the taps below come while the first save is open, and all of them must
  // be without effect.
  await enviar('pr-salvar');
  await tocar('pr-voltar-desconto');
  await tocar('pr-onde', 'TOTENS');
  expect(estado).toMatchObject({ tela: 'validade', onde: 'AMBOS', enviando: true });
  // The person has closed the screen. The answer must not open it again, so `sub` stays `null` and
  // the result is told in a notice.
  casca.sub = null;
  lenta.responder({ ok: true, data: promocaoDeTeste({ status: 'AGENDADA' }) });
  await assentar();
  expect(porta.criar).toHaveBeenCalledTimes(1);
  expect([casca.sub, casca.aviso?.texto]).toEqual([
    null,
    'Promoção P-0001 salva: vale no caixa a partir de 01/03. As etiquetas saem na Dervona (Produtos › Promoções).',
  ]);
  // Opening again starts a new promotion and does not show the products of the saved one.
  controle.abrir();
  expect(estado).toMatchObject({ tela: 'produtos', escolhidos: [] });
});

test('nothing is saved when the person gives up waiting for the manager, nor when the manager refuses', async () => {
  const { estado, porta, enviar, tocar, ateValidade } = abrir({ needsApproval: true });
  await ateValidade();
  const lenta = pendente<{ ok: true; data: { approvalId: string | null } }>();
  porta.pedirAprovacao.mockReturnValueOnce(lenta.resposta);
  await enviar('pr-salvar');
  expect(estado.folha?.estado).toBe('PEDINDO');
  // Closing the sheet gives up the wait: the approval `tarde` that arrives afterwards must not
  // start a save.
  await tocar('pr-fechar-folha');
  lenta.responder({ ok: true, data: { approvalId: 'tarde' } });
  await assentar();
  // An `approvalId` of `null` is the manager's refusal, an answer that did arrive, unlike a failed
  // request.
  porta.pedirAprovacao.mockResolvedValueOnce({ ok: true, data: { approvalId: null } });
  await enviar('pr-salvar');
  expect([estado.folha?.estado, porta.criar.mock.calls.length]).toEqual(['RECUSADO', 0]);
});

test('when the store asks for an approval instead of saving, no save is in doubt', async () => {
  const { estado, porta, enviar, tocar, ateValidade } = abrir();
  await ateValidade();
  const falta = { ok: false, motivo: 'Pede aprovação.', codigo: 'APPROVAL_REQUIRED' } as const;
  porta.criar.mockResolvedValueOnce(falta);
  // This approval stays open for good, so the test sees the state between the store's answer and
  // the manager's.
  porta.pedirAprovacao.mockReturnValueOnce(new Promise(() => {}));
  await enviar('pr-salvar');
  await tocar('pr-fechar-folha');
  // `APPROVAL_REQUIRED` says clearly that nothing was saved. Only a save with an unknown outcome
  // may leave `duvida` filled, because it makes the next submit look for it first.
  expect([estado.duvida, porta.pedirAprovacao.mock.calls.length]).toEqual([null, 1]);
});

test('when the phone throws the page away during a save, the next page ends it as the person wanted', async () => {
  const antes = abrir();
  await antes.ateValidade();
  // `digitar` passes no `checked`, so the box counts as unticked, and the new page has to pass on
  // that `false`.
  antes.digitar('pr-salvar', 'tenho', '');
  antes.porta.criar.mockReturnValueOnce(new Promise(() => {}));
  await antes.enviar('pr-salvar');
  const { porta, estado } = abrir();
  // Builds the store's promotion from the save that was in doubt, so the new page finds the same
  // values in the list.
  const salva = promocaoDeTeste(antes.estado.duvida ?? {});
  porta.listar.mockResolvedValue({ ok: true, data: [salva] });
  porta.detalhe.mockResolvedValue({ ok: true, data: detalheDeTeste(salva) });
  await assentar();
  expect([estado.tela, porta.tv.tenhoProdutos.mock.calls]).toEqual(['salva', [['p1', false]]]);
});

test('a half-made promotion outlives the page, but only for the person who made it', async () => {
  const antes = abrir();
  await antes.escolher('cafe');
  await antes.tocar('pr-desconto');
  antes.digitar('pr-desconto', 'valor', '12,5');
  // Opening as somebody else shows nothing, and it must not delete the draft either: the next
  // lines find it again under the first name.
  expect(abrir({ nome: 'Marina' }).estado.escolhidos).toEqual([]);
  const { estado, tocar } = abrir();
  // The calculation is not kept with the draft: `previa` starts at `null`, and prices are asked
  // for anew.
  expect(estado).toMatchObject({ tela: 'desconto', valor: '12,5', escolhidos: [CAFE], previa: null });
  // The step adds one whole percent to what was typed, 12,5 to 13,5, and keeps the decimal comma.
  await tocar('pr-passo', 'valor:+');
  expect(estado.valor).toBe('13,5');
});
