import { FRASES_NUVEM } from '../../porta/frases';
import { FRASES_EDICAO_PRODUTO } from '../../porta/produto';

// What the store's refusals mean here. A refusal that is missing here gets the port's general sentence.

/** At the shelf a person only has a code, not the product's data on the screen. Three refusals are worded for that. */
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
