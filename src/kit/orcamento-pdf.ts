import type { Orcamento } from '../porta/orcamento';
import { cnpjBR } from './cnpj';
import { qrSeguro } from './desenho-da-loja';
import { dataHora, diaBR, doisDigitos } from './dia';
import { din, fraseValidade, qtd } from './orcamento';
import { Folha, type LogoDoPdf, NOME_DO_LOGO, pdfDaFolha } from './pdf';
import { largura } from './pdf-letras';
import { semAcento } from './sem-acento';

/** The store's brand on its documents. */
export interface MarcaDoPdf {
  nome: string;
  /** The name of the legal entity that makes the quote. */
  razaoSocial: string | null;
  logo: LogoDoPdf | null;
}

/** The side of the logo's box: 15 mm, in points. */
const CAIXA_DO_LOGO = 42.52;

/** A name without accents, case and extra spaces, so that two spellings of one name are equal. */
const chaveNome = (nome: string): string => semAcento(nome).replace(/\s+/g, ' ').trim().toUpperCase();

const desenharLogo = (f: Folha, logo: LogoDoPdf) => {
  const escala = CAIXA_DO_LOGO / Math.max(logo.largura, logo.altura);
  const larga = logo.largura * escala;
  const alta = logo.altura * escala;
  f.imagem(NOME_DO_LOGO, f.M + (CAIXA_DO_LOGO - larga) / 2, f.y + 1 + (CAIXA_DO_LOGO - alta) / 2, larga, alta);
};

const cabecalho = (f: Folha, { displayName, cnpj }: Orcamento['fiscalEstablishment'], marca: MarcaDoPdf | null) => {
  const inicio = f.y;
  const logo = marca?.logo;
  if (logo) desenharLogo(f, logo);
  const recuo = logo ? CAIXA_DO_LOGO + 5 : 0;
  const coluna = { centro: true, x0: f.M + recuo, largo: f.util - recuo };

  const nome = marca?.nome.trim() || displayName;
  f.linha(nome.toUpperCase(), 9.5, { ...coluna, negrito: true, entre: 0.5 });
  const razaoSocial = marca?.razaoSocial?.trim() || displayName;
  if (chaveNome(razaoSocial) !== chaveNome(nome)) f.linha(razaoSocial, 7, { ...coluna, negrito: true, entre: 0.3 });
  f.linha(`CNPJ: ${cnpjBR(cnpj)}`, 6.5, coluna);
  if (logo) f.y = Math.max(f.y, inicio + CAIXA_DO_LOGO + 3);
};

/**
 * The column of each figure of an item: where the figure begins (`de`), or where it ends when it stands at the right.
 */
const colunas = ({ L, M }: Folha): readonly (readonly ['de' | 'ate', number])[] => [
  ['de', M],
  ['de', M + 18],
  ['ate', M + 108],
  ['de', M + 112],
  ['ate', L - M - 42],
  ['ate', L - M],
];

/** A figure too long to stand beside the one before it goes on below, in its own column: no two may run together. */
const figuras = (f: Folha, textos: readonly string[], corpo: number, negrito = false) => {
  let livre = 0;
  for (const [i, [lado, onde]] of colunas(f).entries()) {
    const texto = textos[i] ?? '';
    const larga = largura(texto, corpo, negrito);
    const x = lado === 'de' ? onde : onde - larga;
    if (x < livre) f.espaco(8);
    f.texto(texto, x, corpo, negrito);
    livre = x + larga + 1.5;
  }
};

