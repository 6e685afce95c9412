/*
 * Runs the port of criarPortaNuvem against a fake fetch and a vault in memory, and checks how the
 * store's raw answers become the values that the port hands out. Each test passes ligar a table of
 * answers keyed by the exact route, including the query and encoded ids, so a wrongly built route
 * shows up as a refusal. The list of requests it returns lets a test check what was sent, and the
 * vault what was kept.
 */
import { expect, test } from 'vitest';
import { cofreEmMemoria } from '../aparelho/cofre';
import { REGISTRO } from './loja-de-teste';
import { criarPortaNuvem } from './porta-nuvem';

/** A port over a store that gives these answers by route; every route asked is noted with its body. */
const ligar = async (respostas: Record<string, unknown>) => {
  const cofre = cofreEmMemoria();
  // Saved before the port is built, so that the port can find the record and the first test can
  // see its name corrected.
  await cofre.guardarRegistro(REGISTRO);
  const pedidos: [string, unknown][] = [];
  const porta = criarPortaNuvem({
    cofre,
    fetch: async (_, pedido) => {
      // The URL is ignored: the route and its body travel as path and body inside the JSON of the
      // request.
      const { path, body } = JSON.parse(String(pedido?.body));
      pedidos.push([path, body]);
      // The in operator tells an answer of null from no answer, which the deny route below relies
      // on. A route that is not in the table gets a 409 with REQUEST_CLOSED.
      return path in respostas
        ? Response.json({ data: respostas[path] })
        : Response.json({ details: { reason: 'REQUEST_CLOSED' } }, { status: 409 });
    },
  });
  return { porta, cofre, pedidos };
};

const eu = { userDisplayName: 'Rita Lima', profileDisplayName: 'Gerente', storeName: 'Centro', modules: [] };

test('a person has the rights that the store names, and no others', async () => {
  const { porta, cofre } = await ligar({
    '/v1/app/me': {
      ...eu,
      access: 'CONSULT',
      modules: ['VENDER', 'PAINEL', 'VENDER', 'NOVO', 'PEDIDOS_COMPRAS'],
      assistant: 'true',
      promotions: { canCreate: true, needsApproval: 1 },
      fiscalEstablishments: [{ fiscalEstablishmentId: 'a' }, { fiscalEstablishmentId: 'b', legalName: 'B Ltda.' }],
      functions: { vender: false },
    },
  });
  // VENDER comes twice but gives one VENDEDOR, PAINEL becomes the painel flag, NOVO is dropped,
  // and ALERTAS is there without being named. Rights need a real true: the text 'true' gives no
  // assistant and the number 1 no needsApproval. Establishment a has no legal name and is left
  // out. VENDEDOR stays although vender is off, for the port does not apply the switches to the
  // modules here.
  expect(await porta.pessoa()).toEqual({
    nome: 'Rita Lima',
    perfil: 'Gerente · só consultar e aprovar agora',
    loja: 'Centro',
    unidade: '',
    modulos: ['VENDEDOR', 'PEDIDO_COMPRAS', 'ALERTAS'],
    painel: true,
    scanner: { count: false, manage: false },
    promocoes: { canCreate: true, needsApproval: false, belowCost: false },
    razaoSocial: { b: 'B Ltda.' },
    funcoes: { vender: false },
  });
  // The next opening greets by the corrected name.
  expect(await cofre.lerRegistro()).toMatchObject({ pessoa: 'Rita Lima' });
});

test("the day is the store's, its registers stand in order, and what is hidden stays hidden", async () => {
  // The registers are given as 10, 2, 1 and must come out as 1, 2, 10. Sorting them as text would
  // put 10 before 2.
  const caixa = (numero: string) => ({ cashSessionId: `c${numero}`, numero, estado: 'ABERTO', total: null });
  const { porta } = await ligar({
    '/v1/app/cash/live': {
      dia: '2026-01-03',
      caixas: ['10', '2', '1'].map(caixa),
      sangrias: [{ cashSessionId: 'c2', numero: 2, sangriaPct: 97 }],
    },
    '/v1/reports/today?date=2026-01-03': {
      sales: { net: null, count: 4, averageTicket: null },
      cash: { divergentToday: 1 },
      stock: { negative: 3 },
    },
  });
  // The date in the report's route is the dia of the live answer, so the port has to read that
  // first. With any other date the route would not be in the table.
  const painel = await porta.painel();
  expect(painel.caixas.map(c => [c.numero, c.total])).toEqual([
    ['1', null],
    ['2', null],
    ['10', null],
  ]);
  // A null amount stays null and does not turn into zero. The withdrawal entry arrives with the
  // number 2 and no state, and leaves with the text '2' and ABERTO. The alerts follow the count,
  // singular for 1 and plural for 3.
  expect(painel).toMatchObject({
    loja: 'Centro',
    vendasHoje: null,
    numeroVendas: 4,
    alertas: ['1 caixa fechado com diferença hoje', '3 produtos com saldo negativo'],
    sangrias: [{ cashSessionId: 'c2', numero: '2', estado: 'ABERTO', sangriaPct: 97 }],
  });
});

