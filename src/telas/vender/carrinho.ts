import { centavos } from '../../kit/dinheiro';
import { milesimos, pontoAmbiguo } from '../../kit/quantidade';
import type { ItemParaVender } from './contrato';
import type { Carrinho, LinhaDoOrcamento } from './estado';

// The store's own arithmetic, so that the screen shows what the saved quote will say.

/** A line's total in cents. What is less than a cent falls away: the store never rounds up. */
export const totalDaLinha = ({ item, quantidade }: LinhaDoOrcamento): number =>
  Number((BigInt(Math.round(Number(quantidade) * 1000)) * BigInt(centavos(item.price))) / 1000n);

export const totalDoCarrinho = (carrinho: Carrinho): number =>
  [...carrinho.values()].reduce((soma, linha) => soma + totalDaLinha(linha), 0);

/** A quantity with `n` added; null when nothing is left. */
export const quantidadeMais = (quantidade: string, n: number): string | null => {
  const soma = milesimos(Number(quantidade) + n);
  return soma > 0 ? String(soma) : null;
};

export const quantidadeValida = (texto: string, fracionado: boolean): string | null => {
  const valor = texto.trim().replace(',', '.');
  const n = Number(valor);
  if (!/^\d{1,6}(\.\d{1,3})?$/.test(valor) || n === 0) return null;
  return fracionado || (Number.isInteger(n) && !pontoAmbiguo(texto)) ? String(n) : null;
};

/** Adds to the quote's line of this very presentation. Answers the new quantity; null when no line is left. */
export const somarAoOrcamento = (carrinho: Carrinho, item: ItemParaVender, n: number): string | null => {
  const id = item.presentationId;
  const quantidade = quantidadeMais(carrinho.get(id)?.quantidade ?? '0', n);
  if (quantidade === null) carrinho.delete(id);
  else carrinho.set(id, { item, quantidade });
  return quantidade;
};

/** Prices change while a quote is being made: each line takes what the store said last. */
export const atualizarItens = (carrinho: Carrinho, itens: readonly ItemParaVender[]) => {
  for (const item of itens) {
    const linha = carrinho.get(item.presentationId);
    if (linha) linha.item = item;
  }
};
