import { desfecho, falhaApp, type ResultadoDaPorta } from '../../porta/resultado';
import { type EntradaDoRecebimento, fichaDeCobranca, type ReciboDeCobranca } from './contrato';
import type { Fila } from './envio';
import type { RecebimentoGuardado } from './guardados';
import { dele, perguntar, type Ronda, rotaDaFicha } from './ronda';
import { parcelasDaFicha } from './somas';

type Parcelas = readonly { titleId: string }[];

const contem = (todas: Parcelas, algumas: Parcelas) =>
  algumas.every(({ titleId }) => todas.some(t => t.titleId === titleId));

/** Payments that the store confirms at once or not at all, and what becomes of those that got no answer. */
export const criarDuvidas = (hoje: () => string, fila: Fila) => {
  const copiaDaFicha = ({ g }: Ronda, cliente: string) => g.copia(`ficha-${cliente}`, fichaDeCobranca);

  /** Paid perhaps since the customer was last read: only the store can tell whether they are owed. */
  const incertas = (ronda: Ronda, cliente: string, parcelas: Parcelas) =>
    ronda.g.haIncerto(copiaDaFicha(ronda, cliente)?.vez ?? 0, parcelas);

  /** Without an answer they stay uncertain. */
  const perguntarPor = async (ronda: Ronda, cliente: string, parcelas: Parcelas) => {
    if (!incertas(ronda, cliente, parcelas)) return;
    await perguntar(ronda, `ficha-${cliente}`, rotaDaFicha(cliente, hoje()), fichaDeCobranca).catch(() => {});
  };

  const emDuvida = (ronda: Ronda) =>
    ronda.g.recebimentos().filter(r => r.lugar.em === 'duvida' && dele(ronda, r.recibo));

  /** What is kept goes out, and stays in doubt until an answer is there: an app that is closed meanwhile got none. */
  const confirmar = async (
    ronda: Ronda,
    r: RecebimentoGuardado,
    semResposta: string,
  ): Promise<ResultadoDaPorta<ReciboDeCobranca>> => {
    const { g } = ronda;
    g.duvidar(r.operationId);
    try {
      return { ok: true, data: await fila.mandarNaHora(ronda, r) };
    } catch (falha) {
      const fim = desfecho(falha);
      // Who is turned away has not asked: an earlier try may have been booked all the same.
      if (fim === 'recusada' || (fim === 'na-porta' && r.lugar.em === 'porta')) {
        g.tirar(r.operationId);
        return falhaApp(falha);
      }
      g.duvidar(r.operationId);
      return { ...falhaApp(falha), ...(fim === 'talvez-feita' && { motivo: semResposta }), talvezFeita: true };
    }
  };

  return {
    emDuvida,
    incertas,
    perguntarPor,
    confirmar,

    /** The same payment, tried before. */
    mesmo: (ronda: Ronda, n: EntradaDoRecebimento) =>
      emDuvida(ronda).find(
        ({ recibo: r }) =>
          r.tenders[0]?.method === n.method &&
          r.total === n.amount &&
          contem(r.lines, n.lines) &&
          contem(n.lines, r.lines),
      ),

    /**
     * What became of those without an answer. Nothing is sent that could be booked only now: once the store shows an
     * instalment as paid, the same payment again tells whether it was this one.
     */
    async conferir(ronda: Ronda) {
      for (const r of emDuvida(ronda)) {
        const { lines, customer } = r.recibo;
        await perguntarPor(ronda, customer.customerId, lines);
        if (incertas(ronda, customer.customerId, lines)) continue;
        const ficha = copiaDaFicha(ronda, customer.customerId);
        if (ficha && !contem(parcelasDaFicha(ficha.dados), lines)) await confirmar(ronda, r, '');
      }
    },
  };
};
export type Duvidas = ReturnType<typeof criarDuvidas>;