test("a register's withdrawals are told, also where the store writes a number as a number", async () => {
  // Puts the same value in all three places where a register or sale number appears, so that the
  // two answers differ in its type only.
  const resumo = (numero: unknown) => ({
    cashSessionId: 'c1',
    numero,
    atualizadoEm: '',
    total: '0.00',
    vendas: 1,
    ticketMedio: '0.00',
    itens: 1,
    cancelamentos: 0,
    descontos: '0.00',
    sangrias: '50.00',
    suprimentos: '0.00',
    formas: [],
    porHora: [],
    ultimas: [{ em: '', numero, total: '9.90', itens: 1 }],
    recebimentos: [],
    crediario: [],
    retiradas: [{ em: '', numero, valor: '50.00' }],
  });
  const { porta } = await ligar({
    '/v1/app/cash/sessions/texto/summary': resumo('7'),
    '/v1/app/cash/sessions/numero/summary': resumo(7),
  });
  const lido = await porta.resumoCaixa('numero');
  expect(lido).toMatchObject({ numero: '7', ultimas: [{ numero: '7' }], retiradas: [{ numero: '7' }] });
  // Comparing the two whole summaries also shows that the type of the number changes no other
  // field.
  expect(lido).toEqual(await porta.resumoCaixa('texto'));
});

test('open requests are read and decided; a refusal is the phrase to show', async () => {
  // The slash in the id is deliberate: it has to be sent as p%2F1, since a bare slash would make
  // another route.
  const pedido = {
    requestId: 'p/1',
    state: 'PENDING',
    action: 'ITEM_REMOVE',
    station: { displayName: 'Caixa 1' },
    requester: { displayName: 'Bia' },
    amount: '12.50',
    reason: 'Cliente desistiu',
    requestedAt: '2026-01-02T12:00:00Z',
    expiresAt: '2026-01-02T12:05:00Z',
    subject: {
      description: 'Venda 10',
      itemsCount: 2,
      moreLines: 0,
      lines: [
        { description: 'Areia', quantity: '1.25 kg', total: '10.00' },
        { description: 'Pá', quantity: '3 un', total: '2.50' },
      ],
    },
    requesterRequestsToday: 1,
  };
  const { porta, pedidos } = await ligar({
    '/v1/pdv/approvals/requests': { items: [{ ...pedido, requestId: 'p0', state: 'APPROVED' }, pedido] },
    '/v1/pdv/approvals/requests/p%2F1/deny': null,
  });
  // The answer also holds p0, already approved; only the pending request may come out.
  const [lido, ...outros] = await porta.pedidos();
  expect(outros).toEqual([]);
  expect(lido).toMatchObject({ requestId: 'p/1', caixa: 'Caixa 1', valor: '12.50' });
  // Quantities are rewritten for display, with a decimal comma and the unit in capitals.
  expect(lido?.assunto.linhas.map(l => l.quantidade)).toEqual(['1,25 KG', '3 UN']);

  expect(await porta.decidir('p/1', 'RECUSAR', '  ')).toEqual({ ok: true, data: null });
  // A reason of blanks only is sent as null, not as text.
  expect(pedidos.at(-1)).toEqual(['/v1/pdv/approvals/requests/p%2F1/deny', { reason: null }]);
  // The approve route has no answer in the table, so the fake store refuses it. The port resolves
  // with ok false and the sentence for REQUEST_CLOSED instead of throwing.
  expect(await porta.decidir('p/1', 'APROVAR', null)).toEqual({
    ok: false,
    motivo: 'Este pedido já foi decidido ou venceu.',
  });
});

test('a record that cannot be read hides no other, and one that lacks something is shown without it', async () => {
  const ajuda = { state: 'OPEN', station: { displayName: 'Caixa 1' }, requester: { displayName: 'Bia' } };
  const pedidoEm = { requestedAt: '2026-01-02T12:00:00Z' };
  const { porta } = await ligar({
    '/v1/pdv/help-requests': {
      items: [
        null,
        { ...ajuda, ...pedidoEm, reason: 'SOS' },
        { ...ajuda, ...pedidoEm, requestId: 'a2', requester: null },
        { ...ajuda, ...pedidoEm, requestId: 'a3', reason: 'Sem troco' },
      ],
    },
    '/v1/app/collect/sectors': {
      items: [
        { id: 's1', nome: 'Padaria', detalhe: '', situacao: 'CONGELADO' },
        { id: 's2', nome: 'Açougue', situacao: 'LIVRE' },
      ],
    },
  });
  expect((await porta.ajudas.lista()).map(a => [a.operador, a.motivo])).toEqual([
    ['Operador', 'Não informado'],
    ['Bia', 'Sem troco'],
  ]);
  // The features are optional in the port and load on call, hence the two steps. Sector s1 is
  // dropped for a situation that is not known, while s2 only lacks its detail and gets an empty
  // one.
  const estoque = await porta.familias.estoque?.();
  expect(await estoque?.setores()).toEqual([{ id: 's2', nome: 'Açougue', detalhe: '', situacao: 'LIVRE' }]);
});
