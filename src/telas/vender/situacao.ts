/*
 * Turns the state of a quote into what the screens need: whether it can be shared or cancelled,
 * which filter lists it and which badge it wears. A quote whose state is null passes neither
 * check, matches no filter and gets no badge.
 */
import { html, type Marcacao } from '../../kit/marcacao';
import type { EstadoDoOrcamento, Orcamento } from '../../porta/orcamento';
import type { FiltroDosOrcamentos } from './estado';

const de = (q: Orcamento, ...estados: EstadoDoOrcamento[]) => q.state !== null && estados.includes(q.state);

/** Only a quote that the register still takes can be shared. */
export const podeCompartilhar = (q: Orcamento): boolean => de(q, 'VALID', 'PRICE_EXPIRED', 'IN_SALE');
/**
 * IN_SALE can be shared but is left out here, so a quote that is already in a sale cannot be
 * cancelled.
 */
export const podeCancelar = (q: Orcamento): boolean => de(q, 'VALID', 'PRICE_EXPIRED');

/**
 * One filter may cover several states: a quote with an expired price or in a sale still counts as
 * VALIDOS.
 */
const DO_FILTRO: Readonly<Record<FiltroDosOrcamentos, readonly EstadoDoOrcamento[]>> = {
  VALIDOS: ['VALID', 'PRICE_EXPIRED', 'IN_SALE'],
  VENCIDOS: ['EXPIRED'],
  FINALIZADOS: ['CONVERTED'],
  CANCELADOS: ['CANCELLED'],
};

export const doFiltro = (lista: readonly Orcamento[], filtro: FiltroDosOrcamentos): Orcamento[] =>
  lista.filter(q => de(q, ...DO_FILTRO[filtro]));

const SITUACAO: Readonly<Record<EstadoDoOrcamento, readonly [rotulo: Marcacao, cor?: Marcacao]>> = {
  VALID: [html`Válido`],
  PRICE_EXPIRED: [html`Preço do dia`, html`ambar`],
  EXPIRED: [html`Vencido`, html`vermelho`],
  IN_SALE: [html`No caixa`, html`azul`],
  CONVERTED: [html`Venda`, html`azul`],
  CANCELLED: [html`Cancelado`, html`cinza`],
};

export const seloDoEstado = ({ state }: Orcamento): Marcacao | null => {
  if (state === null) return null;
  const [rotulo, cor] = SITUACAO[state];
  return html`<span class="selo${cor && html` ${cor}`}">${rotulo}</span>`;
};
