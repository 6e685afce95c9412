/*
 * Condenses the chosen shifts into one summary and a block for each register that had shifts,
 * using the same sums as the other model but nothing paid or received outside the registers.
 * Credit sales stay inside the sales total here.
 */
import { decimal, decimalOuNada } from '../../dinheiro.ts';
import { somar } from '../dia.ts';
import { type Apuracao, diferenca, diferencaDe, recebido, vendido } from './caixas.ts';

/** The cash flow report in its other model: a summary of the registers, line by line. */
export const escada = ({ turnos, porCaixa, hoje, comum }: Apuracao) => {
  const [emDinheiro, aPrazo, total] = [vendido(turnos, 'DINHEIRO'), vendido(turnos, 'CREDIARIO'), vendido(turnos)];
  const [parcelas, todas] = [recebido(turnos, 'DINHEIRO'), recebido(turnos)];
  const sangrias = somar(turnos, t => t.sangrias);
  // Sales of 100.00 with 40.00 in cash and 25.00 on credit leave 35.00 as other; receipts of 15.00
  // and withdrawals of 30.00 then give a total of 115.00 and a grand total of 85.00.
  return {
    ...comum,
    summary: {
      cashSales: decimal(emDinheiro),
      creditSales: decimal(aPrazo),
      otherSales: decimal(total - emDinheiro - aPrazo),
      salesTotal: decimal(total),
      creditReceiptsCash: decimal(parcelas),
      supplies: decimal(0),
      cashTotal: decimal(emDinheiro + parcelas),
      creditReceiptsOther: decimal(todas - parcelas),
      total: decimal(total + todas),
      withdrawals: decimal(sangrias),
      cashRefunds: decimal(0),
      grandTotal: decimal(total + todas - sangrias),
    },
    blocks: porCaixa.map(({ station, operator, seus }) => ({
      station,
      operator,
      sessions: seus.length,
      openSessions: seus.filter(t => diferencaDe(t, hoje) === null).length,
      difference: decimalOuNada(diferenca(seus, hoje)),
      total: {
        sales: decimal(vendido(seus)),
        withdrawals: decimal(somar(seus, t => t.sangrias)),
        supplies: decimal(0),
      },
    })),
  };
};
