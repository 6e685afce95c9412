/*
 * Answers the stock-movement queries from a fixed table held in memory, for the demonstration.
 * Both calls go through `apurar`, which splits a product's movements into before, within and after
 * the period, so the list and the statement agree on the final balance. All arithmetic is done in
 * whole thousandths, and `d3` turns them into decimal text only on the way out, as the contract
 * asks for.
 */
import { DONA_DEMO, OPERADORES_DEMO } from '../../../demonstracao/pessoas';
import { type Dia, diaLocal } from '../../../kit/dia';
import { espera } from '../../../kit/espera';
import { paraBusca } from '../../../kit/para-busca';
import type { PortaDoKardex } from './contrato';

const [DO_CAIXA_1, DO_CAIXA_2] = OPERADORES_DEMO;
const ATACADO = 'Atacado Serra Azul';

interface Movimento {
  /** How many days before today the movement was, on the hour. */
  dias: number;
  hora: number;
  kind: string;
  document: string;
  detail: string;
  by: string;
  /** By how much the movement changes the stock, in thousandths; below zero for what went out. */
  saldo: number;
}
/**
 * Keeps each movement of the table on one line. The rows of a product must be written from oldest
 * to newest, since nothing sorts them later and the running balance follows their order.
 */
const mov = (
  dias: number,
  hora: number,
  kind: string,
  document: string,
  detail: string,
  by: string,
  saldo: number,
): Movimento => ({ dias, hora, kind, document, detail, by, saldo });

/** The demo's products. `inicial` is the stock before the first movement, in thousandths too. */
const PRODUTOS_KX = [
  {
    productId: 'demo-kx-arroz',
    sku: '000101',
    description: 'ARROZ TIPO 1 5KG',
    baseUnit: 'UN',
    group: 'Mercearia',
    inicial: 40_000,
    movs: [
      mov(20, 9, 'PURCHASE', 'NF 4.512', ATACADO, DONA_DEMO, 60_000),
      mov(6, 10, 'SALE', 'Venda 001503', 'Caixa 001', DO_CAIXA_1, -3_000),
      mov(3, 15, 'SALE', 'Venda 001518', 'Caixa 002', DO_CAIXA_2, -5_000),
      mov(3, 16, 'CANCEL', 'Estorno', 'da Venda 001518', DO_CAIXA_2, 2_000),
      mov(1, 11, 'SALE', 'Venda 001544', 'Caixa 001', DO_CAIXA_1, -4_000),
      mov(0, 9, 'ADJUSTMENT', 'Ajuste pelo App', 'avaria na entrega', DONA_DEMO, -1_000),
    ],
  },
  {
    productId: 'demo-kx-feijao',
    sku: '000102',
    description: 'FEIJÃO CARIOCA 1KG',
    baseUnit: 'UN',
    group: 'Mercearia',
    inicial: 12_000,
    movs: [
      mov(9, 8, 'BONUS', 'NF 4.530', `bonificação · ${ATACADO}`, DONA_DEMO, 6_000),
      mov(4, 17, 'SALE', 'Venda 001510', 'Caixa 001', DO_CAIXA_1, -10_000),
      mov(2, 19, 'COUNT', 'Inventário', 'contagem do setor Mercearia', DO_CAIXA_2, -2_000),
    ],
  },
  {
    productId: 'demo-kx-carne',
    sku: '000355',
    description: 'CARNE MOÍDA',
    baseUnit: 'KG',
    group: 'Açougue',
    inicial: 8_500,
    movs: [
      mov(5, 7, 'PURCHASE', 'NF 911', 'Frigorífico Campo Novo', DONA_DEMO, 30_000),
      mov(1, 18, 'SALE', 'Venda 001539', 'Caixa 002', DO_CAIXA_2, -1_256),
      mov(0, 10, 'LOSS', 'Perda', 'validade', DONA_DEMO, -800),
    ],
  },
] as const;
/**
 * Derived from the table itself, so a product added there is covered without touching the type.
 */
type ProdutoKx = (typeof PRODUTOS_KX)[number];