const itens = (f: Folha, { items }: Orcamento) => {
  f.linha('ITENS DO ORÇAMENTO', 8, { negrito: true, entre: 1 });
  f.espaco(7.2);
  figuras(f, ['Item', 'Código', 'Qtd.', 'Un.', 'V. unit.', 'V. total'], 6.4, true);
  f.traco(false, 2.4);
  for (const [i, item] of items.entries()) {
    if (i) f.traco(true, 2.2);
    f.espaco(8);
    const codigo = (item.code ?? item.ean ?? '').slice(0, 14);
    const { quantity, unit, unitPrice, lineTotal } = item;
    figuras(f, [doisDigitos(item.line), codigo, qtd(quantity), unit.slice(0, 4), din(unitPrice), din(lineTotal)], 7.4);
    f.espaco(0.6);
    f.linha(item.description.toUpperCase(), 7.4, { entre: 0.8 });
  }
};

/** The number as the register reads it; nothing when the store's drawings are not what they should be. */
const numeroParaLer = (f: Folha, q: Orcamento) => {
  const qr = qrSeguro(q.qrSvg);
  const barras = qrSeguro(q.barcodeSvg);
  if (!qr && !barras) return;
  f.traco();
  const temQr = qr !== null && f.qr(qr, 85);
  const temBarras = barras !== null && f.barras(barras, 153.07, 34.02);
  if (!temQr && !temBarras) return;
  f.linha(q.number, 8.6, { negrito: true, centro: true });
  f.linha('Bipe o QR ou o código de barras, ou diga o número no caixa.', 6.8, { centro: true });
};

const rodape = (f: Folha, q: Orcamento, agora: Date) => {
  f.traco();
  f.linha('DOCUMENTO NÃO FISCAL', 8.2, { negrito: true, centro: true, entre: 1 });
  f.linha('Este orçamento não é comprovante de venda, não reserva estoque e não gera título a receber.', 6.8, {
    centro: true,
  });
  f.linha(fraseValidade(q), 6.8, { negrito: true, centro: true });
  f.linha('Powered by ARUVÉ Commerce', 6.8, { centro: true, entre: 1.2 });
  const gerado = agora.getTime() - Date.parse(q.createdAt) > 60_000 ? ` | Gerado ${dataHora(agora)}` : '';
  f.linha(`${q.number} | Dia op. ${dataHora(q.createdAt).slice(0, 10)}${gerado}`, 5.8, { centro: true });
};

/** The quote on 80 mm paper, as the register prints it. */
export const pdfOrcamento = (q: Orcamento, agora: Date, marca: MarcaDoPdf | null): Uint8Array<ArrayBuffer> => {
  const f = new Folha();
  const comMarca = marca?.nome.trim() ? marca : null;
  const total = `R$ ${din(q.totals.total)}`;

  cabecalho(f, q.fiscalEstablishment, comMarca);

  f.traco();
  f.linha(`ORÇAMENTO ${q.number}`, 9.5, { negrito: true, centro: true, entre: 1 });
  f.par('Emitido em', dataHora(q.createdAt), 7.6);
  f.par('Preços válidos até', diaBR(q.priceValidUntil), 8.4, true);
  const cliente = q.customer && [q.customer.name, q.customer.phone].filter(Boolean).join(' · ');
  f.linha(`Cliente: ${cliente ?? 'não identificado'}`, 7.6);
  f.linha(`Vendedor: ${q.seller.displayName}`, 7.6);

  f.traco();
  itens(f, q);

  f.traco();
  f.par(`Itens - ${q.totals.itemCount}`, `Qtd. total - ${qtd(q.totals.quantityTotal)}`, 7.6);
  f.par('TOTAL DO ORÇAMENTO', total, 10.5, true);

  f.traco();
  f.linha('CONDIÇÕES DE PAGAMENTO', 8, { negrito: true, entre: 0.6 });
  f.par('À vista (dinheiro, Pix ou cartão)', total, 7.6);
  f.linha('Parcelamento e crediário: combine no caixa.', 6.6);

  if (q.observation) {
    f.traco();
    f.linha('OBSERVAÇÃO', 8, { negrito: true, entre: 0.6 });
    f.linha(q.observation, 7.6);
  }

  numeroParaLer(f, q);
  rodape(f, q, agora);
  return pdfDaFolha(f, `Orçamento ${q.number}`, comMarca?.logo);
};
