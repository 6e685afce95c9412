import * as v from 'valibot';
import type { Decisao, PedidoDeAjuda, PedidoDeAprovacao, Porta } from './contrato';
import { lista, numeroOuNada, seVier, textoOuNada } from './esquemas';
import type { NuvemDaLoja } from './nuvem';
import { comoResultado, falhaSemCodigo, type ResultadoDaPorta } from './resultado';

/** Whoever is not named waits at a register all the same. */
const nome = (padrao: string) => v.fallback(v.object({ displayName: v.string() }), { displayName: padrao });

const pedido = v.object({
  requestId: v.string(),
  state: v.string(),
  station: nome('Caixa'),
  requester: nome('Operador'),
  reason: v.fallback(v.string(), 'Não informado'),
  requestedAt: v.string(),
});

const aprovacao = v.object({
  ...pedido.entries,
  action: v.string(),
  // Nobody decides on money that the app could not read: such a request is left out.
  amount: v.nullish(v.string(), null),
  cashOperation: v.nullish(
    v.object({
      kind: v.string(),
      stationName: textoOuNada,
      amount: v.nullish(v.string(), null),
      reason: textoOuNada,
      expectedCash: textoOuNada,
      countedCash: textoOuNada,
      difference: v.fallback(v.nullable(v.union([v.string(), v.number()])), null),
      justification: textoOuNada,
    }),
  ),
  expiresAt: v.string(),
  subject: v.fallback(
    v.object({
      description: textoOuNada,
      itemsCount: numeroOuNada,
      moreLines: v.fallback(v.number(), 0),
      // All of them or none: a part would pass for the whole sale.
      lines: v.fallback(v.array(v.object({ description: v.string(), quantity: v.string(), total: v.string() })), []),
    }),
    { description: null, itemsCount: null, moreLines: 0, lines: [] },
  ),
  requesterRequestsToday: v.fallback(v.number(), 1),
});

const doPedido = (p: v.InferOutput<typeof pedido>) => ({
  requestId: p.requestId,
  caixa: p.station.displayName,
  operador: p.requester.displayName,
  motivo: p.reason,
  pedidoEm: p.requestedAt,
});

const ajuda = v.object({ ...pedido.entries, attended: seVier(v.object({ by: nome('Alguém') })) });

const lerAjuda = (p: v.InferOutput<typeof ajuda>): PedidoDeAjuda => ({
  ...doPedido(p),
  atendidoPor: p.attended?.by.displayName ?? null,
});

const lerAprovacao = (p: v.InferOutput<typeof aprovacao>): PedidoDeAprovacao => ({
  ...doPedido(p),
  acao: p.action,
  valor: p.amount,
  venceEm: p.expiresAt,
  assunto: {
    descricao: p.subject.description,
    itens: p.subject.itemsCount,
    maisLinhas: p.subject.moreLines,
    linhas: p.subject.lines.map(({ description, quantity, total }) => ({
      descricao: description,
      // The store writes the unit too: 2.5 un.
      quantidade: quantity.replace(/^(\d+)\.(?=\d)/, '$1,').toUpperCase(),
      total,
    })),
  },
  pedidosHojeDoOperador: p.requesterRequestsToday,
  ...(p.cashOperation && { cashOperation: p.cashOperation }),
});

const APROVACOES = '/v1/pdv/approvals/requests';
const AJUDAS = '/v1/pdv/help-requests';

/** What the registers ask for: approvals and help. */
export const aprovacoesNuvem = ({ lerSempre, chamar }: NuvemDaLoja) =>
  ({
    async pedidos(sinal?: AbortSignal): Promise<PedidoDeAprovacao[]> {
      const { items } = await lerSempre(APROVACOES, v.object({ items: lista(aprovacao) }), sinal);
      return items.filter(p => p.state === 'PENDING').map(lerAprovacao);
    },

    decidir(requestId: string, decisao: Decisao, motivo: string | null): Promise<ResultadoDaPorta> {
      const pedido = `${APROVACOES}/${encodeURIComponent(requestId)}`;
      const feita =
        decisao === 'APROVAR'
          ? chamar('POST', `${pedido}/approve`, {})
          : chamar('POST', `${pedido}/deny`, { reason: motivo?.trim() || null });
      return comoResultado(
        feita.then(() => null),
        falhaSemCodigo,
      );
    },

    ajudas: {
      async lista(sinal?: AbortSignal): Promise<PedidoDeAjuda[]> {
        const { items } = await lerSempre(AJUDAS, v.object({ items: lista(ajuda) }), sinal);
        return items.filter(p => p.state === 'OPEN').map(lerAjuda);
      },

      atender: (requestId: string): Promise<ResultadoDaPorta<PedidoDeAjuda>> => {
        const atendida = chamar('POST', `${AJUDAS}/${encodeURIComponent(requestId)}/attend`, {});
        return comoResultado(atendida.then(p => lerAjuda(v.parse(ajuda, p))));
      },
    },
  }) satisfies Partial<Porta>;
