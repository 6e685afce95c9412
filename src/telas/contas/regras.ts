/*
 * Holds the rules of the bills screen as functions that take today as an argument and touch
 * neither network nor page. One part turns tab and filter into a query and words a due date. The
 * rest prepares the two forms and checks them: typed text becomes cents, the sums are done in
 * cents, and the amounts leave as decimal strings. A check gives either the input to send or the
 * sentence to show.
 */
import {
  type Dia,
  dataValida,
  diasEntre,
  fimDoMes,
  inicioDoMes,
  nomeDaSemana,
  somarDias,
  somarMeses,
} from '../../kit/dia';
import { centavos, deCentavos, lerValorApp } from '../../kit/dinheiro';
import { ddmmDoDia, reais } from '../../kit/visoes';
import type { FormaDePagamento } from '../../porta/formas';
import type { BaixaDeConta, ConsultaDeContas, NovaContaAPagar, Parcelas, TituloAPagar } from './contrato';
import type {
  AbaDasContas,
  CamposDaNova,
  CamposDoPagamento,
  EstadoDasContas,
  FiltroDasContas,
  FolhaNovaConta,
  FolhaPagar,
} from './estado';

/**
 * Inclusive, and used by both the check and its message.
 */
const MAX_PARCELAS_APP = 120;

// ---- what is asked for, and how a bill reads ----

export const filtroInicial = (aba: AbaDasContas): FiltroDasContas => (aba === 'PAGAS' ? 'MES' : 'TODOS');

/**
 * Null in a list means that nothing has been loaded yet, which differs from an empty one. The Map
 * is made on each call, so two states never share their payments.
 */
export const estadoContasAppInicial = (aba: AbaDasContas = 'AVENCER'): EstadoDasContas => ({
  aba,
  filtro: filtroInicial(aba),
  lista: null,
  resumo: null,
  sel: null,
  vaga: 0,
  pagamentos: new Map(),
  coberta: null,
  loading: false,
  erro: null,
  centros: null,
  formas: null,
});

export const consultaContas = (
  { aba, filtro }: Pick<EstadoDasContas, 'aba' | 'filtro'>,
  hoje: Dia,
): ConsultaDeContas => {
  if (aba === 'PAGAS') {
    const meses = filtro === 'MES_ANT' ? -1 : 0;
    // The start is taken from the end, so both lie in the same month: on 2026-01-10 the filter
    // MES_ANT gives 2025-12-31 and from it 2025-12-01.
    const paidTo = fimDoMes(hoje, meses);
    return { today: hoje, status: 'SETTLED', paidFrom: inicioDoMes(paidTo), paidTo };
  }
  const abertas = { today: hoje, status: 'OPEN_ALL' } as const;
  // Stops at yesterday because a bill due today belongs to the other open tab, which starts today.
  // The filter plays no part here.
  if (aba === 'VENCIDAS') return { ...abertas, to: somarDias(hoje, -1) };
  if (filtro === '7') return { ...abertas, from: hoje, to: somarDias(hoje, 7) };
  return { ...abertas, from: hoje, ...(filtro === 'MES' && { to: fimDoMes(hoje) }) };
};

/**
 * The keys are days late, so tomorrow is -1.
 */
const PERTO: Readonly<Record<number, string>> = { 1: 'ontem', 0: 'hoje', '-1': 'amanhã' };

/** `relativo` is the part that counts from today, for tables that show the day by itself. */
export const quandoVence = (due: Dia, hoje: Dia) => {
  // Positive once the due day has passed: due on 25/10 and seen on 31/10 it is 6, which reads "há
  // 6 dias".
  const atraso = diasEntre(due, hoje);
  const vencida = atraso > 0;
  // The near days are looked up first; only then do late bills get a count and later ones a
  // weekday.
  const relativo = PERTO[atraso] ?? (vencida ? `há ${atraso} dias` : nomeDaSemana(due));
  const dia = ddmmDoDia(due);
  const texto = atraso === 0 ? `vence hoje · ${dia}` : `${vencida ? 'venceu' : 'vence'} ${dia} · ${relativo}`;
  return { texto, relativo, vencida };
};

/** The last payment that still counts. */
export const ultimaBaixa = (t: TituloAPagar) => t.settlements.findLast(b => !b.reversed) ?? null;

/**
 * Null stands alike for a list that is not loaded, a bill without a method and an id that is not
 * in the list.
 */
export const nomeForma = (formas: readonly FormaDePagamento[] | null, id: string | null) =>
  formas?.find(f => f.methodId === id)?.displayName ?? null;

// ---- a new bill ----

/** Each instalment counts its months from the first day; the cents that are left over go to the last. */
export const parcelarApp = (totalCentavos: number, n: number, primeiro: Dia): Parcelas => {
  // Needs whole cents and an `n` of at least 1. For 1000 cents in 7 the base is 142 and the last
  // gets 148, so the sum is exact.
  const base = Math.floor(totalCentavos / n);
  const parcela = (i: number) => ({
    dueDate: somarMeses(primeiro, i),
    amount: deCentavos(i === n - 1 ? totalCentavos - base * i : base),
  });
  // The first instalment stands outside the generated rest, so the type shows that there is at
  // least one. With `n` at 1 the rest is empty and the first is also the last, taking the whole
  // amount.
  return [parcela(0), ...Array.from({ length: n - 1 }, (_, i) => parcela(i + 1))];
};

