import type { ContextoDoControle } from '../../casca/contrato';
import { milesimos, semPonto } from '../../kit/quantidade';
import { RECIBO_VIDA_MS } from '../../porta/recibos';
import { desfecho } from '../../porta/resultado';
import { campoErrado, camposDoTotal, estaoVazios, type TextosDosCampos, totalDe, unidadesPorLeitura } from './campos';
import type { PortaDoEstoque, ProdutoLido } from './contrato';
import { type Devidas, type Linha, novaLinha, type Soma } from './devidas';
import { type EstadoDaContagem, type Lido, type LinhaDoProduto, produtoNaTela } from './estado';

type Contexto = Pick<ContextoDoControle, 'agora'> & { porta: Pick<PortaDoEstoque, 'contar'> };

const MAXIMO = 999_999;
const LEIA_DE_NOVO = 'Leia o produto de novo para conferir o total.';

/** What one reading of the product's code adds. */
const somaDaLeitura = (produto: ProdutoLido): Soma => {
  const { productId, descricao, unidade } = produto;
  return { productId, descricao, unidade, delta: unidadesPorLeitura(produto) };
};

const doProduto = ({ codigo, produto }: Lido, linha: Linha) =>
  linha.codigo === codigo || linha.enviada?.productId === produto.productId;

/** The store may have done it already: it can only be sent again as it was. */
const talvezContada = ({ enviada }: Linha) => enviada !== null && enviada.em !== null;

/** A total that a person types holds all that was read of the product until then. */
export const noTotalDigitado = (todas: readonly Linha[], { em, codigo, enviada }: Linha): boolean =>
  todas.some(
    t => t.total !== null && t.em > em && (t.codigo === codigo || t.enviada?.productId === (enviada?.productId ?? '')),
  );

const conferir = ({ produto, linha }: Lido) => {
  const { campos = {}, contado = null, digitada = null } = linha ?? {};
  const total = totalDe(produto, campos);
  const errado = campoErrado(campos);
  if (errado?.includes('.')) throw new Error(semPonto(errado));
  if (errado || total > MAXIMO) throw new Error('Confira os números: só quantidades positivas.');
  return { total, contado, digitada };
};

/**
 * What now stands in the fields of the card. A total is owed from the first key on, for the phone may throw the page
 * away at any moment.
 */
export const digitar = (c: EstadoDaContagem, lido: Lido, linha: LinhaDoProduto, campos: TextosDosCampos) => {
  const { codigo, produto } = lido;
  const { contado } = linha;
  const total = totalDe(produto, campos);
  const certo = !campoErrado(campos) && total <= MAXIMO;
  esquecerDigitado(c);
  lido.linha = { ...linha, campos, digitada: null };
  if (estaoVazios(campos) || (certo && total === contado)) return;
  const digitada = novaLinha(codigo, c.devidas.proxima(), total);
  lido.linha.digitada = digitada;
  if (!certo) return;
  const delta = contado === null ? null : milesimos(total - contado);
  digitada.enviada = { ...somaDaLeitura(produto), delta, em: null };
  c.devidas.guardar(digitada);
};

/** The total that was typed on the card, unless it is on its way already. */
const porEnviar = (lido: Lido | null) => {
  const digitada = lido?.linha?.digitada;
  return digitada && !talvezContada(digitada) ? digitada : null;
};
/** The person takes back what was typed on the card. */
export const esquecerDigitado = (c: EstadoDaContagem) => {
  const digitada = porEnviar(produtoNaTela(c));
  if (digitada) c.devidas.tirar(digitada);
};

/** Takes off what a total that the store now holds has in it. */
const incluir = (devidas: Devidas, { codigo, em }: Linha, productId: string) => {
  for (const l of devidas.todas()) {
    if (l.em >= em) continue;
    if (l.codigo === codigo || l.enviada?.productId === productId) devidas.tirar(l);
    else if (!l.enviada) {
      // Its code may be another one of this product.
      l.noTotalDe.push(productId);
      devidas.guardar(l);
    }
  }
};

/** What the typed totals that wait have to add, now that the store has taken this line. */
const descontar = (devidas: Devidas, linha: Linha, productId: string, delta: number, naLoja: number) => {
  for (const t of devidas.todas()) {
    if (t.total === null || t.enviada?.productId !== productId || talvezContada(t)) continue;
    const falta = t.enviada.delta ?? t.total - (naLoja - delta);
    // They hold what was read before them.
    t.enviada.delta = milesimos(t.em > linha.em ? falta - delta : falta);
    devidas.guardar(t);
  }
};

const seRecusada = (falha: unknown) => {
  if (desfecho(falha) !== 'recusada') throw falha;
};

