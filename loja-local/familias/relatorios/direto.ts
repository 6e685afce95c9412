/*
 * Builds the cash flow answer that leaves credit sales out of the money received and shows them
 * apart. Figures are summed in cents from the shifts that apurar chose and pass through decimal
 * only on output. The store's own payments and receipts join the totals only when no filter is set
 * and the person may see them; otherwise they count as zero in the sums and appear as null in
 * their own fields. movimentosDe turns each shift into a list ordered by time for the detailed
 * answer.
 */
import { decimal, decimalOuNada } from '../../dinheiro.ts';
import { somarDias } from '../../tempo.ts';
import { type Forma, type Situacao, somar } from '../dia.ts';
import { type Apuracao, diferenca, recebido, vendido } from './caixas.ts';
import type { Financeiro } from './financeiro.ts';

/** The most movements that a report lists: they must fit into one answer through the cloud. */
const MAXIMO_DE_MOVIMENTOS = 2000;

/**
 * The rate is a percentage; a form without one gets a null fee, not zero. CREDIARIO must stay out,
 * for the sums over this list count as money received.
 */
const FORMAS: readonly { key: string; forma: Forma; taxa?: number }[] = [
  { key: 'CASH', forma: 'DINHEIRO' },
  { key: 'PIX', forma: 'PIX' },
  { key: 'DEBIT', forma: 'DEBITO', taxa: 1.2 },
  { key: 'CREDIT', forma: 'CREDITO', taxa: 2.95 },
];
/**
 * A Map keeps insertion order, so STORE_CREDIT comes last among the forms of the answer.
 */
const CHAVE = new Map<Forma, string>([
  ...FORMAS.map(({ forma, key }) => [forma, key] as const),
  ['CREDIARIO', 'STORE_CREDIT'],
]);

/**
 * The cash flow report that counts only money that really moved. `daLoja` is null when the person may not see
 * the store's finance.
 */
export const direto = (
  { periodo, turnos, porCaixa, hoje, filtrado, comum }: Apuracao,
  daLoja: Financeiro | null,
  detalhe: boolean,
) => {
  // Bills belong to the whole store, not to one register, so a filtered report must not mix them
  // in.
  const financeiro = filtrado ? null : daLoja;
  const recebidas = FORMAS.map(({ key, forma, taxa }) => {
    const [sales, receipts] = [vendido(turnos, forma), recebido(turnos, forma)];
    // Sales of 80.00 and receipts of 20.00 on CREDIT give 10000 * 2.95 / 100 = 295 cents. The fee
    // is only reported; it is not taken off the entries.
    const fee = taxa ? Math.round(((sales + receipts) * taxa) / 100) : null;
    return { formKey: key, sales, receipts, feePercent: taxa ? String(taxa) : null, fee };
  });
  const naHora = somar(recebidas, f => f.sales);
  const parcelas = somar(recebidas, f => f.receipts);
  const aPrazo = vendido(turnos, 'CREDIARIO');
  const foraDoCaixa = financeiro?.recebido ?? 0;
  const entrou = naHora + parcelas + foraDoCaixa;
  const saiu = financeiro?.total ?? 0;
  const gaveta = (quais: readonly Situacao[]) => {
    const expected = somar(quais, t => t.gaveta);
    // One uncounted drawer makes both counted and difference null. With 500.00 expected in a
    // single counted shift of register 006 they are 490.00 and -10.00.
    const difference = diferenca(quais, hoje);
    return {
      expected: decimal(expected),
      counted: decimalOuNada(difference === null ? null : expected + difference),
      difference: decimalOuNada(difference),
    };
  };
  // Shifts come by day and then by register, so time order holds only within a shift, and a cut at
  // the limit drops the last shifts first.
  const movimentos = turnos.flatMap(movimentosDe);

  const dias = [];
  // Days compare as text, which works because YYYY-MM-DD sorts by date. Days after today are left
  // out, so a period that ends in the future gives a shorter list.
  for (let dia = periodo.from; dia <= periodo.to && dia <= hoje; dia = somarDias(dia, 1)) {
    const doDia = turnos.filter(t => t.dia === dia);
    const noDia = (quais: readonly Lancamento[] = []) => somar(quais, l => (l.date === dia ? l.valor : 0));
    const nosCaixas = vendido(doDia) - vendido(doDia, 'CREDIARIO') + recebido(doDia);
    const entries = nosCaixas + noDia(financeiro?.recebidas);
    const outflows = noDia(financeiro?.pagas);
    dias.push({
      date: dia,
      entries: decimal(entries),
      outflows: decimal(outflows),
      result: decimal(entries - outflows),
    });
  }

  // truncated must follow the spread of comum, which has already set it to false.
  return {
    ...comum,
    model: 'MODELO_2',
    truncated: detalhe && movimentos.length > MAXIMO_DE_MOVIMENTOS,
    forms: [...CHAVE.values()].map(key => ({ key, kind: key })),
    sessions: turnos.map(t => ({
      cashSessionId: t.cashSessionId,
      station: `Caixa ${t.numero}`,
      operator: t.operador,
      businessDate: t.dia,
    })),
    ...(detalhe && { movements: movimentos.slice(0, MAXIMO_DE_MOVIMENTOS) }),
    direct: {
      finance: filtrado ? 'FILTER' : financeiro ? 'OK' : 'NO_ACCESS',
      entries: {
        total: decimal(entrou),
        sales: decimal(naHora),
        receipts: decimal(parcelas),
        finance: financeiro && decimal(foraDoCaixa),
        fee: decimal(somar(recebidas, f => f.fee ?? 0)),
        byForm: recebidas.map(f => ({
          ...f,
          sales: decimal(f.sales),
          receipts: decimal(f.receipts),
          total: decimal(f.sales + f.receipts),
          fee: decimalOuNada(f.fee),
        })),
      },
      outflows: {
        total: decimal(saiu),
        refunds: decimal(0),
        bills: financeiro && decimal(financeiro.total),
        expenses: financeiro && decimal(financeiro.total - financeiro.mercadoria),
        merchandise: financeiro && decimal(financeiro.mercadoria),
      },
      result: decimal(entrou - saiu),
      credit: { total: decimal(aPrazo), storeCredit: decimal(aPrazo), billed: decimal(0) },
      link: { sold: decimal(vendido(turnos)), paidNow: decimal(naHora), credit: decimal(aPrazo), matches: true },
      drawer: {
        opening: decimal(somar(turnos, t => t.fundo)),
        supplies: decimal(0),
        withdrawals: decimal(somar(turnos, t => t.sangrias)),
        ...gaveta(turnos),
      },
      unproven: 0,
      stations: porCaixa.map(({ station, operator, seus }) => ({
        station,
        operator,
        sessions: seus.length,
        byForm: FORMAS.map(({ key, forma }) => ({
          formKey: key,
          amount: decimal(vendido(seus, forma) + recebido(seus, forma)),
        })),
        entries: decimal(vendido(seus) - vendido(seus, 'CREDIARIO') + recebido(seus)),
        refunds: decimal(0),
        storeCredit: decimal(vendido(seus, 'CREDIARIO')),
        billed: decimal(0),
        drawer: gaveta(seus),
      })),
      days: dias,
      bills: financeiro?.pagas.map(lancamento) ?? null,
      receipts: financeiro?.recebidas.map(lancamento) ?? null,
      billsTruncated: false,
    },
  };
};

