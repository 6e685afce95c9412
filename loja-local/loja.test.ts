/*
 * Runs a whole store on invented data and checks that its routes agree with each other on money,
 * stock, approvals and access. Each test opens its own store, so nothing carries over between
 * them. Calls go straight to `loja.atender`, under the name of a person, and time moves only
 * through `passar`. Many expected values are read from a second route instead of being written
 * down, so a failure means that two answers differ.
 */
import { expect, test } from 'vitest';
import { centavos } from './dinheiro.ts';
import { criarChaveDaLoja } from './lacre.ts';
import { criarLoja } from './loja.ts';
import type { Corpo } from './rotas.ts';

/**
 * Opens a fresh store with a clock of its own, and adds `chamar` and `passar` to what the store
 * offers.
 */
const abrir = () => {
  let adianto = 0;
  const loja = criarLoja({
    ficha: { id: 'centro', nome: 'Centro', semente: 1, clientela: 300, nova: true },
    // Starts at noon UTC on 7 March 2026, as months count from 0. The fixed dates in the tests
    // rely on this start.
    agora: () => new Date(Date.UTC(2026, 2, 7, 12) + adianto),
    movimento: true,
    usuario: 'dona',
    senha: 'loja1234',
    chave: criarChaveDaLoja(),
    sessoes: [],
    autorizacoes: [],
    aoMudar() {},
  });
  /** Answers the route's data as JSON carries it, or the reason of its refusal. */
  const chamar = async (dono: string, pedido: string, corpo: Corpo | null = null) => {
    // 'GET /v1/app/cash/live' becomes method and route. The text is split at spaces, so a route
    // must hold none; that is why a search is written with %20.
    const [metodo = '', rota = ''] = pedido.split(' ');
    const resposta = loja.atender({ aparelho: 'a', dono, metodo, rota, corpo });
    // A refusal becomes its bare reason, so tests compare it with a text. The trip through JSON
    // drops undefined fields, as a real answer would.
    return JSON.parse(JSON.stringify(await resposta.catch(recusa => recusa.message)));
  };
  // Adds to the time already passed; it does not set a time of day.
  return { ...loja, chamar, passar: (ms: number) => (adianto += ms) };
};

/**
 * Adds in whole cents, which avoids rounding errors. An amount that can't be read counts as 0.
 */
const soma = (lista: { total: string }[]) => lista.reduce((s, { total }) => s + (centavos(total) ?? 0), 0);

// Compares four views of the same sales: the registers, the day's report, the TV and the summary
// of each session.
test('the figures of the day add up to the cent, whoever looks and whenever', async () => {
  const { chamar, passar, tv } = abrir();
  // The steps add up, so the checks run 0, 5 and 25 hours after the start, the last one on the
  // next day.
  for (const horas of [0, 5, 20]) {
    passar(horas * 3_600_000);
    const { dia, caixas } = await chamar('dona', 'GET /v1/app/cash/live');
    // The report is asked for the day that the registers name, so both speak of the same day after
    // midnight too.
    const { sales } = await chamar('dona', `GET /v1/reports/today?date=${dia}`);
    expect(centavos(sales.net)).toBe(soma(caixas));
    expect(tv.dia().total).toBe(soma(caixas));
    for (const { cashSessionId, total } of caixas) {
      const { formas, porHora } = await chamar('dona', `GET /v1/app/cash/sessions/${cashSessionId}/summary`);
      // Payment methods and hours split the same total in two ways, and each split must give it
      // back whole.
      expect([soma(formas), soma(porHora)]).toEqual([centavos(total), centavos(total)]);
    }
  }
});

