/*
 * Drives the controller of the store's promotions through taps, typed fields and submitted forms,
 * against a port made of mocks. The tests check the step on the screen, the calls that reach the
 * port and the notice at the end. Much of it is about timing: answers that come late or get lost,
 * and promotions that change between reading and writing. Answers queued with a `Once` mock are
 * used up in call order before the default one, so the place where a test queues them matters.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, pendente, tocarEm } from '../../casca/contexto-de-teste';
import type { Campo, EstadoDoControle } from '../../casca/contrato';
import type { DetalheDaPromocao, PortaDasPromocoes, PromocaoDaLoja, ResultadoDaAlteracao } from './contrato';
import { criarPromocoesDaLoja } from './da-loja';
import { detalheDeTeste, itemDeTeste } from './promocao-de-teste';

/**
 * `talvezFeita` means that the outcome is unknown: the store may have made the change although no
 * answer came. The tests expect the promotion to be read again, not the same change to be sent
 * blindly.
 */
const SEM_RESPOSTA = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;
const FEITA: ResultadoDaAlteracao = { outcome: 'ALTERADA', correctionId: null, labelsHolding: 0, media: [] };

/**
 * Returns with the controller open and its first list answered. That list is empty, so the tests
 * tap promotions by id directly. An id that is not in `detalhes` gets the default promotion.
 */
const abrir = async (detalhes: Record<string, DetalheDaPromocao> = { p1: detalheDeTeste() }) => {
  const ctx = contextoDeTeste({ sub: { t: 'promocoes' } });
  const naLoja = async (id: string) => ({ ok: true as const, data: detalhes[id] ?? detalheDeTeste() });
  const porta = {
    listar: vi.fn<PortaDasPromocoes['listar']>(async () => ({ ok: true, data: [] })),
    detalhe: vi.fn<PortaDasPromocoes['detalhe']>(naLoja),
    editar: vi.fn<PortaDasPromocoes['editar']>(async () => ({ ok: true, data: FEITA })),
    excluir: vi.fn<PortaDasPromocoes['excluir']>(async () => ({ ok: true, data: { ...FEITA, outcome: 'ENCERRADA' } })),
    pedirAprovacao: vi.fn<NonNullable<PortaDasPromocoes['pedirAprovacao']>>(async () => ({
      ok: true,
      data: { approvalId: 'ap' },
    })),
  };
  // No element is ever found, so the controller has to work without a rendered page.
  const raiz = { querySelector: () => null } as unknown as HTMLElement;
  const controle = criarPromocoesDaLoja({
    ...ctx,
    raiz,
    porta: porta as Partial<PortaDasPromocoes> as PortaDasPromocoes,
  });
  controle.abrir();
  await assentar();
  // Looks the screen up at each call, because the controller may have moved on since the last one.
  // Null once another screen is open.
  const tela = () => (ctx.casca.sub?.t === 'promocoes-loja' ? ctx.casca.sub : null);
  const tocar = tocarEm(controle);
  const enviar = async (form: string) => {
    controle.enviar(form);
    await assentar();
  };
  const digitar = (name: string, value: string) =>
    controle.digitar({ name, value, scrollIntoView() {} } as unknown as Campo, 'pr-ed');
  return { casca: ctx.casca, porta, passo: () => tela()?.passo, tela, tocar, enviar, digitar };
};

test('a late answer fills the promotion that asked for it, never the one that is open', async () => {
  const [a, b] = ['A', 'B'].map(code => detalheDeTeste({ promotionId: code, code }));
  if (!a || !b) throw new Error();
  const { porta, passo, tocar } = await abrir({ A: a, B: b });
  const { resposta, responder } = pendente<{ ok: true; data: DetalheDaPromocao }>();
  // Only the first question, the one for A, gets the held answer. The question for B falls through
  // to `naLoja` and is answered while A still waits.
  porta.detalhe.mockReturnValueOnce(resposta);
  await tocar('pl-ver', 'A');
  await tocar('pl-voltar-lista');
  await tocar('pl-ver', 'B');
  await tocar('pl-editar');
  responder({ ok: true, data: a });
  await assentar();
  expect(passo()).toMatchObject({ t: 'editar', detalhe: { promotion: { code: 'B' } } });
});

