/*
 * Plays the store for the collector's round, keeping debtors, days, receipts and visits in memory
 * for as long as the port lives. A day has to be opened before money or visits are taken; a
 * receipt then lowers the instalments, adds to the day's cash or Pix and marks the customer as
 * received. Rendering accounts closes the day. Sums are kept in whole cents and become decimal
 * strings when they leave the port. Cash taken without a network waits as a pending receipt until
 * a later call finds the network back.
 */
import { LOJA_DEMO, UNIDADE_DEMO } from '../../demonstracao/pessoas';
import { type Dia, dataValida, diaLocal, diasEntre, somarDias } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import { ddmmDoDia, reais } from '../../kit/visoes';
import type { Recusa } from '../../porta/resultado';
import type {
  CarteiraDeCobranca,
  DiaDeCobranca,
  FichaDeCobranca,
  ItemDaCarteira,
  LinhaDoRecibo,
  MesDeCobranca,
  PortaDaCobranca,
  ReciboDeCobranca,
  Visita,
} from './contrato';
import { criarDevedoresDaDemo, type DevedorDaDemo, type ParcelaDaDemo } from './demonstracao-clientes';
import { linhaDoRecibo } from './recibo';

export interface OpcoesDaCobrancaDemo {
  cobrador: string;
  /**
   * Asked again on each use, so the network may come and go while the port lives; by default the
   * browser's own state.
   */
  online?: () => boolean;
  /** The demo begins with yesterday's day still open. */
  diaAnteriorAberto?: boolean;
}

/**
 * `cash` and `pix` are cents, fine and interest included. A date can occur twice, since a new day
 * may be opened after the first one was closed.
 */
interface DiaDaDemo {
  dayId: string;
  date: Dia;
  aberto: boolean;
  cash: number;
  pix: number;
  receipts: number;
}

const CNPJ = 'demo-fe-01';
const LIMITE_DINHEIRO = 1500_00;
const LIMITE_DO_CLIENTE = 3000_00;
/** The collector's commission, in percent. */
const COMISSAO = 3;

/** What the month already had: day of the month, cents received, the customer, whether the commission was paid. */
const DIAS_DO_MES = [
  { dia: '02', valor: 2800_00, de: 0, paid: true },
  { dia: '05', valor: 3500_00, de: 2, paid: false },
  { dia: '09', valor: 1900_00, de: 2, paid: false },
] as const;

const recusa = (codigo: string, motivo: string): Recusa => ({ ok: false, codigo, motivo });
const NAO_E_SEU = recusa('NOT_ASSIGNED', 'Este cliente não está na sua carteira.');
const JA_PAGA = recusa('TITLE_NOT_OPEN', 'Uma das parcelas já não está em aberto.');
const HA_GUARDADOS = recusa(
  'STORE_OFFLINE',
  'Há recebimentos guardados no celular: conecte-se para enviá-los antes de prestar contas.',
);
const DIA_FECHADO = recusa('DAY_NOT_OPEN', 'O dia de cobrança não está aberto: abra o dia (Meu dia).');

/**
 * An empty list gives 0.
 */
const soma = <T>(lista: readonly T[], valor: (item: T) => number) => lista.reduce((s, item) => s + valor(item), 0);