test('the sales module agrees with the day and with each sale, to the cent', async () => {
  const { chamar } = abrir();
  const { sales } = await chamar('dona', 'GET /v1/reports/today?date=2026-03-07');
  const { metrics, sections } = await chamar('dona', 'GET /v1/app/modules/sales?days=1');
  // The first two metrics are the amount and the number of sales. The number comes as text, hence
  // `String`.
  expect([metrics[0].value, metrics[1].value]).toEqual([sales.net, String(sales.count)]);
  // Does the work of `soma` for lists whose amounts are in `value`.
  const somar = (itens: { value: string }[]) => itens.reduce((s, { value }) => s + (centavos(value) ?? 0), 0);
  const [formas, caixas, ultimas] = sections;
  expect([somar(formas.items), somar(caixas.items)]).toEqual([centavos(sales.net), centavos(sales.net)]);
  // Opens each sale of the last section by its own route and adds up the items of its first
  // section.
  for (const { id, value } of ultimas.items) {
    const { sections } = await chamar('dona', `GET /v1/app/modules/sales/${id}`);
    expect(somar(sections[0].items)).toBe(centavos(value));
  }
  expect(await chamar('vendedor', 'GET /v1/app/modules/sales')).toBe('FORBIDDEN');
});

test("the assistant tells the owner, and nobody else, the Home's own total", async () => {
  const { chamar } = abrir();
  const { sales } = await chamar('dona', 'GET /v1/reports/today?date=2026-03-07');
  const pergunta = { question: 'Quanto vendi hoje?', history: [] };
  const { answer } = await chamar('dona', 'GET /v1/app/assistant/session', pergunta);
  // Turns the first amount in the answer into the report's form: 'R$ 1.234,56' becomes '1234.56'.
  // The dots must go first, or the new decimal point would be removed with them.
  expect(
    answer
      .match(/R\$ ([\d.]+,\d\d)/)[1]
      .replaceAll('.', '')
      .replace(',', '.'),
  ).toBe(sales.net);
  expect(await chamar('gerente', 'GET /v1/app/assistant/session', pergunta)).toBe('ASSISTANT_OWNER_ONLY');
});

test('a repeated operation is answered from the record, also under a newer approval', async () => {
  const { chamar } = abrir();
  // All calls share the operation id 'op' unless `dados` names another.
  const pedir = (dados: Corpo) =>
    chamar('estoquista', 'POST /v1/pdv/approvals/requests', { action: 'STOCK_ADJUST', operationId: 'op', ...dados });
  const feito = await pedir({ reason: 'Avaria' });
  // The approval is not part of what makes two requests equal, so the first answer comes back.
  expect(await pedir({ reason: 'Avaria', approvalId: 'novo' })).toEqual(feito);
  // Another reason under the same operation id is a conflict, while a new id in the next line
  // makes a new request.
  expect(await pedir({ reason: 'Furto' })).toBe('COMMAND_CONFLICT');
  expect(await pedir({ reason: 'Furto', operationId: 'outra' })).not.toEqual(feito);
});

test('an approval serves one change, the one it was asked for', async () => {
  const { chamar, pedidos, pessoaDe, passar } = abrir();
  // An approval is tied to these values; one that was given for adding 2 must not serve for adding
  // 200.
  const alvo = { action: 'STOCK_ADJUST', saleId: 'estoque:p1', saleItemId: 'ADD:2:loc' };
  const rota = '/v1/pdv/approvals/requests';
  const { requestId } = await chamar('estoquista', `POST ${rota}`, { ...alvo, reason: 'Avaria' });
  // Another person's request looks as if it did not exist, and the one who asked can't approve it.
  expect(await chamar('vendedor', `GET ${rota}/${requestId}`)).toBe('REQUEST_NOT_FOUND');
  expect(await chamar('estoquista', `POST ${rota}/${requestId}/approve`)).toBe('FORBIDDEN');
  await chamar('gerente', `POST ${rota}/${requestId}/approve`);
  const { approvalId } = await chamar('estoquista', `GET ${rota}/${requestId}`);

  // Returns a function instead of calling at once, because `toThrow` has to run the call itself to
  // catch the error.
  const usar =
    (corpo: Corpo, para = alvo) =>
    () =>
      pedidos.exigirAprovacao(
        { pessoa: pessoaDe('estoquista'), corpo, aparelho: 'a', sessao: null, busca: new URLSearchParams() },
        para,
      );
  expect(usar({})).toThrow('APPROVAL_REQUIRED');
  // Tried before the proper use on purpose: the next line shows that a wrong target does not use
  // the approval up.
  expect(usar({ approvalId }, { ...alvo, saleItemId: 'ADD:200:loc' })).toThrow('APPROVAL_INVALID');
  expect(usar({ approvalId })).not.toThrow();
  // The same approval with the same target fails the second time, as it was spent in the line
  // before.
  expect(usar({ approvalId })).toThrow('APPROVAL_INVALID');

  const outro = await chamar('estoquista', `POST ${rota}`, { ...alvo, reason: 'Avaria' });
  // After ten minutes without an answer the request can no longer be approved.
  passar(10 * 60_000);
  expect(await chamar('gerente', `POST ${rota}/${outro.requestId}/approve`)).toBe('REQUEST_CLOSED');
});

