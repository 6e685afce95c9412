/*
 * Answers the demo's cash flow questions from two made-up registers whose amounts are the same on
 * every day. The port waits a moment, then hands the question to the ladder here or to
 * `fluxoDiretoDemo`. The ladder picks the registers, adds up a single day in whole cents, and
 * multiplies by the number of days only as it writes each amount out.
 */
import { OPERADORES_DEMO } from '../../../demonstracao/pessoas';
import { diasEntre } from '../../../kit/dia';
import { deCentavos } from '../../../kit/dinheiro';
import { espera } from '../../../kit/espera';
import type { ConsultaDoFluxo, FluxoDeCaixa, PortaDoFluxo } from './contrato';
import { fluxoDiretoDemo } from './demonstracao-direto';

/** The demo's registers. Their amounts are cents a day. */
const CAIXAS = [
  { id: 1, vendas: 2184_30, dinheiro: 1210_50, prazo: 320_00, sangrias: 600_00, suprimentos: 100_00, n: 38 },
  { id: 2, vendas: 1526_90, dinheiro: 812_20, prazo: 180_00, sangrias: 300_00, suprimentos: 0, n: 27 },
].map(c => ({
  ...c,
  stationId: `demo-cx-${c.id}`,
  name: `Caixa 00${c.id}`,
  operador: OPERADORES_DEMO[c.id - 1] ?? '',
}));
/** Cents a day: the instalments that each register receives, and the refunds of the store as a whole. */
const PARCELAS_EM_DINHEIRO = 95_50;
const PARCELAS_NAS_OUTRAS = 40_00;
const DEVOLUCOES = 25_00;

const idDoOperador = (nome: string) => `u-${nome.toLowerCase()}`;

/** The ladder of the cash summary, with the same amounts on every day. */
export const fluxoCaixaDemo = ({ from, to, stationIds = [] }: ConsultaDoFluxo): FluxoDeCaixa => {
  // Both ends count: the same day twice gives 0 + 1 = 1, the 1st to the 5th gives 5. A reversed
  // range still counts as one day.
  const dias = Math.max(1, diasEntre(from, to) + 1);
  // An empty list chooses every register. Ids that are not in `CAIXAS` choose none, and the sums
  // come to zero.
  const escolhidos = CAIXAS.filter(c => !stationIds.length || stationIds.includes(c.stationId));
  const somar = (valor: (c: (typeof CAIXAS)[number]) => number) => escolhidos.reduce((s, c) => s + valor(c), 0);
  // The product is taken while the amount is still whole cents, which keeps fractions out of the
  // sums.
  const noPeriodo = (porDia: number) => deCentavos(porDia * dias);

  const emDinheiro = somar(c => c.dinheiro);
  const vendido = somar(c => c.vendas);
  const aPrazo = somar(c => c.prazo);
  const suprimentos = somar(c => c.suprimentos);
  const sangrias = somar(c => c.sangrias);
  // A fixed amount for each chosen register: with both, 2 × 95.50 = 191.00 a day.
  const parcelas = somar(() => PARCELAS_EM_DINHEIRO);
  const outrasParcelas = somar(() => PARCELAS_NAS_OUTRAS);
  // Taken once for the store, not once a register, so it is the same 25.00 a day with one register
  // or two.
  const devolucoes = escolhidos.length ? DEVOLUCOES : 0;
  // With both registers a day gives 3711.20 + 191.00 + 80.00 + 100.00 = 4082.20. Less 900.00 of
  // withdrawals and 25.00 of refunds, `grandTotal` is 3157.20.
  const total = vendido + parcelas + outrasParcelas + suprimentos;
  return {
    from,
    to,
    truncated: false,
    stations: CAIXAS.map(({ stationId, name }) => ({ stationId, name })),
    operators: CAIXAS.map(({ operador }) => ({ userId: idDoOperador(operador), name: operador })),
    totals: {
      stations: escolhidos.length,
      sessions: escolhidos.length * dias,
      salesCount: somar(c => c.n) * dias,
    },
    summary: {
      cashSales: noPeriodo(emDinheiro),
      creditSales: noPeriodo(aPrazo),
      otherSales: noPeriodo(vendido - emDinheiro - aPrazo),
      salesTotal: noPeriodo(vendido),
      creditReceiptsCash: noPeriodo(parcelas),
      supplies: noPeriodo(suprimentos),
      cashTotal: noPeriodo(emDinheiro + parcelas + suprimentos),
      creditReceiptsOther: noPeriodo(outrasParcelas),
      total: noPeriodo(total),
      withdrawals: noPeriodo(sangrias),
      cashRefunds: noPeriodo(devolucoes),
      grandTotal: noPeriodo(total - sangrias - devolucoes),
    },
    blocks: escolhidos.map(c => ({
      station: c.name,
      operator: c.operador,
      sessions: dias,
      openSessions: from === to ? 1 : 0,
      difference: '0.00',
      total: {
        sales: noPeriodo(c.vendas),
        withdrawals: noPeriodo(c.sangrias),
        supplies: noPeriodo(c.suprimentos),
      },
    })),
    forms: [],
    sessions: [],
    movements: [],
    direct: null,
  };
};

/** The fictitious store uses the first model, or the second when the page's address has `?fluxo=2`. */
export const criarFluxoDemo = (): PortaDoFluxo => ({
  fluxoCaixa: async consulta => {
    await espera(250);
    // Read at each question. Any value other than 2 gives the ladder.
    const modelo2 = new URLSearchParams(location.search).get('fluxo') === '2';
    return (modelo2 ? fluxoDiretoDemo : fluxoCaixaDemo)(consulta);
  },
});
