import type { ContextoDoControle } from '../../casca/contrato';
import { milesimos } from '../../kit/quantidade';
import { RECIBO_VIDA_MS } from '../../porta/recibos';
import { desfecho } from '../../porta/resultado';
import { camposDoTotal } from './campos';
import { contagemDe, type PortaDoEstoque } from './contrato';
import { type Devidas, doProduto, type Linha, novaLinha, type Soma, talvezContada } from './devidas';
import { conferir, somaDaLeitura } from './digitado';
import { type EstadoDaContagem, type Lido, produtoNaTela } from './estado';
import type { SetorAtual } from './setor-atual';

type Contexto = Pick<ContextoDoControle, 'agora'> & {
  porta: Pick<PortaDoEstoque, 'contar'>;
  setorAtual: Pick<SetorAtual, 'contou'>;
};

const LEIA_DE_NOVO = 'Leia o produto de novo para conferir o total.';

/** The store has just counted a typed total. The pieces read before it are part of it, and no longer owed. */
const incluir = (devidas: Devidas, { codigo, em }: Linha, productId: string) => {
  for (const l of devidas.todas()) {
    if (l.em >= em) continue;
    if (doProduto(l, codigo, productId)) devidas.tirar(l);
    else if (!l.enviada) {
      // Nobody knows yet which product this piece is: its code may be another one of the product that was typed.
      l.noTotalDe.push(productId);
      devidas.guardar(l);
    }
  }
};

/** The store has just counted this line. Works out anew what the product's typed totals that still wait have to add. */
const descontar = (devidas: Devidas, linha: Linha, productId: string, delta: number, naLoja: number) => {
  for (const t of devidas.todas()) {
    if (t.total === null || t.enviada?.productId !== productId || talvezContada(t)) continue;
    const falta = t.enviada.delta ?? t.total - (naLoja - delta);
    // A total includes what was read before it was typed, so it has that much less to add.
    t.enviada.delta = milesimos(t.em > linha.em ? falta - delta : falta);
    devidas.guardar(t);
  }
};

const seRecusada = (falha: unknown) => {
  if (desfecho(falha) !== 'recusada') throw falha;
};