test('what a register was allowed to do happens at its drawer, and is not asked for again without reason', async () => {
  const { chamar, passar } = abrir();
  // Lists the requests of one kind as the owner sees them.
  const pedidos = async (acao: string) => {
    const { items } = await chamar('dona', 'GET /v1/pdv/approvals/requests');
    return items.filter((p: { action: string }) => p.action === acao);
  };
  const aprovar = (id: string) => chamar('gerente', `POST /v1/pdv/approvals/requests/${id}/approve`);
  // Finds a register by its number and joins its summary with `sangria` from the live view, which
  // the summary is not relied on to carry.
  const caixa = async (numero: string) => {
    const { caixas } = await chamar('dona', 'GET /v1/app/cash/live');
    const { cashSessionId, sangria } = caixas.find((c: { numero: string }) => c.numero === numero);
    return { ...(await chamar('dona', `GET /v1/app/cash/sessions/${cashSessionId}/summary`)), sangria };
  };

  const antes = await caixa('002');
  expect(antes.sangria).toBeDefined();
  await aprovar((await pedidos('WITHDRAWAL'))[0].requestId);
  const depois = await caixa('002');
  // Amounts are in cents: 1850_00 is 1850.00. The drawer must lose exactly what was approved.
  expect((centavos(antes.dinheiroNaGaveta) ?? 0) - (centavos(depois.dinheiroNaGaveta) ?? 0)).toBe(1850_00);
  expect([depois.sangria, depois.retiradas[0].valor]).toEqual([undefined, '1850.00']);

  // Moves the clock by two minutes at a time and calls the store after each step, instead of
  // making one long jump.
  const esperar = async (vezes: number) => {
    for (let vez = 0; vez < vezes; vez++) {
      passar(2 * 60_000);
      await pedidos('CLOSING');
    }
  };
  await esperar(2);
  const [{ requestId, cashOperation }] = await pedidos('CLOSING');
  // Read before the approval, while the register is still open, to compare it with the cash that
  // the request expects.
  const { dinheiroNaGaveta } = await caixa('006');
  expect(cashOperation).toMatchObject({ expectedCash: dinheiroNaGaveta, difference: '-10.00' });
  await aprovar(requestId);
  expect((await caixa('006')).estado).toBe('FECHADO');
  // Twenty more minutes must not pile up requests: exactly one of each kind is there at the end.
  await esperar(10);
  expect([await pedidos('WITHDRAWAL'), await pedidos('CLOSING')]).toMatchObject([{ length: 1 }, { length: 1 }]);
});

