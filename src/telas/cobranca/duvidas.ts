import { diaLocal } from '../../kit/dia';
import { criarJunto } from '../../kit/junto';
import { PRAZO_DE_ESCRITA_MS } from '../../porta/prazo';
import { desfecho, falhaApp, type ResultadoDaPorta } from '../../porta/resultado';
import { diaPelaLoja, type EntradaDoRecebimento, fichaDeCobranca, type ReciboDeCobranca } from './contrato';
import type { Fila } from './envio';
import type { RecebimentoGuardado } from './guardados';
import { copiaDele, dele, perguntar, type Ronda, rotaDaFicha } from './ronda';
import { diasAbertos, parcelasDaFicha } from './somas';

type Parcelas = readonly { titleId: string }[];

export const contem = (todas: Parcelas, algumas: Parcelas) =>
  algumas.every(({ titleId }) => todas.some(t => t.titleId === titleId));

/** Payments that the store confirms at once or not at all, and what becomes of those that got no answer. */
export const criarDuvidas = (agora: () => Date, fila: Fila) => {
  const umaPassada = criarJunto<void>();

  const lerFicha = (ronda: Ronda, cliente: string) =>
    perguntar(ronda, `ficha-${cliente}`, rotaDaFicha(cliente, diaLocal(agora())), fichaDeCobranca);

  const emDuvida = (ronda: Ronda) =>
    ronda.g.recebimentos().filter(r => r.lugar.em === 'duvida' && dele(ronda, r.recibo));

  /**
   * What is kept goes out, and stays in doubt until an answer is there: an app that is closed meanwhile got none.
   * `diaFechado`: nobody is at the customer's door to hear of a refusal, so it is kept, to be told.
   */
  const confirmar = async (
    ronda: Ronda,
    r: RecebimentoGuardado,
    semResposta: string,
    diaFechado = false,
  ): Promise<ResultadoDaPorta<ReciboDeCobranca>> => {
    const { g } = ronda;
    const { operationId } = r;
    const primeira = r.lugar.em === 'porta';
    if (primeira) g.por(r);
    g.duvidar(operationId, agora().getTime() + PRAZO_DE_ESCRITA_MS);
    try {
      return { ok: true, data: await fila.mandarNaHora(ronda, r) };
    } catch (falha) {
      const fim = desfecho(falha);
      const recusa = falhaApp(falha);
      // Who is turned away has not asked: an earlier try may have been booked all the same.
      if (fim === 'recusada' || (fim === 'na-porta' && primeira)) {
        if (diaFechado) g.recusar(operationId, recusa.motivo);
        else g.tirar(operationId);
        return recusa;
      }
      g.duvidar(operationId, agora().getTime());
      return { ...recusa, ...(fim === 'talvez-feita' && { motivo: semResposta }), talvezFeita: true };
    }
  };

  /**
   * What became of those without an answer. Nothing is sent that could be booked only now: once an instalment is paid
   * or the day is closed, the same payment again tells whether the store has it.
   */
  const conferir = async (ronda: Ronda) => {
    for (const r of emDuvida(ronda)) {
      const { lines, customer, dayId } = r.recibo;
      const dia = copiaDele(ronda, 'dia', diaPelaLoja);
      const diaFechado = dia !== null && !diasAbertos(dia.dados).includes(dayId);
      // Each time anew: a request may reach the store after the reading that was to tell of it.
      const ficha = diaFechado ? null : await lerFicha(ronda, customer.customerId).catch(() => null);
      const pagas = ficha !== null && !contem(parcelasDaFicha(ficha.dados), lines);
      if (diaFechado || pagas) await confirmar(ronda, r, '', diaFechado);
    }
  };

  return {
    confirmar,
    conferir: (ronda: Ronda) => umaPassada(ronda.p.login, () => conferir(ronda)),

    /** False where only the store could tell whether these are still owed, and it does not answer. */
    async sabeSeDeve(ronda: Ronda, cliente: string, parcelas: Parcelas): Promise<boolean> {
      const copia = ronda.g.ficha(cliente);
      if (copia && !ronda.g.haIncerto(copia, parcelas)) return true;
      return lerFicha(ronda, cliente).then(
        () => true,
        () => false,
      );
    },

    /** The same payment, tried before. */
    mesmo: (ronda: Ronda, n: EntradaDoRecebimento) =>
      emDuvida(ronda).find(
        ({ recibo: r }) =>
          r.tenders[0]?.method === n.method &&
          r.total === n.amount &&
          contem(r.lines, n.lines) &&
          contem(n.lines, r.lines),
      ),
  };
};
export type Duvidas = ReturnType<typeof criarDuvidas>;
