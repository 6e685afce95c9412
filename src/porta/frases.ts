/*
 * Turns a refusal into the Portuguese sentence to show. The codes are looked up in two constant
 * tables, one for the stage where a relayed request stopped and one for everything else. The
 * search goes from the most specific fact to the least: a named owner or a known wait, then the
 * stage, the access rule, the reason and at last the bare HTTP status. A code that no table has
 * falls through to the next step, so a refusal with new codes still gets a sentence.
 */
import { FRASE_FUNCAO_DESLIGADA } from './funcoes';
import { detalhesDe, type Resposta } from './nuvem';

/** Where a relayed request stopped; sent with STORE_OFFLINE. */
export const FRASES_ETAPA = {
  NOT_LISTENING:
    'O servidor da loja não está ligado à nuvem agora (desligado ou sem internet). Tente de novo em instantes.',
  NOT_TAKEN:
    'O servidor da loja está ocupado ou com a internet instável e não pegou o pedido. Tente de novo em instantes.',
  NO_ANSWER: 'A loja recebeu o pedido mas não respondeu a tempo. Confira se foi feito antes de repetir.',
};

/** Where a store has no passwords and the device was paired for somebody else: both ways to come in as oneself. */
export const PELO_CONVITE =
  'Esta loja não pede senha: o aparelho entra como quem o pareou. Pareie com o seu convite ou, se já fez isso, volte por Minhas lojas.';

/** After a notice whose subject the open store does not have, on a device to which other stores send theirs too. */
export const SE_FOR_DE_OUTRA = 'Se for de outra loja, abra-a para ver.';

/**
 * Both access and reason are looked up here, so a code has one sentence whichever field brings it.
 * FORBIDDEN, UNKNOWN and STORE_OFFLINE are also the last resorts of fraseDoStatus and must stay in
 * the table. The entries for NOT_PAIRED_PERSON and TEMPORARILY_LOCKED are used when the refusal
 * brings no name or no usable wait; otherwise frase writes those two itself.
 */
