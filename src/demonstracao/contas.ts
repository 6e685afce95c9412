/*
 * Builds the demo's bills from rows whose days count from a first day, and sums up what is open.
 * criarContasDaDemo turns each row into a full title with its date, balance and settlements;
 * resumirContas reads such titles against the day given as hoje. The summary goes by status,
 * dueDate and balance, so whatever pays a bill has to update status and balance together.
 */
import { type Dia, somarDias } from '../kit/dia';
import { centavos, deCentavos } from '../kit/dinheiro';
import type { ResumoDasContas, TituloAPagar } from '../telas/contas/contrato';
import { NOTA_DAS_SACOLAS } from './notas';

/** The forms of payment with which the first bills are paid. */
const DINHEIRO = 'demo-fp-din';
const PIX = 'demo-fp-pix';
const BOLETO = 'demo-fp-bol';

const AGUA = 'Águas da Serra';
const GALPAO = 'Imobiliária Horizonte';
const LUZ = 'Luz do Vale Energia';
const CONTADOR = 'Rezende Contabilidade';
const INTERNET = 'Fibra Veloz Internet';
/**
 * Taken from the invoice, so its bill below carries the same supplier, number and total.
 */
const { fornecedor, numero, total } = NOTA_DAS_SACOLAS;

/** `vence`: so many days after the demo's first day the bill is due, and was paid if it is a paid one. */
interface Inicial {
  de: string;
  oQueE: string;
  vence: number;
  valor: string;
  forma: string;
  /**
   * Set for one instalment of 12; without it the title is 1 of 1.
   */
  parcela?: number;
  paga?: true;
}
/**
 * The place in this list makes the titleId, demo-tit-1 for the first, so a row put in between
 * renumbers those after it.
 */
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

/** The store's bills, with those that it has paid. */
export const criarContasDaDemo = (primeiroDia: Dia): TituloAPagar[] =>
  INICIAIS.map(({ de, oQueE, vence, valor, forma, parcela, paga }, i) => {
    // A paid bill is settled in full on this same day.
    const dueDate = somarDias(primeiroDia, vence);
    return {
      titleId: `demo-tit-${i + 1}`,
      counterparty: { name: de },
      description: oQueE,
      group: parcela ? { number: parcela, count: 12 } : { number: 1, count: 1 },
      dueDate,
      amount: valor,
      methodId: forma,
      status: paga ? 'SETTLED' : 'OPEN',
      balance: paga ? '0.00' : valor,
      paid: paga ? valor : '0',
      settlements: paga ? [{ date: dueDate, principal: valor, methodId: forma, reversed: false }] : [],
    };
  });

const somar = (contas: readonly TituloAPagar[]) => deCentavos(contas.reduce((s, t) => s + centavos(t.balance), 0));

/** What is still to be paid. */
export const resumirContas = (contas: readonly TituloAPagar[], hoje: Dia): ResumoDasContas => {
  const abertas = contas.filter(t => t.status !== 'SETTLED');
  // Today has a sum of its own, so next7Balance starts tomorrow and takes in the seventh day. On
  // the first day it holds the 650.00 due in 5 days; the bill due in 10 stays out.
  const semana = somarDias(hoje, 7);
  const vencidas = abertas.filter(t => t.dueDate < hoje);
  return {
    overdueBalance: somar(vencidas),
    overdueCount: vencidas.length,
    dueTodayBalance: somar(abertas.filter(t => t.dueDate === hoje)),
    next7Balance: somar(abertas.filter(t => t.dueDate > hoje && t.dueDate <= semana)),
  };
};
