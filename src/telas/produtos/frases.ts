import { FRASES_NUVEM } from '../../porta/frases';

// What the store's refusals mean here; for the others the port has words.

/** As the back office says it. */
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

/** Somebody at the shelf has a code in the hand, not a sheet on the screen. */
export const FRASES_CADASTRO = {
  ...FRASES_EDICAO_PRODUTO,
  FIELD_INVALID: FRASES_NUVEM.FIELD_INVALID,
  CODE_INVALID: FRASES_NUVEM.CODE_INVALID,
  CODE_IN_USE: FRASES_NUVEM.CODE_IN_USE,
};

export const FRASES_ESTOQUE = {
  PERMISSION_DENIED: 'Seu perfil não ajusta o estoque.',
  APPROVAL_REQUIRED: 'Este ajuste pede a aprovação do gerente.',
  APPROVAL_INVALID: 'A aprovação não vale mais para este ajuste. Peça de novo.',
  NO_CHANGE: 'O saldo já é esse: nada a ajustar.',
  STOCK_LOCATION_NOT_FOUND: 'Esta área de estoque não está ao seu alcance.',
  PRODUCT_NOT_FOUND: 'Produto não encontrado.',
  PRODUCT_DELETED: 'Este produto foi excluído.',
  REASON_REQUIRED: 'Escreva o motivo do ajuste.',
  FRACTION_NOT_ALLOWED: 'Este produto é contado em unidades inteiras.',
};
