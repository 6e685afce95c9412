/*
 * Runs several demo screens on one shared set of data and checks that what one changes, the others
 * tell too. Each test calls dados() for a fresh set and hands it to the screens it needs, so that
 * no test builds on another's changes. The expected sums follow from the starting bills, debts and
 * prices, and have to change with them.
 */
import { expect, test, vi } from 'vitest';
import { centavos, deCentavos } from '../kit/dinheiro';
import { criarCatalogoDemo } from '../telas/catalogo/demonstracao';
import { criarContasPagarDemo } from '../telas/contas/demonstracao';
import { criarCrediarioDemo } from '../telas/crediario/demonstracao';
import { criarEstoqueDemonstracao } from '../telas/estoque/demonstracao';
import { criarDiaDemonstracao } from '../telas/inicio/demonstracao';
import { criarModulosDemonstracao } from '../telas/modulos/demonstracao';
import { criarPrecificarDemonstracao } from '../telas/precificar/demonstracao';
import { criarPromocoesDemonstracao } from '../telas/promocoes/demonstracao';
import { criarSinoDemonstracao } from '../telas/sino/demonstracao';
import { criarVenderDemonstracao } from '../telas/vender/demonstracao';
import { CHAVE_DEMO } from './camera';
import { criarDadosDaDemo } from './dados';

// Vitest moves this above the imports, so the demos get a wait that ends at once.
vi.mock('../kit/espera', () => ({ espera: async () => {} }));

/**
 * Without a zone the time is local, so the day is 2026-10-28 wherever the test runs.
 */
const dados = () => criarDadosDaDemo(() => new Date('2026-10-28T15:00:00'));

test('an item of an invoice links to what the search finds, and its new price waits for the label everywhere', async () => {
  const daqui = dados();
  const precificar = criarPrecificarDemonstracao(daqui);
  const estoque = criarEstoqueDemonstracao(daqui, {});
  // expect.fail throws, so here and in the defaults below it runs when a value is missing, and
  // what follows can rely on the value.
  const { documentId } = (await precificar.porChave(CHAVE_DEMO)).note ?? expect.fail();
  const [{ productId, descricao } = expect.fail()] = await estoque.buscarProdutos('sabao');
  expect(await precificar.vincular(documentId, 6, productId)).toMatchObject({ ok: true });
  const lote = { items: [{ itemNumber: 6, productId, price: '13.90' }], effectiveFrom: null, approvalId: null };
  // The catalogue has the soap powder at 12.90, so 13.90 counts as one price raised.
  expect(await precificar.salvarPrecos(documentId, lote)).toMatchObject({ data: { raised: 1, lowered: 0 } });

  const { holding, items } = await estoque.etiquetas.pendentes();
  expect([holding, items.at(-1)]).toMatchObject([3, { description: descricao, price: '13.90' }]);
  const ordem = { campo: 'SKU', dir: 'ASC' } as const;
  const tabela = await criarCatalogoDemo(daqui).produtosTabela({
    q: 'sabao',
    filter: 'ALL',
    group: '',
    ordem,
    page: 1,
  });
  expect(tabela.items).toMatchObject([{ productId, price: '13.90' }]);
  // Item numbers start at 1, so item 6 is at index 5.
  expect((await precificar.nota(documentId)).items[5]?.product?.currentPrice).toBe('13.90');
});

test('the sales module tells what the Home does, by form and by register', async () => {
  const daqui = dados();
  const { vendasHoje, numeroVendas } = await criarDiaDemonstracao(daqui, {}).painel();
  const { metrics, sections } = await criarModulosDemonstracao(daqui).consultarModulo('sales', {});
  expect(metrics.slice(0, 2).map(m => m.value)).toEqual([vendasHoje, String(numeroVendas)]);
  // Compared in whole cents, so the parts must lose nothing to rounding. reparte gives the rest to
  // the first part: 421030 split by 38, 24, 18, 15 and 5 makes 159993 for PIX, 2 cents of them
  // left over.
  for (const { items } of sections.slice(0, 2))
    expect(items.reduce((soma, i) => soma + centavos(i.value ?? ''), 0)).toBe(centavos(vendasHoje ?? ''));
});

