import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import type { Dia } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import { criarRascunho, doAparelho } from '../../kit/rascunho';
import { PRAZO_DE_ESCRITA_MS } from '../../porta/prazo';
import type { RecebiveisDoCliente } from '../../porta/recebiveis';
import type { ResultadoDaPorta } from '../../porta/resultado';
import { criarSemRepetir } from '../../porta/sem-repetir';
import { entradaDaBaixa } from './baixa';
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
});
/** One tap on "Receber", and all that its receipt needs. It names nobody, for the device may keep it. */
const pagamento = v.object({
  customerId: v.string(),
  itens: v.array(itemDoRecibo),
  saldoCliente: v.number(),
  methodId: v.string(),
  /** Its name. */
  forma: v.string(),
  quando: v.string(),
});
const rascunho = v.object({ pagamentos: v.array(pagamento) });
export type ItemDoRecibo = v.InferOutput<typeof itemDoRecibo>;
export type Pagamento = v.InferOutput<typeof pagamento>;

export interface Recebido {
  pagamento: Pagamento;
  /** The store's id of it; null when only the instalments told that it was made. */
  settlementId: string | null;
}

interface Contexto extends Pick<ContextoDoControle, 'estado' | 'opcoes' | 'agora' | 'mesmaPessoa'> {
  porta: Pick<PortaDoCrediario, 'parcelas' | 'receber'>;
  hoje(): Dia;
}

const ENTRE_PERGUNTAS_MS = 3000;

/** Each instalment now has the principal that the payment left it; a settled one may be gone. */
const foiFeito = ({ itens }: Pagamento, { purchases }: RecebiveisDoCliente) => {
  const abertas = new Map(purchases.flatMap(c => c.installments).map(i => [i.titleId, centavos(i.open)]));
  // Charges leave the principal as it was: a payment of them alone cannot be told.
  return itens.some(i => i.principal > 0) && itens.every(i => (abertas.get(i.titleId) ?? 0) === i.resta);
};

/**
 * The store settles a payment each time it comes. One whose answer got lost is looked for among the customer's
 * instalments before anything more is sent for them, also when the page was thrown away meanwhile.
 */
export const criarPagamentos = ({ porta, hoje, ...ctx }: Contexto) => {
  const semRepetir = criarSemRepetir<Recebido>(ctx);
  const guardados = criarRascunho(ctx, 'crediario', guardado => v.parse(rascunho, guardado), doAparelho);
  const lerGuardados = () => guardados.ler()?.pagamentos ?? [];
  /** Sent by a page that did not live to hear the answer. */
  let deAntes: readonly Pagamento[] = [];
  let memoria: Map<string, Pagamento> | null = null;
  /** By customer: sent, and nobody knows whether it was made. */
  const duvidas = () => {
    if (!memoria) {
      deAntes = lerGuardados();
      memoria = new Map(deAntes.map(p => [p.customerId, p]));
    }
    return memoria;
  };
  let acabou = false;

  const lembrar = (customerId: string, p: Pagamento | undefined) => {
    if (acabou) return;
    if (p) duvidas().set(customerId, p);
    else duvidas().delete(customerId);
    // Another window may have some of its own.
    const pagamentos = [...lerGuardados().filter(o => o.customerId !== customerId), ...(p ? [p] : [])];
    guardados.guardar(pagamentos.length ? { pagamentos } : null);
  };

  /** Its page is gone, and the store may still be at it. By the distance: a clock may have been set back. */
  const aCaminho = (p: Pagamento) =>
    deAntes.includes(p) && Math.abs(ctx.agora().getTime() - Date.parse(p.quando)) < PRAZO_DE_ESCRITA_MS;

  const pagar = async (p: Pagamento): Promise<ResultadoDaPorta<Recebido>> => {
    const { customerId } = p;
    const r = await semRepetir({
      assunto: customerId,
      jaTentada: duvidas().has(customerId),
      conferir: async () => {
        const antes = duvidas().get(customerId);
        if (!antes) return null;
        for (;;) {
          const lido = await porta.parcelas(customerId, hoje());
          if (!lido.ok) throw new Error(lido.motivo);
          if (foiFeito(antes, lido.data)) return { pagamento: antes, settlementId: null };
          if (!aCaminho(antes)) return null;
          await espera(ENTRE_PERGUNTAS_MS);
        }
      },
      enviar: async () => {
        // Who has left while the store was asked takes no money any more, and nobody reads this.
        if (acabou) return { ok: false, motivo: '' };
        const antes = duvidas().get(customerId);
        lembrar(customerId, p);
        const feito = await porta.receber(entradaDaBaixa(p.itens, hoje(), p.methodId));
        if (feito.ok) {
          const settlementId = feito.data.items?.[0]?.settlements?.at(-1)?.settlementId ?? null;
          return { ok: true, data: { pagamento: p, settlementId } };
        }
        // Refused, it leaves open what was open before.
        if (!feito.talvezFeita) lembrar(customerId, antes);
        return feito;
      },
    });
    if (r.ok) lembrar(customerId, undefined);
    return r;
  };

  return {
    pagar,
    /** The payment of this customer that had no answer, once their instalments show that it was made. */
    confirmado: (customerId: string, recebiveis: RecebiveisDoCliente): Pagamento | null => {
      const p = duvidas().get(customerId);
      if (!p || !foiFeito(p, recebiveis)) return null;
      lembrar(customerId, undefined);
      return p;
    },
    /** Nobody will ever know more of it. */
    abandonar: (p: Pagamento) => lembrar(p.customerId, undefined),
    emDuvida: (): Pagamento[] => [...duvidas().values()],
    aCaminho,
    /** An answer that comes after the login's end finds somebody else here: who sent it is told at their next login. */
    esquecer: () => {
      acabou = true;
    },
  };
};
