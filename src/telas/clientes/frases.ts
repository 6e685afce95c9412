/** How the store's refusals read in a customer's form; several mean something else elsewhere. */
export const FRASES_CLIENTE = {
  FIELD_INVALID: 'Confira os campos: algum valor está fora do formato.',
  DOCUMENT_INVALID: 'CPF/CNPJ inválido: confira os números.',
  DUPLICATE_CUSTOMER:
    'Já existe um cliente com este CPF/CNPJ nesta loja. Busque pelo documento antes de cadastrar outro.',
  DOCUMENT_ALREADY_SET: 'Este cliente já tem CPF/CNPJ. Corrigir o documento é na Dervona ou no caixa.',
  REGISTRATION_INCOMPLETE: 'A loja exige o cadastro completo: preencha o CPF/CNPJ e o endereço.',
  VERSION_STALE: 'Este cadastro mudou em outro lugar. Volte à ficha, atualize e edite de novo.',
  APPROVAL_REQUIRED: 'Esta alteração pede a aprovação do gerente.',
  APPROVAL_INVALID: 'A aprovação não vale mais para esta alteração. Salve de novo para pedir outra.',
  CUSTOMER_NOT_FOUND: 'Cliente não encontrado.',
  PERMISSION_DENIED: 'Seu perfil não altera clientes.',
  APP_FUNCTION_OFF: 'Esta função está desligada no seu perfil de aplicativo.',
  CEP_INVALID: 'CEP tem 8 números.',
  CEP_NOT_FOUND: 'CEP não encontrado. Preencha o endereço à mão.',
  CEP_LOOKUP_UNAVAILABLE: 'A consulta de CEP não respondeu. Preencha o endereço à mão.',
  CEP_IBGE_MISMATCH: 'O CEP veio com a cidade diferente da tabela oficial. Preencha o endereço à mão.',
  CNPJ_INVALID: 'CNPJ inválido: confira os 14 números.',
  CNPJ_NOT_FOUND: 'CNPJ não encontrado na Receita. Preencha à mão.',
  CNPJ_LOOKUP_UNAVAILABLE: 'A consulta de CNPJ não respondeu. Preencha à mão.',
} as const;
