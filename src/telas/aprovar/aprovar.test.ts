/*
 * Drives the approval controller through taps, submitted forms and list updates, against a fake
 * store and a fake fingerprint check. Each test builds its own context, in which the controller
 * changes the shared casca object: requests, open screen, open sheet, toast and status line. An
 * approval opens its sheet, confirms the person and only then tells the store; a refusal sends its
 * form without a fingerprint. Several tests hold an answer back to show what happens when the
 * person moves on before it comes.
 */
import { expect, test, vi } from 'vitest';
import { assentar, comFuncoes, contextoDeTeste, pedidoAberto, pendente } from '../../casca/contexto-de-teste';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { nadaEmCurso } from '../../kit/em-curso';
import type { PedidoDeAprovacao, Porta } from '../../porta/contrato';
import { FalhaDaLoja, type ResultadoDaPorta } from '../../porta/resultado';
import { criarControleAprovar } from './aprovar';

/**
 * The register's name repeats the id, so a notice about "Caixa 2" shows which request it means.
 */
const pedido = (requestId: string): PedidoDeAprovacao => ({
  requestId,
  acao: 'WITHDRAWAL',
  caixa: `Caixa ${requestId}`,
  operador: 'Davi',
  valor: '300.00',
  motivo: 'Gaveta cheia',
  pedidoEm: '2026-03-07T14:00:00Z',
  venceEm: '2026-03-07T14:05:00Z',
  assunto: { descricao: null, itens: null, maisLinhas: 0, linhas: [] },
  pedidosHojeDoOperador: 1,
});

/**
 * The given state is spread last and replaces the defaults, so a test can start with no requests
 * or on another tab.
 */
const montar = (estado: Parameters<typeof contextoDeTeste>[0] = {}) => {
  const ctx = contextoDeTeste({ aba: 'aprovar', pedidos: [pedido('1'), pedido('2')], ...estado });
  const confirmar = vi.fn(async () => true);
  // Has to be replaced before the controller is created, in case that reads the function only
  // once. The default confirms at once.
  ctx.opcoes.digital.confirmar = confirmar;
  const porta = {
    pedidos: vi.fn(async () => [pedido('1'), pedido('2')]),
    decidir: vi.fn<Porta['decidir']>(async () => ({ ok: true, data: null })),
  };
  const aprovar = criarControleAprovar({ ...ctx, porta });
  // Stands in for a submitted form: a function that yields the typed reason, and an object with
  // just the dataset that carries the id.
  const recusar = (id: string, motivo: string) =>
    aprovar.enviar('recusar', () => motivo, { dataset: { pedido: id } } as unknown as HTMLFormElement);
  return { ctx, casca: ctx.casca, porta, confirmar, aprovar, recusar };
};

test.each([
  ['the function is switched off', comFuncoes({ aprovar: false })],
  ['the person lacks the module', { ...comFuncoes({}), modulos: ['ALERTAS' as const] }],
])('the store is not asked for requests while %s', async (_, pessoa) => {
  const { porta, aprovar } = montar({ pessoa });
  await aprovar.atualizar();
  // A tapped notice can still open the screen of a request.
  expect(aprovar.tela(pedidoAberto('1')).corpo).toContain('não tem esta função');
  // Checked after both the update and the opened screen, since neither may reach the store.
  expect(porta.pedidos).not.toHaveBeenCalled();
  expect(aprovar.numero()).toBe(0);
  expect(aprovar.lista()).toContain('não tem esta função');
});

test('requests that waited at the login raise no toast; of several new ones the first does', async () => {
  const { ctx, casca, porta, aprovar } = montar({ aba: 'mais', pedidos: [] });
  // A failed read does not count as the first list. The requests that arrive with the next one
  // still waited at the login and raise no toast.
  porta.pedidos.mockRejectedValueOnce(new FalhaDaLoja('x', 503));
  await aprovar.atualizar();
  expect(aprovar.lista()).toContain('Buscando');
  expect(aprovar.aviso()).toEqual(naoDeu('Sem resposta da loja agora. Tentando de novo…'));
  await aprovar.atualizar();
  expect(aprovar.aviso()).toBeUndefined();
  expect(aprovar.numero()).toBe(2);
  expect(casca.toast).toBeNull();
  // Both "4" and "3" are new. The toast takes the first in the store's order, not the lowest id.
  porta.pedidos.mockResolvedValue([pedido('4'), pedido('3'), pedido('1')]);
  await aprovar.atualizar();
  expect(casca.toast?.acao).toBe('pedido:4');
  casca.toast = null;
  await aprovar.atualizar();
  expect(casca.toast).toBeNull();
  // Four updates have run but only three drawings took place; the fourth brought a list equal to
  // the one before it.
  expect(ctx.desenhar).toHaveBeenCalledTimes(3);

  // A request that its own notice has just opened raises no toast either.
  porta.pedidos.mockResolvedValue([pedido('5')]);
  aprovar.abrir('5');
  await assentar();
  expect(aprovar.numero()).toBe(1);
  expect(casca.toast).toBeNull();
});

