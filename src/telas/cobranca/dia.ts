import type { ResultadoDaPorta } from '../../porta/resultado';
import { comoResultado, desfecho, falhaApp } from '../../porta/resultado';
import { type ContasDoDia, type DiaDeCobranca, type DiaPelaLoja, diaPelaLoja } from './contrato';
import { type Escrever, esperando, type Fila } from './envio';
import { type Copia, porEnviar, porHora } from './guardados';
import { consultar, dele, EU, perguntar, type Ronda } from './ronda';
import { diaCom, diasAbertos } from './somas';

interface Opcoes {
  hoje(): string;
  escrever: Escrever;
  fila: Fila;
}

/** The collector's day and its accounts, with all that this phone received. */
export const criarDia = ({ hoje, escrever, fila }: Opcoes) => {
  const rota = () => `${EU}/day?today=${hoje()}`;

  const comRecebidos = (ronda: Ronda, { numero, dados }: Copia<DiaPelaLoja>): DiaPelaLoja => {
    const seus = ronda.g.recebidosDepoisDe(numero).filter(r => dele(ronda, r));
    return diaCom(dados, seus, ronda.g.prestadosDepoisDe(numero));
  };

  const completar = (ronda: Ronda, copia: Copia<DiaPelaLoja>): DiaDeCobranca => {
    const guardados = ronda.g.recebimentos();
    const recibos = new Map(fila.recibos);
    for (const { operationId, recibo, lugar } of guardados) {
      if (lugar.em === 'recusa' && lugar.prestada) recibos.delete(operationId);
      else if (lugar.em === 'fila' || lugar.em === 'recusa' || recibos.has(operationId))
        recibos.set(operationId, recibo);
    }
    const receipts = [...recibos.values()].filter(r => dele(ronda, r)).sort(porHora);
    const deOutros = guardados.filter(r => porEnviar(r) && !dele(ronda, r.recibo));
    return {
      ...comRecebidos(ronda, copia),
      receipts,
      pendingSync: esperando(ronda).length,
      refused: receipts.filter(r => r.refusal !== undefined).length,
      semResposta: guardados.flatMap(r => (r.lugar.em === 'duvida' && dele(ronda, r.recibo) ? r.recibo : [])),
      deOutros: [...new Set(deOutros.map(r => r.recibo.collector.displayName))],
    };
  };

  /** Reads the day from the store. Fails without an answer: here the phone's copy would not do. */
  const naLoja = (ronda: Ronda) => perguntar(ronda, 'dia', rota(), diaPelaLoja);

  /**
   * Accounts are rendered only of what the store has: all receipts must have been sent, and the day is read again.
   * Without its answer the phone may count a receipt twice, and does not know whether the day is still open.
   */
  const conferir = async (ronda: Ronda): Promise<ResultadoDaPorta<Copia<DiaPelaLoja>>> => {
    const haGuardados = () => esperando(ronda).length > 0;
    const lido = haGuardados() ? null : await comoResultado(naLoja(ronda));
    if (lido && !haGuardados()) return lido;
    const motivo = 'Há recebimentos guardados no celular: conecte-se para enviá-los antes de prestar contas.';
    return { ok: false, motivo };
  };

  const encerrar = ({ g, eu }: Ronda, { dados }: Copia<DiaPelaLoja>, dayId: string) =>
    g.fecharContas(
      dayId,
      eu.userId,
      diasAbertos(dados).filter(outro => outro !== dayId),
    );

  /** The accounts of an earlier try whose answer got lost: the store has closed the day with the amount of that try. */
  const jaPrestadas = (ronda: Ronda, lido: Copia<DiaPelaLoja>, dayId: string): ContasDoDia | null => {
    const antes = ronda.g.contasDe(dayId);
    if (!antes || diasAbertos(lido.dados).includes(dayId)) return null;
    encerrar(ronda, lido, dayId);
    return { dia: completar(ronda, lido), declarado: antes.declarado ?? null };
  };

  const prestarContas = async (
    ronda: Ronda,
    dayId: string,
    declaredCash: string,
    note: string | null,
  ): Promise<ResultadoDaPorta<ContasDoDia>> => {
    const { p, g } = ronda;
    const lido = await conferir(ronda);
    if (!lido.ok) return lido;
    const feitas = jaPrestadas(ronda, lido.data, dayId);
    if (feitas) return { ok: true, data: feitas };
    // No `await` between the check above and `pedirContas`, after which the day takes no more receipts: another window
    // could receive something in between.
    const emDuvida = g.contasDe(dayId) !== null;
    g.pedirContas(dayId, declaredCash);
    try {
      await escrever(p, `${EU}/days/${encodeURIComponent(dayId)}/close`, { declaredCash, note });
    } catch (falha) {
      const recusa = falhaApp(falha);
      const fim = desfecho(falha);
      // After a try without an answer, DAY_NOT_OPEN may mean that this try has closed the day just now.
      const naoFoi = emDuvida ? fim === 'recusada' && recusa.codigo !== 'DAY_NOT_OPEN' : fim !== 'talvez-feita';
      if (naoFoi) g.desistirDasContas(dayId);
      return recusa;
    }
    encerrar(ronda, lido.data, dayId);
    const dia = completar(ronda, await naLoja(ronda).catch(() => lido.data));
    return { ok: true, data: { dia, declarado: declaredCash } };
  };

  return {
    comRecebidos,
    completar,
    naLoja,
    ler: async (ronda: Ronda, sinal?: AbortSignal) =>
      completar(ronda, await consultar(ronda, 'dia', rota(), diaPelaLoja, sinal)),
    async contas(ronda: Ronda, dayId: string): Promise<ResultadoDaPorta<ContasDoDia>> {
      const lido = await conferir(ronda);
      if (!lido.ok) return lido;
      const data = jaPrestadas(ronda, lido.data, dayId) ?? { dia: completar(ronda, lido.data), declarado: null };
      return { ok: true, data };
    },
    prestarContas,
  };
};
export type DiaDaPorta = ReturnType<typeof criarDia>;
