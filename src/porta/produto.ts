import * as v from 'valibot';
import { lista, seVier, sim } from './esquemas';

/** Alone, with a manager's approval, or not at all. */
export const permissao = v.picklist(['DIRETO', 'APROVACAO', 'SEM_PERMISSAO']);
export type Permissao = v.InferOutput<typeof permissao>;

const area = v.object({
  stockLocationId: v.string(),
  nome: v.string(),
  /** Decimal text; a balance may be below zero. */
  saldo: v.string(),
  /** "LOJA" for the store's general stock. */
  scope: seVier(v.string()),
});
export type AreaDoEstoque = v.InferOutput<typeof area>;

const ajusteOferecido = v.object({
  productId: v.string(),
  descricao: v.string(),
  unidade: v.string(),
  /** A part of a unit may be in stock. */
  fracionado: sim,
  permissao,
  areas: lista(area),
});
export type AjusteOferecido = v.InferOutput<typeof ajusteOferecido>;

/** What a product's sheet offers the person to change. */
export const mudancasOferecidas = {
  stockAdjust: seVier(ajusteOferecido),
  productEdit: seVier(v.object({ permissao })),
};
