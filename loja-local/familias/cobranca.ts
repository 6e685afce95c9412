/*
 * Answers the requests of collectors who visit customers, from the list of who owes what to the
 * receipts and the monthly commission. Days, receipts and visits live in arrays inside
 * `criarCobranca`, while customers and debts come from the shared `loja`. A collector opens a day,
 * books receipts on it and closes it, and cannot open another while one from an earlier date is
 * still open. `receber` has `linhas` split the money and `baixar` settle the debts, then stores a
 * receipt, from which day totals, cash limit and commission are derived.
 */
import type { Cliente } from '../dados/clientes.ts';
import type { Divida } from '../dados/dividas.ts';
import { criarSorte } from '../dados/sorte.ts';
import { centavos, decimal } from '../dinheiro.ts';
import { baixar, encargosEm, recebiveisDe } from '../dividas.ts';
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { type Chamada, type Corpo, comFuncao, comModulo, Recusa, type Rotas, texto } from '../rotas.ts';
import { diaLocal, diasEntre, HORA } from '../tempo.ts';
import { somar } from './dia.ts';

/** The most cash that a collector may carry, and their commission in percent. */
const LIMITE = 1500_00;
const COMISSAO = 3;

/**
 * A collector's working day at one establishment. Receipts point to this very object and are
 * matched with `===`, so it has to be changed in place and not replaced by a copy.
 */
interface Dia {
  readonly dayId: string;
  readonly de: string;
  readonly fiscalEstablishmentId: string;
  readonly date: string;
  aberto: boolean;
}

interface Recibo {
  /**
   * Key against double booking: a request whose id is found here gets the stored `resposta` again.
   */
  readonly operationId: unknown;
  readonly dia: Dia;
  readonly at: string;
  readonly forma: 'CASH' | 'PIX';
  /** What the customer paid, in cents. */
  readonly total: number;
  readonly cliente: Cliente;
  readonly resposta: Corpo;
}

interface Visita {
  readonly de: string;
  readonly em: string;
  readonly customerId: string;
  readonly returnOn: string | null;
}

/** Collectors may receive money from 8 to 18 h, on Saturdays until noon, on Sundays never. */
const naHora = (instante: Date) => {
  // Shifting by four hours makes the UTC getters read local time at UTC-4: 21:59Z becomes 17:59.
  // An unreadable date gives NaN, fails the comparison below and counts as out of hours.
  const local = new Date(instante.getTime() - 4 * HORA);
  // Indexed by weekday from Sunday. The end hour is excluded, so on a Monday 17:59 passes and
  // 18:00 does not; the 0 for Sunday lets no hour pass.
  const fim = [0, 18, 18, 18, 18, 18, 12][local.getUTCDay()] ?? 0;
  return local.getUTCHours() >= 8 && local.getUTCHours() < fim;
};

/**
 * Collectors on the street. A receipt is judged by the time at which the money was taken, not by its arrival, and is
 * booked once, whichever device sends it. The store counts the cash of a closed day on the next morning.
 */
