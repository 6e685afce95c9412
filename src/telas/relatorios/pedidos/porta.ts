import * as v from 'valibot';
import type { Objeto } from '../../../kit/objeto';
import type { Nuvem } from '../../../porta/nuvem';
import { comoResultado } from '../../../porta/resultado';
import {
  grupoDePedidosDeCompra,
  JA_FECHADO,
  listaDePedidosDeCompra,
  type PortaDosPedidos,
  pedidosFechados,
} from './contrato';

const PEDIDOS = '/v1/purchase-requests';

/** What customers asked for and the store did not have. */
export const pedidosNuvem = ({ ler, chamar }: Pick<Nuvem, 'ler' | 'chamar'>): PortaDosPedidos => {
  /** The path of a group. Its id may hold a colon or a slash, so it is encoded. */
  const grupo = (groupId: string) => `${PEDIDOS}/groups/${encodeURIComponent(groupId)}`;
  const fechar = async (rota: string, corpo: Objeto) => {
    const r = await comoResultado(chamar('POST', rota, corpo).then(resposta => v.parse(pedidosFechados, resposta)));
    return !r.ok && r.codigo === 'NOTHING_OPEN' ? { ...r, motivo: JA_FECHADO } : r;
  };
  return {
    lista: ({ from, to, onlyUnlinked }, sinal) =>
      ler(`${PEDIDOS}?from=${from}&to=${to}${onlyUnlinked ? '&onlyUnlinked=true' : ''}`, listaDePedidosDeCompra, sinal),
    grupo: (groupId, sinal) => ler(grupo(groupId), grupoDePedidosDeCompra, sinal),
    atender: groupId => fechar(`${grupo(groupId)}/fulfill`, {}),
    descartar: (groupId, reason) => fechar(`${grupo(groupId)}/discard`, { reason }),
  };
};
