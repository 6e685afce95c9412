import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { type Dia, diaLocal } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import { criarRascunho, doAparelho } from '../../kit/rascunho';
import { criarComoVisto } from '../../porta/como-visto';
import { PRAZO_DE_ESCRITA_MS } from '../../porta/prazo';
import { digital } from '../../porta/recibos';
import { comoResultado, type ResultadoDaPorta } from '../../porta/resultado';
import { criarSemRepetir } from '../../porta/sem-repetir';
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

const tentada = v.object({
  assunto: v.string(),
  /** An instant, in milliseconds. */
  em: v.number(),
  /** Of a posting: bills just like it that the store had before. */
  antes: v.array(v.string()),
});
const guardado = v.object({ tentadas: v.array(tentada) });
const ENTRE_PERGUNTAS_MS = 3000;
/** Who posts the same bill another day means another one. */
const LEMBRAR_MS = 24 * 60 * 60_000;

type Contexto = Pick<ContextoDoControle, 'estado' | 'opcoes' | 'agora'> & {
  porta: PortaDasContas;
};

/**
 * What the store has of a write. Without an answer only its bills tell, and they don't say by whom: where
 * `confirmada` is false somebody else may have done the same.
 */
interface Feita {
  confirmada: boolean;
}
export interface ContaPaga extends Feita {
  baixa: BaixaDeConta;
}
export interface ContaLancada extends Feita {
  /** What became of the payment that was to go with it. */
  paga: ResultadoDaPorta<ContaPaga> | null;
}

/**
 * Bills are posted and paid once, although the store would do a repeat again: what may have been done is looked
 * for among its bills first. Answers are those of the try that was done, which may be an earlier one.
 */
