/*
 * Simulates both ends of the collectors' traffic in memory: a store that books receipts, and phone
 * windows that talk to it through the real port code. A test passes the requests of `portaDeTeste`
 * on to `atender`, which picks the answer by route and throws refusals as `FalhaDaLoja`. Debts,
 * cash and sheets are not stored but worked out anew from the lists of receipts and counter
 * payments, so a booking shows in the next reading. A day must be opened before a receipt for it
 * is accepted.
 */
import { parse } from 'valibot';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import type { Objeto } from '../../kit/objeto';
import { FalhaDaLoja } from '../../porta/resultado';
import type { DiaDeCobranca, EntradaDoRecebimento, FichaDeCobranca } from './contrato';
import { criarGavetaDaCobranca } from './guardados';
import { cobrancaNuvem } from './porta';
import { parcelasDaFicha } from './somas';

/** An instalment, and the most cash that one collector may hold. */
const PARCELA = 100;
/**
 * Cash may reach the limit but not pass it: five instalments of 100 make 500 and are booked, a
 * sixth is refused.
 */
const LIMITE = 500;
const CLIENTES = ['ana', 'bia', 'caio'];

export const recusa = (reason: string, status = 409) => new FalhaDaLoja(reason, status, reason);
const reais = (valor: number) => `${valor}.00`;

/**
 * A booked receipt. `corpo` is the request without its `operationId`, as JSON text, and serves to
 * tell a repeated request from a different one under the same id.
 */
interface Recibo {
  operationId: unknown;
  de: string;
  dayId: unknown;
  titulos: unknown[];
  forma: unknown;
  total: number;
  corpo: string;
}

/**
 * The store's side of the collectors' contract, for the port's tests: three customers with three late instalments
 * each. `sabeDaHora`: it knows the field `capturedAt`; an older one refuses it.
 */
export const criarLojaDeTeste = (sabeDaHora = true) => {
  const recibos: Recibo[] = [];
  const noBalcao: unknown[] = [];
  const dias: { dayId: string; de: string; date: unknown; aberto: boolean }[] = [];
  // An instalment counts as paid through either list, so a counter payment blocks a collector's
  // receipt for it just as an earlier receipt does.
  const pago = (titulo: unknown) => noBalcao.includes(titulo) || recibos.some(r => r.titulos.includes(titulo));
  const soma = (quais: (r: Recibo) => boolean) => recibos.filter(quais).reduce((s, r) => s + r.total, 0);
  const dinheiroDe = (de: string) => soma(r => r.de === de && r.forma === 'CASH');

  // Books a receipt or throws the refusal. The id is looked up before the other checks: a repeat
  // gets the first booking back even if the day has been closed since, and its own instalments do
  // not make it fail as already paid. Nothing is pushed until the checks have passed, so a refusal
  // leaves the store unchanged.
  const receber = (de: string, { operationId, ...dados }: Objeto) => {
    // The comparison is by text, so the same fields in another order would count as another
    // request and end in `COMMAND_CONFLICT`.
    const corpo = JSON.stringify(dados);
    const antes = recibos.find(r => r.operationId === operationId);
    if (antes && antes.corpo !== corpo) throw recusa('COMMAND_CONFLICT');
    if (antes) return antes;
    if (dados.capturedAt && !sabeDaHora) throw recusa('FIELD_INVALID', 400);
    const titulos = Array.isArray(dados.lines) ? dados.lines.map(l => l.titleId) : [];
    const total = titulos.length * PARCELA;
    if (!dias.some(d => d.dayId === dados.dayId && d.de === de && d.aberto)) throw recusa('DAY_NOT_OPEN');
    if (titulos.some(pago)) throw recusa('TITLE_NOT_OPEN');
    const forma = Array.isArray(dados.tenders) ? dados.tenders[0].method : null;
    // The new total is added before comparing: with 400 in hand, two more instalments give 600 and
    // are refused, while one gives exactly 500 and passes. Payments that are not cash skip this
    // check.
    if (forma === 'CASH' && dinheiroDe(de) + total > LIMITE) throw recusa('CASH_LIMIT_REACHED');
    const recibo = { operationId, de, dayId: dados.dayId, titulos, forma, total, corpo };
    recibos.push(recibo);
    return recibo;
  };

  // A collector has at most one open day. Days are never removed from the list, so its length
  // gives an id that no earlier day has.
  const abrirDia = (de: string, date: unknown) => {
    if (dias.some(d => d.de === de && d.aberto)) throw recusa('DAY_ALREADY_OPEN');
    dias.push({ dayId: `dia-${dias.length + 1}`, de, date, aberto: true });
  };

  // Only the collector's own open day can be closed, so closing it twice throws `DAY_NOT_OPEN`.
  // The cash in hand stays as it was, because `dinheiroDe` also sums receipts of closed days.
  const fechar = (de: string, dayId: string) => {
    const dia = dias.find(d => d.dayId === dayId && d.de === de && d.aberto);
    if (!dia) throw recusa('DAY_NOT_OPEN');
    dia.aberto = false;
  };

  // Lists what is still owed. The numbers are given before the paid ones are filtered out: once
  // `ana-1` is paid, `ana-2` and `ana-3` keep their ids and `open` is `200.00`.
  const ficha = (cliente: string) => {
    const installments = [1, 2, 3]
      .map(n => ({ titleId: `${cliente}-${n}`, number: n, count: 3, dueDate: '2026-03-01', daysLate: 8 }))
      .filter(i => !pago(i.titleId))
      .map(i => ({ ...i, open: reais(PARCELA) }));
    const open = reais(installments.length * PARCELA);
    return { name: cliente, address: {}, receivables: { open, purchases: [{ installments }] } };
  };

  return {
    recibos,
    dinheiroDe,
    /** Somebody at the store takes the customer's oldest instalment. */
    pagarNoBalcao: (cliente: string) =>
      noBalcao.push(ficha(cliente).receivables.purchases[0]?.installments[0]?.titleId),
    /** What a route answers to a collector; throws its refusals. */
    atender(de: string, rota: string, corpo: Objeto): unknown {
      // `/v1/collections/me/days/dia-1/close` splits into `days`, `dia-1` and `close`. The query
      // is cut off first, so that it cannot stick to the last part.
      const [caminho = '', busca = ''] = rota.replace('/v1/collections/me/', '').split('?');
      const [qual, id = '', acao] = caminho.split('/');
      const today = new URLSearchParams(busca).get('today');
      if (qual === 'customers') return ficha(id);
      if (qual === 'portfolio') {
        const items = CLIENTES.map(c => ({
          customerId: c,
          fiscalEstablishmentId: 'fe',
          name: c,
          open: ficha(c).receivables.open,
        }));
        return { collector: { userId: de, displayName: de }, today, items, totals: {} };
      }
      if (qual === 'receipts') {
        const { total } = receber(de, corpo);
        return { number: `COB-${recibos.length}`, total: reais(total) };
      }
      // Must come before the test for `days`, or a request to close a day would open one. A route
      // that matches none of these branches gets the collector's open days.
      if (acao === 'close') return fechar(de, id);
      if (qual === 'days') return abrirDia(de, corpo.today);
      return {
        open: dias
          .filter(d => d.de === de && d.aberto)
          .map(d => {
            // Inside this callback `de` is the sum for one form of payment and hides the
            // collector's id, which the filter above still uses.
            const de = (forma: string) => reais(soma(r => r.dayId === d.dayId && r.forma === forma));
            return { ...d, fiscalEstablishmentId: 'fe', totals: { cash: de('CASH'), pix: de('PIX') } };
          }),
        cashInHands: reais(dinheiroDe(de)),
        cashLimit: reais(LIMITE),
      };
    },
  };
};
export type LojaDeTeste = ReturnType<typeof criarLojaDeTeste>;