test('a promotion is ended once: neither a second tap nor a lost answer archives it', async () => {
  const ativa = detalheDeTeste();
  const agendada = detalheDeTeste({ promotionId: 'p2', status: 'AGENDADA' });
  const { casca, porta, passo, tocar, enviar } = await abrir({ p1: ativa, p2: agendada });
  await tocar('pl-ver', 'p1');
  await tocar('pl-excluir');
  await enviar('pr-exc');
  expect(porta.excluir).not.toHaveBeenCalled();
  await tocar('pl-motivo', 'ERRO');
  await tocar('pl-retirada', 'SIM');
  // Keeps the resolver of the first removal, so that the test decides when its answer is lost.
  let falhar: (r: typeof SEM_RESPOSTA) => void = () => {};
  porta.excluir.mockReturnValueOnce(
    new Promise(r => {
      falhar = r;
    }),
  );
  await enviar('pr-exc');
  // Closing the sheet does not stop the removal, and does not allow another one.
  await tocar('pl-fechar-folha');
  // The first removal is still waiting, so neither the same promotion nor another one may start a
  // second. The single call counted at the end covers both attempts.
  for (const id of ['p1', 'p2']) {
    await tocar('pl-ver', id);
    await tocar('pl-excluir');
    await enviar('pr-exc');
  }
  // Queued only after the loop, whose taps on `pl-ver` would otherwise use it up. The read that
  // follows the lost answer finds the promotion ended, so the removal counts as done and is
  // reported as a success.
  porta.detalhe.mockResolvedValueOnce({
    ok: true,
    data: { ...ativa, promotion: { ...ativa.promotion, status: 'ENCERRADA', labelsHolding: 1 } },
  });
  await tocar('pl-voltar-lista');
  falhar(SEM_RESPOSTA);
  await assentar();
  expect(porta.excluir).toHaveBeenCalledTimes(1);
  expect([passo()?.t, casca.aviso?.texto]).toEqual([
    'lista',
    'P-0001 encerrada. 1 etiqueta na fila de retirada: o caixa segue no preço da etiqueta até a retirada ser confirmada.',
  ]);
});

test('an edit has the reason and the approval that the store wants; after a lost answer the rest is sent', async () => {
  const antes = detalheDeTeste();
  const { porta, passo, tela, tocar, enviar, digitar } = await abrir({ p1: antes });
  await tocar('pl-ver', 'p1');
  await tocar('pl-editar');
  // Nothing was changed, so submitting just returns to the detail without calling the store.
  await enviar('pr-ed');
  expect([passo()?.t, porta.editar.mock.calls.length]).toEqual(['detalhe', 0]);

  await tocar('pl-editar');
  digitar('por:cafe', '15,50');
  porta.editar.mockResolvedValueOnce({ ok: false, motivo: 'Escolha o motivo da correção.', codigo: 'REASON_REQUIRED' });
  await enviar('pr-ed');
  // A missing reason is not shown as an error: the person is asked for it, and the edit goes out
  // again from `pr-ed-motivo`.
  expect(tela()?.erro).toBe(null);
  await tocar('pl-motivo', 'ERRO_PRECO');
  await tocar('pl-retirada', 'NAO');
  // Two answers for one submission: the store first asks for approval, then the repeated call, now
  // carrying `ap`, gets no answer.
  porta.editar.mockResolvedValueOnce({ ok: false, motivo: 'Pede aprovação.', codigo: 'APPROVAL_REQUIRED' });
  porta.editar.mockResolvedValueOnce(SEM_RESPOSTA);
  await enviar('pr-ed-motivo');
  expect(tela()?.erro).toBe('A loja não respondeu.');

  // The store did save the 15.50 whose answer was lost. The next submission must see that and send
  // only the price of `arroz`.
  const depois = { ...antes, items: [itemDeTeste('cafe', '15.50'), itemDeTeste('arroz', '18.00', false)] };
  porta.detalhe.mockResolvedValue({ ok: true, data: depois });
  digitar('por:arroz', '17');
  await enviar('pr-ed-motivo');
  const comum = { reason: { kind: 'ERRO_PRECO' }, labelsRemoved: false };
  // Skips the calls refused for want of a reason and of an approval. The reason is kept for the
  // second part, but the approval `ap` belongs to the first and is not sent again.
  expect(porta.editar.mock.calls.slice(2).map(([, corpo, approvalId]) => [corpo, approvalId])).toEqual([
    [{ items: [{ productId: 'cafe', to: '15.50' }], ...comum }, 'ap'],
    [{ items: [{ productId: 'arroz', to: '17.00' }], ...comum }, undefined],
  ]);
  expect(passo()).toMatchObject({ t: 'feita', frase: 'P-0001 alterada. As etiquetas novas saem na Dervona.' });
});