export const criarEscritas = ({ estado, opcoes, agora, porta }: Contexto) => {
  const lancarUmaVez = criarSemRepetir<Feita & { contas: TituloAPagar[] }>();
  const pagarUmaVez = criarSemRepetir<ContaPaga>();
  const comoVista = criarComoVisto();
  /** The app was opened by then. */
  const desde = agora().getTime();
  /** Writes of unknown fate, for whoever closes the app in the middle of one. */
  const rascunho = criarRascunho({ estado, opcoes }, 'contas', dados => v.parse(guardado, dados), doAparelho);
  const lerTentadas = () =>
    (rascunho.ler()?.tentadas ?? []).filter(t => Math.abs(agora().getTime() - t.em) < LEMBRAR_MS);
  const lembrar = (assunto: string, antes: string[] | null) => {
    const tentadas = lerTentadas().filter(t => t.assunto !== assunto);
    if (antes) tentadas.push({ assunto, em: agora().getTime(), antes });
    rascunho.guardar(tentadas.length ? { tentadas } : null);
  };

  const tentadaAntes = (assunto: string) => lerTentadas().find(t => t.assunto === assunto);

  /** What the store shows of it. Sent by an app that was closed then, a slow store may still be at it. */
  const acompanhar = async <T>(tentada: ReturnType<typeof tentadaAntes>, achar: () => Promise<T | null>) => {
    const deAntes = tentada && tentada.em < desde ? tentada.em : Number.NEGATIVE_INFINITY;
    for (;;) {
      const achado = await achar();
      if (achado || Math.abs(agora().getTime() - deAntes) >= PRAZO_DE_ESCRITA_MS) return achado;
      await espera(ENTRE_PERGUNTAS_MS);
    }
  };

  /** Fails when the store has none to show and more than it shows. */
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
    const esta = (t: TituloAPagar) => t.titleId === titleId;
    let conta = vista;
    const reler = async () => {
      // One that was moved to another day, or paid on one, is left to the store's own judgement.
      conta = (await abertas(dueDate, esta))[0] ?? (await pagas(baixa.date, esta))[0] ?? vista;
      return conta;
    };
    const assunto = parteAberta(vista);
    const tentada = tentadaAntes(assunto);
    lembrar(assunto, []);
    const r = await pagarUmaVez({
      assunto,
      jaTentada: tentada !== undefined,
      conferir: () =>
        acompanhar(tentada, async () => {
          const novas = (await reler()).settlements.slice(settlements.length);
          return novas.some(b => mesmaBaixa(b, baixa)) ? { baixa, confirmada: false } : null;
        }),
      enviar: () =>
        comoVista({
          // An earlier try has been looked for: whatever changed is not its doing.
          assunto: null,
          vista,
          base: t => centavos(t.balance),
          reler: () => comoResultado(reler()),
          // Told below, as after a request that got lost.
          mudou: () => OUTRO_PAGAMENTO,
          enviar: async () => {
            const r = await porta.pagar(titleId, baixa, balance);
            return r.ok ? { ok: true, data: { baixa, confirmada: true } } : r;
          },
        }),
    });
    if (r.ok || !r.talvezFeita) lembrar(assunto, null);
    if (r.ok || centavos(conta.balance) === centavos(balance)) return r;
    // Somebody else has paid. Whether to pay still is for the person to say, who sees what is left.
    return recusarBaixa(centavos(conta.balance) ? OUTRO_PAGAMENTO : 'TITLE_CLOSED', conta.balance);
  };

  /** With `naHora` the bill is settled at once. */
  const lancar = async (
    conta: NovaContaAPagar,
    naHora: BaixaNaHora | null,
  ): Promise<ResultadoDaPorta<ContaLancada>> => {
    const { description, counterparty, installments, issueDate } = conta;
    const [{ dueDate, amount }] = installments;
    const mesma = (t: TituloAPagar) =>
      t.dueDate === dueDate &&
      t.counterparty.name === counterparty.name &&
      t.description === description &&
      centavos(t.amount) === centavos(amount);
    const iguais = async () =>
      (await Promise.all([abertas(dueDate, mesma), pagas(naHora?.date ?? issueDate, mesma)])).flat();
    // The device keeps it, and so it names nobody.
    const assunto = await digital(JSON.stringify([counterparty.name, description, installments]));
    const tentada = tentadaAntes(assunto);
    const lerAntes = async () => tentada?.antes ?? (await iguais()).map(t => t.titleId);
    const vistas = await comoResultado(lerAntes());
    if (!vistas.ok) return { ok: false, motivo: vistas.motivo };
    const antes = vistas.data;
    lembrar(assunto, antes);
    const r = await lancarUmaVez({
      assunto,
      jaTentada: tentada !== undefined,
      enviar: async () => {
        const r = await porta.lancar(conta);
        return r.ok ? { ok: true, data: { contas: r.data, confirmada: true } } : r;
      },
      conferir: () =>
        acompanhar(tentada, async () => {
          const contas = (await iguais()).filter(t => !antes.includes(t.titleId));
          return contas.length ? { contas, confirmada: false } : null;
        }),
    });
    if (!r.ok) {
      if (!r.talvezFeita) lembrar(assunto, null);
      return r;
    }
    const { contas, confirmada } = r.data;
    const [criada] = contas;
    const baixa = naHora && criada && { ...naHora, principal: criada.amount, interest: '0', discount: '0', note: null };
    const jaPaga = criada?.status === 'SETTLED';
    const paga = baixa && (jaPaga ? ({ ok: true, data: { baixa, confirmada } } as const) : await pagar(criada, baixa));
    // Not before: if page or login end in between, the next one has to find it, and pays it.
    if (paga?.ok !== false || paga.codigo !== 'SESSION_EXPIRED') lembrar(assunto, null);
    return { ok: true, data: { confirmada, paga: paga ?? null } };
  };

  return { lancar, pagar };
};

/** As far as the store tells of a payment. */
const mesmaBaixa = (b: TituloAPagar['settlements'][number], baixa: BaixaDeConta) =>
  b.date === baixa.date &&
  (['principal', 'interest', 'discount'] as const).every(c => centavos(b[c] ?? baixa[c]) === centavos(baixa[c]));
