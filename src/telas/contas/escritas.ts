import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { type Dia, diaLocal } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { criarRascunho } from '../../kit/rascunho';
import { FRASES_NUVEM } from '../../porta/frases';
import type { ResultadoDaPorta } from '../../porta/resultado';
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
import type { BaixaNaHora } from './regras';

const textos = v.fallback(v.array(v.string()), []);
const guardado = v.object({
  /** Writes of unknown fate. */
  tentadas: textos,
  /** What the store had before: the next bill may be just like one of these, and is another one. */
  anteriores: textos,
});

type Contexto = Pick<ContextoDoControle, 'estado' | 'opcoes' | 'agora' | 'mesmaPessoa'> & {
  porta: PortaDasContas;
};

/**
 * Bills are posted and paid once, although the store would do a repeat again: what may have been done is looked
 * for among its bills first. Answers are those of the try that was done, which may be an earlier one.
 */
export const criarEscritas = ({ estado, opcoes, agora, porta, mesmaPessoa }: Contexto) => {
  const lancarUmaVez = criarSemRepetir<TituloAPagar[]>({ mesmaPessoa });
  const pagarUmaVez = criarSemRepetir<ResultadoDaPorta<BaixaDeConta>>({ mesmaPessoa });
  /** For a page that is thrown away in the middle of a write. */
  const rascunho = criarRascunho({ estado, opcoes }, 'contas', dados => v.parse(guardado, dados));
  const anteriores = new Set(rascunho.ler()?.anteriores);
  const lerTentadas = () => rascunho.ler()?.tentadas ?? [];
  const guardar = (tentadas: string[]) => rascunho.guardar({ tentadas, anteriores: [...anteriores] });

  const lembrar = async <T>(
    assunto: string,
    escrever: (jaTentada: boolean) => Promise<ResultadoDaPorta<T>>,
  ): Promise<ResultadoDaPorta<T>> => {
    const antes = lerTentadas();
    const jaTentada = antes.includes(assunto);
    if (!jaTentada) guardar([...antes, assunto]);
    const r = await escrever(jaTentada);
    if (r.ok || !r.talvezFeita) guardar(lerTentadas().filter(t => t !== assunto));
    return r;
  };

  /** Undefined when the store has no such bill; fails when it does not show them all. */
  const procurar = async (consulta: ConsultaDeContas, qual: (t: TituloAPagar) => boolean) => {
    const { items, truncated } = await porta.lista(consulta);
    const achada = items.find(qual);
    if (!achada && truncated) throw new Error('lista cortada');
    return achada;
  };

  /** Among the open bills of its day, else among those that were paid on the other one. */
  const acharConta = async (qual: (t: TituloAPagar) => boolean, vence: Dia, paga: Dia | undefined) => {
    const today = diaLocal(agora());
    return (
      (await procurar({ today, status: 'OPEN_ALL', from: vence, to: vence }, qual)) ??
      (paga && (await procurar({ today, status: 'SETTLED', paidFrom: paga, paidTo: paga }, qual)))
    );
  };

  const pagar = ({ titleId, dueDate, balance, settlements }: TituloAPagar, baixa: BaixaDeConta) => {
    // Who has seen the balance fall pays another part.
    const assunto = `pagar ${titleId} ${balance}`;
    return lembrar(assunto, async jaTentada => {
      const r = await pagarUmaVez({
        assunto,
        jaTentada,
        enviar: async () => {
          const r = await porta.pagar(titleId, baixa, balance);
          return r.ok ? { ok: true, data: { ok: true, data: baixa } } : r;
        },
        conferir: async () => {
          const conta = await acharConta(t => t.titleId === titleId, dueDate, baixa.date);
          if (conta && centavos(conta.balance) === centavos(balance)) return null;
          const novas = conta?.settlements.slice(settlements.length) ?? [];
          if (novas.some(b => centavos(b.principal ?? baixa.principal) === centavos(baixa.principal)))
            return { ok: true, data: baixa };
          // Somebody else has paid. Whether to pay still is for the person to say, who sees what is left.
          return recusarBaixa(conta?.status === 'PARTIAL' ? OUTRO_PAGAMENTO : 'TITLE_CLOSED', conta?.balance);
        },
      });
      return r.ok ? r.data : r;
    });
  };

  /**
   * With `paga` the bill is settled at once: the answer is then what became of that payment. `vistas` are the
   * bills that the person sees.
   */
  const lancar = (conta: NovaContaAPagar, paga: BaixaNaHora | null, vistas: readonly TituloAPagar[]) => {
    const { description, counterparty, installments } = conta;
    const [{ dueDate, amount }] = installments;
    const mesma = (t: TituloAPagar) =>
      t.dueDate === dueDate &&
      t.counterparty.name === counterparty.name &&
      t.description === description &&
      centavos(t.amount) === centavos(amount) &&
      !anteriores.has(t.titleId);
    const conferir = async () => {
      const achada = await acharConta(mesma, dueDate, paga?.date);
      return achada ? [achada] : null;
    };

    const assunto = `lancar ${JSON.stringify([counterparty.name, description, installments])}`;
    // Once it has been tried, one of them may be this very bill.
    if (!lerTentadas().includes(assunto)) for (const { titleId } of vistas.filter(mesma)) anteriores.add(titleId);
    const aindaEla = mesmaPessoa();
    return lembrar<ResultadoDaPorta<unknown> | null>(assunto, async jaTentada => {
      const r = await lancarUmaVez({ assunto, jaTentada, enviar: () => porta.lancar(conta), conferir });
      if (!r.ok) return r;
      // What is left to do waits for whoever began it: the store would take it as the next person's.
      if (!aindaEla()) return { ok: false, motivo: FRASES_NUVEM.SESSION_EXPIRED, talvezFeita: true };
      const [criada] = r.data;
      let data: ResultadoDaPorta<unknown> | null = null;
      if (paga && criada) {
        const baixa = { ...paga, principal: criada.amount, interest: '0', discount: '0', note: null };
        data = criada.status === 'SETTLED' ? r : await pagar(criada, baixa);
      }
      // Not before: if the page is thrown away in between, the next one has to find it.
      for (const { titleId } of r.data) anteriores.add(titleId);
      return { ok: true, data };
    });
  };

  return { lancar, pagar };
};
