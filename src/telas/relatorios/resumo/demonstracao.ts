/*
 * Makes up the figures of a period by fixed arithmetic on each day's number in the month, then
 * adds the days up into the shape that the contract asks for. The same period and clock give the
 * same figures. criarResumoDemo offers this as a PortaDoResumo, with a short wait first.
 */
import { type Dia, diaLocal, somarDias } from '../../../kit/dia';
import { deCentavos } from '../../../kit/dinheiro';
import { espera } from '../../../kit/espera';
import type { PortaDoResumo, ResumoDoPeriodo } from './contrato';

/** Products without a registered cost. */
const SEM_CUSTO = [
  'SACOLA PERSONALIZADA',
  'GELO EM CUBOS 5KG',
  'PÃO DE QUEIJO KG',
  'BOLO CASEIRO FATIA',
  'CAFÉ COADO COPO',
  'SALGADO ASSADO',
  'SUCO NATURAL 500ML',
  'TAPIOCA RECHEADA',
  'COCADA',
  'FARINHA DO UARINI KG',
  'PIMENTA DE CHEIRO MAÇO',
  'TUCUMÃ KG',
];

/** The figures of a day, by its number in the month. Amounts in reais. */
const doDia = (d: number) => {
  // For the 19th: 731 × 19 = 13889, which leaves 1589 after division by 4100, so sales are
  // 13689.41.
  const vendas = 12_100 + ((d * 731) % 4100) + 0.41;
  const semCusto = 120 + d * 3.07;
  // Bills fall on the 5th, the 10th and the multiples of 7; refunds fall on the multiples of 4.
  return {
    vendas,
    semCusto,
    custo: (vendas - semCusto) * 0.7162,
    numero: 280 + ((d * 37) % 90),
    contas: d === 10 ? 1200 : d === 5 ? 2807.6 : d % 7 ? 0 : 350,
    devolucoes: d % 4 ? 0 : 30,
  };
};
type Dias = ReturnType<typeof doDia>[];

/**
 * Sums of fractions carry floating-point residue, so the amount is rounded to whole cents before
 * it is formatted.
 */
const dinheiro = (reais: number) => deCentavos(Math.round(reais * 100));

/** Days that have not come yet sell nothing. */
export const resumoPeriodoDemo = ({ from, to }: { from: Dia; to: Dia }, agora: Date): ResumoDoPeriodo => {
  const hoje = diaLocal(agora);
  const dias: Dias = [];
  // Stops at the earlier of to and today. A period wholly in the future leaves dias empty: sums
  // are 0, margin and result null.
  for (let dia = from; dia <= to && dia <= hoje; dia = somarDias(dia, 1)) dias.push(doDia(Number(dia.slice(8))));
  const somar = (campo: keyof Dias[number]) => dias.reduce((s, d) => s + d[campo], 0);

  const vendas = somar('vendas');
  const semCusto = somar('semCusto');
  const base = vendas - semCusto;
  const lucro = base - somar('custo');
  const saidas = somar('contas') + somar('devolucoes');
  const count = somar('numero');
  // One day gives 3 products, 15 days give 8, and from 27 days on the list is used up at 12. With
  // no days it is 0, and then no item is built that would divide by it.
  const products = dias.length ? Math.min(SEM_CUSTO.length, 3 + Math.floor(dias.length / 3)) : 0;
  return {
    from,
    to,
    sales: {
      net: dinheiro(vendas),
      count,
      averageTicket: count ? deCentavos(Math.floor((vendas / count) * 100)) : '0',
    },
    outflows: {
      total: dinheiro(saidas),
      payables: dinheiro(somar('contas')),
      refunds: dinheiro(somar('devolucoes')),
    },
    grossProfit: {
      margin: dias.length ? dinheiro(lucro) : null,
      marginPct: base ? Math.floor((lucro / base) * 10_000) / 100 : null,
      withoutCost: {
        products,
        net: dinheiro(semCusto),
        items: SEM_CUSTO.slice(0, products).map((description, i) => ({
          description,
          sku: String(900_100 + i),
          quantity: String(4 + 3 * i),
          baseUnit: 'UN',
          net: dinheiro(semCusto / products),
        })),
        truncated: false,
      },
    },
    result: dias.length ? dinheiro(lucro - saidas) : null,
  };
};

export const criarResumoDemo = (agora: () => Date): PortaDoResumo => ({
  resumoPeriodo: async consulta => {
    await espera(250);
    return resumoPeriodoDemo(consulta, agora());
  },
});
