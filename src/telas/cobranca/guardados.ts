import * as v from 'valibot';
import { lerJson } from '../../kit/objeto';
import { dinheiro, seVier, sim } from '../../porta/esquemas';
import { criarGaveta, type Gaveta } from '../../porta/gaveta';
import { type Cobrador, cobrador, fichaDeCobranca, type ReciboDeCobranca, reciboDeCobranca } from './contrato';
import { fichaCom } from './somas';

/**
 * Where the money of a receipt stands; it is in one place only.
 * - `porta`: being received. Nobody was told anything yet.
 * - `fila`: the collector has a provisional receipt; the store will have it.
 * - `duvida`: to be confirmed by the store at once, and no answer came. It may have it; nothing sends it by itself.
 *   `ate`: when its last try ended, by the phone's clock.
 * - `recusa`: the store did not take it. Kept, and never sent again.
 * - `loja`: booked. Kept until all that was read of the store holds it.
 *
 * `porta` leads to `fila`, to `duvida` or back to the customer, `fila` and `duvida` to `recusa`, and each of them to
 * `loja`, whenever the store says that it has the money.
 */
const lugar = v.variant('em', [
  v.object({ em: v.literal('porta') }),
  v.object({ em: v.literal('fila') }),
  v.object({ em: v.literal('duvida'), ate: v.number() }),
  v.object({ em: v.literal('recusa'), prestada: sim, numero: v.number() }),
  v.object({ em: v.literal('loja'), numero: v.number() }),
]);

const recebimento = v.object({
  /** Makes the receipt one, however often it is sent. */
  operationId: v.string(),
  body: v.record(v.string(), v.unknown()),
  recibo: reciboDeCobranca,
  lugar,
  /** Its collector has not been told what became of it. */
  novo: sim,
});
export type RecebimentoGuardado = v.InferOutput<typeof recebimento>;

/** The store may not have it. */
export const porEnviar = ({ lugar: { em } }: RecebimentoGuardado) => em === 'fila' || em === 'porta';

/** Accounts that the store was asked to close: the day takes no more receipts here. */
const contas = v.object({
  dayId: v.string(),
  declarado: seVier(dinheiro),
  /** Once the store has closed them. */
  numero: seVier(v.number()),
});

/** A reading's number, and when the store was asked. */
interface Leitura {
  numero: number;
  em: number;
}

/** What the store said to somebody. */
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
 * A full storage gives up what can be read again, and no more of it than it must: without a network a customer whose
 * copy is gone can't be received from. False where there is no room even so, and it lasts only as long as the page.
 */
const guardarEm = (gaveta: Gaveta<unknown>, chave: string, valor: unknown): boolean =>
  gaveta.guardar(chave, valor) ||
  gaveta.guardadas(`${PREFIXO}ficha-`).some(ficha => {
    gaveta.apagar(ficha);
    return gaveta.guardar(chave, valor);
  });

/** Before the page goes. False where some receipt still has no room, and would go with it. */
export const salvarRecebimentos = (gaveta: Gaveta<unknown>): boolean =>
  gaveta
    .chaves(`${PREFIXO}fila-`)
    .map(chave => guardarEm(gaveta, chave, gaveta.ler(chave)))
    .every(Boolean);

/** What no store has booked: whoever's, and under whichever link. */
const porAcertar = (gaveta: Gaveta<unknown>) =>
  gaveta.chaves(`${PREFIXO}fila-`).flatMap(chave => {
    const r = lerEm(gaveta, chave, recebimento);
    return r && r.lugar.em !== 'loja' ? { chave, r } : [];
  });

export const haRecebimentos = (gaveta: Gaveta<unknown>) => porAcertar(gaveta).length > 0;

