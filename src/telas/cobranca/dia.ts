import type { ResultadoDaPorta } from '../../porta/resultado';
import { comoResultado, desfecho, FalhaDaLoja, falhaApp } from '../../porta/resultado';
import { type DiaDeCobranca, type DiaNaLoja, diaNaLoja } from './contrato';
import { type Escrever, esperando, type Fila } from './envio';
import { type Copia, espera, porHora } from './guardados';
import { consultar, dele, EU, perguntar, type Ronda } from './ronda';
import { diaCom } from './somas';

interface Opcoes {
  hoje(): string;
  escrever: Escrever;
  fila: Fila;
}

/** The collector's day and its accounts, with all that this phone received. */
export const criarDia = ({ hoje, escrever, fila }: Opcoes) => {
  const rota = () => `${EU}/day?today=${hoje()}`;

  const comRecebidos = (ronda: Ronda, { vez, dados }: Copia<DiaNaLoja>): DiaNaLoja => {
    const seus = ronda.g.recebidosDepoisDe(vez).filter(r => dele(ronda, r));
    return diaCom(dados, seus, ronda.g.prestadosDepoisDe(vez));
  };

  const completar = (ronda: Ronda, copia: Copia<DiaNaLoja>): DiaDeCobranca => {
    const guardados = ronda.g.recebimentos();
    const recibos = new Map(fila.recibos);
    for (const { operationId, recibo, lugar } of guardados) {
      if (lugar.em === 'recusa' && lugar.prestada) recibos.delete(operationId);
      else if (lugar.em === 'fila' || lugar.em === 'recusa' || recibos.has(operationId))
        recibos.set(operationId, recibo);
    }
    const receipts = [...recibos.values()].filter(r => dele(ronda, r)).sort(porHora);
    const deOutros = guardados.filter(r => espera(r) && !dele(ronda, r.recibo));
    return {
      ...comRecebidos(ronda, copia),
      receipts,
      pendingSync: esperando(ronda).length,
      refused: receipts.filter(r => r.refusal !== undefined).length,
      deOutros: [...new Set(deOutros.map(r => r.recibo.collector.displayName))],
    };
  };

  /** The store's own word; no copy will do. */
  const naLoja = (ronda: Ronda) => perguntar(ronda, 'dia', rota(), diaNaLoja);

  /**
   * Accounts are of what the store has. Before it has answered, the phone may count a receipt twice, and the day
   * would be neither open nor closed.
   */
  const conferir = async (ronda: Ronda): Promise<ResultadoDaPorta<Copia<DiaNaLoja>>> => {
    const haGuardados = () => esperando(ronda).length > 0;
    const lido = haGuardados() ? null : await comoResultado(naLoja(ronda));
    if (lido && !haGuardados()) return lido;
    const motivo = 'Há recebimentos guardados no celular: conecte-se para enviá-los antes de prestar contas.';
    return { ok: false, motivo };
  };

  const prestarContas = async (
    ronda: Ronda,
    dayId: string,
    declaredCash: string,
    note: string | null,
  ): Promise<ResultadoDaPorta<DiaDeCobranca>> => {
    const { p, g, eu } = ronda;
    const lido = await conferir(ronda);
    if (!lido.ok) return lido;
    // Nothing waits from here until the day takes no more receipts.
    const emDuvida = g.contasDe(dayId) !== null;
    g.pedirContas(dayId);
    try {
      await escrever(p, `${EU}/days/${encodeURIComponent(dayId)}/close`, { declaredCash, note });
    } catch (falha) {
      // The answer that got lost was a yes.
      const jaPrestadas = emDuvida && falha instanceof FalhaDaLoja && falha.reason === 'DAY_NOT_OPEN';
      const fim = desfecho(falha);
      if (!jaPrestadas && (fim === 'recusada' || (fim === 'na-porta' && !emDuvida))) g.desistirDasContas(dayId);
      if (!jaPrestadas) return falhaApp(falha);
    }
    const { open, pendingClose } = lido.data.dados;
    const abertos = [...open, ...(pendingClose ? [pendingClose] : [])].map(d => d.dayId);
    g.fecharContas(
      dayId,
      eu.userId,
      abertos.filter(outro => outro !== dayId),
    );
    return { ok: true, data: completar(ronda, await naLoja(ronda).catch(() => lido.data)) };
  };

  return {
    comRecebidos,
    completar,
    naLoja,
    ler: async (ronda: Ronda, sinal?: AbortSignal) =>
      completar(ronda, await consultar(ronda, 'dia', rota(), diaNaLoja, sinal)),
    async contas(ronda: Ronda): Promise<ResultadoDaPorta<DiaDeCobranca>> {
      const lido = await conferir(ronda);
      return lido.ok ? { ok: true, data: completar(ronda, lido.data) } : lido;
    },
    prestarContas,
  };
};
export type DiaDaPorta = ReturnType<typeof criarDia>;