export const FRASES_NUVEM = {
  // transport, access and relay
  FORBIDDEN: 'Seu perfil não tem permissão para esta operação.',
  UNKNOWN: 'A loja não conseguiu atender este pedido. Confira seu acesso e tente novamente.',
  STORE_OFFLINE: 'A loja não respondeu agora (servidor desligado ou sem internet). Tente de novo em instantes.',
  STORE_TIMEOUT: 'O servidor da loja demorou para responder (ocupado agora). Confira se foi feito antes de repetir.',
  DEVICE_UNKNOWN:
    'A loja ainda não reconheceu este celular. Espere alguns segundos e tente de novo; se continuar, pareie de novo.',
  DEVICE_REVOKED: 'Este celular está bloqueado ou teve o acesso excluído na Dervona.',
  SIGNATURE_INVALID: 'A loja não reconheceu a assinatura deste celular. Pareie de novo.',
  CLOCK_SKEW: 'O relógio do celular está errado: acerte a data e a hora e tente de novo.',
  NONCE_REUSED: 'Pedido repetido. Tente de novo.',
  ROUTE_NOT_ALLOWED: 'Isso ainda não está liberado para o celular.',
  APP_FUNCTION_OFF: FRASE_FUNCAO_DESLIGADA,
  RATE_LIMITED: 'A comunicação atingiu o limite temporário de consultas. Aguarde um minuto antes de tentar novamente.',
  PAYLOAD_TOO_LARGE: 'Há muitos registros. Refine a busca ou escolha um período menor.',
  FIELD_INVALID: 'Confira o que foi digitado.',
  COMMAND_CONFLICT: 'Este pedido mudou. Consulte novamente antes de tentar salvar.',

  // pairing and the device's use
  PAIRING_CODE_INVALID: 'Código não confere ou já foi usado. Gere outro na Dervona.',
  PAIRING_CODE_EXPIRED: 'O código venceu. Gere outro na Dervona (vale 10 minutos).',
  PAIRING_CODE_USED: 'Este código ou convite já foi usado. Peça outro na Dervona (Equipe e acesso).',
  NOT_PAIRED_PERSON: 'Este celular é de outra pessoa; peça ao proprietário para parear o seu.',
  DEVICE_IN_STORE_ONLY: 'Este celular é de uso só na loja (regra da Dervona): pela internet ele não entra.',

  // password login
  INVALID_CREDENTIALS: 'Usuário ou senha incorretos.',
  TEMPORARILY_LOCKED: 'Muitas tentativas. Aguarde alguns minutos e tente de novo.',
  ACCESS_NOT_ALLOWED: 'Este usuário está bloqueado ou não tem acesso a esta loja.',
  SESSION_EXPIRED: 'Sua entrada venceu. Entre com usuário e senha.',
  SEALED_BOX_INVALID: 'A loja trocou a chave de entrada. Tente de novo.',

  // the store's rules of when and where the app may be used
  OUT_OF_HOURS: 'Fora do seu horário de uso do App.',
  OUT_OF_STORE: 'Pela sua regra, o App só funciona dentro da loja.',
  LOCKDOWN: 'Todos os celulares estão bloqueados pelo proprietário agora.',
  USER_BLOCKED: 'Seu acesso está bloqueado na ficha.',

  // stock count and catalogue
  COUNT_NOT_FOUND: 'Esta contagem não está disponível para seu usuário.',
  COUNT_NOT_OPEN: 'Este setor já foi encerrado. Escolha um setor aberto.',
  NOTHING_COUNTED: 'Leia pelo menos um produto antes de encerrar o setor.',
  FRACTION_NOT_ALLOWED: 'Este produto é contado em unidades inteiras.',
  CODE_IN_USE: 'Este código já foi cadastrado. Consulte o produto novamente.',
  CODE_INVALID: 'Confira o código de barras digitado.',
  STOCK_LOCATION_NOT_FOUND: 'A área do estoque não está ao seu alcance. Volte e escolha de novo.',
  ESTABLISHMENT_NOT_FOUND: 'Seu usuário não tem este CNPJ nesta loja.',

  // approval requests
  REQUEST_CLOSED: 'Este pedido já foi decidido ou venceu.',
  APPROVER_NOT_ALLOWED: 'Seu perfil não aprova este pedido.',
  STATE_INVALID: 'A venda mudou desde o pedido: o caixa precisa pedir de novo.',
  ITEM_NOT_FOUND: 'O item já saiu da venda: o pedido não vale mais.',
  SALE_NOT_FOUND: 'A venda não está mais aberta: o pedido não vale mais.',
  REQUEST_NOT_FOUND: 'Este pedido não existe mais.',

  // sales quotes
  QUANTITY_INVALID: 'Este produto só vende em unidades inteiras.',
  PRODUCT_NOT_FOUND: 'Um dos produtos não está mais no cadastro.',
  PRODUCT_NOT_SELLABLE: 'Um dos produtos não está à venda agora.',
  PRESENTATION_AMBIGUOUS: 'Escolha a embalagem do produto.',
  QUOTE_NOT_FOUND: 'Orçamento não encontrado.',
  QUOTE_CONVERTED: 'Este orçamento já virou venda.',
  QUOTE_IN_SALE: 'Este orçamento está numa venda aberta agora.',
  QUOTE_CANCELLED: 'Este orçamento já foi cancelado.',
  FISCAL_ESTABLISHMENT_OUT_OF_SCOPE: 'Seu usuário não tem acesso a este CNPJ.',

  // collections
  PREVIOUS_DAY_OPEN: 'Um dia de cobrança anterior ainda está aberto: preste contas dele antes de abrir outro.',
  DAY_NOT_OPEN: 'O dia de cobrança não está aberto: abra o dia (Meu dia).',
  DAY_ALREADY_OPEN: 'O dia de cobrança já está aberto.',
  DAY_NOT_FOUND: 'Este dia de cobrança não foi encontrado.',
  CASH_LIMIT_REACHED: 'Dinheiro em mãos no limite: receba em Pix ou preste contas.',
  NOT_ASSIGNED: 'Este cliente não está mais na sua carteira.',
  TITLE_NOT_OPEN: 'Uma das parcelas já não está em aberto.',
  AMOUNT_INVALID: 'Confira o valor: passa do que falta da parcela.',
  TENDERS_MISMATCH: 'A soma não confere com as parcelas escolhidas.',
  METHOD_NOT_CONFIGURED: 'Esta forma de pagamento não está configurada na loja.',
  APPROVAL_REQUIRED: 'Isso pede a aprovação do gerente.',
  COLLECTOR_NOT_IN_ESTABLISHMENT: 'Você não cobra neste CNPJ.',
  CUSTOMER_NOT_FOUND: 'Cliente não encontrado.',
  PERMISSION_DENIED: 'Seu perfil não cobra pelo App.',
  ADDRESS_NOT_FOUND:
    'Este cliente ainda não tem endereço cadastrado. Peça à loja para cadastrar o endereço antes de marcar a casa.',

  // assistant
  ASSISTANT_DISABLED: 'O assistente ainda não foi ligado para a sua loja.',
  ASSISTANT_OWNER_ONLY: 'O assistente é só do proprietário da loja.',
  ASSISTANT_BUSY: 'Aguarde a resposta da pergunta anterior.',
  ASSISTANT_PROVIDER_FAILED: 'O assistente não conseguiu responder agora. Tente de novo.',
  ASSISTANT_STORE_OUTDATED: 'A loja precisa ser atualizada para usar o assistente.',

  // several stores and supply between stores
  MULTISTORE_DISABLED: 'Recurso não habilitado (suporte).',
  OWNER_ONLY: 'Só o proprietário faz isso.',

  // TV linking
  TV_CODE_INVALID: 'Código não encontrado. Confira o código na TV.',
  TV_CODE_EXPIRED: 'Este código venceu. Use o código que está na TV agora.',
  TV_OWNER_ONLY: 'Só o proprietário liga uma TV.',
  TV_NOT_GRANTED: 'Uma das lojas não autorizou esta TV.',
  TV_STORE_OFFLINE: 'Uma das lojas não respondeu agora. Tente de novo.',
  TV_STORE_NOT_ALLOWED: 'Esta loja não está liberada para o App.',
  TV_NOT_FOUND: 'Esta TV não está mais ligada.',
};

