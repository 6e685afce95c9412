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

/** Payments that the store has to confirm at once, as a Pix, and what becomes of those that got no answer. */
export const criarDuvidas = (agora: () => Date, fila: Fila) => {
  const umaPassada = criarJunto<void>();

  const lerFicha = (ronda: Ronda, cliente: string) =>
    perguntar(ronda, `ficha-${cliente}`, rotaDaFicha(cliente, diaLocal(agora())), fichaDeCobranca);

  const emDuvida = (ronda: Ronda) =>
    ronda.g.recebimentos().filter(r => r.lugar.em === 'duvida' && dele(ronda, r.recibo));

  /**
   * Sends a payment that the store has to confirm at once. It is stored as in doubt before it is sent, in case the app
   * is closed before the answer. `diaFechado`: the collector is no longer with the customer, so a refusal is kept until
   * they have been told.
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
      // `na-porta`: the store refused the caller (login, rate limit), not the payment. On a repeat that says nothing
      // about the first try: keep it in doubt.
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
   * Finds out what became of payments without an answer, by sending them again. Only once an instalment is paid or the
   * day is closed: then the store cannot book the payment now, and its answer tells whether it had it already.
   */
  const conferir = async (ronda: Ronda) => {
    for (const r of emDuvida(ronda)) {
      const { lines, customer, dayId } = r.recibo;
      const dia = copiaDele(ronda, 'dia', diaPelaLoja);
      const diaFechado = dia !== null && !diasAbertos(dia.dados).includes(dayId);
      // Read the customer again each time: the payment may have reached the store after the last reading.
      const ficha = diaFechado ? null : await lerFicha(ronda, customer.customerId).catch(() => null);
      const pagas = ficha !== null && !contem(parcelasDaFicha(ficha.dados), lines);
      if (diaFechado || pagas) await confirmar(ronda, r, '', diaFechado);
    }
  };

  return {
    confirmar,
    conferir: (ronda: Ronda) => umaPassada(ronda.p.login, () => conferir(ronda)),

    /** Whether the phone knows if these instalments are still owed. False if it has to ask the store, in vain. */
    async sabeSeDeve(ronda: Ronda, cliente: string, parcelas: Parcelas): Promise<boolean> {
      const copia = ronda.g.ficha(cliente);
      if (copia && !ronda.g.haIncerto(copia, parcelas)) return true;
      return lerFicha(ronda, cliente).then(
        () => true,
        () => false,
      );
    },

    /** An earlier try of the same payment that got no answer. */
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
