import * as v from 'valibot';
import { espera } from '../kit/espera';
import type { Objeto } from '../kit/objeto';
import { textoOuNada } from './esquemas';
import type { Nuvem } from './nuvem';
import {
  comoResultado,
  FalhaDaLoja,
  falhaApp,
  lojaRecusou,
  type Recusa,
  type ResultadoDaPorta,
  semResposta,
} from './resultado';

export const PEDIDOS = '/v1/pdv/approvals/requests';
const PASSO_MS = 2000;
/** So long the store keeps a request. */
const VALIDADE_MS = 600_000;
const MOTIVO_MAXIMO = 200;

/** What is to be approved. The write that consumes the approval must match it. */
export type AlvoDaAprovacao = Objeto & {
  action: 'PERMISSION_USE' | 'STOCK_ADJUST' | 'CUSTOMER_EDIT' | 'DELIVERY_LOAD_DIFF' | 'DELIVERY_STUB_MISSING';
};
type Estrada = Pick<Nuvem, 'chamar' | 'ler'>;

const situacao = v.object({ state: v.string(), approvalId: textoOuNada });
/** Stands for a reading that did not reach the store: the manager may still decide. */
const SEM_DECISAO = { state: 'PENDING', approvalId: null };
/** No answer came, or one from somebody on the way, as the cloud that asks for a pause. */
const naoPassou = (falha: unknown) =>
  semResposta(falha) || (falha instanceof FalhaDaLoja && falha.status > 0 && !lojaRecusou(falha));

const falhaDoPedido = (erro: unknown): Recusa => falhaApp(erro, 'Não foi possível pedir a aprovação. Tente de novo.');

export const abrirPedido = async ({ chamar }: Estrada, alvo: AlvoDaAprovacao, motivo: string): Promise<string> => {
  const reason = motivo.slice(0, MOTIVO_MAXIMO);
  const corpo = { saleId: null, saleItemId: null, cashSessionId: null, amount: null, ...alvo, reason };
  return (await chamar<{ requestId: string }>('POST', PEDIDOS, corpo)).requestId;
};

export const lerPedido = ({ ler }: Pick<Estrada, 'ler'>, requestId: string) =>
  ler(`${PEDIDOS}/${encodeURIComponent(requestId)}`, situacao);

/**
 * Files a request where the registers file theirs, so that whoever may approve sees it, and waits for
 * the decision. Without an `approvalId` it was refused, has expired or was not decided in time. A caller
 * whose screen is closed by then drops the answer.
 *
 * The decision is read once more after the request has expired: a phone that slept in a pocket until then learns that
 * it was approved.
 */
export const pedirAprovacao = (
  nuvem: Estrada,
  alvo: AlvoDaAprovacao,
  motivo: string,
  falha = falhaDoPedido,
): Promise<ResultadoDaPorta<{ approvalId: string | null }>> => {
  const decisao = async () => {
    const requestId = await abrirPedido(nuvem, alvo, motivo);
    const vence = performance.now() + VALIDADE_MS;
    for (;;) {
      await espera(PASSO_MS);
      // A phone that has just woken up may have no network yet.
      const ultima = performance.now() >= vence && navigator.onLine;
      const { state, approvalId } = await lerPedido(nuvem, requestId).catch(falha => {
        if (ultima || !naoPassou(falha)) throw falha;
        return SEM_DECISAO;
      });
      if (state === 'APPROVED' && approvalId) return { approvalId };
      if (ultima || state !== 'PENDING') return { approvalId: null };
    }
  };
  return comoResultado(decisao(), falha);
};
