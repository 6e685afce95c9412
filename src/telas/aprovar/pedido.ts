/*
 * Turns an approval request into the words people read: title, register, reason, amount, cash
 * rows, countdown and toast. Where a request carries a cash operation, the details of that
 * operation go before the request's own fields, which serve as fallback. The toast is put together
 * from the smaller functions, with one branch for cash operations and one for the rest. No state
 * is kept, and the current time comes from the caller. Kinds that are not in the tables get a
 * general wording instead of an error.
 */
import { reais } from '../../kit/visoes';
import type { PedidoDeAprovacao } from '../../porta/contrato';

/** The kinds of the store's approval contract. */
const NOME_ACAO = {
  ITEM_REMOVE: 'Excluir item',
  SALE_ABANDON: 'Limpar a venda',
  SALE_RETURN: 'Devolução',
  WITHDRAWAL: 'Sangria',
  CLOSE_WITHOUT_COUNT: 'Fechar sem contar',
  STORE_CREDIT_OVER_LIMIT: 'Crediário acima do limite',
  LATE_FEES_WAIVE: 'Retirar juros e multa',
  RECEIVABLES_ACCESS: 'Receber parcelas',
  RECEIPT_REVERSE: 'Estornar pagamento',
  CUSTOMER_DOCUMENT_CHANGE: 'Corrigir CPF/CNPJ',
  CUSTOMER_LIMIT_CHANGE: 'Limite de compra',
  CUSTOMER_EDIT: 'Editar cadastro',
  CASH_BALANCE_VIEW: 'Ver o saldo do caixa',
  DISCOUNT: 'Desconto acima do limite',
  PERMISSION_USE: 'Função com aprovação',
  DELIVERY_LOAD_DIFF: 'Carga com diferença',
  DELIVERY_STUB_MISSING: 'Entrega sem canhoto',
  DELIVERY_CLAIM_TRANSFER: 'Pegar entrega de outro',
  LABEL_WEIGHT_MISMATCH: 'Peso da etiqueta não confere',
  PRODUCT_PRICE_SET: 'Definir preço',
  STOCK_ADJUST: 'Ajustar estoque',
  PRODUCT_TAX_ADJUST: 'Ajuste do contador',
  PAYMENT_REFUND: 'Estornar pagamento no cartão/Pix (TEF)',
  RETURNABLE_OVER_LIMIT: 'Cascos acima do limite',
  RETURNABLE_LIMIT_CHANGE: 'Limite de cascos',
  RETURNABLE_LOSS: 'Quebra de casco',
  RETURNABLE_CHARGE: 'Cobrar casco',
  DELIVERY_CASH_DIFF: 'Diferença no acerto da rota',
  DELIVERY_TO_STORE_CREDIT: 'Entrega para o crediário',
} as const satisfies Record<string, string>;
/**
 * Taken from the keys of `NOME_ACAO`, so a kind added there without a verb in `VERBO` does not
 * compile.
 */
type AcaoConhecida = keyof typeof NOME_ACAO;

/** What the cashier wants to do, as a verb. */
const VERBO: Readonly<Record<AcaoConhecida, string>> = {
  ITEM_REMOVE: 'quer excluir item',
  SALE_ABANDON: 'quer limpar a venda',
  SALE_RETURN: 'quer fazer uma devolução',
  WITHDRAWAL: 'quer fazer uma sangria',
  CLOSE_WITHOUT_COUNT: 'quer fechar o caixa sem contar',
  STORE_CREDIT_OVER_LIMIT: 'quer vender no crediário acima do limite',
  LATE_FEES_WAIVE: 'quer retirar juros e multa',
  RECEIVABLES_ACCESS: 'quer receber parcelas no caixa',
  RECEIPT_REVERSE: 'quer estornar um pagamento de parcelas',
  CUSTOMER_DOCUMENT_CHANGE: 'quer corrigir o CPF/CNPJ de um cliente',
  CUSTOMER_LIMIT_CHANGE: 'quer alterar o limite de compra de um cliente',
  CUSTOMER_EDIT: 'quer editar o cadastro de um cliente',
  CASH_BALANCE_VIEW: 'quer ver o saldo do caixa',
  DISCOUNT: 'quer dar desconto acima do limite',
  PERMISSION_USE: 'quer abrir uma função com aprovação',
  DELIVERY_LOAD_DIFF: 'quer sair com a carga com diferença',
  DELIVERY_STUB_MISSING: 'quer concluir a entrega sem o canhoto',
  DELIVERY_CLAIM_TRANSFER: 'quer pegar a entrega de outro entregador',
  LABEL_WEIGHT_MISMATCH: 'quer incluir pela etiqueta: o peso não confere com a balança do caixa',
  PRODUCT_PRICE_SET: 'quer definir o preço de um produto achado no acervo',
  STOCK_ADJUST: 'quer ajustar o saldo de estoque de um produto',
  PRODUCT_TAX_ADJUST: 'quer fazer o ajuste do contador na ficha de um produto (tipo de saída/entrada à mão)',
  PAYMENT_REFUND: 'quer estornar um pagamento feito no cartão/Pix pela maquininha (TEF)',
  RETURNABLE_OVER_LIMIT: 'quer deixar o cliente devendo cascos acima do limite',
  RETURNABLE_LIMIT_CHANGE: 'quer alterar o limite de cascos de um cliente',
  RETURNABLE_LOSS: 'quer registrar uma quebra de casco',
  RETURNABLE_CHARGE: 'quer cobrar cascos não devolvidos de um cliente',
  DELIVERY_CASH_DIFF: 'quer acertar a rota com diferença no dinheiro',
  DELIVERY_TO_STORE_CREDIT: 'quer passar uma entrega não paga para o crediário',
};

