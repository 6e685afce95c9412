/*
 * Keeps the list of TVs that a store allows and works out the day's figures for them. The routes
 * add and remove entries and call aoMudar even when the list stayed as it was. dia reads the
 * shifts and the pending orders afresh on each call and stores nothing.
 */
import type { Loja } from '../loja.ts';
import { type Rotas, soDono, texto } from '../rotas.ts';
import { diaLocal, somarDias } from '../tempo.ts';
import { type Situacao, somar } from './dia.ts';
import type { Pedido } from './pedidos.ts';

/** A store's permission for a TV to show its sales. */
export interface Autorizacao {
  readonly loja: string;
  readonly tvId: string;
}

interface Opcoes {
  /** One list for all stores of the organisation; each store adds and reads only its own entries. */
  autorizacoes: Autorizacao[];
  pedidosPendentes(): readonly Pedido[];
  aoMudar(): void;
}

const SEMANA_MS = 7 * 24 * 3_600_000;

const percentual = (parte: number, todo: number) => (todo ? Math.round((parte * 100) / todo) : 0);

/** How full a register's drawer is; null when the register is closed. */
const sangria = ({ estado, gaveta, limite, fundo }: Situacao) => {
  if (estado !== 'ABERTO') return null;
  // Rounded down, so 100 appears only once the limit is reached: 999.90 of 1000.00 is 99 and still
  // ALERTA.
  const pct = Math.floor((gaveta * 100) / limite);
  const nivel = pct >= 100 ? 'LIMITE' : pct >= 95 ? 'ALERTA' : 'OK';
  // The suggestion is whole steps of 50.00 above the float: 480.00 in the drawer with a float of
  // 100.00 gives 350.00.
  return { nivel, pct, dinheiro: gaveta, limite, sugerido: Math.floor((gaveta - fundo) / 50_00) * 50_00 };
};

/** What the store tells the cloud for its TVs: the app's own figures, in cents. */
export const criarTv = (loja: Loja, { autorizacoes, pedidosPendentes, aoMudar }: Opcoes) => {
  const autorizada = (tvId: string) => autorizacoes.some(a => a.loja === loja.id && a.tvId === tvId);
  const autorizar = (tvId: string) => {
    // Granting twice adds no second entry, so removing one entry is enough to revoke.
    if (!autorizada(tvId)) autorizacoes.push({ loja: loja.id, tvId });
    aoMudar();
  };

  const dia = () => {
    const agora = loja.agora();
    const data = diaLocal(agora);
    // Eight days hold today and the same weekday of last week.
    const turnos = loja.turnos(8);
    const diaDe = (haDias: number) => turnos.filter(t => t.dia === somarDias(data, -haDias));
    const hoje = diaDe(0);
    const total = somar(hoje, c => c.total);
    // Last week counts only up to this time of day, or a morning would be compared with a full
    // day.
    const antes = somar(
      diaDe(7).flatMap(c => c.vendas),
      v => (v.em <= agora.getTime() - SEMANA_MS ? v.total : 0),
    );
    // Keyed by the bare number, so that an order from Caixa 006 is found under numero 006.
    const pedidos = new Map<string, number>();
    for (const { station } of pedidosPendentes()) {
      const caixa = station.displayName.replace(/^Caixa /, '');
      pedidos.set(caixa, (pedidos.get(caixa) ?? 0) + 1);
    }
    return {
      data,
      total,
      numeroVendas: somar(hoje, c => c.vendas.length),
      variacaoPct: antes ? percentual(total - antes, antes) : null,
      aprovarPorCaixa: [...pedidos].map(([caixa, quantos]) => ({ caixa, pedidos: quantos })),
      caixas: hoje.map(c => ({
        numero: c.numero,
        operador: c.operador,
        estado: c.estado,
        vendas: c.vendas.length,
        abertoEm: new Date(c.abertoEm).toISOString(),
        ultimaVenda: c.vendas.length ? new Date(Math.max(...c.vendas.map(v => v.em))).toISOString() : null,
        aprovar: pedidos.get(c.numero) ?? 0,
        total: c.total,
        pctDia: percentual(c.total, total),
        sangria: sangria(c),
      })),
    };
  };

  const rotas: Rotas = {
    'POST /v1/app/tv/grants': soDono(({ corpo }) => {
      autorizar(texto(corpo, 'tvId'));
      return null;
    }),
    'POST /v1/app/tv/grants/:id/revoke': soDono((_, tvId) => {
      const i = autorizacoes.findIndex(a => a.loja === loja.id && a.tvId === tvId);
      // The shared array is changed in place; a new one would not reach the other stores.
      if (i >= 0) autorizacoes.splice(i, 1);
      aoMudar();
      return null;
    }),
  };
  return { rotas, autorizada, autorizar, dia };
};

export type DiaNaTv = ReturnType<ReturnType<typeof criarTv>['dia']>;
