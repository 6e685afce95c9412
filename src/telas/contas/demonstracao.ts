/*
 * Keeps the bills of a demo store in memory, as a `PortaDasContas` over the `contas` array that
 * the caller passes in and shares. Posting appends bills and paying swaps a bill for a changed
 * copy, so the next `lista` shows both. Each method waits first and then does its work without
 * another wait, so overlapping calls cannot mix.
 */
import { resumirContas } from '../../demonstracao/contas';
import type { DadosDaDemo } from '../../demonstracao/dados';
import type { Dia } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import type { FormaDePagamento } from '../../porta/formas';
import {
  type CentroDeCusto,
  type ConsultaDeContas,
  type PortaDasContas,
  recusarBaixa,
  type TituloAPagar,
} from './contrato';

const centro = (costCenterId: string, code: string, displayName: string): CentroDeCusto => {
  return { costCenterId, code, displayName, kind: 'EXPENSE', active: true };
};
const CENTROS = [
  centro('demo-cc-luz', 'ADM.LUZ', 'Energia elétrica'),
  centro('demo-cc-agua', 'ADM.AGUA', 'Água'),
  centro('demo-cc-alug', 'ADM.ALUGUEL', 'Aluguel'),
  centro('demo-cc-cont', 'ADM.CONTADOR', 'Contador'),
  centro('demo-cc-net', 'ADM.INTERNET', 'Internet'),
  centro('demo-cc-emb', 'LOJA.EMB', 'Embalagens'),
  centro('demo-cc-merc', 'MERC', 'Compras de mercadoria'),
];

const forma = (methodId: string, kind: string, displayName: string): FormaDePagamento => {
  return { methodId, kind, displayName, active: true };
};
const FORMAS = [
  forma('demo-fp-din', 'CASH', 'Dinheiro'),
  forma('demo-fp-pix', 'PIX', 'Pix'),
  forma('demo-fp-bol', 'OTHER', 'Boleto'),
  forma('demo-fp-deb', 'DEBIT', 'Débito'),
];

const atende = (q: ConsultaDeContas, t: TituloAPagar): boolean => {
  // Paid bills are picked by day of payment, both ends included, and a reversed payment does not
  // count. The rest, part-paid ones among them, go by due day, and a bound left out does not
  // limit.
  if (q.status === 'SETTLED')
    return t.status === 'SETTLED' && t.settlements.some(b => !b.reversed && b.date >= q.paidFrom && b.date <= q.paidTo);
  return t.status !== 'SETTLED' && (!q.from || t.dueDate >= q.from) && (!q.to || t.dueDate <= q.to);
};

/** The bills of the fictitious store, by the store's own rules of what may be paid. */
export const criarContasPagarDemo = ({ contas }: Pick<DadosDaDemo, 'contas'>) => {
  const criar = (
    conta: Pick<TituloAPagar, 'counterparty' | 'description' | 'group' | 'dueDate' | 'amount' | 'methodId'>,
  ) => {
    const { amount } = conta;
    // Ids stay distinct because bills are only ever added here: after 8 bills comes `demo-tit-9`.
    const titleId = `demo-tit-${contas.length + 1}`;
    const nova: TituloAPagar = { ...conta, titleId, status: 'OPEN', balance: amount, paid: '0', settlements: [] };
    contas.push(nova);
    return nova;
  };
  const baixar = (t: TituloAPagar, valor: string, date: Dia, methodId: string | null) => {
    // The caller has already refused more than the balance. With 100.00 paid on 312.40, 212.40 is
    // left: PARTIAL, and `paid` is the amount less that, 100.00.
    const resta = centavos(t.balance) - centavos(valor);
    const depois: TituloAPagar = {
      ...t,
      status: resta ? 'PARTIAL' : 'SETTLED',
      balance: deCentavos(resta),
      paid: deCentavos(centavos(t.amount) - resta),
      settlements: [...t.settlements, { date, principal: valor, methodId, reversed: false }],
    };
    // `indexOf` goes by identity, so `t` must be the object from the array. It is replaced, not
    // changed: a page that holds the old one still sees the old balance.
    contas[contas.indexOf(t)] = depois;
    return depois;
  };

  return {
    lista: async consulta => {
      await espera(200);
      const items = contas.filter(t => atende(consulta, t)).sort((a, b) => a.dueDate.localeCompare(b.dueDate));
      return { items, summary: resumirContas(contas, consulta.today), truncated: false };
    },
    centros: async () => {
      await espera(80);
      return CENTROS;
    },
    formas: async () => {
      await espera(80);
      return FORMAS;
    },

    lancar: async ({ installments, counterparty, description, methodId }) => {
      await espera(200);
      const count = installments.length;
      // An equal bill is not looked for: the same input sent twice is posted twice.
      const data = installments.map((parcela, i) =>
        criar({ ...parcela, counterparty, description, methodId, group: { number: i + 1, count } }),
      );
      return { ok: true, data };
    },
    pagar: async (titleId, baixa) => {
      await espera(200);
      const conta = contas.find(t => t.titleId === titleId);
      if (!conta) return recusarBaixa('TITLE_NOT_FOUND');
      if (conta.status === 'SETTLED') return recusarBaixa('TITLE_CLOSED');
      if (centavos(baixa.principal) > centavos(conta.balance)) return recusarBaixa('OVERPAYMENT', conta.balance);
      return { ok: true, data: baixar(conta, baixa.principal, baixa.date, baixa.methodId) };
    },
  } satisfies PortaDasContas;
};