/** Six fictitious customers, and the store's own rules of receiving from them. */
export const criarCobrancaDemonstracao = (
  agora: () => Date,
  { cobrador, online = () => navigator.onLine, diaAnteriorAberto = false }: OpcoesDaCobrancaDemo,
) => {
  const collector = { userId: 'demo-cobrador', displayName: cobrador };
  const devedores = criarDevedoresDaDemo();
  // Days are closed but never removed: their cash still counts as in hand, and the next id comes
  // from the list's length.
  const dias: DiaDaDemo[] = [];
  const recibos: ReciboDeCobranca[] = [];
  // Receipts stand here as the same objects as in `recibos`, so a number given later shows in
  // both.
  const visitas: (Visita | ReciboDeCobranca)[] = [];
  // Two counters, so that a provisional receipt uses up no final number.
  let proximoRecibo = 1;
  let proximoProvisorio = 1;

  // Read anew on each call: past midnight, due dates, lateness and the open day follow the clock.
  const hoje = () => diaLocal(agora());
  const acharCliente = (id: string) => devedores.find(d => d.id === id);

  const abrir = (date: Dia) =>
    dias.push({ dayId: `dia-${dias.length + 1}`, date, aberto: true, cash: 0, pix: 0, receipts: 0 });
  // Takes the id `dia-1`, so today's day will be `dia-2`, and `abrirDia` refuses it until this one
  // is closed.
  if (diaAnteriorAberto) abrir(somarDias(hoje(), -1));
  // The date is compared too, or yesterday's day left open would take today's money.
  const diaDeHoje = () => dias.find(d => d.aberto && d.date === hoje());

  /** What came in without a network gets its number as soon as the store is asked again. */
  const sincronizar = () => {
    if (!online()) return;
    // Numbers follow the order in which the receipts were made. The stored receipt itself is
    // changed and keeps its `receiptId`, by which a screen can still recognise it.
    for (const r of recibos) if (r.pending) Object.assign(r, { pending: false, number: novoNumero() });
  };
  const novoNumero = () => `COB-${String(proximoRecibo++).padStart(6, '0')}`;
  const novoProvisorio = () => `PROV-${String(proximoProvisorio++).padStart(4, '0')}`;

  // ---- what is owed ----

  const atraso = (p: ParcelaDaDemo) => Math.max(0, -p.venceEm);
  // A flat 2% from the first day late, rounded down: 441.90 gives 8.83.
  const multa = (p: ParcelaDaDemo) => (atraso(p) ? Math.floor(p.aberto * 0.02) : 0);
  // Simple interest of 1% for 30 days, counted by the day and rounded down: 1300.00 at 32 days
  // late gives 13.86. At 0 days late it is 0.
  const juros = (p: ParcelaDaDemo) => Math.floor((p.aberto * 0.01 * atraso(p)) / 30);
  // A paid instalment stays in `parcelas` with 0 owed; this filter is what takes it off the sheet
  // and out of the sums.
  const abertas = (d: DevedorDaDemo) => d.parcelas.filter(p => p.aberto > 0);
  // Principal alone: fine and interest are shown for each instalment but enter neither this sum
  // nor `vencido`.
  const devido = (d: DevedorDaDemo) => soma(abertas(d), p => p.aberto);
  const vencido = (d: DevedorDaDemo) =>
    soma(
      abertas(d).filter(p => atraso(p) > 0),
      p => p.aberto,
    );
  const vence = (p: ParcelaDaDemo) => somarDias(hoje(), p.venceEm);

  const item = (d: DevedorDaDemo): ItemDaCarteira => {
    // An instalment due today is not late yet, so it can be the next due date. The dates are
    // sorted as text, which works because they are written year first.
    const aVencer = abertas(d).filter(p => p.venceEm >= 0);
    return {
      customerId: d.id,
      fiscalEstablishmentId: CNPJ,
      name: d.nome,
      district: d.bairro,
      address: { street: d.rua, number: d.numero, geo: d.geo },
      situation: d.situacao,
      returnOn: d.voltarEm === null ? null : somarDias(hoje(), d.voltarEm),
      open: deCentavos(devido(d)),
      overdue: deCentavos(vencido(d)),
      overdueDaysMax: Math.max(0, ...abertas(d).map(atraso)),
      nextDueDate: aVencer.map(vence).sort()[0] ?? null,
      blocked: d.bloqueado,
    };
  };

  // Instalments are grouped into purchases by their reference, in the order in which the
  // references first occur. The limit left is 3000.00 less the open principal: the first customer
  // starts with 1783.80 owed and 1216.20 available.
  const ficha = (d: DevedorDaDemo): FichaDeCobranca => ({
    name: d.nome,
    address: { street: d.rua, number: d.numero, district: d.bairro, reference: d.referencia, geo: d.geo },
    limit: { available: deCentavos(LIMITE_DO_CLIENTE - devido(d)) },
    receivables: {
      customer: {
        name: d.nome,
        document: { kind: 'CPF', masked: '***.482.915-**' },
        status: d.bloqueado ? 'BLOCKED' : 'ACTIVE',
      },
      open: deCentavos(devido(d)),
      overdue: deCentavos(vencido(d)),
      purchases: [...new Set(abertas(d).map(p => p.reference))].map(reference => ({
        reference,
        installments: abertas(d)
          .filter(p => p.reference === reference)
          .map(p => ({
            titleId: p.titleId,
            number: p.number,
            count: p.count,
            dueDate: vence(p),
            open: deCentavos(p.aberto),
            fine: deCentavos(multa(p)),
            interest: deCentavos(juros(p)),
            daysLate: atraso(p),
          })),
      })),
    },
  });

  // ---- the day ----

  /** Cash stays with the collector until the store has counted it, also once the day is closed. */
  const emMaos = () => soma(dias, d => d.cash);

  const totais = (d: DiaDaDemo) => ({
    total: deCentavos(d.cash + d.pix),
    cash: deCentavos(d.cash),
    pix: deCentavos(d.pix),
    receipts: d.receipts,
  });
  const visao = (d: DiaDaDemo) => ({
    dayId: d.dayId,
    fiscalEstablishmentId: CNPJ,
    date: d.date,
    totals: totais(d),
  });

  // Receipts are handed out as copies, so a later synchronisation does not alter what a screen
  // already holds. Cash is allowed while less than the limit is in hand, counting closed days too.
  const visaoDia = (): DiaDeCobranca => {
    const anterior = dias.find(d => d.aberto && d.date < hoje());
    const deHoje = diaDeHoje();
    return {
      open: deHoje ? [visao(deHoje)] : [],
      pendingClose: anterior ? visao(anterior) : null,
      cashInHands: deCentavos(emMaos()),
      cashLimit: deCentavos(LIMITE_DINHEIRO),
      cashAllowed: emMaos() < LIMITE_DINHEIRO,
      visits: [...visitas],
      receipts: recibos.map(r => ({ ...r })),
      pendingSync: recibos.filter(r => r.pending).length,
      refused: 0,
      semResposta: [],
      deOutros: [],
      commissionPercent: String(COMISSAO),
    };
  };

  // Works out one line and changes nothing, so that `receber` can check all lines before it lowers
  // a balance. The fine and interest are those of this moment, not those the screen sent.
  const receberParcela = (
    d: DevedorDaDemo,
    { titleId, amount }: { titleId: string; amount: string },
  ): { p: ParcelaDaDemo; principal: number; linha: LinhaDoRecibo } | Recusa => {
    const p = abertas(d).find(aberta => aberta.titleId === titleId);
    if (!p) return JA_PAGA;
    const fees = deCentavos(multa(p) + juros(p));
    const linha = linhaDoRecibo({ ...p, amount, dueDate: vence(p), fees, fine: deCentavos(multa(p)) });
    const principal = centavos(linha.principal);
    if (principal > p.aberto) return recusa('AMOUNT_INVALID', 'O valor passa do que falta da parcela.');
    return { p, principal, linha };
  };

  // `satisfies` at the end checks the object against the port but keeps its own type, so a caller
  // of the demo can use `mes` or `marcarCasa` without asking whether they exist.
  return {
    consentimento: false,

    async carteira(): Promise<CarteiraDeCobranca> {
      await espera(120);
      sincronizar();
      // Someone who has paid everything stays in the portfolio as received instead of vanishing
      // from the round.
      const naCarteira = devedores.filter(d => abertas(d).length || d.situacao === 'RECEBIDO');
      const totals = { customers: naCarteira.length, overdue: deCentavos(soma(naCarteira, vencido)) };
      return { collector, today: hoje(), items: naCarteira.map(item), totals };
    },

    async ficha(customerId) {
      await espera(100);
      const d = acharCliente(customerId);
      return d ? { ok: true, data: ficha(d) } : NAO_E_SEU;
    },

    async dia() {
      await espera(80);
      sincronizar();
      return visaoDia();
    },

    async abrirDia(cnpjs) {
      await espera(150);
      const anterior = dias.find(d => d.aberto && d.date < hoje());
      if (anterior) {
        const motivo = `O dia de ${ddmmDoDia(anterior.date)} ainda está aberto: preste contas dele antes de abrir outro.`;
        return recusa('PREVIOUS_DAY_OPEN', motivo);
      }
      // An empty list means all legal entities. Calling again while today's day is open adds no
      // second one and still answers with the day.
      if ((!cnpjs.length || cnpjs.includes(CNPJ)) && !diaDeHoje()) abrir(hoje());
      return { ok: true, data: visaoDia() };
    },

    // All the checks come before the first change, so a refusal leaves balances, cash and numbers
    // as they were.
    async receber(n) {
      await espera(300);
      const dia = diaDeHoje();
      // Also catches the case of no open day, where the left side is undefined.
      if (dia?.dayId !== n.dayId) return DIA_FECHADO;
      const d = acharCliente(n.customerId);
      if (!d || n.fiscalEstablishmentId !== CNPJ) return NAO_E_SEU;
      if (d.bloqueado)
        return recusa('APPROVAL_REQUIRED', 'Cliente bloqueado: o recebimento pede a aprovação do gerente.');
      const total = soma(n.lines, l => centavos(l.amount));
      // Written as a negation so that NaN is refused as well as zero and negative sums.
      if (!(total > 0) || centavos(n.amount) !== total)
        return recusa('TENDERS_MISMATCH', 'A soma não confere com as parcelas escolhidas.');
      if (!n.lines.every(l => abertas(d).some(p => p.titleId === l.titleId))) return JA_PAGA;
      if (n.method === 'PIX' && !online())
        return recusa('STORE_OFFLINE', 'Sem internet o Pix não é confirmado: receba em dinheiro ou espere a conexão.');
      // Without a tendered amount the exact sum is assumed, and the change is 0.
      const entregue = n.method === 'CASH' && n.tendered !== null ? centavos(n.tendered) : total;
      if (entregue < total) return recusa('AMOUNT_INVALID', 'O valor entregue é menor que o total.');
      // Reaching the limit exactly is still accepted; one cent more is not.
      if (n.method === 'CASH' && emMaos() + total > LIMITE_DINHEIRO) {
        const motivo = `Dinheiro em mãos chegaria acima do limite (${reais(deCentavos(LIMITE_DINHEIRO))}): receba em Pix ou preste contas.`;
        return recusa('CASH_LIMIT_REACHED', motivo);
      }
      const pagas = [];
      for (const l of n.lines) {
        const paga = receberParcela(d, l);
        // `ok` exists on a refusal alone here, so its presence tells the two results apart.
        if ('ok' in paga) return paga;
        pagas.push(paga);
      }
      // Has to follow the loop above, which reads fine and interest from the old balance, and
      // precede the receipt, whose `openAfter` reads the new one.
      for (const { p, principal } of pagas) p.aberto -= principal;
      const pending = n.method === 'CASH' && !online();
      const recibo: ReciboDeCobranca = {
        receiptId: `rec-${recibos.length + 1}`,
        number: pending ? novoProvisorio() : novoNumero(),
        dayId: dia.dayId,
        at: agora().toISOString(),
        customer: { customerId: d.id, name: d.nome },
        fiscalEstablishmentId: CNPJ,
        collector,
        lines: pagas.map(p => p.linha),
        tenders: [{ method: n.method, amount: deCentavos(total), reference: n.reference }],
        total: deCentavos(total),
        openAfter: deCentavos(devido(d)),
        change: deCentavos(entregue - total),
        pending,
        storeName: `${LOJA_DEMO} - ${UNIDADE_DEMO}`,
      };
      recibos.push(recibo);
      visitas.push(recibo);
      dia.receipts++;
      // The total is added, not the cash handed over, as the change goes back to the customer.
      dia[n.method === 'CASH' ? 'cash' : 'pix'] += total;
      Object.assign(d, { situacao: 'RECEBIDO', voltarEm: null });
      return { ok: true, data: { ...recibo } };
    },

    async visita(v) {
      await espera(150);
      if (!diaDeHoje()) return DIA_FECHADO;
      const d = acharCliente(v.customerId);
      if (!d) return NAO_E_SEU;
      // Today itself is accepted as a return date.
      if (v.returnOn && v.returnOn < hoje()) return recusa('FIELD_INVALID', 'A data de voltar já passou.');
      visitas.push(v);
      // Stored as a distance from today, because `item` adds it to today again. A visit without a
      // return date is recorded but leaves the customer's situation alone.
      if (v.returnOn) Object.assign(d, { situacao: 'VOLTAR', voltarEm: diasEntre(hoje(), v.returnOn) });
      return { ok: true, data: null };
    },

    async marcarCasa({ customerId, posicao }) {
      await espera(150);
      const d = acharCliente(customerId);
      if (!d) return NAO_E_SEU;
      d.geo = posicao;
      return { ok: true, data: null };
    },

    async contas() {
      await espera(80);
      sincronizar();
      // The check follows the synchronisation, so receipts are in the way only while the network
      // is still missing.
      return recibos.some(r => r.pending) ? HA_GUARDADOS : { ok: true, data: { dia: visaoDia(), declarado: null } };
    },

    async prestarContas(dayId, declarado, _nota) {
      await espera(200);
      // An earlier day is found as well, which is how yesterday's gets closed.
      const dia = dias.find(d => d.dayId === dayId && d.aberto);
      if (!dia) return recusa('DAY_NOT_OPEN', 'Este dia não está aberto.');
      sincronizar();
      if (recibos.some(r => r.pending)) return HA_GUARDADOS;
      // The day's cash is not set to 0: it remains in the collector's hands until counted.
      dia.aberto = false;
      return { ok: true, data: { dia: visaoDia(), declarado } };
    },

    async mes(month): Promise<MesDeCobranca> {
      await espera(80);
      sincronizar();
      const seus = dias
        .filter(d => d.date.startsWith(month))
        .map(d => {
          const status = d.aberto ? ('OPEN' as const) : ('CLOSED' as const);
          return { date: d.date, status, totals: { ...totais(d), reversed: '0.00' }, settlement: null };
        });
      const contados = DIAS_DO_MES.flatMap(({ dia, valor, de, paid }) => {
        const date = `${month}-${dia}`;
        // Leaves out dates that the month does not have, today and later, and dates on which the
        // port has a day of its own, which would otherwise be listed twice.
        if (!dataValida(date) || date >= hoje() || seus.some(d => d.date === date)) return [];
        // Rounded down to the cent: 2800.00 gives 84.00.
        const comissao = deCentavos(Math.floor((valor * COMISSAO) / 100));
        const cash = deCentavos(valor * 0.4);
        const pix = deCentavos(valor * 0.6);
        const totals = { total: deCentavos(valor), cash, pix, reversed: '0.00', receipts: 1 };
        const entrada = {
          receiptNumber: `COB-DEMO-${Number(dia)}`,
          customerName: devedores[de]?.nome ?? '',
          amount: comissao,
          at: `${date}T20:00:00.000Z`,
          kind: 'EARNED',
          percent: `${COMISSAO}.00`,
          base: totals.total,
          paid,
        };
        // The day and its commission entry travel as a pair, so both lists below come from the
        // same dates.
        return [{ dia: { date, status: 'SETTLED' as const, totals, settlement: { commission: comissao } }, entrada }];
      });
      const entries = contados.map(c => c.entrada);
      const comissao = (paid: boolean) =>
        deCentavos(
          soma(
            entries.filter(e => e.paid === paid),
            e => centavos(e.amount),
          ),
        );
      // The latest day comes first; entries keep the order of the table.
      return {
        days: [...seus, ...contados.map(c => c.dia)].sort((a, b) => b.date.localeCompare(a.date)),
        entries,
        commission: { pending: comissao(false), paid: comissao(true) },
      };
    },
  } satisfies PortaDaCobranca;
};