/** The name of a kind of request that a newer store sends and this version does not know. */
const ACAO_GENERICA = 'Pedido de aprovação';
/**
 * `Object.hasOwn` ignores inherited names: with `in`, a kind called "toString" would pass and the
 * lookup would return a function.
 */
const conhecida = (acao: string): acao is AcaoConhecida => Object.hasOwn(NOME_ACAO, acao);

export const nomeDaAcao = (acao: string): string => (conhecida(acao) ? NOME_ACAO[acao] : ACAO_GENERICA);
/**
 * The fallback is a verb phrase too, so that the sentence still works: "Bruna pede uma aprovação:
 * Algo".
 */
const verboDaAcao = (acao: string): string => (conhecida(acao) ? VERBO[acao] : 'pede uma aprovação');

/** Deliveries: the lines of these requests hold counted volumes, no amounts, and the store's sentence says it all. */
const SEM_DINHEIRO = ['DELIVERY_LOAD_DIFF', 'DELIVERY_STUB_MISSING', 'DELIVERY_CLAIM_TRANSFER'];
/**
 * For these kinds `textoDoAviso` puts the description in place of both verb and amount, provided
 * there is one.
 */
export const semDinheiro = ({ acao }: PedidoDeAprovacao): boolean => SEM_DINHEIRO.includes(acao);

const OPERACOES: Readonly<Record<string, string>> = {
  WITHDRAWAL: 'Sangria',
  SUPPLY: 'Suprimento',
  CLOSING: 'Fechamento de caixa',
};

/**
 * The kind of the operation wins over the action: a closing on an ITEM_REMOVE request reads
 * "Fechamento de caixa". Without an operation, or with a kind that `OPERACOES` lacks, the action
 * gives the name.
 */
export const tituloDoPedido = ({ acao, cashOperation }: PedidoDeAprovacao): string =>
  OPERACOES[cashOperation?.kind ?? ''] ?? nomeDaAcao(acao);

/**
 * `||` and not `??`, so that an empty station name falls back to the request's register as well.
 */
export const caixaDoPedido = ({ caixa, cashOperation }: PedidoDeAprovacao): string =>
  cashOperation?.stationName || caixa;

export const motivoDoPedido = ({ motivo, cashOperation }: PedidoDeAprovacao): string => cashOperation?.reason || motivo;

/**
 * A missing description and one of blanks both come out empty, so callers need only one check.
 */
export const descricaoDoPedido = ({ assunto }: PedidoDeAprovacao): string => assunto.descricao?.trim() ?? '';

/**
 * Null means that there is no single amount to show. The order of the checks matters: closing
 * first, then the operation's amount, then the request's own value, which is a percentage for a
 * discount and money otherwise.
 */
export const valorDoPedido = ({ acao, valor, cashOperation }: PedidoDeAprovacao): string | null => {
  // A closing has several figures, which `contextoCaixa` lists one by one.
  if (cashOperation?.kind === 'CLOSING') return null;
  // Compares with null so that an amount of zero still counts; only a missing one goes on to
  // `valor`.
  if (cashOperation?.amount != null) return reais(cashOperation.amount);
  if (!valor) return null;
  if (acao !== 'DISCOUNT') return reais(valor);
  // The detour through a number drops trailing zeros: "10.0" becomes "10%" and "12.5" becomes
  // "12,5%". Text that is no number is shown as it came.
  const porcento = Number(valor);
  return `${Number.isFinite(porcento) ? String(porcento).replace('.', ',') : valor}%`;
};

/**
 * Zero is a real count and is shown as money; only null or undefined reads as not given.
 */
const dinheiroDaConferencia = (valor: string | null | undefined) => (valor == null ? 'Não informado' : reais(valor));

