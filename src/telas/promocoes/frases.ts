/** The store's refusals about promotions, in the back office's words. */
export const FRASES_PROMOCAO = {
  ALREADY_IN_PROMOTION: 'Um produto já está em outra promoção: tire-o da lista.',
  REPLACE_NOT_CHEAPER: 'Substituir só por preço menor ou igual ao da promoção anunciada.',
  BELOW_COST: 'Há produto abaixo do custo: marque a ciência.',
  BELOW_COST_PERMISSION: 'Seu perfil não vende abaixo do custo.',
  WEIGHABLE: 'Pesável fica fora desta etapa da promoção.',
  NO_PRICE: 'Um produto está sem preço de venda.',
  PRICE_ZERO: 'Um "por" não é desconto (ou ficaria zero).',
  DATES_INVALID: 'Confira as datas de e até.',
  ENDS_IN_PAST: 'O "até" já passou.',
  REASON_REQUIRED: 'Escolha o motivo da correção.',
  PROFILE_REQUIRED: 'Só o Gerente e o Proprietário mexem em promoção já anunciada.',
  OWNER_ONLY_REASON: '"Decisão do proprietário" é só do perfil Proprietário.',
  NO_STOCK_PHRASE:
    'Esta promoção é de antes da frase "Enquanto durarem os estoques" na etiqueta: "Estoque esgotado" não a encerra.',
  NOTHING_TO_CHANGE: 'Nada foi alterado.',
  LAST_ITEM: 'Tirar todos os produtos é excluir a promoção: use Excluir.',
  CORRECTION_NOT_FOUND: 'Correção não encontrada.',
  ALREADY_ARCHIVED: 'Essa promoção já está arquivada.',
  ADD_ONLY_SCHEDULED: 'Incluir produto só na promoção agendada.',
  PROMOTION_NOT_FOUND: 'Promoção não encontrada.',
  PROMOTION_ENDED: 'Essa promoção já foi encerrada.',
  NO_ITEMS: 'Escolha pelo menos um produto.',
  TOO_MANY_ITEMS: 'Produtos demais numa promoção só.',
  PRODUCT_NOT_FOUND: 'Um produto não foi encontrado (ou não está ativo).',
} as const;

/** Refusals about the TVs. The store uses some of the codes above for them too, with another meaning. */
export const FRASES_TV = {
  OWNER_ONLY: 'Seu perfil não marca Esgotou.',
  PRODUCT_NOT_FOUND: 'Produto não encontrado (ou não está ativo).',
  PROMOTION_NOT_FOUND: 'Promoção não encontrada: ela pode ter sido apagada.',
} as const;
