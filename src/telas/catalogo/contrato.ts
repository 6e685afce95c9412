import * as v from 'valibot';
import type { Ordem } from '../../kit/planilha';
import { lista, texto, textoOuNada } from '../../porta/esquemas';

/** Amounts, percentages and quantities are decimal text. */
const produtoDaTabela = v.object({
  productId: v.string(),
  sku: texto,
  description: texto,
  unit: texto,
  group: textoOuNada,
  cost: textoOuNada,
  price: textoOuNada,
  marginPercent: textoOuNada,
  balance: textoOuNada,
});
export type ProdutoDaTabela = v.InferOutput<typeof produtoDaTabela>;

export const tabelaDeProdutos = v.object({
  items: lista(produtoDaTabela),
  /** How many products all pages have together. */
  total: v.number(),
  /** The page that the store sent: the last one, when a later one was asked for. */
  page: v.number(),
  pages: v.number(),
  groups: v.fallback(lista(v.string()), []),
  minimumMarginPercent: v.fallback(v.string(), '15'),
  /** False when this person may not see stock balances. */
  canStock: v.fallback(v.boolean(), true),
});
export type TabelaDeProdutos = v.InferOutput<typeof tabelaDeProdutos>;

export type FiltroDoCatalogo = 'ALL' | 'NEGATIVE' | 'NO_COST' | 'LOW_MARGIN';
export type ColunaDoCatalogo = 'DESCRIPTION' | 'SKU' | 'COST' | 'PRICE' | 'MARGIN';

export interface ConsultaDoCatalogo {
  q: string;
  filter: FiltroDoCatalogo;
  /** The group to show; empty for all groups. */
  group: string;
  ordem: Ordem<ColunaDoCatalogo>;
  page: number;
}

export interface PortaDoCatalogo {
  produtosTabela(consulta: ConsultaDoCatalogo, sinal?: AbortSignal): Promise<TabelaDeProdutos>;
}
