import * as v from 'valibot';
import { umaJanelaPorVez } from '../../aparelho/janelas';
import { namespaceDoVinculo } from '../../aparelho/vinculos';
import { type Dia, somarDias } from '../../kit/dia';
import { lista } from '../../porta/esquemas';
import type { Nuvem } from '../../porta/nuvem';
import { abrirPedido, lerPedido } from '../../porta/pedir-aprovacao';
import { armazemNoAparelho, assumirEnvios } from './armazem';
import {
  avisoDoCliente,
  type PedidoDaEntrega,
  type PortaDasEntregas,
  type RotasDoDia,
  respostaDoPegar,
  rotaDoContrato,
  rotasDoDia,
} from './contrato';
import { copiaDaFicha, copiaDaRota } from './copia';
import { abrirFila } from './fila';

const EU = '/v1/delivery/me';
const id = encodeURIComponent;

/** For each request to the manager: how the store calls what it is about, and the reason that the manager reads. */
const PEDIDOS: { readonly [A in PedidoDaEntrega['acao']]: { alvo: string; motivo: string } } = {
  DELIVERY_LOAD_DIFF: { alvo: 'carga', motivo: 'Diferença na conferência da carga' },
  DELIVERY_STUB_MISSING: { alvo: 'canhoto', motivo: 'Entrega sem o canhoto da NF-e' },
};

export const abrirEntregas = async (nuvem: Nuvem): Promise<PortaDasEntregas> => {
  const { ler, escrever, chamar, dono } = nuvem;
  const namespace = namespaceDoVinculo(await nuvem.registro());
  const rota = (routeId: string) => `${EU}/routes/${id(routeId)}`;
  const fila = await abrirFila({
    aparelho: armazemNoAparelho(namespace),
    chamar: (caminho, corpo) => chamar('POST', caminho, corpo),
    dono,
    sozinho: fazer => umaJanelaPorVez(`aruve-entregas:${namespace}`, fazer),
  });

  /** Whether sends of this person may still wait under another link between this device and a store. */
  let haOutros = true;
  /**
   * Takes over what this person has left under another link. A send does not name its store: it is for this one if this
   * store knows the route, stop or notice that it is about (`ids`).
   */
  const assumir = async (ids: readonly string[]) => {
    const quem = dono();
    if (!haOutros || !quem) return;
    const { vieram, ficam } = await assumirEnvios(namespace, quem, new Set(ids));
    haOutros = ficam > 0;
    if (vieram) fila.sincronizar().catch(() => {});
  };

  const lerRotas = async (dia: Dia) => {
    const lidas = await ler(`${EU}/routes?today=${id(dia)}`, rotasDoDia);
    await assumir(lidas.routes.flatMap(r => [r.routeId, ...r.stops.map(p => p.deliveryId)])).catch(() => {});
    return lidas;
  };
  const naRua = ({ routes }: RotasDoDia) => routes.filter(r => r.status === 'CONFERIDA');
  let procurouOntem = false;

  return {
    rotas: async dia => {
      const lidas = await lerRotas(dia).catch(falha => {
        // After a refusal the app deletes its copy of the route, and with it the day of one that is still out. So
        // yesterday's has to be looked for again.
        procurouOntem = false;
        throw falha;
      });
      if (procurouOntem || (!haOutros && naRua(lidas).length)) return lidas;
      // Yesterday's route may still be out and this phone know nothing of it: a colleague has used it, or it is new.
      const deOntem = await lerRotas(somarDias(dia, -1)).catch(() => null);
      procurouOntem = deOntem !== null;
      return deOntem ? { ...lidas, routes: [...naRua(deOntem), ...lidas.routes] } : lidas;
    },
    avisos: async routeId => {
      const { items } = await ler(`${EU}/notices?routeId=${id(routeId)}`, v.object({ items: lista(avisoDoCliente) }));
      await assumir(items.map(a => a.noticeId)).catch(() => {});
      return items.filter(a => a.routeId === null || a.routeId === routeId);
    },
    pegar: async (code, geo, approvalId, visto) => {
      const dados = { code, geo, approvalId };
      return v.parse(respostaDoPegar, await escrever<unknown>(`${EU}/claim`, dados, { assunto: code, visto }));
    },
    // A route leaves only once and is closed only once, so a repeat is the same operation even hours later.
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
    fila,
    copia: copiaDaRota(namespace, dono),
    ficha: copiaDaFicha(namespace, dono),
  };
};