type Lancamento = Financeiro['pagas' | 'recebidas'][number];

const lancamento = (l: Lancamento) => ({
  date: l.date,
  description: l.descricao,
  counterparty: l.quem,
  merchandise: l.mercadoria,
  paidWith: l.forma,
  amount: decimal(l.valor),
});

/** All movements of one shift, by time. */
const movimentosDe = (t: Situacao) => {
  const movimento = (em: number, kind: string, forma: Forma, document: string, valor: number, reversed = false) => ({
    cashSessionId: t.cashSessionId,
    occurredAt: new Date(em).toISOString(),
    kind,
    formKey: CHAVE.get(forma) ?? '',
    document,
    amount: decimal(valor),
    reversed,
  });
  return [
    movimento(t.abertoEm, 'OPENING_FLOAT', 'DINHEIRO', 'Fundo de troco', t.fundo),
    ...t.vendas.map(v => {
      const kind = v.forma === 'CREDIARIO' ? 'CREDIT_SALE' : 'SALE_RECEIPT';
      return movimento(v.em, kind, v.forma, `Venda ${v.numero}${v.cliente ? ` · ${v.cliente}` : ''}`, v.total);
    }),
    ...t.recebimentos.map(r => movimento(r.em, 'CREDIT_RECEIPT', r.forma, `Parcela · ${r.cliente}`, r.total)),
    ...t.retiradas.flatMap(r => {
      // A reversed withdrawal yields two entries with the same time and amount: the original
      // marked as reversed, then a REVERSAL that is not. The sort below is stable, so they keep
      // that order.
      const retirada = movimento(r.em, 'WITHDRAWAL', 'DINHEIRO', `Sangria ${r.numero}`, r.valor, r.estornada);
      return r.estornada ? [retirada, { ...retirada, kind: 'REVERSAL', reversed: false }] : [retirada];
    }),
  ].sort((a, b) => a.occurredAt.localeCompare(b.occurredAt));
};
