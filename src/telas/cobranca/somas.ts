import type { Dia } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import type {
  CarteiraDeCobranca,
  DiaAberto,
  DiaPelaLoja,
  FichaDeCobranca,
  FormaDaCobranca,
  ItemDaCarteira,
  ReciboDeCobranca,
  Visita,
} from './contrato';

/*
 * What this phone received is added to what the store said before it had the receipts. A receipt whose answer got lost
 * may then count twice for a while. That is the safe side: the phone never shows less cash than the collector holds,
 * nor a debt that was paid.
 */

export const somar = <T>(lista: readonly T[], valor: (item: T) => string) =>
  lista.reduce((s, item) => s + centavos(valor(item)), 0);

const mais = (valor: string, quanto: number) => deCentavos(centavos(valor) + quanto);
const menos = (valor: string, quanto: number) => deCentavos(Math.max(0, centavos(valor) - quanto));

export const formaDoRecibo = ({ tenders }: ReciboDeCobranca): FormaDaCobranca => tenders[0]?.method ?? 'CASH';

// ---- one customer's sheet ----

/** Every open instalment, the oldest first, with what it costs today: a collector receives it whole. */
export const parcelasDaFicha = ({ receivables }: FichaDeCobranca) =>
  receivables.purchases
    .flatMap(({ reference, installments }) =>
      installments.map(p => {
        const atualizado = deCentavos(centavos(p.open) + centavos(p.fine) + centavos(p.interest));
        return { ...p, reference, atualizado };
      }),
    )
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate) || a.titleId.localeCompare(b.titleId));
export type ParcelaDaFicha = ReturnType<typeof parcelasDaFicha>[number];

export const fichaCom = (ficha: FichaDeCobranca, recibos: readonly ReciboDeCobranca[]): FichaDeCobranca => {
  const pagos = new Set(recibos.flatMap(r => r.lines.map(l => l.titleId)));
  const { receivables: r, limit } = ficha;
  const recebidas = parcelasDaFicha(ficha).filter(i => pagos.has(i.titleId));
  if (!recebidas.length) return ficha;
  const principal = somar(recebidas, i => i.open);
  const vencido = somar(
    recebidas.filter(i => i.daysLate > 0),
    i => i.open,
  );
  return {
    ...ficha,
    limit: limit && { available: mais(limit.available, principal) },
    receivables: {
      ...r,
      open: menos(r.open, principal),
      overdue: r.overdue && menos(r.overdue, vencido),
      purchases: r.purchases
        .map(p => ({ ...p, installments: p.installments.filter(i => !pagos.has(i.titleId)) }))
        .filter(p => p.installments.length),
    },
  };
};

// ---- the portfolio ----

export const carteiraCom = (carteira: CarteiraDeCobranca, recibos: readonly ReciboDeCobranca[]): CarteiraDeCobranca => {
  const { today, totals } = carteira;
  let saiu = 0;
  const items = carteira.items.map(item => {
    const seus = recibos.filter(
      r => r.customer.customerId === item.customerId && r.fiscalEstablishmentId === item.fiscalEstablishmentId,
    );
    if (!seus.length) return item;
    const linhas = seus.flatMap(r => r.lines);
    const vencido = somar(
      linhas.filter(l => l.dueDate < today),
      l => l.principal,
    );
    const overdue = menos(item.overdue, vencido);
    saiu += centavos(item.overdue) - centavos(overdue);
    const open = menos(
      item.open,
      somar(linhas, l => l.principal),
    );
    return { ...item, situation: 'RECEBIDO' as const, returnOn: null, open, overdue };
  });
  return { ...carteira, items, totals: { ...totals, overdue: menos(totals.overdue, saiu) } };
};

/** The portfolio after a visit without payment. One without a day to come back leaves the customer where they were. */
export const carteiraVisitada = (carteira: CarteiraDeCobranca, visita: Visita): CarteiraDeCobranca => {
  const { customerId, fiscalEstablishmentId, returnOn } = visita;
  const visitado = (i: ItemDaCarteira) =>
    i.customerId === customerId && i.fiscalEstablishmentId === fiscalEstablishmentId;
  const items = carteira.items.map(i =>
    returnOn && visitado(i) ? { ...i, situation: 'VOLTAR' as const, returnOn } : i,
  );
  return { ...carteira, items };
};

// ---- the day ----

const totaisCom = (dia: DiaAberto, recibos: readonly ReciboDeCobranca[]): DiaAberto => {
  const seus = recibos.filter(r => r.dayId === dia.dayId);
  const de = (forma: FormaDaCobranca) =>
    somar(
      seus.filter(r => formaDoRecibo(r) === forma),
      r => r.total,
    );
  const { cash, pix, total, receipts } = dia.totals;
  return {
    ...dia,
    totals: {
      cash: mais(cash, de('CASH')),
      pix: mais(pix, de('PIX')),
      total: mais(total, de('CASH') + de('PIX')),
      receipts: receipts + seus.length,
    },
  };
};

/**
 * The store's day with what this phone has received added to it. `prestados`: days whose accounts were rendered since.
 */
export const diaCom = <D extends DiaPelaLoja>(
  dia: D,
  recibos: readonly ReciboDeCobranca[],
  prestados: readonly string[],
): D => {
  const aberto = (d: DiaAberto | null) => (d && !prestados.includes(d.dayId) ? totaisCom(d, recibos) : null);
  const dinheiro = somar(
    recibos.filter(r => formaDoRecibo(r) === 'CASH'),
    r => r.total,
  );
  const cashInHands = mais(dia.cashInHands, dinheiro);
  const noLimite = dinheiro > 0 && dia.cashLimit !== null && centavos(cashInHands) >= centavos(dia.cashLimit);
  return {
    ...dia,
    open: dia.open.flatMap(d => aberto(d) ?? []),
    pendingClose: aberto(dia.pendingClose),
    cashInHands,
    cashAllowed: dia.cashAllowed && !noLimite,
  };
};

export const diasAbertos = ({ open, pendingClose }: DiaPelaLoja): string[] =>
  [...open, ...(pendingClose ? [pendingClose] : [])].map(d => d.dayId);

/** An open day from before today waits for its accounts, also if the phone read it when it was still today's. */
export const comDiaAnterior = <D extends DiaPelaLoja>(dia: D, hoje: Dia): D => {
  const anteriores = dia.open.filter(d => d.date < hoje);
  if (!anteriores.length) return dia;
  return {
    ...dia,
    open: dia.open.filter(d => d.date >= hoje),
    pendingClose: dia.pendingClose ?? anteriores[0] ?? null,
  };
};

/** Whether these cents more would be more cash than the collector may hold. */
export const passaDoLimite = (dia: DiaPelaLoja, valor: number): boolean =>
  !dia.cashAllowed || (dia.cashLimit !== null && centavos(dia.cashInHands) + valor > centavos(dia.cashLimit));

/** The sum of the open days: there is one for each legal entity. */
export const totaisDoDia = ({ open }: Pick<DiaPelaLoja, 'open'>) => {
  const de = (qual: 'total' | 'cash' | 'pix') => deCentavos(somar(open, d => d.totals[qual]));
  return {
    total: de('total'),
    cash: de('cash'),
    pix: de('pix'),
    receipts: open.reduce((s, d) => s + d.totals.receipts, 0),
  };
};