test('a double tap confirms and decides once', async () => {
  const { casca, porta, confirmar, aprovar } = montar({ sub: pedidoAberto('1') });
  aprovar.clique('aprovar', '1');
  aprovar.clique('confirmar', '1');
  // This tap comes while the first confirmation is still pending, so it must start neither a
  // second fingerprint check nor a second decision.
  aprovar.clique('confirmar', '1');
  await assentar();
  expect(confirmar).toHaveBeenCalledTimes(1);
  expect(porta.decidir.mock.calls).toEqual([['1', 'APROVAR', null]]);
  expect(casca).toMatchObject({
    sub: null,
    folha: null,
    aviso: deuCerto('Aprovado. O Caixa 1 continua sozinho. Fica registrado com o seu nome.'),
  });
  // The next request is not approved yet.
  aprovar.clique('pedido', '2');
  // Opening another request clears the status line, or "Aprovado" would stand over a request that
  // is still undecided.
  expect(casca.aviso).toBeNull();
});

test('a decision that may be somebody else’s is not said to be recorded with this person’s name', async () => {
  const { casca, porta, aprovar, recusar } = montar();
  // With this answer the texts leave out the person's name. For the refusal they also leave out
  // that the register sees the reason, although one was typed: the recorded reason may be another
  // person's.
  porta.decidir.mockResolvedValue({ ok: true, data: 'por-alguem' });
  aprovar.clique('aprovar', '1');
  aprovar.clique('confirmar', '1');
  await assentar();
  expect(casca.aviso).toEqual(deuCerto('Aprovado. O Caixa 1 continua sozinho.'));
  aprovar.clique('recusar', '2');
  recusar('2', 'Chame a fiscal');
  await assentar();
  expect(casca.aviso).toEqual(deuCerto('Recusado. O Caixa 2 vê a recusa; a venda continua como está.'));
});

test('when the fingerprint is not confirmed, no approval is sent', async () => {
  const { casca, porta, confirmar, aprovar } = montar();
  confirmar.mockRejectedValue(new Error('cancelled'));
  aprovar.clique('aprovar', '1');
  aprovar.clique('confirmar', '1');
  await assentar();
  expect(porta.decidir).not.toHaveBeenCalled();
  // The sheet stays open and is no longer busy, so the person can try again.
  expect(casca.folha).toMatchObject({ lendo: false, erro: expect.stringContaining('não foi confirmada') });
});

test('no fingerprint is asked for a request that has left the list meanwhile', async () => {
  const { casca, confirmar, aprovar } = montar();
  aprovar.clique('aprovar', '1');
  // The request leaves between opening the sheet and confirming. Confirming therefore has to look
  // it up again rather than rely on the open sheet.
  casca.pedidos = [pedido('2')];
  aprovar.clique('confirmar', '1');
  await assentar();
  expect(confirmar).not.toHaveBeenCalled();
  expect(casca.folha).toBeNull();
});

