import type { ContextoDoControle } from '../../casca/contrato';
import type { PedidoDeAprovacao, Porta } from '../../porta/contrato';
import type { Ausencia, FonteDosPedidos, PedidoAchado } from '../../porta/fonte-dos-pedidos';
import type { DadosDaLoja } from './estado';
import type { criarLeituras, OutraLoja } from './leituras';

interface Opcoes {
  casca: ContextoDoControle['casca'];
  porta: Pick<Porta, 'lojas'>;
  leituras: ReturnType<typeof criarLeituras>;
  /** All stores, in the order of the list. */
  lojas(): readonly DadosDaLoja[];
  varias(): boolean;
  todas(): boolean;
  /** Why a request is missing that none of the stores asked so far has, or ever had. */
  semDona(): Ausencia;
}

/** The request with its store's name before the register's, in every field that names the register. */
export const pedidoComLoja = (p: PedidoDeAprovacao, loja: string): PedidoDeAprovacao => {
  const { cashOperation: op } = p;
  return {
    ...p,
    caixa: `${loja} · ${p.caixa}`,
    ...(op && { cashOperation: { ...op, ...(op.stationName && { stationName: `${loja} · ${op.stationName}` }) } }),
  };
};

const NAO_LISTADA = { ok: false, motivo: 'A loja não foi confirmada. Atualize a lista.' } as const;

/** The requests of all stores as one source, each decided by its own store. */
export const criarPedidosDasLojas = ({ casca, porta, leituras, lojas, varias, todas, semDona }: Opcoes) => {
  /**
   * The open request screen whose request the open store does not have, so that the other stores are asked for it too; and
   * the number of the last question before that. Only answers to later ones tell whether a store has the request.
   */
  let procura: { sub: NonNullable<typeof casca.sub>; desde: number } | null = null;

  const daOutra = (d: OutraLoja, pedido: PedidoDeAprovacao): PedidoAchado => {
    const { requestId: id } = pedido;
    return {
      pedido: pedidoComLoja(pedido, d.loja.nome),
      decidir: async (decisao, motivo) => porta.lojas?.daLoja(d.loja.id)?.decidir(id, decisao, motivo) ?? NAO_LISTADA,
      tirar: () => {
        d.decididos.add(id);
        d.pedidos = d.pedidos.filter(p => p.requestId !== id);
      },
    };
  };

  /** The requests of all stores in one list: the cashier who has waited longest comes first. */
  const juntos = () =>
    lojas()
      .flatMap(d => d.pedidos.map(p => pedidoComLoja(p, d.loja.nome)))
      .sort((a, b) => (a.pedidoEm < b.pedidoEm ? -1 : Number(a.pedidoEm > b.pedidoEm)));

  /** Whether a store that has never listed this request still has to answer, did not answer, or does not have it. */
  const faltaEm = ({ respondida, perdida }: OutraLoja): Ausencia => {
    const desde = procura?.desde ?? 0;
    if (respondida > desde) return 'acabou';
    return perdida > desde ? 'sem-resposta' : 'buscando';
  };

  const outras = () => (varias() ? leituras.todas() : []);

  const falta = (id: string, daqui: Ausencia): Ausencia => {
    const dona = outras().find(d => d.conhecidos.has(id));
    if (dona) return dona.resposta.tipo === 'certa' ? 'acabou' : 'sem-resposta';
    if (casca.avisados.has(id)) return daqui;
    // A store that is switched off can have no request open: it is not waited for.
    const ligadas = outras().filter(d => d.loja.online !== false);
    const faltas = [daqui, ...ligadas.map(faltaEm)];
    return (['buscando', 'sem-resposta'] as const).find(f => faltas.includes(f)) ?? semDona();
  };

  return {
    comOutras: (daqui: FonteDosPedidos): FonteDosPedidos => ({
      lista: () => (todas() ? juntos() : daqui.lista()),
      achar: id => {
        const aqui = daqui.achar(id);
        if (typeof aqui !== 'string') {
          const aberta = todas() && lojas().find(d => d.loja.atual);
          return aberta ? { ...aqui, pedido: pedidoComLoja(aqui.pedido, aberta.loja.nome) } : aqui;
        }
        for (const d of outras()) {
          const pedido = d.pedidos.find(p => p.requestId === id);
          if (pedido) return daOutra(d, pedido);
        }
        return falta(id, aqui);
      },
    }),
    procurando: () => procura !== null,
    /** After each redraw: if the open request is not the open store's, the others are asked for it. */
    procurar: () => {
      const { sub, pedidos } = casca;
      const daqui = (id: string) => casca.avisados.has(id) || pedidos.some(p => p.requestId === id);
      const falta = sub?.t === 'pedido' && varias() && !daqui(sub.id) ? sub : null;
      if (falta === (procura?.sub ?? null)) return;
      procura = falta && { sub: falta, desde: leituras.perguntas() };
      if (procura) leituras.atualizar();
    },
  };
};