test('a bill that is paid leaves the finance module and the overdue sum of the bell', async () => {
  const daqui = dados();
  const vencido = async () => {
    const { metrics } = await criarModulosDemonstracao(daqui).consultarModulo('finance', {});
    return [metrics[4]?.value, (await criarSinoDemonstracao(daqui).alertas()).contasVencidas];
  };
  // Two open bills are past their day, 312.40 and 2807.60. The one due on the day itself does not
  // count.
  expect(await vencido()).toEqual(['3120.00', '3120.00']);
  const [agua = expect.fail()] = daqui.contas;
  const baixa = { date: '2026-10-28', interest: '0', discount: '0', methodId: null, note: null } as const;
  // The whole balance is paid, so the bill is settled and 2807.60 remains overdue.
  await criarContasPagarDemo(daqui).pagar(agua.titleId, { ...baixa, principal: agua.balance });
  expect(await vencido()).toEqual(['2807.60', '2807.60']);
});

test('once customers have paid what is late or due today, no screen tells of any, and all tell the same sums', async () => {
  const daqui = dados();
  const hoje = '2026-10-28';
  const crediario = criarCrediarioDemo(daqui, {});
  const ler = async <T>(pergunta: Promise<{ ok: true; data: T } | { ok: false }>) => {
    const r = await pergunta;
    return r.ok ? r.data : expect.fail();
  };
  // Starts at the payment that criarCrediarioDaDemo has in recebidos from the outset.
  let recebido = 375_00;
  for (const { customerId, situation } of (await ler(crediario.hoje(hoje))).linhas) {
    if (situation === 'EM_DIA') continue;
    const { purchases } = await ler(crediario.parcelas(customerId, hoje));
    // One instalment for each customer is enough: the first may be late or due today, while the
    // later ones fall due 45 days or more after the first day.
    const { titleId, open, fine, interest } = purchases[0]?.installments[0] ?? expect.fail();
    const encargos = centavos(fine) + centavos(interest);
    const linha = { titleId, principal: open, interest: deCentavos(encargos), discount: '0.00' } as const;
    await crediario.receber({ date: hoje, methodId: '', note: '', lines: [linha], tenders: [] });
    // The charges count too, as recebidos holds payments with fine and interest.
    recebido += centavos(open) + encargos;
  }
  const { totais, geral } = await ler(crediario.hoje(hoje));
  expect([totais, geral]).toMatchObject([
    { vencido: '0.00', venceHoje: '0.00' },
    { vencidos: 0, venceHoje: 0 },
  ]);
  expect(await ler(crediario.resumoDia(hoje))).toMatchObject({ finance: { receivableDueToday: '0.00' } });
  const { metrics } = await criarModulosDemonstracao(daqui).consultarModulo('finance', {});
  const { emAberto } = totais;
  expect(metrics.slice(0, 4).map(m => m.value)).toEqual([emAberto, '0.00', emAberto, deCentavos(recebido)]);
});

test('a product that is registered can be sold and promoted at its price', async () => {
  const daqui = dados();
  // No sku is passed in; the stock gives one, by which the sale below finds the product.
  const { productId, sku } = daqui.estoque.cadastrar({
    productId: 'demo-p-novo',
    codigo: '2000009000014',
    descricao: 'GUARANÁ EM PÓ DA FLORESTA 100G',
    unidade: 'UN',
    preco: '18.90',
    custo: '12.00',
    podeAlterarPreco: true,
  });
  const promocoes = criarPromocoesDemonstracao(daqui);
  // The search has to find the name without its accents and in small letters.
  expect(await promocoes.buscar('guarana em po')).toMatchObject({ data: [{ productId }] });
  const regra = { rule: { kind: 'PERCENTUAL', value: '10' }, scope: 'TODAS' } as const;
  const items = [{ productId, labelModel: 'GONDOLA', labelQty: 1 } as const];
  // 10 percent off 18.90 is 17.01.
  expect(await promocoes.previa({ ...regra, items })).toMatchObject({ data: { ok: 1, items: [{ to: '17.01' }] } });

  const vender = criarVenderDemonstracao(daqui, { id: 'demo-dona', nome: 'Helena' });
  const [item = expect.fail()] = (await vender.buscarParaVender(sku)).itens;
  const itens = [{ ...item, quantidade: '2' }];
  const salvo = await vender.salvarOrcamento({ itens, cliente: null, observacao: null });
  // 2 times 18.90, written without the closing zero.
  expect(salvo).toMatchObject({ data: { totals: { total: '37.8' } } });
});
