import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import type { Dia } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { saindoDoApp } from '../../kit/em-curso';
import { mudando } from '../../kit/em-dia';
import { criarRascunho, doAparelho } from '../../kit/rascunho';
import { criarComoVisto } from '../../porta/como-visto';
import type { RecebiveisDoCliente } from '../../porta/recebiveis';
import { dadosDe, type ResultadoDaPorta } from '../../porta/resultado';
import { aindaACaminho, criarSemRepetir } from '../../porta/sem-repetir';
import { abertoNa, encargosNa, entradaDaBaixa, somar } from './baixa';
import { parcelasDe } from './conta';
import type { PortaDoCrediario } from './contrato';

const itemDoRecibo = v.object({
  titleId: v.string(),
  /** The instalment's number, as "3/10". */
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
  /** The name of the payment method. */
  forma: v.string(),
  /** When the payment was sent. */
  quando: v.string(),
  /** The store's id of the payment, where its answer came only when the person had left. */
  settlementId: v.optional(v.string()),
});
const rascunho = v.object({ pagamentos: v.array(pagamento) });
export type ItemDoRecibo = v.InferOutput<typeof itemDoRecibo>;
export type Pagamento = v.InferOutput<typeof pagamento>;
export type NovoPagamento = Omit<Pagamento, 'quando'>;

export interface Recebido {
  pagamento: Pagamento;
  /**
   * The store's id of the payment, empty if it tells none. Null when no answer came: the instalments have fallen by as
   * much, but another counter may have received that.
   */
  settlementId: string | null;
  /** The principal that the customer still owes, in cents. */
  saldo: number;
}

interface Contexto extends Pick<ContextoDoControle, 'casca' | 'opcoes' | 'agora'> {
  porta: Pick<PortaDoCrediario, 'parcelas' | 'receber'>;
  hoje(): Dia;
}

/** An earlier payment. What stays open is as the store shows it: another counter may have received too. */
const recebidoAntes = (pagamento: Pagamento, agora: RecebiveisDoCliente): Recebido => ({
  pagamento: { ...pagamento, itens: pagamento.itens.map(i => ({ ...i, resta: abertoNa(agora, i.titleId) })) },
  settlementId: pagamento.settlementId ?? null,
  saldo: centavos(agora.open),
});

/**
 * Whether the payment may have been made: the instalments have fallen by its amount, or by more. The store doesn't
 * tell by whose payment.
 */
const podeTerEntrado = ({ itens, settlementId }: Pagamento, agora: RecebiveisDoCliente) => {
  if (settlementId !== undefined) return true;
  return itens.some(i => i.principal > 0)
    ? itens.every(i => abertoNa(agora, i.titleId) <= i.resta)
    : // The payment is of fine and interest alone. These grow every day: tomorrow it cannot be recognised any more.
      itens.every(i => encargosNa(agora, i.titleId) <= i.restaDeEncargos);
};

/**
 * The store settles a payment each time it comes. One whose answer got lost is looked for among the customer's
 * instalments before anything more is sent for them, also when the page was thrown away meanwhile.
 */
