import { centavos, deCentavos } from '../../kit/dinheiro';
import type { Cobrador, EntradaDoRecebimento, LinhaDoRecibo, ReciboDeCobranca } from './contrato';

interface Feitura {
  operationId: string;
  /** The moment at which the collector took the money. */
  at: string;
  collector: Cobrador;
  storeName: string;
}

type Linha = EntradaDoRecebimento['lines'][number];

/** What is paid covers the fine first, then the interest, and the instalment itself last. */
export const linhaDoRecibo = (linha: Omit<Linha, 'interest' | 'open'>): LinhaDoRecibo => {
  const { titleId, reference, number, count, dueDate, amount, fees, fine } = linha;
  const encargos = Math.min(centavos(fees), centavos(amount));
  const multa = Math.min(centavos(fine), encargos);
  return {
    titleId,
    reference,
    number,
    count,
    dueDate,
    principal: deCentavos(centavos(amount) - encargos),
    fees: deCentavos(encargos),
    fine: deCentavos(multa),
    interest: deCentavos(encargos - multa),
    total: amount,
  };
};

/** The receipt as this phone can write it by itself. It has no number yet. */
export const reciboDaqui = (n: EntradaDoRecebimento, feito: Feitura): ReciboDeCobranca => {
  const lines = n.lines.map(linhaDoRecibo);
  const principal = lines.reduce((s, l) => s + centavos(l.principal), 0);
  const entregue = n.method === 'CASH' ? n.tendered : null;
  return {
    receiptId: `prov-${feito.operationId}`,
    number: '',
    dayId: n.dayId,
    at: feito.at,
    customer: { customerId: n.customerId, name: n.customerName },
    fiscalEstablishmentId: n.fiscalEstablishmentId,
    collector: feito.collector,
    lines,
    tenders: [{ method: n.method, amount: n.amount, reference: n.reference }],
    total: n.amount,
    openAfter: deCentavos(centavos(n.openBefore) - principal),
    change: entregue === null ? '0.00' : deCentavos(centavos(entregue) - centavos(n.amount)),
    pending: false,
    storeName: feito.storeName,
  };
};
