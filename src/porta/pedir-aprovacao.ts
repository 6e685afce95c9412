import * as v from 'valibot';
import { espera } from '../kit/espera';
import type { Objeto } from '../kit/objeto';
import { textoOuNada } from './esquemas';
import type { Nuvem } from './nuvem';
import { comoResultado, falhaApp, type Recusa, type ResultadoDaPorta } from './resultado';

export const PEDIDOS = '/v1/pdv/approvals/requests';
const PASSO_MS = 2000;
/** How often the decision is asked for: every `PASSO_MS`, for the ten minutes that the store keeps a request. */
const LEITURAS = 300;
const MOTIVO_MAXIMO = 200;

/** What is to be approved. The write that consumes the approval must match it. */
export type AlvoDaAprovacao = Objeto & {
  action: 'PERMISSION_USE' | 'STOCK_ADJUST' | 'CUSTOMER_EDIT' | 'DELIVERY_LOAD_DIFF' | 'DELIVERY_STUB_MISSING';
};
type Estrada = Pick<Nuvem, 'chamar' | 'ler'>;

const situacao = v.object({ state: v.string(), approvalId: textoOuNada });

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
 */
export const pedirAprovacao = (
  nuvem: Estrada,
  alvo: AlvoDaAprovacao,
  motivo: string,
  falha = falhaDoPedido,
): Promise<ResultadoDaPorta<{ approvalId: string | null }>> => {
  const decisao = async () => {
    const requestId = await abrirPedido(nuvem, alvo, motivo);
    for (let i = 0; i < LEITURAS; i++) {
      await espera(PASSO_MS);
      const { state, approvalId } = await lerPedido(nuvem, requestId);
      if (state === 'APPROVED' && approvalId) return { approvalId };
      if (state !== 'PENDING') break;
    }
    return { approvalId: null };
  };
  return comoResultado(decisao(), falha);
};