/**
 * The code comes from a response and may be of any type. Asking for an own key matters: with plain
 * indexing, toString would give the inherited function, which is truthy and would end the search
 * in frase. The undefined for an unknown code is what lets the search go on.
 */
const achar = (tabela: Readonly<Record<string, string>>, codigo: unknown) =>
  typeof codigo === 'string' && Object.hasOwn(tabela, codigo) ? tabela[codigo] : undefined;

/** The sentence for a refusal. What it says about this person or this moment goes before the general code. */
export const frase = (resposta: Resposta): string => {
  // A refusal may come without details. Destructuring null would throw, so this counts on
  // detalhesDe giving an object in that case too.
  const { reason, access, stage, pairedUserDisplayName: dono, retryAfterSeconds } = detalhesDe(resposta);
  // An empty name is falsy, so the refusal then gets the sentence of the table, which speaks of
  // another person without naming one.
  if (reason === 'NOT_PAIRED_PERSON' && dono)
    return `Este celular é de ${dono}; peça ao proprietário para parear o seu.`;
  // A missing wait or a text such as 'já' becomes NaN, and null becomes 0. Neither is greater than
  // 0, so the next test fails and the sentence without a number is used.
  const espera = Number(retryAfterSeconds);
  // Rounding up keeps the sentence from promising too short a wait: 61 seconds give Math.ceil(61 /
  // 60) = 2 minutes, and a single second still gives 1.
  if (reason === 'TEMPORARILY_LOCKED' && espera > 0)
    return `Muitas tentativas. Aguarde ${Math.ceil(espera / 60)} min e tente de novo.`;
  // The stage counts only together with STORE_OFFLINE. The result is false for another reason and
  // undefined for an unknown stage; both are falsy and pass the search on to the next line, where
  // STORE_OFFLINE has its general sentence.
  const etapa = reason === 'STORE_OFFLINE' && achar(FRASES_ETAPA, stage);
  // The access rule goes before the reason because it says more: with reason FORBIDDEN and access
  // OUT_OF_HOURS the person reads about the hours, not about a missing permission. An access code
  // that is not in the table, such as NOVA, leaves the choice to the reason. A new sentence must
  // not be empty, for || would skip it.
  return etapa || achar(FRASES_NUVEM, access) || achar(FRASES_NUVEM, reason) || fraseDoStatus(resposta.status);
};

/**
 * Chooses by status alone once no code is known: 502 reads as a store that did not answer, 403 as
 * a missing permission, and another status below 500, such as 409, as a request that could not be
 * met.
 */
const fraseDoStatus = (status: number) =>
  FRASES_NUVEM[status >= 500 ? 'STORE_OFFLINE' : status === 403 ? 'FORBIDDEN' : 'UNKNOWN'];
