/*
 * Computes a demo answer in the shape of the cash flow's second model from fixed daily amounts per
 * register. The question's days become one summed factor, its filters choose the registers, and
 * each total is a daily amount times that factor, rounded to whole reais per register. Amounts
 * stay integer cents until deCentavos turns them into text in the result, so they must be added
 * before that. The store's bills belong to no register and take part only when all registers are
 * chosen.
 */
import { OPERADORES_DEMO } from '../../../demonstracao/pessoas';
import { type Dia, somarDias } from '../../../kit/dia';
import { deCentavos } from '../../../kit/dinheiro';
import type { ConsultaDoFluxo, FluxoModelo2, MovimentoDoFluxo } from './contrato';

/** The demo's registers. Their amounts are cents a day. */
const CX = [
  {
    id: 'demo-cx-1',
    nome: 'Caixa 001',
    opNome: OPERADORES_DEMO[0],
    troco: 20000,
    din: 390000,
    pix: 310000,
    cde: 240000,
    ccr: 190000,
    va: 45000,
    vr: 15000,
    cred: 100000,
    fat: 50000,
    pDin: 62000,
    pPix: 0,
    doCofre: 0,
    aoCofre: 300000,
    devol: 0,
    contado: 172000,
  },
  {
    id: 'demo-cx-2',
    nome: 'Caixa 002',
    opNome: OPERADORES_DEMO[1],
    troco: 20000,
    din: 330000,
    pix: 290000,
    cde: 210000,
    ccr: 160000,
    va: 40000,
    vr: 10000,
    cred: 50000,
    fat: 0,
    pDin: 0,
    pPix: 38000,
    doCofre: 30000,
    aoCofre: 250000,
    devol: 15000,
    contado: 115000,
  },
  {
    id: 'demo-cx-3',
    nome: 'Caixa 003',
    opNome: OPERADORES_DEMO[2],
    troco: 20000,
    din: 260000,
    pix: 220000,
    cde: 180000,
    ccr: 140000,
    va: 30000,
    vr: 10000,
    cred: 30000,
    fat: 0,
    pDin: 0,
    pPix: 0,
    doCofre: 0,
    aoCofre: 200000,
    devol: 0,
    contado: 79000,
  },
].map(c => ({ ...c, op: `u-${c.opNome.toLowerCase()}` }));
type Cx = (typeof CX)[number];

/**
 * Each of these is paid on every listed day. `valor` is in cents and is dropped from the answer,
 * where `amount` takes its place.
 */
const CONTAS = [
  {
    description: 'Energia elétrica',
    counterparty: 'Luz do Vale Energia',
    paidWith: 'Banco',
    valor: 240000,
    merchandise: false,
  },
  {
    description: 'Gás de cozinha',
    counterparty: 'Gás do Bairro',
    paidWith: 'Dinheiro',
    valor: 18000,
    merchandise: false,
  },
  {
    description: 'Boleto do fornecedor',
    counterparty: 'Atacado Serra Azul',
    paidWith: 'Banco',
    valor: 600000,
    merchandise: true,
  },
];
/**
 * The sum of CONTAS, 240000 + 18000 + 600000, written by hand: a changed bill must change this
 * too, or the totals part from the bills listed.
 */
const CONTAS_DO_DIA = 858000;
/**
 * The part of CONTAS marked as merchandise. The rest, 858000 − 600000 = 258000, is reported as
 * expenses.
 */
const MERCADORIA_DO_DIA = 600000;

const FORMAS = [
  { key: 'CASH', kind: 'CASH' },
  { key: 'PIX', kind: 'PIX' },
  { key: 'DEBIT', kind: 'DEBIT' },
  { key: 'CREDIT', kind: 'CREDIT' },
  { key: 'OTHER:demo-va', kind: 'FOOD_VOUCHER' },
  { key: 'OTHER:demo-vr', kind: 'MEAL_VOUCHER' },
  { key: 'STORE_CREDIT', kind: 'STORE_CREDIT' },
  { key: 'OTHER:faturado', kind: 'OTHER' },
];

