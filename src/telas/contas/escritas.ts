import type { ContextoDoControle } from '../../casca/contrato';
import { diaLocal } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { criarRascunho } from '../../kit/rascunho';
import type { ResultadoDaPorta } from '../../porta/resultado';
import { criarSemRepetir } from '../../porta/sem-repetir';
import type { BaixaDeConta, ConsultaDeContas, NovaContaAPagar, PortaDasContas, TituloAPagar } from './contrato';
import type { BaixaNaHora } from './regras';

type Contexto = Pick<ContextoDoControle, 'estado' | 'opcoes' | 'agora'> & { porta: PortaDasContas };

/**
 * Bills are posted and paid once, although the store would do a repeat again: what may have been done is looked
 * for among its bills first. Answers are those of the try that was done, which may be an earlier one.
 */
export const criarEscritas = ({ estado, opcoes, agora, porta }: Contexto) => {
  const lancarUmaVez = criarSemRepetir<TituloAPagar[]>();
  const pagarUmaVez = criarSemRepetir<BaixaDeConta>();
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

  const pagar = ({ titleId, dueDate, balance }: TituloAPagar, baixa: BaixaDeConta) => {
    // Who has seen the balance fall pays another part.
    const assunto = `pagar ${titleId} ${balance}`;
    return lembrar(assunto, jaTentada =>
      pagarUmaVez({
        assunto,
        jaTentada,
        enviar: async () => {
          const r = await porta.pagar(titleId, baixa, balance);
          return r.ok ? { ok: true, data: baixa } : r;
        },
        conferir: async () => {
          const today = diaLocal(agora());
          const aberta = await procurar(
            { today, status: 'OPEN_ALL', from: dueDate, to: dueDate },
            t => t.titleId === titleId,
          );
          return !aberta || centavos(aberta.balance) < centavos(balance) ? baixa : null;
        },
      }),
    );
  };

  const acharLancada = async (conta: NovaContaAPagar, paga: BaixaNaHora | null) => {
    const { description, counterparty, installments } = conta;
    const [{ dueDate, amount }] = installments;
    const today = diaLocal(agora());
    const mesma = (t: TituloAPagar) =>
      t.dueDate === dueDate &&
      t.counterparty.name === counterparty.name &&
      t.description === description &&
      centavos(t.amount) === centavos(amount);
    const achada =
      (await procurar({ today, status: 'OPEN_ALL', from: dueDate, to: dueDate }, mesma)) ??
      (paga && (await procurar({ today, status: 'SETTLED', paidFrom: paga.date, paidTo: paga.date }, mesma)));
    return achada ? [achada] : null;
  };

  /** With `paga` the bill is settled at once: the answer is then what became of that payment. */
  const lancar = (conta: NovaContaAPagar, paga: BaixaNaHora | null) => {
    const assunto = `lancar ${JSON.stringify([conta.counterparty.name, conta.description, conta.installments])}`;
    return lembrar<ResultadoDaPorta<unknown> | null>(assunto, async jaTentada => {
      const enviar = () => porta.lancar(conta);
      const r = await lancarUmaVez({ assunto, jaTentada, enviar, conferir: () => acharLancada(conta, paga) });
      if (!r.ok) return r;
      const [criada] = r.data;
      if (!paga || !criada) return { ok: true, data: null };
      const baixa = { ...paga, principal: criada.amount, interest: '0', discount: '0', note: null };
      return { ok: true, data: criada.status === 'SETTLED' ? r : await pagar(criada, baixa) };
    });
  };

  return { lancar, pagar };
};