export const criarPagamentos = ({ porta, hoje, ...ctx }: Contexto) => {
  const semRepetir = criarSemRepetir<Recebido>();
  const comoVisto = criarComoVisto();
  /**
   * Half-done payments are kept on the device for this person: an answer that comes after their login is told at the
   * next one.
   */
  const guardados = criarRascunho(ctx, 'crediario', guardado => v.parse(rascunho, guardado), doAparelho);
  const lerGuardados = () => guardados.ler()?.pagamentos ?? [];
  /** The payments that were sent, and of which the person does not know whether they were made; by customer. */
  const duvidas = new Map(lerGuardados().map(p => [p.customerId, p]));

  const lembrar = (customerId: string, p: Pagamento | undefined) => {
    if (p) duvidas.set(customerId, p);
    else duvidas.delete(customerId);
    // The person is told at their next login what became of this payment.
    if (!p && saindoDoApp(ctx.casca)) return;
    // Read the stored payments again: another window may have added its own.
    const pagamentos = [...lerGuardados().filter(o => o.customerId !== customerId), ...(p ? [p] : [])];
    guardados.guardar(pagamentos.length ? { pagamentos } : null);
  };

  const aCaminhoMs = (p: Pagamento) => aindaACaminho(Date.parse(p.quando), ctx.agora());

  /** `devia`: what the customer owes before the payment. A reading after it might still show the same. */
  const enviar = async (novo: NovoPagamento, devia: RecebiveisDoCliente): Promise<ResultadoDaPorta<Recebido>> => {
    const p = { ...novo, quando: ctx.agora().toISOString() };
    const { customerId } = p;
    const duvida = duvidas.get(customerId);
    lembrar(customerId, p);
    const feito = await mudando('clientes', porta.receber(entradaDaBaixa(p.itens, hoje(), p.methodId)));
    if (!feito.ok) {
      // This payment was refused, but an earlier one without an answer is still in doubt.
      if (!feito.talvezFeita) lembrar(customerId, duvida);
      return feito;
    }
    const settlementId = feito.data.items?.[0]?.settlements?.at(-1)?.settlementId ?? '';
    // The next login tells the person that the store has confirmed it.
    if (saindoDoApp(ctx.casca)) lembrar(customerId, { ...p, settlementId });
    const saldo = centavos(devia.open) - somar(p.itens, i => i.principal);
    return { ok: true, data: { pagamento: p, settlementId, saldo } };
  };

  /** `vista`: the instalments as the person sees them. If they have changed, `mudou` shows the new ones. */
  const pagar = async (p: NovoPagamento, vista: RecebiveisDoCliente, mudou: (agora: RecebiveisDoCliente) => string) => {
    const { customerId, itens } = p;
    const reler = () => porta.parcelas(customerId, hoje());
    const conferir = async () => {
      const pagamento = duvidas.get(customerId);
      if (!pagamento) return null;
      const agora = dadosDe(await reler());
      return podeTerEntrado(pagamento, agora) ? recebidoAntes(pagamento, agora) : null;
    };
    const antes = duvidas.get(customerId);
    /** The last reading before the payment: other purchases may have been paid while the screen was open. */
    let devia = vista;
    const r = await semRepetir({
      assunto: customerId,
      deAntes: antes ? { conferir, aCaminhoMs: aCaminhoMs(antes) } : null,
      conferir,
      enviar: () =>
        comoVisto({
          // Null: always compare. An earlier try was looked for already, so a change is not its doing.
          assunto: null,
          vista,
          base: l => parcelasDe(l).filter(({ titleId }) => itens.some(i => i.titleId === titleId)),
          reler: async () => {
            const r = await reler();
            if (r.ok) devia = r.data;
            return r;
          },
          mudou,
          enviar: () => enviar(p, devia),
        }),
    });
    // Refused, after an earlier try had its time: none of the two can come any more.
    if (r.ok || !r.talvezFeita) lembrar(customerId, undefined);
    return r;
  };

  return {
    pagar,
    /** The payment of this customer whose answer the person has not seen, once it may have been made. */
    achado: (customerId: string, agora: RecebiveisDoCliente): Recebido | null => {
      const pagamento = duvidas.get(customerId);
      if (!pagamento || !podeTerEntrado(pagamento, agora)) return null;
      lembrar(customerId, undefined);
      return recebidoAntes(pagamento, agora);
    },
    /** Forgets a payment that the store does not show, and that cannot reach it any more. */
    abandonar: (p: Pagamento) => lembrar(p.customerId, undefined),
    emDuvida: (): Pagamento[] => [...duvidas.values()],
    aCaminho: (p: Pagamento) => aCaminhoMs(p) > 0,
  };
};
