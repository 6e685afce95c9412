/*
 * Keeps the bills that the store has to pay: it lists them, enters new ones in instalments and
 * settles them in part or in full. Inside, amounts are cents and dates are ISO text; `mostrar`
 * turns a bill into an answer with decimal strings. The settle route and `pagarConta` both go
 * through `baixar`, which replaces the bill within the store's own `contas` array.
 */
import { ehObjeto } from '../assinatura.ts';
import { type Baixa, CENTROS, type Conta, emAberto, pago } from '../dados/contas.ts';
import { centavos, decimal } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import { type Corpo, comModulo, Recusa, type Rotas, texto } from '../rotas.ts';
import { diaLocal, somarDias } from '../tempo.ts';
import { somar } from './dia.ts';

const MAXIMO_DA_LISTA = 500;

const situacao = (conta: Conta) => {
  if (emAberto(conta) === 0) return 'SETTLED';
  return pago(conta) ? 'PARTIAL' : 'OPEN';
};

const mostrar = (c: Conta) => ({
  titleId: c.titleId,
  kind: 'PAYABLE',
  status: situacao(c),
  description: c.descricao,
  counterparty: { name: c.credor, document: null },
  costCenterId: c.centro,
  methodId: c.forma,
  dueDate: c.vence,
  amount: decimal(c.valor),
  paid: decimal(pago(c)),
  balance: decimal(emAberto(c)),
  group: { number: c.numero, count: c.parcelas },
  settlements: c.baixas.map(b => ({
    ...b,
    principal: decimal(b.principal),
    interest: decimal(b.interest),
    discount: decimal(b.discount),
    reversed: false,
  })),
});

/**
 * Returns `never`, so it can stand in for a value in the checks below without widening their
 * types.
 */
const recusar = (field: string): never => {
  throw new Recusa(400, 'FIELD_INVALID', { field });
};
const dia = (valor: unknown, campo: string): string =>
  typeof valor === 'string' && /^\d{4}-\d\d-\d\d$/.test(valor) ? valor : recusar(campo);
/**
 * `minimo` is in cents: 1 demands a positive amount, 0 also admits an interest or discount of
 * zero.
 */
const dinheiro = (valor: unknown, campo: string, minimo: number): number => {
  const lido = centavos(valor);
  return lido !== null && lido >= minimo ? lido : recusar(campo);
};
const textoOuNada = (valor: unknown) => (typeof valor === 'string' ? valor : null);

