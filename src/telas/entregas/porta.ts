import * as v from 'valibot';
import { umaJanelaPorVez } from '../../aparelho/janelas';
import { namespaceDoVinculo } from '../../aparelho/vinculos';
import { lista } from '../../porta/esquemas';
import type { Nuvem } from '../../porta/nuvem';
import { abrirPedido, lerPedido } from '../../porta/pedir-aprovacao';
import { armazemNoAparelho } from './armazem';
import {
  avisoDoCliente,
  type PedidoDaEntrega,
  type PortaDasEntregas,
  respostaDoPegar,
  rotaDoContrato,
  rotasDoDia,
} from './contrato';
import { copiaDaFicha, copiaDaRota } from './copia';
import { abrirFila } from './fila';

const EU = '/v1/delivery/me';
const id = encodeURIComponent;

/** What the manager is asked to accept, and how the store calls what it is about. */
const PEDIDOS: { readonly [A in PedidoDaEntrega['acao']]: { alvo: string; motivo: string } } = {
  DELIVERY_LOAD_DIFF: { alvo: 'carga', motivo: 'Diferença na conferência da carga' },
  DELIVERY_STUB_MISSING: { alvo: 'canhoto', motivo: 'Entrega sem o canhoto da NF-e' },
};

export const abrirEntregas = async (nuvem: Nuvem): Promise<PortaDasEntregas> => {
  const { ler, escrever, chamar, dono } = nuvem;
  const namespace = namespaceDoVinculo(await nuvem.registro());
  const rota = (routeId: string) => `${EU}/routes/${id(routeId)}`;

  return {
    rotas: dia => ler(`${EU}/routes?today=${id(dia)}`, rotasDoDia),
    avisos: async routeId => {
      const { items } = await ler(`${EU}/notices?routeId=${id(routeId)}`, v.object({ items: lista(avisoDoCliente) }));
      return items.filter(a => a.routeId === null || a.routeId === routeId);
    },
    pegar: async (code, geo, approvalId, visto) => {
      const dados = { code, geo, approvalId };
      return v.parse(respostaDoPegar, await escrever<unknown>(`${EU}/claim`, dados, { assunto: code, visto }));
    },
    // A route leaves once and is closed once: a repeat after hours is the same act.
    conferir: async (routeId, approvalId) =>
      v.parse(rotaDoContrato, await escrever<unknown>(`${rota(routeId)}/checked`, { approvalId }, { visto: null })),
    encerrar: async routeId =>
      v.parse(rotaDoContrato, await escrever<unknown>(`${rota(routeId)}/close`, { note: null }, { visto: null })),
    pedirAprovacao: async ({ acao, de }) => {
      const { alvo, motivo } = PEDIDOS[acao];
      const requestId = await abrirPedido(nuvem, { action: acao, saleId: `${alvo}:${de}` }, motivo);
      return { requestId, state: 'PENDING', approvalId: null };
    },
    aprovacao: async requestId => ({ requestId, ...(await lerPedido(nuvem, requestId)) }),
    fila: await abrirFila({
      aparelho: armazemNoAparelho(namespace),
      chamar: (caminho, corpo) => chamar('POST', caminho, corpo),
      dono,
      sozinho: fazer => umaJanelaPorVez(`aruve-entregas:${namespace}`, fazer),
    }),
    copia: copiaDaRota(namespace, dono),
    ficha: copiaDaFicha(namespace, dono),
  };
};
