import type { Cliente } from './dados/clientes.ts';
import type { Compra, Divida } from './dados/dividas.ts';
import { decimal } from './dinheiro.ts';
import type { Loja } from './loja.ts';
import { Recusa } from './rotas.ts';
import { diasEntre } from './tempo.ts';

/** Percent: a fine, once, when an instalment is late, and interest for each 30 days. */
const MULTA = 2;
const JUROS = 1;

/** What an instalment costs on a day beside its principal, in cents. */
export const encargosEm = ({ vence, aberto, multa, juros, jurosAte }: Divida, dia: string) => {
  const atraso = Math.max(0, diasEntre(vence, dia));
  const dias = Math.max(0, diasEntre(jurosAte, dia));
  return {
    atraso,
    multa: multa ?? (atraso ? Math.round((aberto * MULTA) / 100) : 0),
    juros: juros + Math.round((aberto * JUROS * dias) / 3000),
  };
};

/** Cents: what goes to the instalment itself, and what to its fine and interest together. */
export interface Pagamento {
  titleId: string;
  principal: number;
  encargos: number;
}

interface Recebimento {
  pagamentos: readonly Pagamento[];
  /** The day up to which fine and interest are paid. */
  dia: string;
  /** When the money was taken. */
  em: Date;
  methodId: string;
}

/**
 * Books all payments of a customer or none, and keeps what was received for the reports. A payment carries no number of
 * its own: one that is sent twice is booked twice, as long as so much is owed. Refuses with TITLE_NOT_OPEN,
 * AMOUNT_INVALID or APPROVAL_REQUIRED.
 */
export const baixar = (
  { dividas, recebidos }: Pick<Loja, 'dividas' | 'recebidos'>,
  { pagamentos, dia, em, methodId }: Recebimento,
) => {
  if (new Set(pagamentos.map(p => p.titleId)).size < pagamentos.length) throw new Recusa(400, 'FIELD_INVALID');
  const baixas = pagamentos.map(({ titleId, principal, encargos }) => {
    const divida = dividas.find(d => d.titleId === titleId);
    if (!divida) throw new Recusa(409, 'TITLE_NOT_OPEN');
    const { atraso, multa, juros } = encargosEm(divida, dia);
    const valido = principal >= 0 && encargos >= 0 && principal + encargos > 0;
    if (!valido || principal > divida.aberto || encargos > multa + juros) throw new Recusa(422, 'AMOUNT_INVALID');
    // Fine and interest have to be paid first. Paying the instalment before them would waive them, which needs an
    // approval.
    if (principal > 0 && encargos < multa + juros) throw new Recusa(403, 'APPROVAL_REQUIRED');
    const depois = {
      aberto: divida.aberto - principal,
      multa: atraso ? multa - Math.max(0, encargos - juros) : null,
      juros: Math.max(0, juros - encargos),
      jurosAte: atraso ? dia : divida.vence,
    };
    return { divida, depois };
  });
  const [customerId] = baixas.map(b => b.divida.customerId);
  if (!customerId) throw new Recusa(400, 'FIELD_INVALID');
  for (const { divida, depois } of baixas) {
    Object.assign(divida, depois);
    if (!divida.aberto) dividas.splice(dividas.indexOf(divida), 1);
  }
  const total = pagamentos.reduce((s, p) => s + p.principal + p.encargos, 0);
  recebidos.push({ customerId, em: em.getTime(), methodId, parcelas: baixas.length, total });
  return baixas.map(b => b.divida);
};

const somar = (dividas: readonly Divida[]) => decimal(dividas.reduce((s, d) => s + d.aberto, 0));

const mascarar = ({ tipo, documento: d }: Cliente) => {
  if (!d) return null;
  return tipo === 'COMPANY'
    ? { kind: 'CNPJ', masked: `**.${d.slice(2, 5)}.${d.slice(5, 8)}/${d.slice(8, 12)}-**` }
    : { kind: 'CPF', masked: `***.${d.slice(3, 6)}.${d.slice(6, 9)}-**` };
};

/** A customer's open instalments, the oldest purchase first, as counter and collectors read them. */
export const recebiveisDe = (cliente: Cliente, todas: readonly Divida[], dia: string) => {
  const suas = todas
    .filter(d => d.customerId === cliente.customerId)
    .sort((a, b) => a.vence.localeCompare(b.vence) || a.numero - b.numero);
  const daCompra = (compra: Compra) => {
    const parcelas = suas.filter(d => d.compra === compra);
    return {
      groupId: compra.groupId,
      saleId: null,
      reference: compra.referencia,
      issueDate: compra.emitida,
      description: 'Compra no crediário',
      origin: 'CREDIARIO',
      amount: decimal(compra.valor),
      open: somar(parcelas),
      installments: parcelas.map(d => {
        const { atraso, multa, juros } = encargosEm(d, dia);
        return {
          titleId: d.titleId,
          number: d.numero,
          count: d.de,
          dueDate: d.vence,
          amount: decimal(d.valor),
          open: decimal(d.aberto),
          daysLate: atraso,
          fine: decimal(multa),
          interest: decimal(juros),
          token: null,
        };
      }),
    };
  };
  return {
    customer: {
      customerId: cliente.customerId,
      name: cliente.nome,
      document: mascarar(cliente),
      status: 'ACTIVE',
    },
    today: dia,
    lateFees: { multaPercent: String(MULTA), jurosMesPercent: String(JUROS), carenciaDias: 0 },
    purchases: [...new Set(suas.map(d => d.compra))].map(daCompra),
    open: somar(suas),
    overdue: somar(suas.filter(d => d.vence < dia)),
    focusTitleId: null,
  };
};