test('a person who may not see amounts gets none, not even of the drawer', async () => {
  const { chamar, pessoaDe } = abrir();
  // Sets the functions directly on the person, without a route. Amounts and registers are hidden,
  // but withdrawals stay visible as a percentage.
  pessoaDe('gerente').funcoes = { 'inicio.valores': false, 'inicio.caixas': false, sangria: 'PERCENTUAL' };
  const aoVivo = await chamar('gerente', 'GET /v1/app/cash/live');
  expect(aoVivo.caixas).toEqual([]);
  expect(aoVivo.sangrias).not.toEqual([]);
  // Searches the whole answer for a text that ends like an amount, such as "1850.00", so that one
  // in an unexpected field is found too.
  expect(JSON.stringify(aoVivo)).not.toMatch(/\d\.\d\d"/);
  expect(await chamar('vendedor', 'GET /v1/app/cash/live')).toBe('FORBIDDEN');
});

test('a bill takes no more than what is open, and a bill that is sent twice is booked twice', async () => {
  const { chamar, contas } = abrir();
  const titulos = '/v1/finance/titles';
  const listar = (q: string) => chamar('dona', `GET ${titulos}?kind=PAYABLE&today=2026-03-07&${q}`);
  // One instalment of 90.00, due on the day of the test, so it counts in `dueTodayBalance`.
  const nova = {
    description: 'Gás',
    counterparty: { name: 'Gás do Bairro' },
    installments: [{ dueDate: '2026-03-07', amount: '90.00' }],
  };
  const antes = await listar('status=OPEN_ALL');
  await chamar('dona', `POST ${titulos}`, nova);
  const { items } = await chamar('dona', `POST ${titulos}`, nova);
  const { summary } = await listar('status=OPEN_ALL');
  // Sent twice and booked twice: the balance due today grows by 2 × 90.00 = 180.00.
  expect((centavos(summary.dueTodayBalance) ?? 0) - (centavos(antes.summary.dueTodayBalance) ?? 0)).toBe(180_00);

  const [{ titleId }] = items;
  const pagar = (principal: string, id = titleId) =>
    chamar('dona', `POST ${titulos}/${id}/settle`, { date: '2026-03-07', principal, interest: '1.50', discount: '0' });
  // Interest comes on top and pays off nothing: 90.00 less 40.00 leaves 50.00, despite the 1.50.
  expect(await pagar('40.00')).toMatchObject({ status: 'PARTIAL', paid: '40.00', balance: '50.00' });
  // One cent above the open 50.00 is too much, and an unknown title is refused under its own
  // reason.
  expect([await pagar('50.01'), await pagar('50', 'outra')]).toEqual(['OVERPAYMENT', 'TITLE_NOT_FOUND']);
  // Pays the bill without the route, so the next attempt finds it closed.
  contas.pagarConta({ titleId });
  expect(await pagar('50.00')).toBe('TITLE_CLOSED');
  const { metrics } = await chamar('dona', 'GET /v1/app/modules/finance');
  // `summary` was read before the payments, so the figure compared here must be one that they do
  // not change.
  expect(metrics.at(-1).value).toBe(summary.next7Balance);
  const pagas = await listar('status=SETTLED&paidFrom=2026-03-07&paidTo=2026-03-07');
  expect(pagas.items.map((t: { titleId: string }) => t.titleId)).toContain(titleId);
  expect(await chamar('gerente', `GET ${titulos}?kind=PAYABLE&today=2026-03-07`)).toBe('FORBIDDEN');
});

test('a quote has the prices that the register charges, and lives through sale, cancel and expiry', async () => {
  const { chamar, orcamentos } = abrir();
  const fe = 'fiscalEstablishmentId=centro-matriz';
  // Reads the prices in a quote's catalogue for one code: a single price of 12.90, two of twelve
  // times that and one of six times.
  const precos = async () => {
    const { items } = await chamar('vendedor', `GET /v1/sales/quotes/catalog?${fe}&q=12000002003007`);
    return items.map((i: { price: string }) => i.price);
  };
  // `expectedPrice` names the price that the change starts from. After the rise to 13.90 the next
  // call must therefore name 13.90, though the quote still shows 12.90.
  const mudar = (price: string, expectedPrice: string) =>
    chamar('dona', 'POST /v1/app/collect/products/centro-p-000103/price', { price, expectedPrice });
  expect(await precos()).toEqual(['12.90', '154.80', '154.80', '77.40']);
  await mudar('13.90', '12.90');
  // A rise does not reach the quote at once, but the cut to 11.90 below does.
  expect((await precos())[0]).toBe('12.90');
  await mudar('11.90', '13.90');
  expect((await precos())[0]).toBe('11.90');

  // The presentation follows from the product's id unless a test names one; null leaves it open.
  const salvar = (quantity: string, productId = 'centro-p-000103', presentationId: string | null = `${productId}-un`) =>
    chamar('vendedor', 'POST /v1/sales/quotes', {
      fiscalEstablishmentId: 'centro-matriz',
      items: [{ productId, presentationId, quantity }],
    });
  // Three refusals with different reasons: a broken quantity of a product counted in whole pieces,
  // a product not for sale, and a presentation left open. The product after them does accept
  // 1.335.
  expect(await salvar('1.5')).toBe('QUANTITY_INVALID');
  expect(await salvar('1', 'centro-p-000106')).toBe('PRODUCT_NOT_SELLABLE');
  expect(await salvar('1', 'centro-p-000103', null)).toBe('PRESENTATION_AMBIGUOUS');
  const { quoteId, number, totals, state } = await salvar('1.335', 'centro-p-000105');
  expect([totals.total, state]).toEqual(['25.23', 'VALID']);

  const cancelar = () => chamar('vendedor', `POST /v1/sales/quotes/${quoteId}/cancel`, { reason: 'desistiu' });
  const estado = async () => (await chamar('vendedor', `GET /v1/sales/quotes/${quoteId}`)).state;
  // The flag tells the two kinds of expiry apart: false ends only the prices, true the quote
  // itself.
  orcamentos.vencer(number, false);
  expect(await estado()).toBe('PRICE_EXPIRED');
  orcamentos.vencer(number, true);
  expect(await estado()).toBe('EXPIRED');
  orcamentos.vender(number, false);
  // The cancel runs first and the state is read after it, which shows that the refused cancel
  // changed nothing.
  expect([await cancelar(), await estado()]).toEqual(['QUOTE_IN_SALE', 'IN_SALE']);
  orcamentos.vender(number, true);
  expect([await cancelar(), await estado()]).toEqual(['QUOTE_CONVERTED', 'CONVERTED']);
  expect(await chamar('promotora', `GET /v1/sales/quotes?${fe}`)).toBe('FISCAL_ESTABLISHMENT_OUT_OF_SCOPE');
});

test('reports agree with the day, with the bills and with each other, to the cent', async () => {
  const { chamar, passar } = abrir();
  // A span of 31 days, from 5 February to 7 March, with both ends counted.
  const dias = 'from=2026-02-05&to=2026-03-07';
  const fluxo = await chamar('dona', `GET /v1/reports/cash-flow?${dias}&mode=DETAIL`);
  const { direct, movements, truncated } = fluxo;
  const [entrou, saiu, sobrou] = [direct.entries.total, direct.outflows.total, direct.result].map(centavos);
  // Adds up one named field of a list, since these lists keep their amounts under different names.
  const somar = (itens: Record<string, string>[], campo: string) =>
    itens.reduce((s, i) => s + (centavos(i[campo]) ?? 0), 0);
  expect([somar(direct.days, 'entries'), somar(direct.stations, 'entries')]).toEqual([entrou, entrou]);
  expect([somar(direct.days, 'outflows'), somar(direct.bills, 'amount')]).toEqual([saiu, saiu]);
  // The check against 0 makes sure that there were outflows, or the sums above would prove little.
  // The movements stop at 2000, and `truncated` says so.
  expect([somar(direct.days, 'result'), saiu === 0, movements.length, truncated]).toEqual([sobrou, false, 2000, true]);

  const { sales, outflows, grossProfit, result } = await chamar('dona', `GET /v1/reports/period-summary?${dias}`);
  expect([sales.net, outflows.payables]).toEqual([direct.link.sold, direct.outflows.expenses]);
  // The result must be the margin less all outflows, calculated here in cents.
  expect((centavos(grossProfit.margin) ?? 0) - (centavos(outflows.total) ?? 0)).toBe(centavos(result));
  const hoje = await chamar('dona', 'GET /v1/reports/period-summary?from=2026-03-07&to=2026-03-07');
  expect(hoje.sales).toEqual((await chamar('dona', 'GET /v1/reports/today?date=2026-03-07')).sales);

  const semAcesso = await chamar('gerente', `GET /v1/reports/cash-flow?${dias}`);
  // The manager still gets the report, but with the part on finance closed and the bills as null
  // instead of an empty list.
  expect([semAcesso.direct.finance, semAcesso.direct.outflows.bills]).toEqual(['NO_ACCESS', null]);
  expect(await chamar('vendedor', `GET /v1/reports/cash-flow?${dias}`)).toBe('FORBIDDEN');

  // Midnight changes nothing of the day before.
  const ontem = () => chamar('dona', 'GET /v1/reports/period-summary?from=2026-03-06&to=2026-03-06');
  const antes = await ontem();
  // Twenty hours after noon UTC lie in the next day, so the day asked for is now two days back.
  passar(20 * 3_600_000);
  expect(await ontem()).toEqual(antes);
});

test('what customers pay outside the registers is in each report, and once', async () => {
  const { chamar, cobranca, passar } = abrir();
  const { purchases } = await chamar('dona', 'GET /v1/pdv/receivables/customers/centro-c-00003?today=2026-03-07');
  // The first two instalments of one purchase: one gets interest at the office, the other a
  // payment through the collector.
  const [{ titleId }, { titleId: seguinte }] = purchases[0].installments;
  // A principal of 0.00 with 2.50 interest, so money comes in without lowering the debt.
  await chamar('dona', 'POST /v1/finance/titles/settle-batch', {
    date: '2026-03-07',
    methodId: 'debito',
    lines: [{ titleId, principal: '0.00', interest: '2.50' }],
    tenders: [{ methodId: 'debito', amount: '2.50' }],
  });
  // A minute lies between the payments, so each has its own time and their order can be checked.
  passar(60_000);
  await chamar('cobrador', 'POST /v1/collections/me/days', { fiscalEstablishmentId: 'centro-matriz' });
  const [{ dayId }] = (await chamar('cobrador', 'GET /v1/collections/me/day')).open;
  const recibo = {
    operationId: 'op',
    dayId,
    customerId: 'centro-c-00003',
    lines: [{ titleId: seguinte, amount: '40.00' }],
    tenders: [{ method: 'PIX', amount: '40.00' }],
  };
  // The same receipt goes out twice under one operation id and must count once, as the sums below
  // show.
  for (const _ of ['sent', 'sent again']) await chamar('cobrador', 'POST /v1/collections/me/receipts', recibo);
  passar(60_000);
  cobranca.pagarNoBalcao('Hélio Marcondes');

  const { sections } = await chamar('dona', 'GET /v1/app/modules/customers/centro-c-00003');
  // The customer's page lists the newest payment first; the cash flow further down lists the same
  // three from the oldest on.
  expect(sections[2].items.slice(0, 3)).toMatchObject([
    { subtitle: '07/03/2026 · Dinheiro', value: '100.00' },
    { subtitle: '07/03/2026 · Pix', value: '40.00' },
    { subtitle: '07/03/2026 · Cartão de débito', value: '2.50' },
  ]);
  const { direct } = await chamar('dona', 'GET /v1/reports/cash-flow?from=2026-03-07&to=2026-03-07');
  const { sales, receipts, finance, total } = direct.entries;
  expect(direct.receipts.map((r: { amount: string }) => r.amount)).toEqual(['2.50', '40.00', '100.00']);
  // 2.50 + 40.00 + 100.00 make 142.50. Had the receipt counted twice, it would be 182.50.
  expect([finance, direct.days[0].entries]).toEqual(['142.50', total]);
  // Sales, receipts and finance are separate parts of the day's total, so no payment may stand in
  // two of them.
  expect(soma([{ total: sales }, { total: receipts }, { total: finance }])).toBe(centavos(total));
  const { metrics } = await chamar('dona', 'GET /v1/app/modules/finance');
  expect(centavos(metrics[3].value)).toBe(soma([{ total: receipts }, { total: finance }]));
});

test("a stock statement leads from a period's first balance to its last, also for an earlier period", async () => {
  const { chamar, passar } = abrir();
  const kardex = (resto: string) => chamar('dona', `GET /v1/reports/kardex${resto}`);
  const { items } = await kardex('?from=2026-03-01&to=2026-03-07&q=cimento%20cp');
  const [{ productId, final }] = items;
  const semana = await kardex(`/${productId}?from=2026-03-01&to=2026-03-07`);
  const antes = await kardex(`/${productId}?from=2026-02-01&to=2026-02-28`);
  // The list, the last entry and the statement agree on the final balance, and the end of February
  // is the beginning of March.
  expect([semana.final, semana.entries.at(-1).balance, antes.final]).toEqual([final, final, semana.initial]);

  passar(3_600_000);
  const tirar = { stockLocationId: 'patio', scope: 'LOJA', mode: 'REMOVE', quantity: '40', reason: 'avaria' };
  await chamar('dona', `POST /v1/app/stock/products/${productId}/adjust`, tirar);
  const depois = await kardex(`/${productId}?from=2026-03-01&to=2026-03-07`);
  expect(depois.initial).toBe(semana.initial);
  // Cuts off the entries known before. Exactly one may remain, the removal of 40, and its balance
  // is the new final one.
  expect(depois.entries.slice(semana.entries.length)).toMatchObject([
    { kind: 'ADJUSTMENT', detail: 'avaria', outflow: '40.000', balance: depois.final },
  ]);
});

test('a person who may not begin a promotion below cost cannot lower a running one below cost', async () => {
  const { chamar } = abrir();
  const { items } = await chamar('gerente', 'GET /v1/promotions/centro-promo-1');
  // Both people send the same body, with `belowCost` confirmed, so only their permissions can make
  // the difference.
  const baixar = (quem: string) =>
    chamar(quem, 'POST /v1/promotions/centro-promo-1/edit', {
      items: [{ productId: items[0].productId, to: '0.01' }],
      belowCost: true,
    });
  // The manager tries first, while the promotion is still unchanged; the owner's change goes
  // through after it.
  expect([await baixar('gerente'), (await baixar('dona')).outcome]).toEqual(['BELOW_COST_PERMISSION', 'ALTERADA']);
});

test('an alert ends with its cause, and each person has their own settings and seen alerts', async () => {
  const { chamar, pessoaDe } = abrir();
  // Keeps only alerts of kind A04, while `unseenCount` is passed on as the store counts it.
  const ver = async (quem: string, tab = 'NEW') => {
    const { items, unseenCount } = await chamar(quem, `GET /v1/app/alerts?tab=${tab}`);
    return { ajudas: items.filter((a: { kind: string }) => a.kind === 'A04'), unseenCount };
  };
  const { ajudas, unseenCount } = await ver('gerente');
  const [{ alertId, targetId }] = ajudas;
  await chamar('gerente', 'POST /v1/app/alerts/seen', { alertIds: [alertId] });
  // Only the manager has seen the alert, so only that count falls. The owner's must equal the
  // count that the manager began with.
  expect([(await ver('gerente')).unseenCount, (await ver('dona')).unseenCount]).toEqual([unseenCount - 1, unseenCount]);
  await chamar('dona', `POST /v1/pdv/help-requests/${targetId}/attend`);
  // Once the request is attended to, its alert leaves the new ones and stands among the done ones
  // with the time of its end.
  expect([(await ver('gerente')).ajudas.length, (await ver('gerente', 'DONE')).ajudas]).toEqual([
    ajudas.length - 1,
    [expect.objectContaining({ alertId, resolvedAt: expect.any(String) })],
  ]);

  const salvar = (quem: string, corpo: Corpo) => chamar(quem, 'POST /v1/app/alerts/settings', corpo);
  const modo = (mode: string, scope = 'ME') => ({ scope, modes: [{ kind: 'A32', mode }] });
  // At first the manager can change neither the own setting for A32 nor the team's.
  expect([await salvar('gerente', modo('BELL')), await salvar('gerente', modo('OFF', 'TEAM'))]).toEqual([
    'FORBIDDEN',
    'OWNER_ONLY',
  ]);
  // After the owner has set A32 for the team, the manager's own change, refused before, is
  // accepted.
  await salvar('dona', modo('BELL', 'TEAM'));
  const { role, items } = await salvar('gerente', modo('BELL'));
  expect([role, items.some((i: { kind: string }) => i.kind === 'A07')]).toEqual(['MANAGER', false]);
  pessoaDe('gerente').funcoes = { 'alertas.ver': false };
  // With the function switched off the route refuses as a whole, with a reason of its own, instead
  // of sending an empty list.
  expect(await chamar('gerente', 'GET /v1/app/alerts?tab=NEW')).toBe('APP_FUNCTION_OFF');
});