/** Thousandths as decimal text, always with three decimals. */
const d3 = (milesimos: number) => (milesimos / 1000).toFixed(3);
/**
 * Splits the signed change into two columns that are never negative: −3000 gives 0 here and 3000
 * in `saiu`.
 */
const entrou = ({ saldo }: Movimento) => Math.max(0, saldo);
const saiu = ({ saldo }: Movimento) => Math.max(0, -saldo);
/**
 * Adds the signed changes unless another reading is passed; with `entrou` or `saiu` it gives the
 * total of one side. No movements give 0.
 */
const somar = (movs: readonly Movimento[], valor = (m: Movimento) => m.saldo) => movs.reduce((s, m) => s + valor(m), 0);

/** The stock of three fictitious products. The dates of their movements follow today. */
export const criarKardexDemo = (agora: () => Date): PortaDoKardex => {
  // The clock is read on each call, so the table moves along with the current day. A day number
  // below 1 is valid for `Date`, which rolls it back into the month before: day 3 minus 6 lands
  // near the end of the previous month.
  const instante = ({ dias, hora }: Movimento) => {
    const hoje = agora();
    return new Date(hoje.getFullYear(), hoje.getMonth(), hoje.getDate() - dias, hora);
  };
  // Both ends of the period are included. For the rice, from three days ago until yesterday:
  // before it 40 + 60 − 3 = 97, within it −5 + 2 − 4 = −7, so the final balance is 90, and −1 is
  // left for after it.
  const apurar = ({ inicial, movs }: ProdutoKx, from: Dia, to: Dia) => {
    const dia = (m: Movimento) => diaLocal(instante(m));
    const antes = inicial + somar(movs.filter(m => dia(m) < from));
    const noPeriodo = movs.filter(m => dia(m) >= from && dia(m) <= to);
    return { antes, noPeriodo, final: antes + somar(noPeriodo), depois: somar(movs.filter(m => dia(m) > to)) };
  };

  return {
    lista: async ({ from, to, q }) => {
      await espera(200);
      const termo = paraBusca(q);
      // An empty term matches every product, as any text includes the empty string.
      const achados = PRODUTOS_KX.filter(p => paraBusca(p.description).includes(termo) || p.sku.includes(termo));
      const items = achados.map(p => {
        const { noPeriodo, final } = apurar(p, from, to);
        // Picks the fields of the contract, so that `inicial` and `movs` stay in here.
        const { productId, sku, description, baseUnit, group } = p;
        return { productId, sku, description, baseUnit, group, movements: noPeriodo.length, final: d3(final) };
      });
      return { items, truncated: false };
    },

    produto: async (productId, { from, to }) => {
      await espera(200);
      const p = PRODUTOS_KX.find(x => x.productId === productId);
      // As the function is async, this reaches the caller as a rejected promise.
      if (!p) throw new Error('Produto não encontrado.');
      const { antes, noPeriodo, final, depois } = apurar(p, from, to);
      let balance = antes;
      const entries = noPeriodo.map(m => {
        // The change is added before the row is built, because the contract wants the balance
        // after the movement. In the rice example the rows show 92, 94 and 90. This relies on
        // `map` visiting the movements in order.
        balance += m.saldo;
        const { kind, document, detail, by } = m;
        const at = instante(m).toISOString();
        return { kind, document, detail, by, at, inflow: d3(entrou(m)), outflow: d3(saiu(m)), balance: d3(balance) };
      });
      // Adding what came after the period gives today's stock whatever the period is: 90 − 1 = 89
      // for the rice. The parts fit together as well, 97 + 2 − 9 = 90, which is why `consistent`
      // can be fixed.
      return {
        from,
        to,
        product: { sku: p.sku, baseUnit: p.baseUnit, group: p.group },
        initial: d3(antes),
        inflow: d3(somar(noPeriodo, entrou)),
        outflow: d3(somar(noPeriodo, saiu)),
        final: d3(final),
        systemOnHand: d3(final + depois),
        consistent: true,
        entries,
        truncated: false,
      };
    },
  };
};
