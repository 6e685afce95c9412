import type { Decisao, OperacaoDeCaixa, PedidoDeAjuda, PedidoDeAprovacao, Porta } from './contrato';
import type { Nuvem } from './nuvem';
import { comoResultado, falhaApp, type ResultadoDaPorta } from './resultado';

interface Pedido {
  requestId: string;
  state: string;
  station: { displayName: string };
  requester: { displayName: string };
  reason: string;
  requestedAt: string;
}
interface Aprovacao extends Pedido {
  action: string;
  amount: string | null;
  expiresAt: string;
  subject: {
    description: string | null;
    itemsCount: number | null;
    moreLines: number;
    lines: { description: string; quantity: string; total: string }[];
  };
  requesterRequestsToday: number;
  cashOperation?: OperacaoDeCaixa | null;
}
interface Ajuda extends Pedido {
  attended?: { by: { displayName: string } } | null;
}

const doPedido = (p: Pedido) => ({
  requestId: p.requestId,
  caixa: p.station.displayName,
  operador: p.requester.displayName,
  motivo: p.reason,
  pedidoEm: p.requestedAt,
});

const lerAprovacao = (p: Aprovacao): PedidoDeAprovacao => ({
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

const lerAjuda = (p: Ajuda): PedidoDeAjuda => ({ ...doPedido(p), atendidoPor: p.attended?.by.displayName ?? null });

const APROVACOES = '/v1/pdv/approvals/requests';
const AJUDAS = '/v1/pdv/help-requests';

/** What the registers ask for: approvals and help. */
export const aprovacoesNuvem = ({ chamar }: Nuvem) =>
  ({
    async pedidos(): Promise<PedidoDeAprovacao[]> {
      const { items } = await chamar<{ items: Aprovacao[] }>('GET', APROVACOES);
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
        erro => ({ ok: false, motivo: falhaApp(erro).motivo }),
      );
    },

    ajudas: {
      async lista(): Promise<PedidoDeAjuda[]> {
        const { items } = await chamar<{ items: Ajuda[] }>('GET', AJUDAS);
        return items.filter(p => p.state === 'OPEN').map(lerAjuda);
      },

      atender: (requestId: string): Promise<ResultadoDaPorta<PedidoDeAjuda>> =>
        comoResultado(chamar<Ajuda>('POST', `${AJUDAS}/${encodeURIComponent(requestId)}/attend`, {}).then(lerAjuda)),
    },
  }) satisfies Partial<Porta>;
