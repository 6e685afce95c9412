import * as v from 'valibot';
import { criarRascunho, doAparelho } from '../../kit/rascunho';
import type { SituacaoDaAprovacao } from './contrato';

/** What a request is about: the load of a route, the missing stub of a stop, or the code on a colleague's package. */
export type Assunto = `${'carga' | 'canhoto' | 'codigo'}:${string}`;

const guardados = v.record(
  v.string(),
  v.object({ requestId: v.string(), state: v.string(), approvalId: v.nullable(v.string()) }),
);

/**
 * What the manager was asked, so that he is not asked again. It outlives the page, and with it what he has approved: the
 * phone may close the app while its camera is open, at a door without a network.
 */
export const criarPedidos = (ctx: Parameters<typeof criarRascunho>[0]) => {
  const noAparelho = criarRascunho(ctx, 'entregas-pedidos', lidos => v.parse(guardados, lidos), doAparelho);
  const pedidos = new Map<string, SituacaoDaAprovacao>(Object.entries(noAparelho.ler() ?? {}));
  const gravar = () => noAparelho.guardar(pedidos.size ? Object.fromEntries(pedidos) : null);
  return {
    sobre: (assunto: Assunto) => pedidos.get(assunto) ?? null,
    guardar: (assunto: Assunto, pedido: SituacaoDaAprovacao) => {
      pedidos.set(assunto, pedido);
      gravar();
    },
    esquecer: (assunto: Assunto) => {
      if (pedidos.delete(assunto)) gravar();
    },
  };
};
export type Pedidos = ReturnType<typeof criarPedidos>;