test.each<[string, (casca: EstadoDoControle, tocar: (acao: string) => unknown) => unknown]>([
  ['the form', (_, tocar) => tocar('pl-editar-nao')],
  ['these screens', casca => Object.assign(casca, { sub: null })],
])(
  'a price that was corrected after a lost answer is sent, also when the person leaves %s at once',
  async (_, sair) => {
    const antes = detalheDeTeste();
    const { casca, porta, tocar, enviar, digitar } = await abrir({ p1: antes });
    await tocar('pl-ver', 'p1');
    await tocar('pl-editar');
    digitar('por:cafe', '13,99');
    porta.editar.mockImplementationOnce(async () => {
      // Queued from inside the write, so that it fails the read after the lost answer. Queued
      // earlier, it could be used up by a read that comes before the write.
      porta.detalhe.mockResolvedValueOnce({ ok: false, motivo: 'A loja não respondeu.' });
      return SEM_RESPOSTA;
    });
    await enviar('pr-ed');

    digitar('por:cafe', '12,99');
    const { resposta, responder } = pendente<{ ok: true; data: DetalheDaPromocao }>();
    // Holds the read that the second submission starts, so that the person can leave before
    // anything is written.
    porta.detalhe.mockReturnValueOnce(resposta);
    await enviar('pr-ed');
    await sair(casca, tocar);
    // The store holds 13.99, the person's own earlier price. It must not be taken for somebody
    // else's change, which would stop the 12.99 from being sent.
    const depois = { ...antes, items: [itemDeTeste('cafe', '13.99'), itemDeTeste('arroz', '18.00', false)] };
    porta.detalhe.mockResolvedValue({ ok: true, data: depois });
    responder({ ok: true, data: depois });
    await assentar();
    expect(porta.editar.mock.calls.map(([, { items }]) => items?.map(i => i.to))).toEqual([['13.99'], ['12.99']]);
    expect(casca.aviso?.texto).toBe('P-0001 alterada. As etiquetas novas saem na Dervona.');
  },
);

test('an emptied date leaves the day as it was, whatever stood there on the way', async () => {
  const { porta, passo, tocar, enviar, digitar } = await abrir();
  await tocar('pl-ver', 'p1');
  await tocar('pl-editar');
  // The first value is a real change and the second empties the field. Only the last state counts,
  // so there is nothing to send.
  for (const ate of ['2027-03-30', '']) digitar('ate', ate);
  await enviar('pr-ed');
  expect([passo()?.t, porta.editar.mock.calls.length]).toEqual(['detalhe', 0]);
});

test('what somebody else has changed meanwhile is shown before anything is written, and is not undone', async () => {
  const { casca, porta, passo, tela, tocar, enviar, digitar } = await abrir();
  // Changes what the store answers from now on, as if somebody else had edited the promotion. What
  // the controller has already read stays as it was.
  const mudar = (promocao: Partial<PromocaoDaLoja>, cafe: string) => {
    const items = [itemDeTeste('cafe', cafe), itemDeTeste('arroz', '18.00', false)];
    porta.detalhe.mockResolvedValue({ ok: true, data: detalheDeTeste(promocao, items) });
  };
  const agendada = { status: 'AGENDADA', endsOn: '2027-03-20' } as const;
  mudar({ status: 'AGENDADA' }, '14.99');
  await tocar('pl-ver', 'p1');
  await tocar('pl-editar');
  digitar('nome', 'Outro nome');
  digitar('por:cafe', '13,99');
  // The form was opened with 14.99 and the person typed 13,99, but the store now has 12.99. The
  // first submission finds this, writes nothing and shows the new price.
  mudar(agendada, '12.99');
  await enviar('pr-ed');
  expect([porta.editar.mock.calls.length, tela()?.erro]).toEqual([
    0,
    'Esta promoção mudou: agora CAFE sai por R$ 12,99. Confira antes de continuar.',
  ]);
  // Only the name is sent: somebody else has changed the price and the last day.
  await enviar('pr-ed');
  expect(porta.editar.mock.calls.map(([, corpo]) => corpo)).toEqual([{ name: 'Outro nome' }]);

  await tocar('pl-ver', 'p1');
  await tocar('pl-excluir');
  // The promotion becomes active while the removal sheet is open. The sheet is closed instead of
  // the removal being sent, so the person decides again knowing the new status.
  mudar({ ...agendada, status: 'ATIVA' }, '12.99');
  await enviar('pr-exc');
  expect([passo(), tela()?.erro]).toMatchObject([
    { excluir: null },
    'Esta promoção mudou: agora está ativa. Confira antes de continuar.',
  ]);
  await tocar('pl-excluir');
  // The promotion disappears after the sheet was opened again. Submitting leads back to the list
  // with the store's message, and `excluir` has still not been called.
  porta.detalhe.mockResolvedValue({ ok: false, motivo: 'Promoção não encontrada.', codigo: 'PROMOTION_NOT_FOUND' });
  await tocar('pl-motivo', 'ERRO');
  await tocar('pl-retirada', 'SIM');
  await enviar('pr-exc');
  expect([porta.excluir.mock.calls.length, passo()?.t, casca.aviso?.texto]).toEqual([
    0,
    'lista',
    'P-0001: Promoção não encontrada.',
  ]);
});