/**
 * A form of payment that brings money in at once. Store credit and billed sales are left out of
 * these and reported under `credit`. Without `parcelas` the form has no installments, and without
 * `taxa` its fee is null, not zero.
 */
interface Recebida {
  formKey: string;
  vendas(c: Cx): number;
  parcelas?(c: Cx): number;
  taxa?: string;
}
const RECEBIDAS: readonly Recebida[] = [
  { formKey: 'CASH', vendas: c => c.din, parcelas: c => c.pDin },
  { formKey: 'PIX', vendas: c => c.pix, parcelas: c => c.pPix },
  { formKey: 'DEBIT', vendas: c => c.cde, taxa: '1.5' },
  { formKey: 'CREDIT', vendas: c => c.ccr, taxa: '3' },
  { formKey: 'OTHER:demo-va', vendas: c => c.va },
  { formKey: 'OTHER:demo-vr', vendas: c => c.vr },
];

/**
 * A movement as a tuple, its value in cents. These are samples for the detailed list and are not
 * added into any total.
 */
type Lancado = readonly [hora: string, kind: string, formKey: string, document: string, valor: number];
const MOVIMENTOS: readonly Lancado[] = [
  ['06:58', 'OPENING_FLOAT', 'CASH', 'Fundo de troco', 20000],
  ['07:12', 'SALE_RECEIPT', 'PIX', 'Venda 812001 · Pix pela API', 8740],
  ['07:15', 'SALE_RECEIPT', 'CASH', 'Venda 812002', 8050],
  ['07:31', 'SALE_RECEIPT', 'CREDIT', 'Venda 812003 · Elo ••4021 3x', 30000],
  ['07:48', 'CREDIT_SALE', 'STORE_CREDIT', 'Venda 812004 · Rosana Prado', 10995],
  ['08:05', 'CREDIT_RECEIPT', 'CASH', 'Parcela 2/4 · Tiago Melo', 12000],
  ['08:41', 'CREDIT_SALE', 'OTHER:faturado', 'Venda 812007 · Construtora Horizonte', 50000],
  ['09:02', 'SALE_RECEIPT', 'PIX', 'Venda 812011 · estornada', 4500],
  ['11:30', 'WITHDRAWAL', 'CASH', 'Sangria 1 · Cofre da loja', 150000],
];

/** The demo lists no more days than this, however long the period is. */
const MAXIMO_DE_DIAS = 62;

/**
 * Dates in the form YYYY-MM-DD compare correctly as text. A range that ends before it starts gives
 * no days, and a long one keeps its first 62: from 2026-01-01 the list stops at 2026-03-03.
 */
const listarDias = (from: Dia, to: Dia) => {
  const dias: Dia[] = [];
  for (let dia = from; dia <= to && dias.length < MAXIMO_DE_DIAS; dia = somarDias(dia, 1)) dias.push(dia);
  return dias;
};

/** How much of an ordinary day's business a day has. */
const fatorDoDia = (dia: Dia, ultimo: Dia) => (dia === ultimo ? 1 : 0.7 + ((Number(dia.slice(8)) * 37) % 50) / 100);

/**
 * An amount times a factor, in whole reais. Multiply first, then divide: the other order rounds some amounts near half
 * a real differently.
 */
const escalar = (valor: number, fator: number) => Math.round((valor * fator) / 100) * 100;

/**
 * What one day should leave in the drawer, in cents. Only cash counts, so Pix installments stay
 * out. Register 1: 20000 + 390000 + 62000 − 300000 = 172000, which equals its `contado`; register
 * 3 gives 80000 against 79000 counted, hence the −10.00 of an ordinary day. Changing a cash amount
 * moves this difference unless `contado` follows.
 */
const esperado = (c: Cx) => c.troco + c.din + c.pDin + c.doCofre - c.aoCofre - c.devol;

/**
 * The second model of the cash flow, with only money that really moved. The same question has always the same answer.
 */
