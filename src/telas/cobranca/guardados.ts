import * as v from 'valibot';
import { lerJson } from '../../kit/objeto';
import { dinheiro, seVier, sim } from '../../porta/esquemas';
import { criarGaveta, type Gaveta } from '../../porta/gaveta';
import { type Cobrador, cobrador, fichaDeCobranca, type ReciboDeCobranca, reciboDeCobranca } from './contrato';
import { fichaCom } from './somas';

/**
 * What has become of a receipt; it is in one place only.
 * - `porta`: being received at the customer's door. Nobody was told anything yet.
 * - `fila`: the collector has a provisional receipt, which waits to be sent to the store.
 * - `duvida`: the store had to confirm the payment at once, and no answer came. The store may have it. As long as it
 *   could still book the payment, the app does not send it again by itself. `ate`: when the last try ended, by the
 *   phone's clock.
 * - `recusa`: the store refused it. Kept, and never sent again.
 * - `loja`: the store has booked it. Kept until the phone's copies of day and portfolio contain it.
 *
 * `porta` leads to `fila`, to `duvida` or back to the customer, `fila` and `duvida` to `recusa`, and each of them to
 * `loja`, whenever the store says that it has the money.
 */
const lugar = v.variant('em', [
  v.object({ em: v.literal('porta') }),
  v.object({ em: v.literal('fila') }),
  v.object({ em: v.literal('duvida'), ate: v.number(), numero: v.number() }),
  v.object({ em: v.literal('recusa'), prestada: sim, numero: v.number() }),
  v.object({ em: v.literal('loja'), numero: v.number() }),
]);

const recebimento = v.object({
  /** The store books each id once, however often the receipt is sent. */
  operationId: v.string(),
  body: v.record(v.string(), v.unknown()),
  recibo: reciboDeCobranca,
  lugar,
  /** The collector has not been told yet what became of this receipt. */
  novo: sim,
});
export type RecebimentoGuardado = v.InferOutput<typeof recebimento>;

/** The store may not have this receipt yet. */
export const porEnviar = ({ lugar: { em } }: RecebimentoGuardado) => em === 'fila' || em === 'porta';

/** Accounts that the store was asked to close: the day takes no more receipts here. */
const contas = v.object({
  dayId: v.string(),
  declarado: seVier(dinheiro),
  /** The number of this closing among readings and bookings, once the store has closed the accounts. */
  numero: seVier(v.number()),
});

/** A reading's number, and when the store was asked. */
interface Leitura {
  numero: number;
  em: number;
}

/** A copy of what the store answered, and to which collector (`de`). */
export interface Copia<T> extends Leitura {
  de: string;
  dados: T;
}

/** So long after a try has ended, nothing of it can come to the store any more. */
const A_CAMINHO_MS = 120_000;

const PREFIXO = 'aruve-cobranca-';

type Parcelas = readonly { titleId: string }[];

const umaDe = (parcelas: Parcelas, { recibo }: RecebimentoGuardado) =>
  recibo.lines.some(l => parcelas.some(p => p.titleId === l.titleId));

export const porHora = (a: ReciboDeCobranca, b: ReciboDeCobranca) => Date.parse(a.at) - Date.parse(b.at);

export const criarGavetaDaCobranca = (): Gaveta<unknown> => criarGaveta(lerJson);

const lerEm = <T>(gaveta: Gaveta<unknown>, chave: string, esquema: v.GenericSchema<unknown, T>): T | null => {
  const lido = v.safeParse(esquema, gaveta.ler(chave));
  return lido.success ? lido.output : null;
};

/**
 * If the storage is full, copies of customers' sheets are deleted until there is room. No more than needed: without a
 * network nothing can be received from a customer whose copy is gone. False if there is still no room: then the value
 * lasts only as long as the page.
 */
const guardarEm = (gaveta: Gaveta<unknown>, chave: string, valor: unknown): boolean =>
  gaveta.guardar(chave, valor) ||
  gaveta.guardadas(`${PREFIXO}ficha-`).some(ficha => {
    gaveta.apagar(ficha);
    return gaveta.guardar(chave, valor);
  });

