/*
 * Sums the sales of a period, takes an assumed cost off them and then the expenses, to arrive at a
 * result. Sales of goods without a known cost are invented in a repeatable way and kept out of the
 * profit. A figure that cannot be known stays null down to the result: no sales leave no margin,
 * and no access to finance leaves no expenses.
 */
import { saldo } from '../../dados/produtos.ts';
import { criarSorte } from '../../dados/sorte.ts';
import { decimal, decimalOuNada } from '../../dinheiro.ts';
import type { Loja } from '../../loja.ts';
import type { Chamada } from '../../rotas.ts';
import { somar } from '../dia.ts';
import { financeiroDe } from './financeiro.ts';
import { lerPeriodo, turnosDo } from './periodo.ts';

/** The most products without a cost that a report lists. */
const MAXIMO_SEM_CUSTO = 10;
/** What goods cost, as a part of what they are sold for. */
const CUSTO = 0.71;

/** The summary of a period: its sales, expenses and profit. */
export const criarResumo = (loja: Loja) => {
  // Chosen once, when the handler is built; later changes of cost, price or stock do not alter
  // which products are in it.
  const semCusto = loja.catalogo.produtos.filter(p => p.custo === null && p.preco !== null && saldo(p) > 0);

  /** Invents what these products sold in the given shifts, the largest amount first. */
  const vendidosSemCusto = (turnos: readonly { vendas: readonly unknown[] }[]) => {
    // The number of shifts is the seed, so the same products and quantities come back as long as
    // that number stays the same.
    const { entre } = criarSorte(turnos.length);
    return semCusto
      .slice(0, turnos.length)
      .map(p => {
        const unidades = entre(1, Math.max(1, Math.floor(turnos.length / 3)));
        return { p, unidades, net: unidades * (p.preco ?? 0) };
      })
      .sort((a, b) => b.net - a.net);
  };

  return ({ busca, pessoa }: Chamada) => {
    const periodo = lerPeriodo(busca);
    const turnos = turnosDo(loja, periodo).filter(t => t.vendas.length);
    const net = somar(turnos, t => t.total);
    const count = somar(turnos, t => t.vendas.length);
    const itens = vendidosSemCusto(turnos);
    const foraDoLucro = somar(itens, i => i.net);
    const base = net - foraDoLucro;
    // A base of 100.01 costs 71.01 and leaves 29.00; the percentage below is rounded down, so it
    // shows 28.99.
    const margin = count ? base - Math.round(base * CUSTO) : null;
    const financeiro = financeiroDe(loja, pessoa, periodo);
    // Goods bought are taken out here, for their cost is already off the margin.
    const despesas = financeiro && financeiro.total - financeiro.mercadoria;
    return {
      ...periodo,
      sales: { count, net: decimal(net), averageTicket: decimal(count ? Math.round(net / count) : 0) },
      outflows: { total: decimalOuNada(despesas), payables: decimalOuNada(despesas), refunds: decimal(0) },
      grossProfit: {
        margin: decimalOuNada(margin),
        marginPct: margin === null ? null : Math.floor((margin * 10_000) / base) / 100,
        withoutCost: {
          products: itens.length,
          net: decimal(foraDoLucro),
          truncated: itens.length > MAXIMO_SEM_CUSTO,
          items: itens.slice(0, MAXIMO_SEM_CUSTO).map(({ p, unidades, net }) => ({
            description: p.descricao,
            sku: p.sku,
            quantity: String(unidades),
            baseUnit: p.unidade,
            net: decimal(net),
          })),
        },
      },
      result: decimalOuNada(margin === null || despesas === null ? null : margin - despesas),
    };
  };
};
