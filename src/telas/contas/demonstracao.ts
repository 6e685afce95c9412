import type { DadosDaDemo } from '../../demonstracao/dados';
import { NOTA_DAS_SACOLAS } from '../../demonstracao/notas';
import { type Dia, diaLocal, somarDias } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import type { FormaDePagamento } from '../../porta/formas';
import {
  type CentroDeCusto,
  type ConsultaDeContas,
  type PortaDasContas,
  type ResumoDasContas,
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
const DINHEIRO = forma('demo-fp-din', 'CASH', 'Dinheiro');
const PIX = forma('demo-fp-pix', 'PIX', 'Pix');
const BOLETO = forma('demo-fp-bol', 'OTHER', 'Boleto');
const FORMAS = [DINHEIRO, PIX, BOLETO, forma('demo-fp-deb', 'DEBIT', 'Débito')];

const AGUA = 'Águas da Serra';
const GALPAO = 'Imobiliária Horizonte';
const LUZ = 'Luz do Vale Energia';
const CONTADOR = 'Rezende Contabilidade';
const INTERNET = 'Fibra Veloz Internet';
const { fornecedor, numero, total } = NOTA_DAS_SACOLAS;

/** `vence`: so many days after the demo's first day the bill is due, and was paid if it is a paid one. */
interface Inicial {
  de: string;
  oQueE: string;
  vence: number;
  valor: string;
  forma: FormaDePagamento;
  parcela?: number;
  paga?: true;
}
const INICIAIS: readonly Inicial[] = [
  { de: AGUA, oQueE: 'Água do mês', vence: -6, valor: '312.40', forma: BOLETO },
  { de: GALPAO, oQueE: 'Aluguel do galpão', vence: -1, valor: '2807.60', forma: PIX, parcela: 2 },
  { de: LUZ, oQueE: 'Energia elétrica', vence: 0, valor: '1250.00', forma: BOLETO },
  { de: CONTADOR, oQueE: 'Honorários do mês', vence: 5, valor: '650.00', forma: PIX },
  { de: INTERNET, oQueE: 'Internet do mês', vence: 10, valor: '189.90', forma: BOLETO },
  { de: GALPAO, oQueE: 'Aluguel do galpão', vence: 30, valor: '2807.60', forma: PIX, parcela: 3 },
  { de: fornecedor, oQueE: `Sacolas · NF ${numero}`, vence: 30, valor: total, forma: BOLETO },
  { de: LUZ, oQueE: 'Energia elétrica do mês anterior', vence: -3, valor: '1198.30', forma: PIX, paga: true },
  { de: CONTADOR, oQueE: 'Honorários do mês anterior', vence: -25, valor: '650.00', forma: DINHEIRO, paga: true },
  { de: GALPAO, oQueE: 'Aluguel do galpão', vence: -30, valor: '2807.60', forma: PIX, parcela: 1, paga: true },
];

const somar = (contas: readonly TituloAPagar[]) => deCentavos(contas.reduce((s, t) => s + centavos(t.balance), 0));

const resumir = (abertas: readonly TituloAPagar[], hoje: Dia): ResumoDasContas => {
  const semana = somarDias(hoje, 7);
  const vencidas = abertas.filter(t => t.dueDate < hoje);
  return {
    overdueBalance: somar(vencidas),
    overdueCount: vencidas.length,
    dueTodayBalance: somar(abertas.filter(t => t.dueDate === hoje)),
    next7Balance: somar(abertas.filter(t => t.dueDate > hoje && t.dueDate <= semana)),
  };
};

const atende = (q: ConsultaDeContas, t: TituloAPagar): boolean => {
  if (q.status === 'SETTLED')
    return t.status === 'SETTLED' && t.settlements.some(b => !b.reversed && b.date >= q.paidFrom && b.date <= q.paidTo);
  return t.status !== 'SETTLED' && (!q.from || t.dueDate >= q.from) && (!q.to || t.dueDate <= q.to);
};

/** The bills of the fictitious store, by the store's own rules of what may be paid. */
export const criarContasPagarDemo = ({ agora }: Pick<DadosDaDemo, 'agora'>) => {
  const contas: TituloAPagar[] = [];
  const criar = (
    conta: Pick<TituloAPagar, 'counterparty' | 'description' | 'group' | 'dueDate' | 'amount' | 'methodId'>,
  ) => {
    const { amount } = conta;
    const titleId = `demo-tit-${contas.length + 1}`;
    const nova: TituloAPagar = { ...conta, titleId, status: 'OPEN', balance: amount, paid: '0', settlements: [] };
    contas.push(nova);
    return nova;
  };
  const baixar = (t: TituloAPagar, valor: string, date: Dia, methodId: string | null) => {
    const resta = centavos(t.balance) - centavos(valor);
    const depois: TituloAPagar = {
      ...t,
      status: resta ? 'PARTIAL' : 'SETTLED',
      balance: deCentavos(resta),
      paid: deCentavos(centavos(t.amount) - resta),
      settlements: [...t.settlements, { date, principal: valor, methodId, reversed: false }],
    };
    contas[contas.indexOf(t)] = depois;
    return depois;
  };

  const primeiroDia = diaLocal(agora());
  for (const { de, oQueE, vence, valor, forma, parcela, paga } of INICIAIS) {
    const dueDate = somarDias(primeiroDia, vence);
    const conta = criar({
      counterparty: { name: de },
      description: oQueE,
      group: parcela ? { number: parcela, count: 12 } : { number: 1, count: 1 },
      dueDate,
      amount: valor,
      methodId: forma.methodId,
    });
    if (paga) baixar(conta, valor, dueDate, forma.methodId);
  }

  return {
    lista: async consulta => {
      await espera(200);
      const abertas = contas.filter(t => t.status !== 'SETTLED');
      const items = contas.filter(t => atende(consulta, t)).sort((a, b) => a.dueDate.localeCompare(b.dueDate));
      return { items, summary: resumir(abertas, consulta.today), truncated: false };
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