/** Stores what is only in memory, before the page ends. False if a receipt still has no room and would be lost. */
export const salvarRecebimentos = (gaveta: Gaveta<unknown>): boolean =>
  gaveta
    .chaves(`${PREFIXO}fila-`)
    .map(chave => guardarEm(gaveta, chave, gaveta.ler(chave)))
    .every(Boolean);

/** The receipts that no store has booked, of all collectors and under all links to stores. */
const porAcertar = (gaveta: Gaveta<unknown>) =>
  gaveta.chaves(`${PREFIXO}fila-`).flatMap(chave => {
    const r = lerEm(gaveta, chave, recebimento);
    return r && r.lugar.em !== 'loja' ? { chave, r } : [];
  });

export const haRecebimentos = (gaveta: Gaveta<unknown>) => porAcertar(gaveta).length > 0;

/**
 * What this phone keeps of the collectors' rounds at one store. No function here is async: each change is read, made
 * and written in one go, so that it cannot undo the change of another window.
 */
export const criarGuardados = (namespace: string, gaveta: Gaveta<unknown>, agora: () => Date) => {
  const chave = (nome: string) => `${PREFIXO}${nome}:${namespace}`;

  const ler = <T>(nome: string, esquema: v.GenericSchema<unknown, T>) => lerEm(gaveta, chave(nome), esquema);

  const guardar = (nome: string, valor: unknown) => guardarEm(gaveta, chave(nome), valor);

  const todos = <T>(familia: string, esquema: v.GenericSchema<unknown, T>): T[] =>
    gaveta
      .chaves(PREFIXO + familia)
      .filter(c => c.endsWith(`:${namespace}`))
      .flatMap(c => ler(c.slice(PREFIXO.length, -namespace.length - 1), esquema) ?? []);

  /** Readings and bookings share one sequence of numbers: a reading does not contain bookings with a higher number. */
  const novoNumero = (): number => {
    const numero = (ler('numero', v.number()) ?? 0) + 1;
    guardar('numero', numero);
    return numero;
  };

  /** The number of the latest provisional receipt. */
  const ultimoNumero = () => ler('provisorio', v.number()) ?? 0;

  const recebimentos = () => todos('fila-', recebimento).sort((a, b) => porHora(a.recibo, b.recibo));
  const achar = (operationId: string) => ler(`fila-${operationId}`, recebimento);
  const por = (r: RecebimentoGuardado) => guardar(`fila-${r.operationId}`, r);
  /** Deletes a receipt under every link: a window that was paired anew meanwhile may have moved it to another one. */
  const tirar = (operationId: string) => {
    for (const c of gaveta.chaves(`${PREFIXO}fila-${operationId}:`)) gaveta.apagar(c);
  };

  const copia = <T>(nome: string, esquema: v.GenericSchema<unknown, T>): Copia<T> | null =>
    ler(nome, v.object({ de: v.string(), numero: v.number(), em: v.number(), dados: esquema }));

  const ficha = (customerId: string) => copia(`ficha-${customerId}`, fichaDeCobranca);

  const numeroDaCopia = (nome: string) => copia(nome, v.unknown())?.numero;

  /**
   * Deletes the receipts that the copies of day and portfolio contain by now. Before that, their instalments are taken
   * out of the copy of the customer's sheet, which may not be read again for a month.
   */
  const arrumar = () => {
    const lidas = Math.min(numeroDaCopia('dia') ?? 0, numeroDaCopia('carteira') ?? 0);
    const fechados = todos('contas-', contas).filter(c => c.numero && c.numero < lidas);
    // In the order of their booking: the copy of the sheet takes over the number of each, and skips lower ones.
    const lidos = recebimentos()
      .flatMap(({ operationId, lugar, recibo, novo }) =>
        lugar.em === 'loja' && lugar.numero <= lidas && !novo ? { operationId, recibo, numero: lugar.numero } : [],
      )
      .sort((a, b) => a.numero - b.numero);
    for (const { operationId, recibo, numero } of lidos) {
      const { customerId } = recibo.customer;
      const lida = ficha(customerId);
      if (lida && lida.numero < numero)
        guardar(`ficha-${customerId}`, { ...lida, numero, dados: fichaCom(lida.dados, [recibo]) });
      // Without a copy of the sheet only the receipt says that the instalment is paid: keep it until the day is closed.
      if (lida || fechados.some(c => c.dayId === recibo.dayId)) tirar(operationId);
    }
    for (const { dayId } of fechados) gaveta.apagar(chave(`contas-${dayId}`));
  };

  const largarDuvidas = (parcelas: Parcelas) => {
    for (const r of recebimentos()) if (r.lugar.em === 'duvida' && umaDe(parcelas, r)) tirar(r.operationId);
  };

  return {
    novaLeitura: (): Leitura => ({ numero: novoNumero(), em: agora().getTime() }),
    copia,
    ficha,
    /** Answers the newest copy: the answer to an earlier question may come after that to a later one. */
    guardarCopia<T>(nome: string, esquema: v.GenericSchema<unknown, T>, nova: Copia<T>): Copia<T> {
      const antes = copia(nome, esquema);
      if (antes && antes.de === nova.de && antes.numero > nova.numero) return antes;
      guardar(nome, nova);
      arrumar();
      return nova;
    },

    /** Which collector this login is. The store tells it with the portfolio, and it counts for that login alone. */
    quem(login: string): Cobrador | null {
      const lido = ler('quem', v.object({ login: v.string(), eu: cobrador }));
      return lido?.login === login ? lido.eu : null;
    },
    lembrarQuem: (login: string, eu: Cobrador) => guardar('quem', { login, eu }),

    /**
     * Takes over receipts from another link to the same store, as after the phone was paired anew. That it is the same
     * store only the legal entity tells: names of stores change, and two may have the same. Receipts that the store has
     * booked stay there, for their numbers belong to that link's readings.
     */
    assumir(cnpjs: () => readonly string[]) {
      const deOutros = porAcertar(gaveta).filter(({ chave }) => !chave.endsWith(`:${namespace}`));
      if (!deOutros.length) return;
      const seus = cnpjs();
      for (const { chave: antes, r } of deOutros) {
        if (!seus.includes(r.recibo.fiscalEstablishmentId)) continue;
        const vinculo = antes.slice(antes.indexOf(':'));
        // Go on from the higher number, so that no two customers get the same one.
        guardar(
          'provisorio',
          Math.max(ultimoNumero(), lerEm(gaveta, `${PREFIXO}provisorio${vinculo}`, v.number()) ?? 0),
        );
        const lugar = r.lugar.em === 'recusa' ? { ...r.lugar, numero: novoNumero() } : r.lugar;
        // If there is no room for the new record, it lasts only as long as the page: then keep the old one.
        if (por(achar(r.operationId) ?? { ...r, lugar })) gaveta.apagar(antes);
      }
    },

    recebimentos,
    /** The receipts that the reading with this number may not contain yet. */
    recebidosDepoisDe: (numero: number): ReciboDeCobranca[] =>
      recebimentos()
        .filter(r => porEnviar(r) || (r.lugar.em === 'loja' && r.lugar.numero > numero))
        .map(r => r.recibo),
    /**
     * Whether one of these instalments may be paid although this reading says that it is owed: the store refused a
     * receipt for it later, or a payment was tried so shortly before that it may still have been on its way.
     */
    haIncerto: (leitura: Leitura, parcelas: Parcelas) =>
      recebimentos().some(r => {
        const { lugar } = r;
        if (!umaDe(parcelas, r)) return false;
        if (lugar.em !== 'duvida' && lugar.em !== 'recusa') return false;
        // The numbers tell what came first, also after the phone's clock was set back.
        return leitura.numero < lugar.numero || (lugar.em === 'duvida' && leitura.em < lugar.ate + A_CAMINHO_MS);
      }),
    /** These instalments are being paid in another way: payments that got no answer are forgotten, never sent again. */
    largarDuvidas,
    /** Puts a payment in doubt: its last try ends at `ate`, and no answer has come. */
    duvidar(operationId: string, ate: number) {
      const r = achar(operationId);
      if (r?.lugar.em === 'porta' || r?.lugar.em === 'duvida')
        por({ ...r, lugar: { em: 'duvida', ate, numero: novoNumero() } });
    },
    por,
    tirar,
    /**
     * Deletes a receipt that the store refused while the customer was waiting; another window may have got the refusal
     * first. False when the receipt is queued or booked by now.
     */
    desistir(operationId: string): boolean {
      const em = achar(operationId)?.lugar.em;
      const volta = em === 'porta' || em === 'recusa';
      if (volta) tirar(operationId);
      return volta;
    },
    /**
     * Queues a receipt under a provisional number, because the store did not answer in time or the app was closed in
     * the middle. If it is no longer at the door, it stays as it is.
     */
    porNaFila(r: RecebimentoGuardado): ReciboDeCobranca {
      const { lugar, recibo } = achar(r.operationId) ?? r;
      if (lugar.em !== 'porta') return recibo;
      const numero = ultimoNumero() + 1;
      guardar('provisorio', numero);
      const provisorio = { ...recibo, number: `PROV-${String(numero).padStart(4, '0')}`, pending: true };
      por({ ...r, recibo: provisorio, lugar: { em: 'fila' } });
      return provisorio;
    },
    recusar(operationId: string, motivo: string) {
      const r = achar(operationId);
      if (r?.lugar.em !== 'fila' && r?.lugar.em !== 'duvida') return;
      const recibo = { ...r.recibo, pending: false, refusal: motivo };
      por({ ...r, recibo, novo: true, lugar: { em: 'recusa', prestada: false, numero: novoNumero() } });
    },
    /** The store has booked the receipt, even if it was thought refused or in doubt before. */
    porNaLoja(operationId: string, recibo: ReciboDeCobranca) {
      const r = achar(operationId);
      if (!r || r.lugar.em === 'loja') return;
      por({ ...r, recibo, lugar: { em: 'loja', numero: novoNumero() } });
      largarDuvidas(recibo.lines);
      // Delete receipt and sheet under other links: back there, the receipt would seem to wait and the debt to be open.
      for (const nome of [`fila-${operationId}`, `ficha-${recibo.customer.customerId}`])
        for (const c of gaveta.chaves(`${PREFIXO}${nome}:`)) if (c !== chave(nome)) gaveta.apagar(c);
    },

    novidades: (): ReciboDeCobranca[] =>
      recebimentos()
        .filter(({ novo, lugar: { em } }) => novo && em !== 'porta' && em !== 'duvida')
        .map(r => r.recibo),
    ciente(receiptId: string) {
      const r = recebimentos().find(r => r.recibo.receiptId === receiptId);
      if (r?.novo) por({ ...r, novo: false });
    },

    contasDe: (dayId: string) => ler(`contas-${dayId}`, contas),
    prestadosDepoisDe: (numero: number): string[] =>
      todos('contas-', contas).flatMap(c => (c.numero && c.numero > numero ? c.dayId : [])),
    pedirContas: (dayId: string, declarado: string) => guardar(`contas-${dayId}`, { dayId, declarado }),
    /** Forgets the accounts that the store was asked to close, because it has refused them. */
    desistirDasContas: (dayId: string) => gaveta.apagar(chave(`contas-${dayId}`)),
    /** From here on refused receipts are a matter between collector and manager: they are kept, but no longer shown. */
    fecharContas(dayId: string, userId: string, aindaAbertos: readonly string[]) {
      guardar(`contas-${dayId}`, { dayId, numero: novoNumero() });
      for (const r of recebimentos()) {
        const { dayId: doDia, collector } = r.recibo;
        if (r.lugar.em === 'recusa' && collector.userId === userId && !aindaAbertos.includes(doDia))
          por({ ...r, lugar: { ...r.lugar, prestada: true } });
      }
    },
  };
};
export type Guardados = ReturnType<typeof criarGuardados>;