/**
 * What this phone keeps of the collectors' rounds at one store. Nothing here waits for anything: each change is
 * read, made and written in one go, so that no other window's is undone.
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

  /** Readings and what the store has booked are counted together: what was read before does not hold it. */
  const novoNumero = (): number => {
    const numero = (ler('numero', v.number()) ?? 0) + 1;
    guardar('numero', numero);
    return numero;
  };

  /** Of the provisional receipts. */
  const ultimoNumero = () => ler('provisorio', v.number()) ?? 0;

  const recebimentos = () => todos('fila-', recebimento).sort((a, b) => porHora(a.recibo, b.recibo));
  const achar = (operationId: string) => ler(`fila-${operationId}`, recebimento);
  const por = (r: RecebimentoGuardado) => guardar(`fila-${r.operationId}`, r);
  /** Also from under another link, where a window that was paired anew meanwhile has taken it. */
  const tirar = (operationId: string) => {
    for (const c of gaveta.chaves(`${PREFIXO}fila-${operationId}:`)) gaveta.apagar(c);
  };

  const copia = <T>(nome: string, esquema: v.GenericSchema<unknown, T>): Copia<T> | null =>
    ler(nome, v.object({ de: v.string(), numero: v.number(), em: v.number(), dados: esquema }));

  const ficha = (customerId: string) => copia(`ficha-${customerId}`, fichaDeCobranca);

  const numeroDaCopia = (nome: string) => copia(nome, v.unknown())?.numero;

  /**
   * What day and portfolio hold need not be told beside them any more: it goes into the copy of the customer's
   * sheet, which may not be read again for a month.
   */
  const arrumar = () => {
    const lidas = Math.min(numeroDaCopia('dia') ?? 0, numeroDaCopia('carteira') ?? 0);
    const fechados = todos('contas-', contas).filter(c => c.numero && c.numero < lidas);
    // In the order of their booking: each brings its copy up to that moment.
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
      // Without such a copy this alone tells, until the day is over, what was paid.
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
    /** Answers the newest: an answer that was asked for earlier may come later. */
    guardarCopia<T>(nome: string, esquema: v.GenericSchema<unknown, T>, nova: Copia<T>): Copia<T> {
      const antes = copia(nome, esquema);
      if (antes && antes.de === nova.de && antes.numero > nova.numero) return antes;
      guardar(nome, nova);
      arrumar();
      return nova;
    },

    /** The store tells it with the portfolio; it counts for that login alone. */
    quem(login: string): Cobrador | null {
      const lido = ler('quem', v.object({ login: v.string(), eu: cobrador }));
      return lido?.login === login ? lido.eu : null;
    },
    lembrarQuem: (login: string, eu: Cobrador) => guardar('quem', { login, eu }),

    /**
     * What lies under another link to the same store, as before the phone was paired anew, goes on under this one.
     * Only the legal entity tells whose it is: names of stores change, and two may have the same. What the store has
     * booked stays, for it is counted together with that link's readings.
     */
    assumir(cnpjs: () => readonly string[]) {
      const deOutros = porAcertar(gaveta).filter(({ chave }) => !chave.endsWith(`:${namespace}`));
      if (!deOutros.length) return;
      const seus = cnpjs();
      for (const { chave: antes, r } of deOutros) {
        if (!seus.includes(r.recibo.fiscalEstablishmentId)) continue;
        const vinculo = antes.slice(antes.indexOf(':'));
        // No two customers get one number.
        guardar(
          'provisorio',
          Math.max(ultimoNumero(), lerEm(gaveta, `${PREFIXO}provisorio${vinculo}`, v.number()) ?? 0),
        );
        const lugar = r.lugar.em === 'recusa' ? { ...r.lugar, numero: novoNumero() } : r.lugar;
        // Where there is no room for it, it stands here only as long as the page does.
        if (por(achar(r.operationId) ?? { ...r, lugar })) gaveta.apagar(antes);
      }
    },

    recebimentos,
    /** What the reading number `numero` may not hold yet. */
    recebidosDepoisDe: (numero: number): ReciboDeCobranca[] =>
      recebimentos()
        .filter(r => porEnviar(r) || (r.lugar.em === 'loja' && r.lugar.numero > numero))
        .map(r => r.recibo),
    /**
     * Of these instalments one may be paid, whatever the store has said: it was refused after that reading, or tried so
     * shortly before it that the try may have been on its way.
     */
    haIncerto: (leitura: Leitura, parcelas: Parcelas) =>
      recebimentos().some(r => {
        const { lugar } = r;
        if (!umaDe(parcelas, r)) return false;
        return lugar.em === 'duvida'
          ? leitura.em < lugar.ate + A_CAMINHO_MS
          : lugar.em === 'recusa' && leitura.numero < lugar.numero;
      }),
    /** They are paid otherwise: what got no answer is never sent again. */
    largarDuvidas,
    /** Tried until then, and no answer has come. */
    duvidar(operationId: string, ate: number) {
      const r = achar(operationId);
      if (r?.lugar.em === 'porta' || r?.lugar.em === 'duvida') por({ ...r, lugar: { em: 'duvida', ate } });
    },
    por,
    tirar,
    /** Refused at the door, perhaps to another window first. False when the receipt stands elsewhere by now. */
    desistir(operationId: string): boolean {
      const em = achar(operationId)?.lugar.em;
      const volta = em === 'porta' || em === 'recusa';
      if (volta) tirar(operationId);
      return volta;
    },
    /** The collector is told, or was cut short: from now on it waits for the store under a number of its own. */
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
    /** Whatever was thought of it before. */
    porNaLoja(operationId: string, recibo: ReciboDeCobranca) {
      const r = achar(operationId);
      if (!r || r.lugar.em === 'loja') return;
      por({ ...r, recibo, lugar: { em: 'loja', numero: novoNumero() } });
      largarDuvidas(recibo.lines);
      // Whoever comes back to another link finds there neither that it waits nor that it is still owed.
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
    /** The store has refused to close them. */
    desistirDasContas: (dayId: string) => gaveta.apagar(chave(`contas-${dayId}`)),
    /** What was refused is from here on between collector and manager: kept, and shown no more. */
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
