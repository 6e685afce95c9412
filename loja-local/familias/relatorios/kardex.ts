/*
 * Answers two questions about stock: a list of products with their movement count and closing
 * stock, and the full statement of one product. Both rest on apurar, which joins an invented past
 * with the movements kept in the catalogue and works backwards from the present stock. Quantities
 * are signed thousandths of the base unit, positive for stock coming in, and become text only in
 * the answer.
 */
import type { Movimento } from '../../dados/catalogo.ts';
import { type Produto, saldo } from '../../dados/produtos.ts';
import { criarSorte } from '../../dados/sorte.ts';
import type { Loja } from '../../loja.ts';
import type { Chamada } from '../../rotas.ts';
import { diaLocal, diasEntre, HORA, meiaNoite, somarDias } from '../../tempo.ts';
import { somar } from '../dia.ts';
import { DIAS_DOS_LIVROS, lerPeriodo, type Periodo } from './periodo.ts';

const MAXIMO_DA_LISTA = 200;
const MAXIMO_DO_EXTRATO = 2000;

const texto = (milesimos: number) => (milesimos / 1000).toFixed(3);

/**
 * Invents how a product's stock moved before the store opened. Cement sells so often that a month of it does not fit
 * into one answer.
 */
const inventarAte = (agora: Date, { sku, fracionado }: Produto): Movimento[] => {
  const hoje = diaLocal(agora);
  // Other products sell 0 to 3 times a day, depending on their number; at 0 they get no purchases
  // and no losses either.
  const porDia = sku === '000101' ? 70 : Number(sku) % 4;
  const medida = fracionado ? 750 : 1000;
  const movimentos: Movimento[] = [];
  for (let dia = somarDias(hoje, 1 - DIAS_DOS_LIVROS); dia <= hoje; dia = somarDias(dia, 1)) {
    // 2020-01-06 was a Monday, so a multiple of 7 falls on a Monday too.
    const numero = diasEntre('2020-01-06', dia);
    // Seeding by day and product makes each call invent the same movements for a day. The draws
    // below must keep their order, or the later values of the day change.
    const { entre } = criarSorte(numero * 10_000 + Number(sku));
    const abre = meiaNoite(dia);
    const mover = (hora: number, resto: Omit<Movimento, 'em'>) => movimentos.push({ em: abre + hora * HORA, ...resto });
    // Every Monday the supplier brings what a week sells.
    if (porDia && numero % 7 === 0)
      mover(6.5, {
        kind: 'PURCHASE',
        document: `NF ${4000 + numero}`,
        by: 'Rogério Nakamura',
        detail: 'Cimentos Rio Negro Indústria e Comércio de Materiais de Construção Ltda.',
        quanto: porDia * 7 * medida,
      });
    if (porDia && numero % 17 === 5)
      mover(7, {
        kind: 'LOSS',
        document: 'Perda',
        by: 'Tainá Barbosa',
        detail: 'embalagem rasgada',
        quanto: -medida,
      });
    // Sales spread over the 11 hours from 8:00: for cement, n = 35 gives 13:30 plus a small drawn
    // delay.
    for (let n = 0; n < porDia; n++)
      mover(8 + (11 * n) / porDia + entre(0, 5) / 60, {
        kind: 'SALE',
        document: `Venda ${entre(1, 7)}${String(entre(1, 9999)).padStart(4, '0')}`,
        by: 'Ana Beatriz Lima',
        detail: '',
        quanto: -medida,
      });
  }
  // Today is invented whole, so what lies after the given moment is dropped here.
  return movimentos.filter(m => m.em <= agora.getTime());
};

/** The stock statement: each movement of a product's stock. */
export const criarKardex = ({ catalogo, agora }: Loja) => {
  // Sales are invented only up to here: those of today's registers do not lower the stock.
  const abriu = agora();
  // A product added later is not in this set and so gets no invented past.
  const antigos = new Set(catalogo.produtos);

  /** A period's movements, with the stock before and after them, counted back from the stock of now. */
  const apurar = (p: Produto, { from, to }: Periodo) => {
    const movimentos = [...(antigos.has(p) ? inventarAte(abriu, p) : []), ...(catalogo.movimentos.get(p) ?? [])];
    // The end is the midnight after the last day and is itself excluded, so the whole last day
    // counts.
    const [comeca, acaba] = [meiaNoite(from), meiaNoite(somarDias(to, 1))];
    // The sand's stock was changed without a movement, so its statement does not agree with it.
    const recalculado = saldo(p) - (p.sku === '000104' ? 2500 : 0);
    const noMeio = movimentos.filter(m => m.em >= comeca && m.em < acaba);
    // Undoes what came after the period: with 50.000 now and a sale of 2.000 since, the final
    // stock is 52.000; a net 7.000 inside the period then makes the initial stock 45.000.
    const final = recalculado - somar(movimentos, m => (m.em >= acaba ? m.quanto : 0));
    const inicial = final - somar(noMeio, m => m.quanto);
    return { movimentos: noMeio, final, inicial, certo: recalculado === saldo(p) };
  };

  return {
    lista: ({ busca }: Chamada) => {
      const periodo = lerPeriodo(busca);
      const achados = catalogo.procurar(busca.get('q') ?? '');
      return {
        truncated: achados.length > MAXIMO_DA_LISTA,
        items: achados.slice(0, MAXIMO_DA_LISTA).map(p => {
          const { movimentos, final } = apurar(p, periodo);
          return {
            productId: p.productId,
            sku: p.sku,
            description: p.descricao,
            group: p.grupo,
            baseUnit: p.unidade,
            movements: movimentos.length,
            final: texto(final),
          };
        }),
      };
    },

    produto: ({ busca }: Chamada, productId: string) => {
      const periodo = lerPeriodo(busca);
      const p = catalogo.doId(productId);
      const { movimentos, inicial, final, certo } = apurar(p, periodo);
      // The running balance starts here and reaches final at the last movement. It is worked out
      // before the cut, and the totals below use the whole period, so they still add up when the
      // entries are truncated.
      let balance = inicial;
      const entries = movimentos.map(({ em, kind, document, by, detail, quanto }) => {
        balance += quanto;
        return {
          kind,
          document,
          by,
          detail,
          at: new Date(em).toISOString(),
          inflow: texto(Math.max(0, quanto)),
          outflow: texto(Math.max(0, -quanto)),
          balance: texto(balance),
        };
      });
      return {
        ...periodo,
        product: { productId, sku: p.sku, description: p.descricao, baseUnit: p.unidade, group: p.grupo },
        initial: texto(inicial),
        inflow: texto(somar(movimentos, m => Math.max(0, m.quanto))),
        outflow: texto(somar(movimentos, m => Math.max(0, -m.quanto))),
        final: texto(final),
        consistent: certo,
        systemOnHand: texto(saldo(p)),
        entries: entries.slice(0, MAXIMO_DO_EXTRATO),
        truncated: entries.length > MAXIMO_DO_EXTRATO,
      };
    },
  };
};