export const criarCobranca = (loja: Loja) => {
  const dias: Dia[] = [];
  const recibos: Recibo[] = [];
  const visitas: Visita[] = [];
  const hoje = () => diaLocal(loja.agora());

  const { sorte } = criarSorte(loja.semente);
  /** Where the customers live; one in five has no position yet. */
  const casas = new Map(
    loja.clientes.map(({ customerId }) => {
      // Drawn even when the next line discards it, so each customer takes three numbers from the
      // sequence. Skipping a draw would shift the positions of the customers after it.
      const geo = { latitude: -3.02 - sorte() * 0.12, longitude: -59.95 - sorte() * 0.1, accuracyMeters: 8 };
      return [customerId, sorte() < 0.8 ? geo : null];
    }),
  );

  /** Customers with an odd code belong to the collector `cobrador`, all others to every other collector. */
  const daCarteira = ({ login }: Pessoa, { codigo }: Cliente) => (Number(codigo) % 2 === 1) === (login === 'cobrador');
  const cliente = (pessoa: Pessoa, id: unknown) => {
    const achado = loja.clientes.find(c => c.customerId === id);
    if (!achado || !daCarteira(pessoa, achado)) throw new Recusa(403, 'NOT_ASSIGNED');
    return achado;
  };

  const endereco = ({ customerId, endereco: e }: Cliente) => ({
    street: e?.street ?? null,
    number: e?.number ?? null,
    district: e?.district ?? null,
    reference: e?.reference ?? null,
    geo: casas.get(customerId) ?? null,
  });
  // The remainder of the code divided by 3 picks the value: code 3 gives ACEITA, 4
  // NUNCA_PERGUNTADO and 5 NAO_ACEITA.
  const consentimento = ({ codigo }: Cliente) => ['ACEITA', 'NUNCA_PERGUNTADO', 'NAO_ACEITA'][Number(codigo) % 3];

  // ---- the portfolio ----

  const situacao = ({ login }: Pessoa, { customerId }: Cliente, cnpj: string) => {
    // Goes by the date of the collector's day, so a late receipt booked on yesterday's day does
    // not mark the customer as done today.
    const recebido = recibos.some(
      r => r.cliente.customerId === customerId && r.dia.fiscalEstablishmentId === cnpj && r.dia.date === hoje(),
    );
    if (recebido) return { situation: 'RECEBIDO', returnOn: null };
    // The newest visit decides alone: one without a return date cancels the date agreed earlier.
    const visita = visitas.findLast(v => v.de === login && v.customerId === customerId);
    // ISO dates compare correctly as text. A return on 2026-03-12 shows VOLTAR up to that day and
    // falls back to A_VISITAR on the 13th.
    const volta = visita?.returnOn && visita.returnOn >= hoje() ? visita.returnOn : null;
    return { situation: volta ? 'VOLTAR' : 'A_VISITAR', returnOn: volta };
  };

  const carteira = (pessoa: Pessoa) => {
    const porDono = new Map<string, Divida[]>();
    for (const d of loja.dividas) {
      const chave = `${d.customerId}|${d.compra.fiscalEstablishmentId}`;
      porDono.set(chave, [...(porDono.get(chave) ?? []), d]);
    }
    // A customer who paid everything today stays on the collector's list.
    for (const { cliente: c, dia } of recibos)
      if (dia.date === hoje() && !porDono.has(`${c.customerId}|${dia.fiscalEstablishmentId}`))
        porDono.set(`${c.customerId}|${dia.fiscalEstablishmentId}`, []);

    const items = loja.clientes
      .filter(c => daCarteira(pessoa, c))
      .flatMap(c =>
        loja.estabelecimentos.flatMap(({ fiscalEstablishmentId }) => {
          const suas = porDono.get(`${c.customerId}|${fiscalEstablishmentId}`);
          // No group means no entry, but the empty group added above for a paid-up customer passes
          // and yields zero balances.
          if (!suas) return [];
          const vencidas = suas.filter(d => d.vence < hoje());
          // The leading 0 in `overdueDaysMax` holds the result at 0 when nothing is overdue; the
          // maximum of an empty list would be -Infinity.
          const item = {
            customerId: c.customerId,
            fiscalEstablishmentId,
            name: c.nome,
            district: c.endereco?.district ?? null,
            address: endereco(c),
            ...situacao(pessoa, c, fiscalEstablishmentId),
            open: decimal(somar(suas, d => d.aberto)),
            overdue: decimal(somar(vencidas, d => d.aberto)),
            overdueDaysMax: Math.max(0, ...vencidas.map(d => diasEntre(d.vence, hoje()))),
            nextDueDate:
              suas
                .map(d => d.vence)
                .filter(v => v >= hoje())
                .sort()[0] ?? null,
            blocked: false,
            noticeConsent: consentimento(c),
          };
          return [item];
        }),
      );
    return {
      collector: { userId: pessoa.login, displayName: pessoa.nome },
      today: hoje(),
      fiscalEstablishmentId: null,
      items,
      totals: { customers: items.length, overdue: decimal(somar(items, i => centavos(i.overdue) ?? 0)) },
    };
  };

  const ficha = ({ pessoa }: Chamada, id: string) => {
    const c = cliente(pessoa, id);
    const devido = somar(
      loja.dividas.filter(d => d.customerId === id),
      d => d.aberto,
    );
    return {
      name: c.nome,
      address: endereco(c),
      limit: c.limite === null ? null : { available: decimal(c.limite - devido) },
      noticeConsent: consentimento(c),
      receivables: recebiveisDe(c, loja.dividas, hoje()),
    };
  };

  // ---- the day ----

  const contado = (d: Dia) => !d.aberto && d.date < hoje();
  const recebidoEm = (d: Dia, forma?: Recibo['forma']) =>
    somar(
      recibos.filter(r => r.dia === d && (!forma || r.forma === forma)),
      r => r.total,
    );
  // Cash counts as in hand until its day is both closed and past. 900.00 taken and closed on the
  // 9th still counts that evening and drops out on the 10th; a day left open keeps counting.
  const emMaos = (login: string) =>
    somar(
      dias.filter(d => d.de === login && !contado(d)),
      d => recebidoEm(d, 'CASH'),
    );

  const totais = (d: Dia) => ({
    receipts: recibos.filter(r => r.dia === d).length,
    cash: decimal(recebidoEm(d, 'CASH')),
    pix: decimal(recebidoEm(d, 'PIX')),
    total: decimal(recebidoEm(d)),
    reversed: '0.00',
  });
  const verDia = (d: Dia) => ({
    dayId: d.dayId,
    fiscalEstablishmentId: d.fiscalEstablishmentId,
    date: d.date,
    totals: totais(d),
  });

  const meuDia = ({ login }: Pessoa) => {
    const abertos = dias.filter(d => d.de === login && d.aberto);
    const anterior = abertos.find(d => d.date < hoje());
    return {
      today: hoje(),
      open: abertos.filter(d => d.date === hoje()).map(verDia),
      pendingClose: anterior ? verDia(anterior) : null,
      cashInHands: decimal(emMaos(login)),
      cashLimit: decimal(LIMITE),
      cashAllowed: emMaos(login) < LIMITE,
      visits: visitas.filter(v => v.de === login && v.em === hoje()),
      commissionPercent: String(COMISSAO),
    };
  };

  const abrir = ({ pessoa: { login }, corpo }: Chamada) => {
    const cnpj = texto(corpo, 'fiscalEstablishmentId');
    if (!loja.estabelecimentos.some(e => e.fiscalEstablishmentId === cnpj))
      throw new Recusa(403, 'COLLECTOR_NOT_IN_ESTABLISHMENT');
    const abertos = dias.filter(d => d.de === login && d.aberto);
    if (abertos.some(d => d.date < hoje())) throw new Recusa(409, 'PREVIOUS_DAY_OPEN');
    if (abertos.some(d => d.fiscalEstablishmentId === cnpj)) throw new Recusa(409, 'DAY_ALREADY_OPEN');
    dias.push({ dayId: crypto.randomUUID(), de: login, fiscalEstablishmentId: cnpj, date: hoje(), aberto: true });
    return null;
  };

  const fechar = ({ pessoa, corpo }: Chamada, id: string) => {
    const dia = dias.find(d => d.dayId === id && d.de === pessoa.login);
    if (!dia) throw new Recusa(404, 'DAY_NOT_FOUND');
    if (!dia.aberto) throw new Recusa(409, 'DAY_NOT_OPEN');
    // Checked before `aberto` changes, so a refused request leaves the day open for another try.
    if (centavos(corpo.declaredCash) === null) throw new Recusa(400, 'FIELD_INVALID', { field: 'declaredCash' });
    dia.aberto = false;
    return null;
  };

  // ---- receiving ----

  const linhas = ({ lines }: Corpo, dia: string) => {
    if (!Array.isArray(lines) || !lines.length) throw new Recusa(400, 'FIELD_INVALID', { field: 'lines' });
    return lines.map(l => {
      // The search covers debts of other customers too; `receber` compares the owner afterwards.
      const divida = loja.dividas.find(d => d.titleId === l?.titleId);
      const valor = centavos(l?.amount);
      if (!divida) throw new Recusa(409, 'TITLE_NOT_OPEN');
      if (!valor || valor < 0) throw new Recusa(400, 'FIELD_INVALID', { field: 'amount' });
      // Charges are worked out for the day of collection, so a receipt that arrives late costs the
      // customer nothing extra.
      const { multa, juros } = encargosEm(divida, dia);
      // The payment covers charges first and principal with the rest: 102.50 against charges of
      // 2.50 leaves 100.00 for the debt. A payment of 1.00 would go into charges entirely, with
      // principal 0.
      const encargos = Math.min(valor, multa + juros);
      const daMulta = Math.min(multa, encargos);
      const recibo = {
        titleId: divida.titleId,
        reference: divida.compra.referencia,
        number: divida.numero,
        count: divida.de,
        dueDate: divida.vence,
        principal: decimal(valor - encargos),
        fees: decimal(encargos),
        fine: decimal(daMulta),
        interest: decimal(encargos - daMulta),
        waived: '0.00',
        total: decimal(valor),
      };
      return { divida, valor, pagamento: { titleId: divida.titleId, principal: valor - encargos, encargos }, recibo };
    });
  };

  const receber = ({ pessoa, corpo }: Chamada) => {
    // Has to precede the checks: a repeat may arrive after closing or after hours, and would
    // otherwise be refused although the money is booked.
    const antes = recibos.find(r => r.operationId === corpo.operationId);
    if (antes) return antes.resposta;
    const em = corpo.capturedAt === undefined ? loja.agora() : new Date(texto(corpo, 'capturedAt'));
    if (!naHora(em)) throw new Recusa(409, 'OUT_OF_HOURS');
    const dia = dias.find(d => d.dayId === corpo.dayId && d.de === pessoa.login);
    // The local date of the collection must be the day's own date. Money taken on the 9th may
    // arrive on the 10th while that day is open, but money taken on the 10th needs a new day.
    if (!dia?.aberto || dia.date !== diaLocal(em)) throw new Recusa(409, 'DAY_NOT_OPEN');
    const c = cliente(pessoa, corpo.customerId);
    const [tender] = Array.isArray(corpo.tenders) ? corpo.tenders : [];
    const forma = tender?.method === 'PIX' ? 'PIX' : 'CASH';
    const pagas = linhas(corpo, dia.date);
    const total = somar(pagas, p => p.valor);
    // The one tender read above has to cover the sum of the lines exactly, in cents.
    if (centavos(tender?.amount) !== total) throw new Recusa(409, 'TENDERS_MISMATCH');
    if (pagas.some(p => p.divida.customerId !== c.customerId)) throw new Recusa(409, 'TITLE_NOT_OPEN');
    // PIX skips this check. With 1400.00 in hand, 100.00 more is accepted, since the limit may be
    // reached, and 100.01 is refused.
    if (forma === 'CASH' && emMaos(pessoa.login) + total > LIMITE) throw new Recusa(409, 'CASH_LIMIT_REACHED');
    // The first change to the store. The checks above have passed by now, so a refusal by one of
    // them leaves debts and receipts as they were.
    baixar(loja, {
      pagamentos: pagas.map(p => p.pagamento),
      dia: dia.date,
      em,
      methodId: forma === 'PIX' ? 'pix' : 'dinheiro',
    });
    // Built after `baixar`, because `openAfter` must show the balance left by this payment, and
    // before the push below, because the number is the count so far plus one.
    const resposta = {
      receiptId: crypto.randomUUID(),
      number: `COB-${String(recibos.length + 1).padStart(6, '0')}`,
      dayId: dia.dayId,
      at: em.toISOString(),
      customer: { customerId: c.customerId, name: c.nome },
      fiscalEstablishmentId: dia.fiscalEstablishmentId,
      collector: { userId: pessoa.login, displayName: pessoa.nome },
      lines: pagas.map(p => p.recibo),
      tenders: corpo.tenders,
      total: decimal(total),
      waived: '0.00',
      openAfter: recebiveisDe(c, loja.dividas, hoje()).open,
      reversed: null,
    };
    recibos.push({ operationId: corpo.operationId, dia, at: resposta.at, forma, total, cliente: c, resposta });
    return resposta;
  };

  const visitar = ({ pessoa, corpo }: Chamada) => {
    const { customerId } = cliente(pessoa, corpo.customerId);
    if (!dias.some(d => d.de === pessoa.login && d.aberto && d.date === hoje())) throw new Recusa(409, 'DAY_NOT_OPEN');
    texto(corpo, 'outcome');
    const returnOn = typeof corpo.returnOn === 'string' ? corpo.returnOn : null;
    if (returnOn && returnOn < hoje()) throw new Recusa(400, 'FIELD_INVALID', { field: 'returnOn' });
    visitas.push({ de: pessoa.login, em: hoje(), customerId, returnOn });
    return null;
  };

  const marcar = ({ pessoa, corpo }: Chamada, id: string) => {
    const c = cliente(pessoa, id);
    if (!c.endereco) throw new Recusa(409, 'ADDRESS_NOT_FOUND');
    const { latitude, longitude, accuracyMeters } = corpo;
    if (typeof latitude !== 'number' || typeof longitude !== 'number') throw new Recusa(400, 'FIELD_INVALID');
    // Replaces a drawn or missing position, and `endereco` returns the new one from then on.
    casas.set(id, { latitude, longitude, accuracyMeters: Number(accuracyMeters ?? 0) });
    return null;
  };

  // ---- the month ----

  const mes = ({ pessoa, busca }: Chamada) => {
    const qual = busca.get('month') ?? '';
    const seus = dias.filter(d => d.de === pessoa.login && d.date.startsWith(qual));
    // Rounds down to whole cents: 3 percent of 10250 is 307.5 and gives 307.
    const comissao = (total: number) => Math.floor((total * COMISSAO) / 100);
    // Receipts earn commission once their day is closed and past; until then they are missing from
    // `entries` and from `pending`.
    const entries = recibos
      .filter(r => seus.includes(r.dia) && contado(r.dia))
      .map(r => ({
        receiptNumber: r.resposta.number,
        customerName: r.cliente.nome,
        at: r.at,
        kind: 'EARNED',
        base: decimal(r.total),
        percent: `${COMISSAO}.00`,
        amount: decimal(comissao(r.total)),
        paid: false,
      }));
    // A day closed today is CLOSED and becomes SETTLED when the date changes, without a further
    // request. `toReversed` puts the day opened last first.
    return {
      month: qual,
      days: seus.toReversed().map(d => ({
        ...verDia(d),
        status: d.aberto ? 'OPEN' : contado(d) ? 'SETTLED' : 'CLOSED',
        settlement: contado(d) ? { commission: decimal(comissao(recebidoEm(d))) } : null,
      })),
      entries,
      commission: { pending: decimal(somar(entries, e => centavos(e.amount) ?? 0)), paid: '0.00' },
    };
  };

  // Both guards wrap the handlers of the table below, so the methods above do not check module or
  // role themselves.
  const dele = (atender: (chamada: Chamada, id: string) => unknown) =>
    comModulo(
      'COBRANCA',
      comFuncao('cobrador', (c, id = '') => atender(c, id)),
    );

  const rotas: Rotas = {
    'GET /v1/collections/me/portfolio': dele(({ pessoa }) => carteira(pessoa)),
    'GET /v1/collections/me/customers/:id': dele(ficha),
    'POST /v1/collections/me/customers/:id/location': dele(marcar),
    'GET /v1/collections/me/day': dele(({ pessoa }) => meuDia(pessoa)),
    'GET /v1/collections/me/month': dele(mes),
    'POST /v1/collections/me/days': dele(abrir),
    'POST /v1/collections/me/days/:id/close': dele(fechar),
    'POST /v1/collections/me/visits': dele(visitar),
    'POST /v1/collections/me/receipts': dele(receber),
  };
  return {
    rotas,
    /** The receipts that the store has booked: tests compare them with what the app took. */
    recibos: () => recibos.map(({ resposta }) => resposta),
    /** The customer with this name pays their oldest instalment at the counter. */
    pagarNoBalcao(nome: string) {
      const pagante = loja.clientes.find(c => c.nome === nome);
      // `filter` returns a new array, so sorting does not reorder the store's debts. An unknown
      // name matches no debt and ends in the error below.
      const [divida] = loja.dividas
        .filter(d => d.customerId === pagante?.customerId)
        .sort((a, b) => a.vence.localeCompare(b.vence));
      if (!divida) throw new Error(`${nome} não deve nada`);
      const { multa, juros } = encargosEm(divida, hoje());
      // Goes past `recibos`: the payment settles the debt but adds no cash, commission or RECEBIDO
      // mark for a collector.
      baixar(loja, {
        pagamentos: [{ titleId: divida.titleId, principal: divida.aberto, encargos: multa + juros }],
        dia: hoje(),
        em: loja.agora(),
        methodId: 'dinheiro',
      });
    },
  };
};
