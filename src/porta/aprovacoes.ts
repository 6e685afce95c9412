import * as v from 'valibot';
import { espera } from '../kit/espera';
import type { Decidido, Decisao, PedidoDeAjuda, PedidoDeAprovacao, Porta } from './contrato';
import { lista, numeroOuNada, seVier, textoOuNada } from './esquemas';
import type { NuvemDaLoja } from './nuvem';
import { lerPedido, PEDIDOS } from './pedir-aprovacao';
import { comoResultado, falhaSemCodigo, type ResultadoDaPorta, semResposta, talvezFeita } from './resultado';

/** A request without the name of its register or person is shown all the same: somebody waits for it. */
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
  // A request whose amount cannot be read is left out of the list, so that nobody decides on it.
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
      // No `lista` here: it would leave out a line that cannot be read, and the rest would pass for the whole sale.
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

const AJUDAS = '/v1/pdv/help-requests';
const ajudas = v.object({ items: lista(ajuda) });

const FEITA: Readonly<Record<Decisao, string>> = { APROVAR: 'APPROVED', RECUSAR: 'DENIED' };

/** A connection that broke is mostly back after this time. */
const VOLTA_MS = 8000;
const PASSO_MS = 1000;

/**
 * After a lost answer, asks the store whether the write was done: if so, the register goes on already, and the person
 * must not be told "no answer". `conferir` answers undefined where the store shows nothing of the write.
 */
const semPerderResposta = async <T>(escrita: Promise<T>, conferir: () => Promise<T | undefined>): Promise<T> => {
  try {
    return await escrita;
  } catch (falha) {
    const ate = performance.now() + VOLTA_MS;
    while (talvezFeita(falha) && performance.now() < ate) {
      try {
        const feita = await conferir();
        if (feita === undefined) break;
        return feita;
      } catch (outra) {
        if (!semResposta(outra)) break;
        await espera(PASSO_MS);
      }
    }
    throw falha;
  }
};

/** What the registers ask for: approvals and help. */
export const aprovacoesNuvem = ({ ler, lerSempre, chamar, pessoaLida }: NuvemDaLoja) =>
  ({
    async pedidos(sinal?: AbortSignal): Promise<PedidoDeAprovacao[]> {
      const { items } = await lerSempre(PEDIDOS, v.object({ items: lista(aprovacao) }), sinal);
      return items.filter(p => p.state === 'PENDING').map(lerAprovacao);
    },

    decidir(requestId: string, decisao: Decisao, motivo: string | null): Promise<ResultadoDaPorta<Decidido>> {
      const pedido = `${PEDIDOS}/${encodeURIComponent(requestId)}`;
      const enviada =
        decisao === 'APROVAR'
          ? chamar('POST', `${pedido}/approve`, {})
          : chamar('POST', `${pedido}/deny`, { reason: motivo?.trim() || null });
      const decidida = semPerderResposta<Decidido>(
        enviada.then(() => null),
        async () => ((await lerPedido({ ler }, requestId)).state === FEITA[decisao] ? 'por-alguem' : undefined),
      );
      return comoResultado(decidida, falhaSemCodigo);
    },

    ajudas: {
      async lista(sinal?: AbortSignal): Promise<PedidoDeAjuda[]> {
        const { items } = await lerSempre(AJUDAS, ajudas, sinal);
        return items.filter(p => p.state === 'OPEN').map(lerAjuda);
      },

      atender: (requestId: string): Promise<ResultadoDaPorta<PedidoDeAjuda>> => {
        const enviada = chamar('POST', `${AJUDAS}/${encodeURIComponent(requestId)}/attend`, {});
        const atendida = semPerderResposta(
          enviada.then(p => lerAjuda(v.parse(ajuda, p))),
          async () => {
            const eu = pessoaLida()?.pessoa.nome;
            const { items } = await ler(AJUDAS, ajudas);
            const minha = items.find(p => p.requestId === requestId && p.attended?.by.displayName === eu);
            return minha?.attended && lerAjuda(minha);
          },
        );
        return comoResultado(atendida);
      },
    },
  }) satisfies Partial<Porta>;
