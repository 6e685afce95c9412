import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { type Dia, diaBR, diaLocal } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { saindoDoApp } from '../../kit/em-curso';
import { criarRascunho, doAparelho } from '../../kit/rascunho';
import { reais } from '../../kit/visoes';
import { criarComoVisto } from '../../porta/como-visto';
import { dia } from '../../porta/esquemas';
import { digital } from '../../porta/recibos';
import { comoResultado, type ResultadoDaPorta } from '../../porta/resultado';
import { aindaACaminho, criarSemRepetir } from '../../porta/sem-repetir';
import {
  type BaixaDeConta,
  type ConsultaDeContas,
  type NovaContaAPagar,
  OUTRO_PAGAMENTO,
  type PortaDasContas,
  recusarBaixa,
  type TituloAPagar,
} from './contrato';
import { type BaixaNaHora, parteAberta } from './regras';

/** A payment that got no answer. `em`: when it was sent, in milliseconds. */
const pagamento = v.object({ em: v.number(), assunto: v.string() });
/** A new bill whose posting got no answer. What is kept is enough to find it at the store, but names nobody. */
const lancamento = v.object({
  em: v.number(),
  vence: dia,
  valor: v.string(),
  parcelas: v.number(),
  /** A fingerprint of the payee and the text. */
  quem: v.string(),
  /** A fingerprint of all that was posted. */
  tudo: v.string(),
  /** The store lists paid bills by the day of payment: if this one is paid, it is found under this day. */
  pagaEm: dia,
  /** It was to be paid right after it was posted. */
  aPagar: v.optional(v.boolean(), false),
  /** Ids of bills just like this one that the store had before it was posted. */
  antes: v.array(v.string()),
});
type Lancamento = v.InferOutput<typeof lancamento>;
const guardado = v.object({
  tentadas: v.array(pagamento),
  lancamento: v.nullable(lancamento),
});
/** After a day a write without an answer is forgotten: a person who sends the same then means another bill. */
const LEMBRAR_MS = 24 * 60 * 60_000;

type Contexto = Pick<ContextoDoControle, 'casca' | 'opcoes' | 'agora'> & {
  porta: PortaDasContas;
};

/**
 * A write that the store has done. `confirmada` is false when no answer came and only the store's bills show it: they
 * don't say who did it, so it may have been somebody else.
 */
interface Feita {
  confirmada: boolean;
}
export interface ContaPaga extends Feita {
  baixa: BaixaDeConta;
}
export interface ContaLancada extends Feita {
  /** What became of the payment that was to go with the new bill; null when there was none. */
  paga: ResultadoDaPorta<ContaPaga> | null;
}

/** The store has the posting that got no answer, and this one may be another bill. */
export const OUTRA_LANCADA = 'POSTED_BEFORE';
/** A payment of this bill got no answer, and what is owed on it has changed since. */
export const TALVEZ_PAGA = 'PAID_SINCE';

const digitalDe = (nome: string, texto: string) => digital(JSON.stringify([nome, texto]));

/**
 * Posts and pays each bill once, although the store would do a repeat again: after a try without an answer the store's
 * bills are searched for it first. The result tells of the try that the store has done, which may be an earlier one.
 */