/** Adds what was read and typed to what the store has counted, each line once. */
export const criarSomas = ({ agora, porta, setorAtual }: Contexto) => {
  const ms = () => agora().getTime();

  /**
   * Whether a line got no answer for so long that the store may have forgotten it: sent again, it could be counted
   * twice. `Math.abs`, because the phone's clock may have been set back.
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
      // While a typed total waited, other pieces may have been counted that make it up: there is nothing left to add.
      const nada = delta === 0 ? linha.total : null;
      const naLoja = nada ?? (await porta.contar(contagemDe(setor), productId, delta, linha.id));
      anotar(c, soma, naLoja);
      quitar(c, linha);
      setorAtual.contou(setor, productId);
      if (linha.total !== null) incluir(devidas, linha, productId);
      descontar(devidas, linha, productId, delta, naLoja);
      return naLoja;
    } catch (falha) {
      const fim = desfecho(falha);
      // Another window may have got the line counted. Ask before it is changed below: `tem` reads it from the device.
      const devida = devidas.tem(linha);
      // Refused for who asks, from where or when: that tells nothing about an earlier try, which may have been counted.
      if (fim === 'na-porta') linha.enviada = antes ?? (linha.total === null ? null : { ...soma, em: null });
      if (fim === 'recusada') linha.enviada = null;
      if (!talvezContada(linha)) trocarContado(c, productId, contado);
      if (linha.total !== null) linha.onde = 'na-lista';
      // A total that the store refused is no longer owed. It stays on the card, for the person to correct.
      if (linha.total !== null && !linha.enviada) devidas.tirar(linha);
      else if (devida) devidas.guardar(linha);
      throw falha;
    }
  };

  /**
   * Sends what must go before this line: all of its product that got no answer, unchanged, and a total typed earlier.
   * The store answers a repeat with the total of the first try, which is right only if nothing was added since.
   */
  const acertar = async (c: EstadoDaContagem, productId: string, linha: Linha) => {
    for (const l of c.devidas.todas()) {
      if (l === linha || l.enviada?.productId !== productId || l.enviada.delta === null || venceu(l)) continue;
      if (talvezContada(l) || l.em < linha.em) await enviar(c, l, l.enviada);
    }
  };

  /**
   * Counts a piece whose product is known, or a typed total whose card is gone. Answers the store's new total, or null
   * where a total that was typed later includes the piece.
   */
  const contar = async (c: EstadoDaContagem, linha: Linha, soma: Soma): Promise<number | null> => {
    const { devidas } = c;
    await acertar(c, soma.productId, linha);
    if (linha.noTotalDe.includes(soma.productId)) devidas.tirar(linha);
    return devidas.tem(linha) ? enviar(c, linha, linha.enviada ?? soma) : null;
  };

  return {
    venceu,
    contar,

    /**
     * Saves what stands in the fields of the card as the product's total. `naLoja` is what the store has then: it is
     * more where somebody else counts the product too.
     */
    salvar: async (c: EstadoDaContagem, lido: Lido): Promise<{ total: number; naLoja: number }> => {
      const { devidas } = c;
      const { codigo, produto } = lido;
      const antes = conferir(lido).digitada ?? novaLinha(codigo, devidas.proxima());
      await acertar(c, produto.productId, antes);
      // Pieces with this code that were read before and never sent.
      for (const l of devidas.todas())
        if (l.codigo === codigo && l.total === null && l.em < antes.em && !venceu(l))
          await contar(c, l, somaDaLeitura(produto)).catch(seRecusada);

      const { total, contado, digitada } = conferir(lido);
      const linha = digitada ?? novaLinha(codigo, devidas.proxima(), total);
      const falta = contado === null ? null : milesimos(total - contado);
      const delta = linha.enviada ? linha.enviada.delta : falta;
      if (delta === null || (linha.enviada && !devidas.tem(linha))) {
        // Another window has got the store's answer to this line, so this one does not know the total.
        quitar(c, linha);
        c.lido = null;
        throw new Error(LEIA_DE_NOVO);
      }
      const naLoja = digitada || delta ? await enviar(c, linha, { ...somaDaLeitura(produto), delta }) : total;
      for (const l of devidas.todas()) if (venceu(l) && doProduto(l, codigo, produto.productId)) devidas.tirar(l);
      // The store's total replaces what stands in the fields, unless the person has typed on meanwhile.
      if (naLoja !== total && lido.linha && !lido.linha.digitada)
        lido.linha = { ...lido.linha, campos: camposDoTotal(naLoja, produto) };
      return { total, naLoja };
    },
  };
};
export type Somas = ReturnType<typeof criarSomas>;

/**
 * Sets what the card knows of the store's total, and answers what it knew before. While a line of the product is on its
 * way, the card knows nothing (null).
 */
const trocarContado = (c: EstadoDaContagem, productId: string, contado: number | null) => {
  const lido = produtoNaTela(c);
  if (!lido?.linha || lido.produto.productId !== productId) return null;
  const antes = lido.linha.contado;
  lido.linha = { ...lido.linha, contado };
  return antes;
};

/** The store has counted this line: it is no longer owed. If it is the total typed on the card, that is saved now. */
const quitar = (c: EstadoDaContagem, linha: Linha) => {
  c.devidas.tirar(linha);
  const lido = produtoNaTela(c);
  if (lido?.linha?.digitada === linha) lido.linha = { ...lido.linha, digitada: null };
};

const anotar = (c: EstadoDaContagem, { productId, descricao, unidade }: Soma, qtd: number) => {
  const { contadas } = c;
  contadas.linhas++;
  const entrada = { productId, descricao, unidade, qtd };
  const i = contadas.produtos.findIndex(l => l.productId === productId);
  if (i < 0) contadas.produtos.unshift(entrada);
  else contadas.produtos[i] = entrada;
  const lido = produtoNaTela(c);
  if (lido?.linha && lido.produto.productId === productId) {
    // Fields in which the person has typed keep their text: it is the person's own count.
    const campos = lido.linha.digitada === null ? camposDoTotal(qtd, lido.produto) : lido.linha.campos;
    lido.linha = { ...lido.linha, contado: qtd, campos };
  }
};