export const folhaNovaContaInicial = (hoje: Dia): FolhaNovaConta => ({
  t: 'cp-nova',
  r: {
    nome: '',
    descricao: '',
    valor: '',
    vencimento: hoje,
    centro: '',
    parcelas: '1',
    data: hoje,
    formaPaga: '',
    forma: '',
  },
  paga: false,
  erro: null,
  enviando: false,
});

/** The payment of a bill that was paid before it was written down. */
export type BaixaNaHora = Pick<BaixaDeConta, 'date' | 'methodId'>;

type Conferida<T> = ({ ok: true } & T) | { ok: false; falta: string };
/**
 * `as const` keeps `ok` as the literal false, which lets a caller tell the two cases of
 * `Conferida` apart by it.
 */
const falta = (frase: string) => ({ ok: false, falta: frase }) as const;

/**
 * Stops at the first thing that is wrong, so one sentence is shown at a time. The payment fields
 * are checked only when `paga` is set; otherwise `baixa` stays null.
 */
export const entradaNovaConta = (
  v: CamposDaNova,
  paga: boolean,
  hoje: Dia,
): Conferida<{ input: NovaContaAPagar; baixa: BaixaNaHora | null }> => {
  const name = v.nome.trim();
  const description = v.descricao.trim();
  if (!name) return falta('Informe o fornecedor ou credor.');
  if (!description) return falta('Diga o que é a conta (ex.: aluguel, NF 4581).');
  const total = lerValorApp(v.valor);
  // Catches both an unreadable amount and zero.
  if (!total) return falta('Informe o valor total.');
  const parcelas = v.parcelas.trim() || '1';
  // Digits only, since `Number` would also take 1e2 as 100. Anything else becomes 0 and fails the
  // range check below.
  const n = /^\d+$/.test(parcelas) ? Number(parcelas) : 0;
  if (n < 1 || n > MAX_PARCELAS_APP) return falta(`Parcelas: de 1 a ${MAX_PARCELAS_APP}.`);
  if (!dataValida(v.vencimento)) return falta('Informe o primeiro vencimento (dia/mês/ano).');
  // Otherwise the base share would round down to nothing: 2 cents in 3 would give 0, 0 and 2.
  if (total < n) return falta('O valor é pequeno demais para tantas parcelas.');

  const methodId = (paga ? v.formaPaga : v.forma) || null;
  let baixa: BaixaNaHora | null = null;
  if (paga) {
    if (n > 1) return falta('Já está paga: só com 1 parcela.');
    if (!dataValida(v.data)) return falta('Data do pagamento inválida (dia/mês/ano).');
    baixa = { date: v.data, methodId };
  }
  const input: NovaContaAPagar = {
    description,
    counterparty: { name, document: null },
    documentNumber: null,
    costCenterId: v.centro || null,
    methodId,
    fiscalEstablishmentId: null,
    issueDate: hoje,
    installments: parcelarApp(total, n, v.vencimento),
  };
  return { ok: true, input, baixa };
};

// ---- a payment ----

/** What a payment is for: this bill with this balance. Once the balance has fallen, a payment is no repeat any more. */
export const parteAberta = ({ titleId, balance }: TituloAPagar) => `${titleId} ${balance}`;

/**
 * Proposes the whole balance, without the currency sign so that it looks like typed text: R$
 * 312,40 becomes 312,40. A bill without a method starts on the empty choice.
 */
export const folhaPagarInicial = ({ titleId, methodId, balance }: TituloAPagar, hoje: Dia): FolhaPagar => ({
  t: 'cp-pagar',
  titleId,
  r: {
    data: hoje,
    forma: methodId ?? '',
    valor: reais(balance).replace('R$ ', ''),
    juros: '0,00',
    desconto: '0,00',
    nota: '',
  },
  erro: null,
  enviando: false,
});

/** A typed amount in which an empty field counts as zero. */
const lerOuZero = (texto: string) => lerValorApp(texto.trim() || '0');

/** The total of a payment while its amounts are being typed: one that cannot be read yet counts as zero. */
export const totalPagar = ({ valor, juros, desconto }: CamposDoPagamento) => {
  const ler = (texto: string) => lerOuZero(texto) ?? 0;
  // Stops at zero while a discount is too large: 312,40 + 2,50 − 315,00 shows R$ 0,00.
  // `entradaPagar` refuses that same input.
  return reais(deCentavos(Math.max(0, ler(valor) + ler(juros) - ler(desconto))));
};

/**
 * Adds in cents, as sums of decimal fractions would be inexact.
 */
export const totalPago = ({ principal, interest, discount }: BaixaDeConta) =>
  reais(deCentavos(centavos(principal) + centavos(interest) - centavos(discount)));

export const entradaPagar = (v: CamposDoPagamento): Conferida<{ input: BaixaDeConta }> => {
  if (!dataValida(v.data)) return falta('Data inválida (dia/mês/ano).');
  const valor = lerValorApp(v.valor);
  if (!valor) return falta('Informe o valor baixado (maior que zero).');
  const juros = lerOuZero(v.juros);
  const desconto = lerOuZero(v.desconto);
  // Compared with null because zero is a valid charge or discount, unlike the amount above, where
  // zero is refused too.
  if (juros === null || desconto === null) return falta('Juros/multa e desconto: valores em reais, ou zero.');
  // A discount equal to the total passes and brings the payment to zero.
  if (valor + juros < desconto) return falta('O desconto não pode passar do total.');
  const input: BaixaDeConta = {
    date: v.data,
    principal: deCentavos(valor),
    interest: deCentavos(juros),
    discount: deCentavos(desconto),
    methodId: v.forma || null,
    note: v.nota.trim() || null,
  };
  return { ok: true, input };
};