export const fluxoDiretoDemo = (q: ConsultaDoFluxo): FluxoModelo2 => {
  const { from, to, stationIds = [], operatorIds = [], mode } = q;
  const dias = listarDias(from, to);
  // The last day weighs 1 and the others between 0.7 and 1.19. From 5 to 19 October this adds up
  // to 14.37 ordinary days.
  const fator = dias.reduce((s, dia) => s + fatorDoDia(dia, to), 0);
  // Both filters must hold, and an empty list filters nothing, the same as an absent one.
  const escolhidos = CX.filter(
    c => (!stationIds.length || stationIds.includes(c.id)) && (!operatorIds.length || operatorIds.includes(c.op)),
  );
  // Decided by the registers left, not by whether a filter was sent: naming all three still
  // includes the finance.
  const comFinanceiro = escolhidos.length === CX.length;
  // Null says that the figure was left out, which a zero would not.
  const doFinanceiro = (valor: number) => (comFinanceiro ? deCentavos(valor) : null);
  // Rounds each register before adding, so the amounts of separate registers add up to that of all
  // of them. Example: 62000 × 0.79 = 48980 becomes 49000.
  const somar = (valor: (c: Cx) => number, f = fator) => escolhidos.reduce((s, c) => s + escalar(valor(c), f), 0);

  const recebidas = RECEBIDAS.map(({ formKey, vendas, parcelas = () => 0, taxa }) => {
    const [sales, receipts] = [somar(vendas), somar(parcelas)];
    // The percentage applies to sales and installments together, to the cent: 630000 at 1.5 gives
    // 9450.
    const fee = taxa ? Math.round(((sales + receipts) * Number(taxa)) / 100) : null;
    return { formKey, sales, receipts, total: sales + receipts, feePercent: taxa ?? null, fee };
  });
  const total = (campo: 'sales' | 'receipts' | 'fee') => recebidas.reduce((s, f) => s + (f[campo] ?? 0), 0);
  const entrou = total('sales') + total('receipts');
  const devolvido = somar(c => c.devol);
  const contas = CONTAS_DO_DIA * dias.length;
  // Refunds happen at the registers and count under any filter; the bills need the finance. For
  // one day with all registers: 15000 + 858000 = 873000.
  const saiu = devolvido + (comFinanceiro ? contas : 0);
  const [crediario, faturado] = [somar(c => c.cred), somar(c => c.fat)];
  const taxas = total('fee');

  // Serves both the whole answer and each register's card, with the same rounding per register, so
  // the cards' differences add up to the total.
  const gaveta = (caixas: readonly Cx[]) => {
    const soma = (valor: (c: Cx) => number) => caixas.reduce((s, c) => s + escalar(valor(c), fator), 0);
    const [expected, counted] = [soma(esperado), soma(c => c.contado)];
    return {
      expected: deCentavos(expected),
      counted: deCentavos(counted),
      difference: deCentavos(counted - expected),
    };
  };

  const diaDoFluxo = (date: Dia) => {
    const f = fatorDoDia(date, to);
    const vendas = (c: Cx) => RECEBIDAS.reduce((s, r) => s + r.vendas(c), 0);
    const entries = somar(vendas, f) + somar(c => c.pDin + c.pPix, f);
    // Days ending in 7 pay 4.4 times the daily bills, so some results are negative. On 7 October
    // 2504300 came in, while 3775200 of bills and 11800 of refunds went out: −12827.00.
    const pagas = comFinanceiro ? Math.round(CONTAS_DO_DIA * (date.endsWith('7') ? 4.4 : f)) : 0;
    const outflows = somar(c => c.devol, f) + pagas;
    return {
      date,
      entries: deCentavos(entries),
      outflows: deCentavos(outflows),
      result: deCentavos(entries - outflows),
    };
  };

  /** The movements belong to the first register's last shift. */
  const turnoDe = (c: Cx, dia: Dia) =>
    c === escolhidos[0] && dia === to ? `demo-fs-${to}-1` : `demo-fs-${dia}-${c.id}`;

  return {
    from,
    to,
    truncated: false,
    stations: CX.map(c => ({ stationId: c.id, name: c.nome })),
    operators: CX.map(c => ({ userId: c.op, name: c.opNome })),
    totals: { stations: escolhidos.length, sessions: escolhidos.length * dias.length, salesCount: 360 },
    summary: undefined,
    blocks: [],
    forms: FORMAS,
    sessions: escolhidos.flatMap(c =>
      dias.map(dia => ({
        cashSessionId: turnoDe(c, dia),
        station: c.nome,
        operator: c.opNome,
        businessDate: dia,
      })),
    ),
    movements: mode === 'DETAIL' && escolhidos.some(c => c === CX[0]) ? MOVIMENTOS.map(m => movimento(m, to)) : [],
    direct: {
      finance: comFinanceiro ? 'OK' : 'FILTER',
      entries: {
        total: deCentavos(entrou),
        sales: deCentavos(total('sales')),
        receipts: deCentavos(total('receipts')),
        finance: doFinanceiro(0),
        fee: taxas ? deCentavos(taxas) : null,
        byForm: recebidas.map(f => ({
          ...f,
          sales: deCentavos(f.sales),
          receipts: deCentavos(f.receipts),
          total: deCentavos(f.total),
          fee: f.fee === null ? null : deCentavos(f.fee),
        })),
      },
      outflows: {
        total: deCentavos(saiu),
        refunds: deCentavos(devolvido),
        bills: doFinanceiro(contas),
        expenses: doFinanceiro(contas - MERCADORIA_DO_DIA * dias.length),
        merchandise: doFinanceiro(MERCADORIA_DO_DIA * dias.length),
      },
      result: deCentavos(entrou - saiu),
      credit: {
        total: deCentavos(crediario + faturado),
        storeCredit: deCentavos(crediario),
        billed: deCentavos(faturado),
      },
      link: {
        sold: deCentavos(total('sales') + crediario + faturado),
        paidNow: deCentavos(total('sales')),
        credit: deCentavos(crediario + faturado),
        matches: true,
      },
      drawer: {
        opening: deCentavos(somar(c => c.troco)),
        supplies: deCentavos(somar(c => c.doCofre)),
        withdrawals: deCentavos(somar(c => c.aoCofre)),
        ...gaveta(escolhidos),
      },
      unproven: 0,
      stations: escolhidos.map(c => {
        // Forms with nothing received are dropped from the card. `entries` below adds these
        // rounded values, so a card's total equals the forms it lists.
        const formas = RECEBIDAS.map(({ formKey, vendas, parcelas }) => ({
          formKey,
          valor: escalar(vendas(c) + (parcelas?.(c) ?? 0), fator),
        })).filter(f => f.valor);
        return {
          station: c.nome,
          operator: c.opNome,
          sessions: dias.length,
          byForm: formas.map(({ formKey, valor }) => ({ formKey, amount: deCentavos(valor) })),
          entries: deCentavos(formas.reduce((s, f) => s + f.valor, 0)),
          refunds: deCentavos(escalar(c.devol, fator)),
          storeCredit: deCentavos(escalar(c.cred, fator)),
          billed: deCentavos(escalar(c.fat, fator)),
          drawer: gaveta([c]),
        };
      }),
      days: dias.map(diaDoFluxo),
      bills: comFinanceiro
        ? dias.flatMap(date => CONTAS.map(({ valor, ...conta }) => ({ ...conta, date, amount: deCentavos(valor) })))
        : null,
      receipts: comFinanceiro ? [] : null,
      billsTruncated: false,
    },
  };
};

/**
 * The session id must equal what turnoDe gives the first chosen register on the last day, or the
 * movement finds no shift. Only receipts fill `entry`: the withdrawal of 150000 keeps its `amount`
 * but has '0' on both sides. A reversed sale is recognised by the end of its document text, so
 * that wording matters.
 */
const movimento = ([hora, kind, formKey, document, valor]: Lancado, dia: Dia): MovimentoDoFluxo => ({
  cashSessionId: `demo-fs-${dia}-1`,
  // The time of day is that at the stores, four hours behind UTC.
  occurredAt: new Date(`${dia}T${hora}:00-04:00`).toISOString(),
  kind,
  formKey,
  document,
  amount: deCentavos(valor),
  entry: kind === 'SALE_RECEIPT' || kind === 'CREDIT_RECEIPT' ? deCentavos(valor) : '0',
  outflow: '0',
  reversed: document.endsWith('estornada'),
});