/** The bills to pay. */
export const criarContasPagar = ({ contas, agora, movimento }: Loja) => {
  /**
   * With `movimento`, somebody else pays this bill right after the app has listed it, so that one can try that case.
   */
  const disputada = contas.find(c => c.credor === 'Fibra Veloz Internet' && !pago(c))?.titleId;

  const baixar = (titleId: string, baixa: Baixa) => {
    const i = contas.findIndex(c => c.titleId === titleId);
    const conta = contas[i];
    if (!conta) throw new Recusa(404, 'TITLE_NOT_FOUND');
    // Tested before the amount, or a payment on a settled bill would be reported as OVERPAYMENT.
    if (emAberto(conta) === 0) throw new Recusa(409, 'TITLE_CLOSED');
    if (baixa.principal > emAberto(conta)) throw new Recusa(409, 'OVERPAYMENT');
    const depois = { ...conta, baixas: [...conta.baixas, baixa] };
    // Written back by index into the array shared with the store; a reassigned copy would not be
    // seen there.
    contas[i] = depois;
    return mostrar(depois);
  };

  /** Somebody pays the bill in the back office; all that is open when `valor` is absent. */
  const pagarConta = ({ titleId, valor }: { titleId: string; valor?: string }) => {
    const conta = contas.find(c => c.titleId === titleId);
    // An unknown bill gets 0 here and is then refused by `baixar` with TITLE_NOT_FOUND.
    const principal = centavos(valor) ?? (conta ? emAberto(conta) : 0);
    baixar(titleId, { date: diaLocal(agora()), principal, interest: 0, discount: 0, methodId: 'pix', note: null });
  };

  const listar = (busca: URLSearchParams) => {
    const hoje = dia(busca.get('today'), 'today');
    // Both bounds are inclusive. A missing upper bound becomes `9999`, which as text sorts after a
    // date such as 2026-03-09.
    const entre = (valor: string, de: string, ate: string) =>
      valor >= (busca.get(de) ?? '') && valor <= (busca.get(ate) ?? '9999');
    const pagas = busca.get('status') === 'SETTLED';
    // One settlement within the paid period is enough for a bill to match. `paidTo` has an effect
    // just together with `paidFrom`.
    const achadas = contas
      .filter(c => pagas === (emAberto(c) === 0) && entre(c.vence, 'from', 'to'))
      .filter(c => !busca.has('paidFrom') || c.baixas.some(b => entre(b.date, 'paidFrom', 'paidTo')))
      .sort((a, b) => a.vence.localeCompare(b.vence));
    // The summary covers the open bills of any period, not just those that the filters left in the
    // list.
    const abertas = contas.filter(c => emAberto(c) > 0);
    const vencidas = abertas.filter(c => c.vence < hoje);
    const deHoje = abertas.filter(c => c.vence === hoje);
    // For today 2026-03-09 this takes in the 10th to the 16th; the 9th itself is in `deHoje`.
    const daSemana = abertas.filter(c => c.vence > hoje && c.vence <= somarDias(hoje, 7));
    return {
      items: achadas.slice(0, MAXIMO_DA_LISTA).map(mostrar),
      truncated: achadas.length > MAXIMO_DA_LISTA,
      summary: {
        openBalance: decimal(somar(abertas, emAberto)),
        overdueBalance: decimal(somar(vencidas, emAberto)),
        overdueCount: vencidas.length,
        dueTodayBalance: decimal(somar(deHoje, emAberto)),
        next7Balance: decimal(somar(daSemana, emAberto)),
      },
    };
  };

  const lancar = (corpo: Corpo) => {
    const { counterparty, installments } = corpo;
    const credor = texto(ehObjeto(counterparty) ? counterparty : {}, 'name');
    if (!Array.isArray(installments) || !installments.length) return recusar('installments');
    // The instalments are all read before the first is stored, so one bad date or amount refuses
    // the whole request. Three instalments become numbers 1 to 3 with `parcelas` 3.
    const novas = installments.map(
      (parcela, i): Conta => ({
        titleId: crypto.randomUUID(),
        credor,
        descricao: texto(corpo, 'description'),
        numero: i + 1,
        parcelas: installments.length,
        vence: dia(parcela?.dueDate, 'dueDate'),
        valor: dinheiro(parcela?.amount, 'amount', 1),
        centro: textoOuNada(corpo.costCenterId),
        forma: textoOuNada(corpo.methodId),
        baixas: [],
      }),
    );
    contas.push(...novas);
    return { items: novas.map(mostrar) };
  };

  const rotas: Rotas = {
    'GET /v1/finance/titles': comModulo('CONTAS_PAGAR', ({ busca }) => {
      // Rendered before the rival payment, so the app still sees the bill as open and its own
      // settlement then ends in TITLE_CLOSED.
      const lista = listar(busca);
      if (movimento && lista.items.some(t => t.titleId === disputada && t.status !== 'SETTLED'))
        pagarConta({ titleId: disputada ?? '' });
      return lista;
    }),
    'GET /v1/finance/cost-centers': comModulo('CONTAS_PAGAR', () => ({ items: CENTROS })),
    'POST /v1/finance/titles': comModulo('CONTAS_PAGAR', ({ corpo }) => lancar(corpo)),
    'POST /v1/finance/titles/:id/settle': comModulo('CONTAS_PAGAR', ({ corpo }, titleId) =>
      baixar(titleId, {
        date: dia(corpo.date, 'date'),
        principal: dinheiro(corpo.principal, 'principal', 1),
        interest: dinheiro(corpo.interest, 'interest', 0),
        discount: dinheiro(corpo.discount, 'discount', 0),
        methodId: textoOuNada(corpo.methodId),
        note: textoOuNada(corpo.note),
      }),
    ),
  };
  return { rotas, pagarConta };
};
