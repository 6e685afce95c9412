import * as v from 'valibot';
import { lista, seVier, sim } from './esquemas';

/** Whether the person may make a change alone, with a manager's approval, or not at all. */
export const permissao = v.picklist(['DIRETO', 'APROVACAO', 'SEM_PERMISSAO']);
export type Permissao = v.InferOutput<typeof permissao>;

const area = v.object({
  stockLocationId: v.string(),
  nome: v.string(),
  /** The stock balance as decimal text; it may be below zero. */
  saldo: v.string(),
  /** "LOJA" for the store's general stock. */
  scope: seVier(v.string()),
});
export type AreaDoEstoque = v.InferOutput<typeof area>;

const ajusteOferecido = v.object({
  productId: v.string(),
  descricao: v.string(),
  unidade: v.string(),
  /** The stock may hold parts of a unit of this product. */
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

/** What the store refuses about a product, as the back office says it. */
export const FRASES_EDICAO_PRODUTO = {
  FIELD_INVALID: 'Confira os campos: algum valor está fora do formato.',
  CODE_INVALID: 'Código de barras inválido: o dígito verificador não confere. Bipe de novo ou confira número a número.',
  CODE_IN_USE: 'Este código já está em outro produto desta loja. Cada código só pode apontar para um produto.',
  FACTOR_INVALID: 'O fator da embalagem tem de ser maior que zero (ex.: fardo com 12 → 12).',
  NCM_INVALID: 'NCM tem 8 dígitos. Copie da nota do fornecedor ou da tabela oficial.',
  CEST_INVALID: 'CEST tem 7 dígitos e só existe junto com o NCM.',
  PRODUCT_NOT_FOUND: 'Produto não encontrado. Ele pode ter sido alterado em outro computador: atualize.',
  PRESENTATION_NOT_FOUND: 'Uma das embalagens não existe mais neste produto. Atualize a ficha e tente de novo.',
  PERMISSION_DENIED: 'Seu perfil não altera produtos.',
  APPROVAL_REQUIRED: 'Isso pede a aprovação do gerente.',
};

/** What the camera screen shows of the product whose photo is taken. */
export interface ProdutoDaFoto {
  productId: string;
  sku: string;
  descricao: string;
  unidade: string;
  /** The product's barcode. */
  codigo: string | null;
}

/** A product's picture in the catalogue, as it travels. */
export const fotoDoProduto = v.object({ contentType: v.string(), imageBase64: v.string() });
export type FotoDoProduto = v.InferOutput<typeof fotoDoProduto>;
