import type { Orcamento } from '../porta/orcamento';
import { diaBR } from './dia';
import { comVirgula } from './quantidade';
import { reais } from './visoes';

/** Money as the register prints it: without "R$", which stands in the text around it. */
export const din = (valor: string | null | undefined): string => reais(valor ?? 0).replace('R$ ', '');

/** A quantity without the zeros at its end, but only behind a decimal point: 240 stays whole. */
export const qtd = (quantidade: string): string =>
  comVirgula(quantidade.includes('.') ? quantidade.replace(/\.?0*$/, '') : quantidade) || '0';

/**
 * Until when a quote's prices hold. It needs only the validity, so that a quote that is not saved yet has the phrase
 * too.
 */
export const fraseValidade = (q: Pick<Orcamento, 'priceValidUntil' | 'priceValidityDays'>): string =>
  `Preços válidos até ${diaBR(q.priceValidUntil)} (${q.priceValidityDays} ${q.priceValidityDays === 1 ? 'dia' : 'dias'}). Após essa data, sujeitos a alteração.`;

/** What the customer reads in the conversation in which the PDF is sent. */
export const mensagemOrcamento = (q: Orcamento): string => {
  const { itemCount, total } = q.totals;
  return [
    `${q.customer ? `Olá, ${q.customer.name}!` : 'Olá!'} Segue o orçamento ${q.number} (${q.fiscalEstablishment.displayName}).`,
    `Total: R$ ${din(total)} (${itemCount} ${itemCount === 1 ? 'item' : 'itens'}).`,
    fraseValidade(q),
    'Para comprar, mostre o número ou o QR no caixa.',
    'Documento não fiscal.',
  ].join('\n');
};

export const arquivoOrcamento = (q: Pick<Orcamento, 'number'>): string => `Orcamento-${q.number}.pdf`;