/** Adds to what the store has counted, each line once. */
export const criarSomas = ({ agora, porta }: Contexto) => {
  const ms = () => agora().getTime();

  /**
   * Without an answer for so long that the store may have forgotten the line: sent again it could count
   * twice. The distance, because a clock may have been set back.
   */
  const venceu = ({ enviada }: Linha) => Math.abs(ms() - (enviada?.em ?? ms())) >= RECIBO_VIDA_MS;

  /** Sends a line, or the same one again. Answers the store's new total of the product. */
  const enviar = async (c: EstadoDaContagem, linha: Linha, soma: Soma): Promise<number> => {
    const { devidas, setor } = c;
    const antes = linha.enviada;
    const { delta, productId } = soma;
    if (delta === null) throw new Error(LEIA_DE_NOVO);
    linha.enviada = { ...soma, em: antes?.em ?? ms() };
    devidas.guardar(linha);
    const contado = trocarContado(c, productId, null);
    try {
      const contagem = setor.countId ?? setor.id;
      // What others have counted may have made up for a total that waited.
      const igual = delta === 0 ? linha.total : null;
      const naLoja = igual ?? (await porta.contar(contagem, productId, delta, linha.id));
      devidas.tirar(linha);
      anotar(c, soma, naLoja);
      if (linha.total !== null) incluir(devidas, linha, productId);
      descontar(devidas, linha, productId, delta, naLoja);
      return naLoja;
    } catch (falha) {
      const fim = desfecho(falha);
      // Another window may have settled it. Asked now, for this also reads what the device has kept of the line.
      const devida = devidas.tem(linha);
      // Turned back at the door, a repeat tells nothing about the first try.
      if (fim === 'na-porta') linha.enviada = antes ?? (linha.total === null ? null : { ...soma, em: null });
      if (fim === 'recusada') linha.enviada = null;
      if (!talvezContada(linha)) trocarContado(c, productId, contado);
      if (linha.total !== null) linha.onde = 'na-lista';
      // A total that the store does not take stays on the card alone.
      if (linha.total !== null && !linha.enviada) devidas.tirar(linha);
      else if (devida) devidas.guardar(linha);
      throw falha;
    }
  };

  /**
   * What got no answer goes again before anything else of its product, unchanged: only so does each answer
   * tell what the store holds now. So does a total that was typed before this line.
   */
  const acertar = async (c: EstadoDaContagem, productId: string, linha: Linha | null) => {
    for (const l of c.devidas.todas()) {
      if (l === linha || l.enviada?.productId !== productId || l.enviada.delta === null || venceu(l)) continue;
      if (talvezContada(l) || !linha || l.em < linha.em) await enviar(c, l, l.enviada);
    }
  };

  /** Counts a piece that was found. Null where a total that was typed later has it already. */
  const contar = async (c: EstadoDaContagem, linha: Linha, produto: ProdutoLido): Promise<number | null> => {
    const { devidas } = c;
    await acertar(c, produto.productId, linha);
    if (linha.noTotalDe.includes(produto.productId)) devidas.tirar(linha);
    return devidas.tem(linha) ? enviar(c, linha, linha.enviada ?? somaDaLeitura(produto)) : null;
  };

  return {
    venceu,
    contar,

    /** A total that was typed on a card that is gone. */
    contarTotal: async (c: EstadoDaContagem, linha: Linha) => {
      if (!linha.enviada) return;
      await acertar(c, linha.enviada.productId, linha);
      if (c.devidas.tem(linha)) await enviar(c, linha, linha.enviada);
    },

    /** Makes the count hold what stands in the fields of the card. The store has more where somebody else counts too. */
    salvar: async (c: EstadoDaContagem, lido: Lido): Promise<{ total: number; naLoja: number }> => {
      const { devidas } = c;
      const { codigo, produto } = lido;
      const antes = conferir(lido).digitada;
      await acertar(c, produto.productId, antes);
      // Pieces of it that never got their turn.
      for (const l of devidas.todas())
        if (l.codigo === codigo && l.total === null && l.em < (antes?.em ?? Number.POSITIVE_INFINITY) && !venceu(l))
          await contar(c, l, produto).catch(seRecusada);

      const { total, contado, digitada } = conferir(lido);
      const falta = contado === null ? null : { ...somaDaLeitura(produto), delta: milesimos(total - contado) };
      const soma = digitada?.enviada ?? falta;
      if (!soma || (digitada?.enviada && !devidas.tem(digitada))) {
        // Another window got the answer.
        c.lido = null;
        throw new Error(LEIA_DE_NOVO);
      }
      const linha = digitada ?? novaLinha(codigo, devidas.proxima(), total);
      const naLoja = soma.delta ? await enviar(c, linha, soma) : total;
      devidas.tirar(linha);
      if (digitada) incluir(devidas, linha, produto.productId);
      for (const l of devidas.todas()) if (venceu(l) && doProduto(lido, l)) devidas.tirar(l);
      if (lido.linha?.digitada === digitada) {
        const campos = naLoja === total ? lido.linha.campos : camposDoTotal(naLoja, produto);
        lido.linha = { ...lido.linha, campos, digitada: null };
      }
      return { total, naLoja };
    },
  };
};
export type Somas = ReturnType<typeof criarSomas>;

/** What the card knows of the store's total: nothing, as long as a line of its product is on its way. */
const trocarContado = (c: EstadoDaContagem, productId: string, contado: number | null) => {
  const lido = produtoNaTela(c);
  if (!lido?.linha || lido.produto.productId !== productId) return null;
  const antes = lido.linha.contado;
  lido.linha = { ...lido.linha, contado };
  return antes;
};

const anotar = (c: EstadoDaContagem, { productId, descricao, unidade }: Soma, qtd: number) => {
  c.leituras++;
  const entrada = { productId, descricao, unidade, qtd };
  const jaEsta = c.lista.some(l => l.productId === productId);
  c.lista = jaEsta ? c.lista.map(l => (l.productId === productId ? entrada : l)) : [entrada, ...c.lista];
  const lido = produtoNaTela(c);
  if (lido?.linha && lido.produto.productId === productId) {
    // What was typed is the person's own count.
    const campos = lido.linha.digitada === null ? camposDoTotal(qtd, lido.produto) : lido.linha.campos;
    lido.linha = { ...lido.linha, contado: qtd, campos };
  }
};