export const diferencaDoCaixa = ({ cashOperation }: PedidoDeAprovacao): string => {
  const escrita = cashOperation?.difference;
  // `Number` makes 0 of both null and an empty text, which would read as "Sem diferença". NaN
  // sends them to "Não informada" instead, together with unreadable text such as "?".
  const diferenca = escrita == null || escrita === '' ? Number.NaN : Number(escrita);
  if (!Number.isFinite(diferenca)) return 'Não informada';
  // The sign is removed here because the texts below write their own: -7.5 becomes "Negativa
  // (falta) · − R$ 7,50".
  const quanto = reais(Math.abs(diferenca));
  if (diferenca < 0) return `Negativa (falta) · − ${quanto}`;
  return diferenca > 0 ? `Positiva (sobra) · + ${quanto}` : `Sem diferença · ${quanto}`;
};

/** What a cash operation adds to a request: label and value. */
export const contextoCaixa = (p: PedidoDeAprovacao): [rotulo: string, valor: string][] => {
  const op = p.cashOperation;
  // An empty list, not null, so that callers can map over it without a check.
  if (!op) return [];
  // The same amount as `valorDoPedido` shows in large type: that of the operation, or else that of the request.
  if (op.kind !== 'CLOSING') return [['Valor', dinheiroDaConferencia(op.amount ?? p.valor)]];
  // The order counts: `textoDoAviso` joins the rows as they stand and keeps the capital letter of
  // the first label only.
  return [
    ['Esperado', dinheiroDaConferencia(op.expectedCash)],
    ['Contado', dinheiroDaConferencia(op.countedCash)],
    ['Diferença', diferencaDoCaixa(p)],
    ['Justificativa', op.justification || 'Não informada'],
  ];
};

/** Rounded up: the clock shows 0:00 only when the time is over. */
const segundosQueFaltam = (venceEm: string, agora: Date) =>
  Math.max(0, Math.ceil((Date.parse(venceEm) - agora.getTime()) / 1000)) || 0;

/** The time left as "m:ss". */
export const faltam = (venceEm: string, agora: Date): string => {
  // Never negative, and 0 for a date that can't be parsed, so the text is then "0:00".
  const segundos = segundosQueFaltam(venceEm, agora);
  // 125 seconds give 2 minutes and 5 seconds, padded to "2:05". Minutes don't roll over into
  // hours: 3600 seconds read "60:00".
  return `${Math.floor(segundos / 60)}:${String(segundos % 60).padStart(2, '0')}`;
};

/** Whether less than a minute is left to decide. */
export const urgente = (venceEm: string, agora: Date): boolean => segundosQueFaltam(venceEm, agora) < 60;

// ---- the toast of a new request ----

const assuntoDoAviso = (p: PedidoDeAprovacao) => {
  const descricao = descricaoDoPedido(p);
  if (!descricao) return '';
  // The verb already says that a function is to be opened, so "Usar uma vez: Gaveta" is cut down
  // to ": Gaveta".
  if (p.acao === 'PERMISSION_USE') return `: ${descricao.replace(/^Usar uma vez:\s*/, '')}`;
  // Other known kinds leave their description out, as their verb says what is wanted. An unknown
  // kind has only the general verb and needs it.
  return p.acao === 'ITEM_REMOVE' || !conhecida(p.acao) ? `: ${descricao}` : '';
};

export const textoDoAviso = (p: PedidoDeAprovacao): { titulo: string; corpo: string } => {
  const op = p.cashOperation;
  if (op) {
    const titulo = tituloDoPedido(p);
    // The labels run on in one sentence, so all but the first are lowercased: "Esperado: R$
    // 500,00; contado: Não informado".
    const dados = contextoCaixa(p).map(([rotulo, valor], i) => `${i ? rotulo.toLowerCase() : rotulo}: ${valor}`);
    return {
      titulo: `${titulo} · ${caixaDoPedido(p)}`,
      corpo: `${p.operador} solicita ${titulo.toLowerCase()}. ${dados.join('; ')}. Motivo: ${motivoDoPedido(p)}`,
    };
  }
  const descricao = descricaoDoPedido(p);
  const valor = valorDoPedido(p);
  // With all parts this reads "Bruna quer excluir item: CERVEJA, R$ 10,98"; a missing subject or
  // amount takes its punctuation along.
  const frase =
    semDinheiro(p) && descricao
      ? `${p.operador}: ${descricao}`
      : `${p.operador} ${verboDaAcao(p.acao)}${assuntoDoAviso(p)}${valor ? `, ${valor}` : ''}`;
  // No operation can be present at this point, so the request's own register and reason are the
  // right ones.
  return { titulo: `Aprovar · ${p.caixa}`, corpo: `${frase}. Motivo: ${p.motivo}` };
};
