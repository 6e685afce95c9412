import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import type { Dia } from '../../kit/dia';
import { semEsperarMuito } from '../../kit/espera';
import { criarRascunho, doAparelho } from '../../kit/rascunho';
import { criarComoVisto } from '../../porta/como-visto';
import type { RecebiveisDoCliente } from '../../porta/recebiveis';
import { dadosDe, type ResultadoDaPorta } from '../../porta/resultado';
import { aindaACaminho, criarSemRepetir } from '../../porta/sem-repetir';
import { abertoNa, encargosNa, entradaDaBaixa } from './baixa';
import { parcelasDe } from './conta';
import type { PortaDoCrediario } from './contrato';

const itemDoRecibo = v.object({
  titleId: v.string(),
  /** As "3/10". */
  ref: v.string(),
  principal: v.number(),
  encargos: v.number(),
  juros: v.number(),
  multa: v.number(),
  quita: v.boolean(),
  resta: v.number(),
  restaDeEncargos: v.fallback(v.number(), 0),
});
/** One tap on "Receber", and all that its receipt needs. It names nobody, for the device may keep it. */
const pagamento = v.object({
  customerId: v.string(),
  itens: v.array(itemDoRecibo),
  methodId: v.string(),
  /** Its name. */
  forma: v.string(),
  /** When it was sent. */
  quando: v.string(),
});
const rascunho = v.object({ pagamentos: v.array(pagamento) });
export type ItemDoRecibo = v.InferOutput<typeof itemDoRecibo>;
export type Pagamento = v.InferOutput<typeof pagamento>;
export type NovoPagamento = Omit<Pagamento, 'quando'>;

export interface Recebido {
  pagamento: Pagamento;
  /**
   * The store's id of it, empty where it tells none. Null when no answer came: the instalments have fallen by as
   * much, but another counter may have received that.
   */
  settlementId: string | null;
  /** What the customer owes after it; null when the store doesn't tell in time. */
  depois: RecebiveisDoCliente | null;
}

interface Contexto extends Pick<ContextoDoControle, 'casca' | 'opcoes' | 'agora' | 'ateOFim'> {
  porta: Pick<PortaDoCrediario, 'parcelas' | 'receber'>;
  hoje(): Dia;
}

/** The instalments have fallen by what it pays, or by more: the store doesn't tell by whose payment. */
const podeTerEntrado = ({ itens }: Pagamento, agora: RecebiveisDoCliente) =>
  itens.some(i => i.principal > 0)
    ? itens.every(i => abertoNa(agora, i.titleId) <= i.resta)
    : // Charges grow with the days: tomorrow a payment of them alone cannot be told any more.
      itens.every(i => encargosNa(agora, i.titleId) <= i.restaDeEncargos);

/**
 * The store settles a payment each time it comes. One whose answer got lost is looked for among the customer's
 * instalments before anything more is sent for them, also when the page was thrown away meanwhile.
 */
export const criarPagamentos = ({ porta, hoje, ...ctx }: Contexto) => {
  const semRepetir = criarSemRepetir<Recebido>();
  const comoVisto = criarComoVisto();
  /** What is kept here is theirs: an answer after their login is told at the next one. */
  const guardados = criarRascunho(ctx, 'crediario', guardado => v.parse(rascunho, guardado), doAparelho);
  const lerGuardados = () => guardados.ler()?.pagamentos ?? [];
  let memoria: Map<string, Pagamento> | null = null;
  /** By customer: sent, and nobody knows whether it was made. */
  const duvidas = () => {
    memoria ??= new Map(lerGuardados().map(p => [p.customerId, p]));
    return memoria;
  };

  const lembrar = (customerId: string, p: Pagamento | undefined) => {
    if (p) duvidas().set(customerId, p);
    else duvidas().delete(customerId);
    // Another window may have some of its own.
    const pagamentos = [...lerGuardados().filter(o => o.customerId !== customerId), ...(p ? [p] : [])];
    guardados.guardar(pagamentos.length ? { pagamentos } : null);
  };

  const aCaminhoMs = (p: Pagamento) => aindaACaminho(Date.parse(p.quando), ctx.agora());

  const enviar = async (novo: NovoPagamento): Promise<ResultadoDaPorta<Recebido>> => {
    const p = { ...novo, quando: ctx.agora().toISOString() };
    const { customerId } = p;
    const antes = duvidas().get(customerId);
    lembrar(customerId, p);
    const feito = await porta.receber(entradaDaBaixa(p.itens, hoje(), p.methodId));
    if (!feito.ok) {
      // Refused, it leaves open what was open before.
      if (!feito.talvezFeita) lembrar(customerId, antes);
      return feito;
    }
    const settlementId = feito.data.items?.[0]?.settlements?.at(-1)?.settlementId ?? '';
    const depois = await semEsperarMuito(porta.parcelas(customerId, hoje()));
    return { ok: true, data: { pagamento: p, settlementId, depois: depois?.ok ? depois.data : null } };
  };

  /** `vista` is what the person goes by; `mudou` shows them what has taken its place. */
  const pagar = async (p: NovoPagamento, vista: RecebiveisDoCliente, mudou: (agora: RecebiveisDoCliente) => string) => {
    const { customerId, itens } = p;
    const reler = () => porta.parcelas(customerId, hoje());
    const conferir = async () => {
      const pagamento = duvidas().get(customerId);
      if (!pagamento) return null;
      const depois = dadosDe(await reler());
      return podeTerEntrado(pagamento, depois) ? { pagamento, settlementId: null, depois } : null;
    };
    const antes = duvidas().get(customerId);
    const recebimento = semRepetir({
      assunto: customerId,
      deAntes: antes ? { conferir, aCaminhoMs: aCaminhoMs(antes) } : null,
      conferir,
      enviar: () =>
        comoVisto({
          // An earlier try has been looked for: whatever changed is not its doing.
          assunto: null,
          vista,
          base: l => parcelasDe(l).filter(({ titleId }) => itens.some(i => i.titleId === titleId)),
          reler,
          mudou,
          enviar: () => enviar(p),
        }),
    });
    // The customer has paid, though the instalments may still be being compared.
    const r = await ctx.ateOFim(recebimento);
    if (r.ok) lembrar(customerId, undefined);
    return r;
  };

  return {
    pagar,
    /** The payment of this customer that had no answer, once their instalments have fallen by as much. */
    achado: (customerId: string, depois: RecebiveisDoCliente): Recebido | null => {
      const pagamento = duvidas().get(customerId);
      if (!pagamento || !podeTerEntrado(pagamento, depois)) return null;
      lembrar(customerId, undefined);
      return { pagamento, settlementId: null, depois };
    },
    /** Nobody will ever know more of it. */
    abandonar: (p: Pagamento) => lembrar(p.customerId, undefined),
    emDuvida: (): Pagamento[] => [...duvidas().values()],
    aCaminho: (p: Pagamento) => aCaminhoMs(p) > 0,
  };
};