test('a late answer closes only its own sheet; a refusal whose sheet is gone shows in the status line', async () => {
  const { casca, porta, aprovar } = montar({ sub: pedidoAberto('1') });
  const primeira = pendente<ResultadoDaPorta>();
  porta.decidir.mockReturnValueOnce(primeira.resposta);
  aprovar.clique('aprovar', '1');
  aprovar.clique('confirmar', '1');
  await assentar();
  // Moves to the second request while the approval of the first is unanswered. The late answer
  // must remove "1" from the list but leave the screen and sheet of "2" alone.
  aprovar.clique('pedido', '2');
  aprovar.clique('recusar', '2');
  primeira.responder({ ok: true, data: null });
  await assentar();
  expect(casca).toMatchObject({ sub: { id: '2' }, folha: { t: 'recusar', id: '2' } });
  expect(casca.pedidos.map(p => p.requestId)).toEqual(['2']);

  // Closes the sheet during the call, so the refusal finds no sheet to show its text in. The
  // status line carries it instead, with the register's name to tell which request is meant.
  porta.decidir.mockImplementationOnce(async () => {
    casca.folha = null;
    return { ok: false, motivo: 'O caixa desistiu.' };
  });
  aprovar.clique('aprovar', '2');
  aprovar.clique('confirmar', '2');
  await assentar();
  expect(casca).toMatchObject({ aviso: naoDeu('Pedido do Caixa 2: O caixa desistiu.'), sub: { id: '2' } });
});

test('a decision on its way is not started twice from another sheet', async () => {
  const { casca, porta, aprovar } = montar();
  const decisao = pendente<ResultadoDaPorta>();
  porta.decidir.mockReturnValueOnce(decisao.resposta);
  aprovar.clique('aprovar', '1');
  aprovar.clique('confirmar', '1');
  await assentar();
  casca.folha = null;
  // A refusal is tapped while the approval is still on its way. The busy confirmation sheet comes
  // back instead of the refusal sheet, so two opposite decisions cannot be sent.
  aprovar.clique('recusar', '1');
  expect(casca.folha).toMatchObject({ t: 'confirmar', lendo: true });
  decisao.responder({ ok: false, motivo: 'Não.' });
  await assentar();
  expect(casca.folha).toMatchObject({ lendo: false, erro: 'Não.' });
  // They have read it: the page after a logout does not tell it again.
  expect(await nadaEmCurso()).not.toBe('Não.');
});

// Outer spaces are cut off, and a reason of nothing but spaces is sent as null. The notice
// mentions the reason only when one was sent.
test.each([
  ['  Chame a fiscal ', 'Chame a fiscal', 'Recusado. O Caixa 1 vê a recusa e o motivo; a venda continua como está.'],
  ['   ', null, 'Recusado. O Caixa 1 vê a recusa; a venda continua como está.'],
])('refusing with the reason "%s" sends it once', async (digitado, enviado, aviso) => {
  const { casca, porta, aprovar, recusar } = montar();
  aprovar.clique('recusar', '1');
  recusar('1', digitado);
  // Submitted again before the first answer, as with a double tap; the store must still get one
  // call.
  recusar('1', digitado);
  await assentar();
  expect(porta.decidir.mock.calls).toEqual([['1', 'RECUSAR', enviado]]);
  expect(casca).toMatchObject({ folha: null, aviso: deuCerto(aviso) });
});

test('a request that is not in the list yet is called expired only after the store has answered', async () => {
  const { ctx, porta, aprovar } = montar({ pedidos: [] });
  aprovar.clique('pedido', '9');
  const sub = ctx.casca.sub;
  // Narrows the type for the calls to tela below, and stops the test if the tap opened no request
  // screen.
  if (sub?.t !== 'pedido') throw new Error('no request screen');
  expect(aprovar.tela(sub).corpo).toContain('Buscando');
  porta.pedidos.mockResolvedValueOnce([]);
  await aprovar.atualizar();
  // The list was empty before and after, yet the answer has to be drawn: it changes the screen
  // from "Buscando" to the text for an expired request.
  expect(ctx.desenhar).toHaveBeenCalledTimes(2);
  expect(aprovar.tela(sub).corpo).toContain('já foi decidido ou venceu');
});

test('a list asked for before a decision does not bring the request back', async () => {
  const { casca, porta, aprovar } = montar();
  const velha = pendente<PedidoDeAprovacao[]>();
  porta.pedidos.mockReturnValueOnce(velha.resposta);
  // Not awaited, so this read is still open while the approval below runs to its end.
  const passada = aprovar.atualizar();
  aprovar.clique('aprovar', '1');
  aprovar.clique('confirmar', '1');
  await assentar();
  // The old answer still contains "1". Taking it over would show a decided request as waiting
  // again.
  velha.responder([pedido('1'), pedido('2')]);
  await passada;
  expect(casca.pedidos.map(p => p.requestId)).toEqual(['2']);
});
