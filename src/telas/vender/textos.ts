import { qtd } from '../../kit/orcamento';
import { reais } from '../../kit/visoes';
import type { ItemParaVender } from './contrato';
import type { LinhaDoOrcamento } from './estado';

// How quantities and prices are written, for whole screens and for what changes on them in place.

/** "UN" is not written: a bare number means single units. */
const unidade = ({ unit }: ItemParaVender) => unit.trim().toLowerCase().replace(/^un$/, '');

export const precoUn = (item: ItemParaVender): string => [reais(item.price), unidade(item)].filter(Boolean).join('/');
export const qtdUn = ({ item, quantidade }: LinhaDoOrcamento): string => `${qtd(quantidade)} ${unidade(item)}`.trim();

export const quantosItens = (n: number): string => `${n} ${n === 1 ? 'item' : 'itens'}`;
