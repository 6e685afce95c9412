/*
 * Lays out a payment receipt on a Folha from top to bottom and turns it into the bytes of a PDF.
 * The order of the calls on the sheet is the order on the paper, so moving a call moves its line.
 * Amounts arrive as decimal strings and are compared through centavos, never as text. The file
 * name and the accompanying message are built from the same receipt, apart from the sheet.
 */
import { dataHora, doisDigitos } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { din } from '../../kit/orcamento';
import { Folha, pdfDaFolha } from '../../kit/pdf';
import { ddmmDoDia, reais } from '../../kit/visoes';
import type { LinhaDoRecibo, ReciboDeCobranca } from './contrato';
import { FORMA } from './ficha-visoes';
import { formaDoRecibo } from './somas';

/**
 * Spells out how one paid line splits into instalment and charges, for the small print under the
 * list.
 */
const encargos = ({ principal, fees, fine, interest }: LinhaDoRecibo): string => {
  const parcela = `parcela ${din(principal)}`;
  // Some stores send only the sum of fine and interest.
  if (fine === undefined || interest === undefined) return `${parcela} + encargos (multa e juros) ${din(fees)}`;
  // A part of zero cents is left out: 450.00 with a fine of 9.00 and interest of 0.00 reads
  // "parcela 450,00 · multa 9,00".
  const multa = centavos(fine) !== 0 ? ` · multa ${din(fine)}` : '';
  const juros = centavos(interest) !== 0 ? ` · juros ${din(interest)}` : '';
  return parcela + multa + juros;
};

/** The customer's copy, on the register's own paper. */
export const pdfRecibo = (r: ReciboDeCobranca): Uint8Array<ArrayBuffer> => {
  const f = new Folha();
  const centro = { centro: true };
  f.linha(r.storeName.toLocaleUpperCase('pt-BR'), 9.5, { negrito: true, centro: true, entre: 0.5 });
  f.traco();
  f.linha(`RECIBO DE PAGAMENTO ${r.number}`, 9.2, { negrito: true, centro: true, entre: 1 });
  f.par('Data', dataHora(new Date(r.at)), 7.6);
  f.linha(`Cliente: ${r.customer.name}`, 7.6);
  f.linha(`Recebido por: ${r.collector.displayName} (cobrança)`, 7.6);
  f.traco();
  f.linha('PARCELAS PAGAS', 8, { negrito: true, entre: 1 });
  for (const l of r.lines) {
    const qual = `${doisDigitos(l.number)}/${doisDigitos(l.count)} venc. ${ddmmDoDia(l.dueDate)}`;
    // filter(Boolean) drops a missing reference, so the text never starts with a stray separator.
    f.par([l.reference, qual].filter(Boolean).join(' · '), din(l.total), 7.4);
  }
  // The width shrinks by the same 4 that the left edge moves, which keeps the right edge in place.
  const recuo = { x0: f.M + 4, largo: f.util - 4 };
  // A second pass, so the breakdowns stand together below the instalments, in the same order.
  // Lines without charges get none.
  for (const l of r.lines) if (centavos(l.fees) !== 0) f.linha(encargos(l), 6.6, recuo);
  f.traco();
  f.par('TOTAL PAGO', reais(r.total), 10.5, true);
  f.par('Forma', FORMA[formaDoRecibo(r)], 7.6);
  const referencia = r.tenders[0]?.reference;
  if (referencia) f.linha(`Pix: ${referencia}`, 6.6);
  if (centavos(r.change) > 0) f.par('Troco', reais(r.change), 7.6);
  f.traco();
  f.par('RESUMO CLIENTE · em aberto', reais(r.openAfter), 7.8, true);
  if (r.pending) {
    f.traco();
    f.linha('SINCRONIZAÇÃO PENDENTE', 8.2, { negrito: true, centro: true });
    f.linha('Recibo provisório: recebido sem internet, vai à loja quando a conexão voltar.', 6.8, centro);
  }
  f.traco();
  f.linha('Recebimento de parcela não é venda. Documento não fiscal.', 6.8, centro);
  f.linha('Powered by ARUVÉ Commerce', 6.8, centro);
  return pdfDaFolha(f, `Recibo ${r.number}`);
};

/**
 * A receipt straight from reciboDaqui has an empty number and would give "Recibo-.pdf", so the
 * number has to be filled in first.
 */
export const arquivoRecibo = (r: ReciboDeCobranca): string => `Recibo-${r.number}.pdf`;

/** The message that goes with the receipt. It names no amount: sent to a wrong number it tells of no debt. */
export const mensagemRecibo = (r: ReciboDeCobranca): string =>
  `Olá! Segue o seu recibo nº ${r.number} da ${r.storeName}. Obrigado!`;
