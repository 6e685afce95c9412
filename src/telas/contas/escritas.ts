import type { ContextoDoControle } from '../../casca/contrato';
import { type Dia, diaLocal } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { criarRascunho } from '../../kit/rascunho';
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

type Contexto = Pick<ContextoDoControle, 'estado' | 'opcoes' | 'agora'> & { porta: PortaDasContas };

/**
 * Bills are posted and paid once, although the store would do a repeat again: what may have been done is looked
 * for among its bills first. Answers are those of the try that was done, which may be an earlier one.
 */
export const criarEscritas = ({ estado, opcoes, agora, porta }: Contexto) => {
  const lancarUmaVez = criarSemRepetir<TituloAPagar[]>({ estado });
  const pagarUmaVez = criarSemRepetir<ResultadoDaPorta<BaixaDeConta>>({ estado });
  /** What was posted here: the next bill may be just like it, and is another one. */
  const lancadas = new Set<string>();
  /** Writes of unknown fate, for a page that is thrown away in the middle of one. */
  const rascunho = criarRascunho({ estado, opcoes }, 'contas', ({ tentadas }) =>
    Array.isArray(tentadas) ? { tentadas: tentadas.map(String) } : null,
  );
  const lerTentadas = () => rascunho.ler()?.tentadas ?? [];

  const lembrar = async <T>(
    assunto: string,
    escrever: (jaTentada: boolean) => Promise<ResultadoDaPorta<T>>,
  ): Promise<ResultadoDaPorta<T>> => {
    const antes = lerTentadas();
    const jaTentada = antes.includes(assunto);
    if (!jaTentada) rascunho.guardar({ tentadas: [...antes, assunto] });
    const r = await escrever(jaTentada);
    if (r.ok || !r.talvezFeita) rascunho.guardar({ tentadas: lerTentadas().filter(t => t !== assunto) });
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

  const acharLancada = async (conta: NovaContaAPagar, paga: BaixaNaHora | null) => {
    const { description, counterparty, installments } = conta;
    const [{ dueDate, amount }] = installments;
    const mesma = (t: TituloAPagar) =>
      t.dueDate === dueDate &&
      t.counterparty.name === counterparty.name &&
      t.description === description &&
      centavos(t.amount) === centavos(amount) &&
      !lancadas.has(t.titleId);
    const achada = await acharConta(mesma, dueDate, paga?.date);
    return achada ? [achada] : null;
  };

  /** With `paga` the bill is settled at once: the answer is then what became of that payment. */
  const lancar = (conta: NovaContaAPagar, paga: BaixaNaHora | null) => {
    const assunto = `lancar ${JSON.stringify([conta.counterparty.name, conta.description, conta.installments])}`;
    return lembrar<ResultadoDaPorta<unknown> | null>(assunto, async jaTentada => {
      const enviar = () => porta.lancar(conta);
      const r = await lancarUmaVez({ assunto, jaTentada, enviar, conferir: () => acharLancada(conta, paga) });
      if (!r.ok) return r;
      for (const { titleId } of r.data) lancadas.add(titleId);
      const [criada] = r.data;
      if (!paga || !criada) return { ok: true, data: null };
      const baixa = { ...paga, principal: criada.amount, interest: '0', discount: '0', note: null };
      return { ok: true, data: criada.status === 'SETTLED' ? r : await pagar(criada, baixa) };
    });
  };

  return { lancar, pagar };
};
