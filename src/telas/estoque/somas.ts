import type { ContextoDoControle } from '../../casca/contrato';
import { milesimos } from '../../kit/quantidade';
import { RECIBO_VIDA_MS } from '../../porta/recibos';
import { desfecho } from '../../porta/resultado';
import { camposDoTotal } from './campos';
import type { PortaDoEstoque } from './contrato';
import { type Devidas, doProduto, type Linha, novaLinha, type Soma, talvezContada } from './devidas';
import { conferir, somaDaLeitura } from './digitado';
import { type EstadoDaContagem, type Lido, produtoNaTela } from './estado';
import type { SetorAtual } from './setor-atual';

type Contexto = Pick<ContextoDoControle, 'agora'> & {
  porta: Pick<PortaDoEstoque, 'contar'>;
  setorAtual: Pick<SetorAtual, 'contou'>;
};

const LEIA_DE_NOVO = 'Leia o produto de novo para conferir o total.';

/** Takes off what a total that the store now holds has in it. */
const incluir = (devidas: Devidas, { codigo, em }: Linha, productId: string) => {
  for (const l of devidas.todas()) {
    if (l.em >= em) continue;
    if (doProduto(l, codigo, productId)) devidas.tirar(l);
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
export const criarSomas = ({ agora, porta, setorAtual }: Contexto) => {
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
      // While a total waited, other pieces may have made up for it.
      const nada = delta === 0 ? linha.total : null;
      const naLoja = nada ?? (await porta.contar(setor.countId ?? setor.id, productId, delta, linha.id));
      anotar(c, soma, naLoja);
      quitar(c, linha);
      setorAtual.contou(setor, productId);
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
  const acertar = async (c: EstadoDaContagem, productId: string, linha: Linha) => {
    for (const l of c.devidas.todas()) {
      if (l === linha || l.enviada?.productId !== productId || l.enviada.delta === null || venceu(l)) continue;
      if (talvezContada(l) || l.em < linha.em) await enviar(c, l, l.enviada);
    }
  };

  /** Counts a piece that was found, or a total whose card is gone. Null where a total that was typed later has it already. */
  const contar = async (c: EstadoDaContagem, linha: Linha, soma: Soma): Promise<number | null> => {
    const { devidas } = c;
    await acertar(c, soma.productId, linha);
    if (linha.noTotalDe.includes(soma.productId)) devidas.tirar(linha);
    return devidas.tem(linha) ? enviar(c, linha, linha.enviada ?? soma) : null;
  };

  return {
    venceu,
    contar,

    /** Makes the count hold what stands in the fields of the card. The store has more where somebody else counts too. */
    salvar: async (c: EstadoDaContagem, lido: Lido): Promise<{ total: number; naLoja: number }> => {
      const { devidas } = c;
      const { codigo, produto } = lido;
      const antes = conferir(lido).digitada ?? novaLinha(codigo, devidas.proxima());
      await acertar(c, produto.productId, antes);
      // Pieces of it that never got their turn.
      for (const l of devidas.todas())
        if (l.codigo === codigo && l.total === null && l.em < antes.em && !venceu(l))
          await contar(c, l, somaDaLeitura(produto)).catch(seRecusada);

      const { total, contado, digitada } = conferir(lido);
      const linha = digitada ?? novaLinha(codigo, devidas.proxima(), total);
      const falta = contado === null ? null : milesimos(total - contado);
      const delta = linha.enviada ? linha.enviada.delta : falta;
      if (delta === null || (linha.enviada && !devidas.tem(linha))) {
        // Another window got the answer.
        quitar(c, linha);
        c.lido = null;
        throw new Error(LEIA_DE_NOVO);
      }
      const naLoja = digitada || delta ? await enviar(c, linha, { ...somaDaLeitura(produto), delta }) : total;
      for (const l of devidas.todas()) if (venceu(l) && doProduto(l, codigo, produto.productId)) devidas.tirar(l);
      // Whoever has typed on meanwhile knows better.
      if (naLoja !== total && lido.linha && !lido.linha.digitada)
        lido.linha = { ...lido.linha, campos: camposDoTotal(naLoja, produto) };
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

/** The store holds this line now. */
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
    // What was typed is the person's own count.
    const campos = lido.linha.digitada === null ? camposDoTotal(qtd, lido.produto) : lido.linha.campos;
    lido.linha = { ...lido.linha, contado: qtd, campos };
  }
};