// ---- the phone ----

/**
 * The room in the phone's storage. `copias`: full until the copies of sheets are deleted. `nenhum`: only records that
 * are there can be changed.
 */
export type Espaco = 'livre' | 'copias' | 'nenhum';

export const criarArmazem = (espaco: () => Espaco) => {
  const armazem = armazemDeTeste((chave, valor) => {
    // The key about to be written counts too. While the room is `copias`, a sheet is therefore
    // never accepted, and other records are accepted only once no sheet is left.
    const copias = [chave, ...Object.keys(armazem)].some(c => c.includes('-ficha-'));
    // With `nenhum`, a new key still gets in if its value has at most 100 characters; longer
    // values fit only under a key that exists.
    return { livre: true, copias: !copias, nenhum: chave in armazem || valor.length <= 100 }[espaco()];
  });
  return armazem;
};

/** What the screen hands over for the first instalments of a customer's sheet. */
export const receberDe = (
  dia: DiaDeCobranca,
  cliente: string,
  ficha: FichaDeCobranca,
  quantas: number,
): EntradaDoRecebimento => {
  const parcelas = parcelasDaFicha(ficha).slice(0, quantas);
  // Counts the instalments really taken: asking for four when three are open gives `300.00`, which
  // agrees with the lines.
  const amount = `${parcelas.length * 100}.00`;
  return {
    dayId: dia.open[0]?.dayId ?? '',
    customerId: cliente,
    customerName: cliente,
    fiscalEstablishmentId: 'fe',
    today: '2026-03-09',
    lines: parcelas.map(p => ({ ...p, reference: null, amount: p.open, fees: '0.00' })),
    method: 'CASH',
    amount,
    tendered: null,
    reference: null,
    openBefore: ficha.receivables.open,
    geo: null,
  };
};

interface Telefone {
  agora(): Date;
  /** Who is in now, how their requests travel, and by which link. */
  entrar(): { login: string; pedir(rota: string, corpo?: Objeto): Promise<unknown>; namespace?: string };
  espera(ms: number): Promise<void>;
  /**
   * The optional members stand for coordination between windows. Left out, the work runs at once,
   * as if this window were the only one; tests with several windows have to supply them.
   */
  sozinho?<T>(nome: string, fazer: () => Promise<T>): Promise<T>;
  seNinguem?(nome: string, fazer: () => void): Promise<void>;
  houveSilencio?(): boolean;
}

/** A window of the app, which has only the storage in common with the next one. */
export const portaDeTeste = ({
  agora,
  entrar,
  espera,
  sozinho = (_, fazer) => fazer(),
  seNinguem = async (_, fazer) => fazer(),
  houveSilencio = () => false,
}: Telefone) =>
  cobrancaNuvem(
    {
      agora,
      pessoaLida: () => ({ pessoa: { nome: '', perfil: '', loja: 'Loja', unidade: '', modulos: [] }, cnpj: 'fe' }),
      cnpj: async () => 'fe',
    },
    async () => {
      // `entrar` is asked on each call of this function, so a test can change the login, the link
      // or the network while the window lives on.
      const { login, pedir, namespace = 'loja' } = entrar();
      return {
        login,
        namespace,
        // Readings are checked against the port's schema, and a mismatch throws. Answers to
        // `chamar` are only cast, so a wrong shape there goes unnoticed at this point.
        ler: async (rota, esquema) => parse(esquema, await pedir(rota)),
        chamar: async <T>(_: 'POST', rota: string, corpo?: Objeto) => (await pedir(rota, corpo)) as T,
      };
    },
    { gaveta: criarGavetaDaCobranca(), espera, sozinho, seNinguem, houveSilencio },
  );