export const criarEscritas = ({ casca, opcoes, agora, porta }: Contexto) => {
  const lancarUmaVez = criarSemRepetir<Feita & { contas: TituloAPagar[]; como: Lancamento }>();
  const pagarUmaVez = criarSemRepetir<ContaPaga>();
  const comoVista = criarComoVisto();
  /** The writes without an answer, kept on the device: the person may close the app before one has come. */
  const rascunho = criarRascunho({ casca, opcoes }, 'contas', dados => v.parse(guardado, dados), doAparelho);
  const lerGuardado = () => {
    const { tentadas = [], lancamento = null } = rascunho.ler() ?? {};
    const lembrada = ({ em }: { em: number }) => Math.abs(agora().getTime() - em) < LEMBRAR_MS;
    return { tentadas: tentadas.filter(lembrada), lancamento: lancamento && lembrada(lancamento) ? lancamento : null };
  };
  const guardar = (mudanca: Partial<ReturnType<typeof lerGuardado>>) => {
    const tudo = { ...lerGuardado(), ...mudanca };
    rascunho.guardar(tudo.tentadas.length || tudo.lancamento ? tudo : null);
  };
  /** Forgets what has been answered, unless the person does not see the answer any more and may do the same again. */
  const esquecer: typeof guardar = mudanca => {
    if (!saindoDoApp(casca)) guardar(mudanca);
  };

  /** Fails when no bill of the list matches, but the store has cut the list: the bill may be in the rest. */
  const procurar = async (consulta: ConsultaDeContas, qual: (t: TituloAPagar) => boolean) => {
    const { items, truncated } = await porta.lista(consulta);
    const achadas = items.filter(qual);
    if (!achadas.length && truncated) throw new Error('lista cortada');
    return achadas;
  };
  const abertas = (vencem: Dia, qual: (t: TituloAPagar) => boolean) =>
    procurar({ today: diaLocal(agora()), status: 'OPEN_ALL', from: vencem, to: vencem }, qual);
  const pagas = (em: Dia, qual: (t: TituloAPagar) => boolean) =>
    procurar({ today: diaLocal(agora()), status: 'SETTLED', paidFrom: em, paidTo: em }, qual);

  /** `vista` is the bill as the person sees it. */
  const pagar = async (vista: TituloAPagar, baixa: BaixaDeConta): Promise<ResultadoDaPorta<ContaPaga>> => {
    const { titleId, dueDate, balance, settlements } = vista;
    const { tentadas } = lerGuardado();
    const deOutroSaldo = ({ assunto }: { assunto: string }) =>
      assunto.startsWith(`${titleId} `) && assunto !== parteAberta(vista);
    if (tentadas.some(deOutroSaldo)) {
      esquecer({ tentadas: tentadas.filter(t => !deOutroSaldo(t)) });
      const motivo =
        'Um pagamento desta conta ficou sem resposta, e o saldo mudou desde então: confira. Para pagar mais, toque de novo.';
      return { ok: false, codigo: TALVEZ_PAGA, motivo };
    }
    const eEla = (t: TituloAPagar) => t.titleId === titleId;
    let conta = vista;
    const reler = async () => {
      // A bill that was moved to another due day, or paid on another day, is not found here. Then the payment is sent
      // all the same, and the store decides whether to take it.
      conta = (await abertas(dueDate, eEla))[0] ?? (await pagas(baixa.date, eEla))[0] ?? vista;
      return conta;
    };
    const assunto = parteAberta(vista);
    const outras = () => lerGuardado().tentadas.filter(t => t.assunto !== assunto);
    const tentada = lerGuardado().tentadas.find(t => t.assunto === assunto);
    const conferir = async () => {
      const novas = (await reler()).settlements.slice(settlements.length);
      return novas.some(b => mesmaBaixa(b, baixa)) ? { baixa, confirmada: false } : null;
    };
    const r = await pagarUmaVez({
      assunto,
      deAntes: tentada ? { conferir, aCaminhoMs: aindaACaminho(tentada.em, agora()) } : null,
      conferir,
      enviar: () =>
        comoVista({
          // Null: the balance is always compared. An earlier try was looked for already, so a change is not its doing.
          assunto: null,
          vista,
          base: t => centavos(t.balance),
          reler: () => comoResultado(reler()),
          // The person never reads this: the last line of `pagar` refuses with the new balance.
          mudou: () => OUTRO_PAGAMENTO,
          enviar: async () => {
            guardar({ tentadas: [...outras(), { assunto, em: agora().getTime() }] });
            const r = await porta.pagar(titleId, baixa, balance);
            return r.ok ? { ok: true, data: { baixa, confirmada: true } } : r;
          },
        }),
    });
    if (r.ok || !r.talvezFeita) esquecer({ tentadas: outras() });
    if (r.ok || centavos(conta.balance) === centavos(balance)) return r;
    // Somebody else has paid. Tell the person what is left: they decide whether to pay that.
    return recusarBaixa(centavos(conta.balance) ? OUTRO_PAGAMENTO : 'TITLE_CLOSED', conta.balance);
  };

  /** The bills at the store that may be the first instalment of this posting. */
  const acharLancada = async ({ vence, valor, parcelas, quem, pagaEm, antes }: Lancamento) => {
    const parecida = (t: TituloAPagar) =>
      t.dueDate === vence && t.group.count === parcelas && centavos(t.amount) === centavos(valor);
    const parecidas = (await Promise.all([abertas(vence, parecida), pagas(pagaEm, parecida)])).flat();
    const quais = await Promise.all(parecidas.map(t => digitalDe(t.counterparty.name, t.description)));
    return parecidas.filter((t, i) => quais[i] === quem && !antes.includes(t.titleId));
  };

  /** The form whose posting was sent last. */
  let folhaDaUltima: object | null = null;

  /**
   * Posts a new bill; with `naHora` it is settled at once. `folha` is the form in which it was typed: sent again from
   * there it is the same bill, but typed into another one it may be one more.
   */
  const lancar = async (
    conta: NovaContaAPagar,
    naHora: BaixaNaHora | null,
    folha: object,
  ): Promise<ResultadoDaPorta<ContaLancada>> => {
    const { description, counterparty, installments, issueDate, ...resto } = conta;
    const [{ dueDate, amount }] = installments;
    const esta = {
      vence: dueDate,
      valor: amount,
      parcelas: installments.length,
      quem: await digitalDe(counterparty.name, description),
      tudo: await digital(JSON.stringify([counterparty, description, installments, resto])),
      pagaEm: naHora?.date ?? issueDate,
      aPagar: naHora !== null,
      antes: [],
    };
    const conferir = (como: Lancamento) => async () => {
      const contas = await acharLancada(como);
      return contas.length ? { contas, como, confirmada: false } : null;
    };
    const { lancamento } = lerGuardado();
    /** The posting that was sent last; null while none was. */
    let enviada: Lancamento | null = null;
    const r = await lancarUmaVez({
      assunto: 'lancar',
      deAntes: lancamento && { conferir: conferir(lancamento), aCaminhoMs: aindaACaminho(lancamento.em, agora()) },
      enviar: async () => {
        const envio = { ...esta, em: agora().getTime() };
        const iguais = await comoResultado(acharLancada(envio));
        if (!iguais.ok) return { ok: false, motivo: iguais.motivo };
        enviada = { ...envio, antes: iguais.data.map(t => t.titleId) };
        guardar({ lancamento: enviada });
        folhaDaUltima = folha;
        const r = await porta.lancar(conta);
        return r.ok ? { ok: true, data: { contas: r.data, como: envio, confirmada: true } } : r;
      },
      conferir: async () => enviada && conferir(enviada)(),
    });
    if (!r.ok) {
      if (!r.talvezFeita) esquecer({ lancamento: null });
      return r;
    }
    const { contas, como, confirmada } = r.data;
    const [criada] = contas;
    const jaPaga = criada?.status === 'SETTLED';
    // An earlier page may have been cut off before it paid the bill: this form goes on with that.
    const faltaPagar = naHora && como.aPagar && !jaPaga;
    if (criada && (como.tudo !== esta.tudo || (folhaDaUltima !== folha && !faltaPagar))) {
      esquecer({ lancamento: null });
      return { ok: false, codigo: OUTRA_LANCADA, motivo: fraseDaOutra(criada) };
    }
    const baixa = naHora && criada && { ...naHora, principal: criada.amount, interest: '0', discount: '0', note: null };
    const paga = baixa && (jaPaga ? ({ ok: true, data: { baixa, confirmada } } as const) : await pagar(criada, baixa));
    // Forget the posting only after the payment: if the page or the login ends in between, the next try has to find the
    // bill, and pays it.
    if (paga?.ok !== false || paga.codigo !== 'SESSION_EXPIRED') esquecer({ lancamento: null });
    return { ok: true, data: { confirmada, paga: paga ?? null } };
  };

  return { lancar, pagar };
};

const fraseDaOutra = ({ counterparty, group: { count }, amount, dueDate }: TituloAPagar) => {
  const quanto = count > 1 ? `${count} parcelas de ${reais(amount)}, a primeira em` : `${reais(amount)}, vence`;
  return `A conta mandada antes está na loja: ${counterparty.name}, ${quanto} ${diaBR(dueDate)}. Esta não foi lançada: toque de novo para lançar também. A outra se cancela na Dervona.`;
};

/** Whether the store's payment `b` is this one. An amount that the store leaves out is not compared. */
const mesmaBaixa = (b: TituloAPagar['settlements'][number], baixa: BaixaDeConta) =>
  b.date === baixa.date &&
  (['principal', 'interest', 'discount'] as const).every(c => centavos(b[c] ?? baixa[c]) === centavos(baixa[c]));
