import { safeParse } from 'valibot';
import { criarJunto } from '../../kit/junto';
import { ehObjeto, type Objeto } from '../../kit/objeto';
import type { Presenca } from '../../porta/presenca';
import { desfecho, FalhaDaLoja, falhaApp } from '../../porta/resultado';
import { type ReciboDeCobranca, reciboDeCobranca } from './contrato';
import { porEnviar, type RecebimentoGuardado } from './guardados';
import { dele, EU, type Ronda } from './ronda';

export const RECIBOS = `${EU}/receipts`;

/** Writes that the store does once: after no answer, the repeat has the same `operationId` and the same body. */
export const criarEscrita = () => {
  const semFim = new Map<string, Objeto>();
  return async (p: Presenca, rota: string, dados: Objeto): Promise<unknown> => {
    // Without the position: the phone may have moved between two taps, and it is still the same visit.
    const qual = JSON.stringify([p.login, rota, { ...dados, geo: null }]);
    const corpo = semFim.get(qual) ?? { ...dados, operationId: crypto.randomUUID() };
    semFim.set(qual, corpo);
    try {
      const resposta = await p.chamar('POST', rota, corpo);
      semFim.delete(qual);
      return resposta;
    } catch (falha) {
      if (desfecho(falha) === 'recusada') semFim.delete(qual);
      throw falha;
    }
  };
};

export type Escrever = ReturnType<typeof criarEscrita>;

/** The store's receipt, with what only this phone knows of it. */
const reciboDaLoja = (daqui: ReciboDeCobranca, resposta: unknown): ReciboDeCobranca => {
  const { receiptId, collector, change, storeName } = daqui;
  const nosso = { receiptId, collector, change, storeName, pending: false };
  const lido = safeParse(reciboDeCobranca, { ...daqui, ...(ehObjeto(resposta) && resposta), ...nosso });
  return lido.success ? lido.output : { ...daqui, ...nosso };
};

/** Sends the cash receipts that the store does not have yet. */
export const criarFila = () => {
  /** The receipts made since the app was opened, by their `operationId`. */
  const recibos = new Map<string, ReciboDeCobranca>();
  /** Receipts whose customer is still waiting at this window. */
  const naPorta = new Set<string>();
  const umaPassada = criarJunto<void>();

  const aceitar = ({ g }: Ronda, { operationId, recibo }: RecebimentoGuardado, resposta: unknown) => {
    const daLoja = reciboDaLoja(recibo, resposta);
    recibos.set(operationId, daLoja);
    g.porNaLoja(operationId, daLoja);
    return daLoja;
  };

  /** While the customer waits a receipt is sent without `capturedAt`: the store notes the moment at which it comes. */
  const mandarNaHora = async (ronda: Ronda, r: RecebimentoGuardado) => {
    const { capturedAt: _, ...corpo } = r.body;
    return aceitar(ronda, r, await ronda.p.chamar('POST', RECIBOS, { ...corpo, operationId: r.operationId }));
  };

  const mandarDepois = async (ronda: Ronda, r: RecebimentoGuardado) => {
    try {
      aceitar(ronda, r, await ronda.p.chamar('POST', RECIBOS, { ...r.body, operationId: r.operationId }));
    } catch (falha) {
      // An older store refuses the field `capturedAt`. And a store that has the try from the customer's door, which had
      // no such field, wants the same body again.
      const reason = falha instanceof FalhaDaLoja ? falha.reason : null;
      if (reason !== 'FIELD_INVALID' && reason !== 'COMMAND_CONFLICT') throw falha;
      await mandarNaHora(ronda, r);
    }
  };

  /**
   * Sends the queued receipts in their order. Stops when one gets no answer, or the store refuses the caller and not
   * the receipt (login, rate limit): then the rest waits on.
   */
  const passar = async (ronda: Ronda) => {
    const { g } = ronda;
    const tentados = new Set<string>();
    const proximo = () => esperando(ronda).find(r => r.lugar.em === 'fila' && !tentados.has(r.operationId));
    for (let r = proximo(); r; r = proximo()) {
      tentados.add(r.operationId);
      try {
        await mandarDepois(ronda, r);
      } catch (falha) {
        if (desfecho(falha) !== 'recusada') return;
        g.recusar(r.operationId, falhaApp(falha).motivo);
      }
    }
  };

  return {
    recibos,
    naPorta,
    mandarNaHora,
    /** Sends what waits. Never fails: what could not be sent waits on. */
    passar: (ronda: Ronda) => umaPassada(ronda.p.login, () => passar(ronda)),
  };
};

export type Fila = ReturnType<typeof criarFila>;

/** Cash receipts of this collector's that the store may not have. */
export const esperando = (ronda: Ronda): RecebimentoGuardado[] =>
  ronda.g.recebimentos().filter(r => porEnviar(r) && dele(ronda, r.recibo));
