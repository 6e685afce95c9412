import type { ContextoDoControle } from '../../casca/contrato';
import { milesimos } from '../../kit/quantidade';
import { RECIBO_VIDA_MS } from '../../porta/recibos';
import { desfecho } from '../../porta/resultado';
import { camposDoTotal, temCampoErrado, totalDe, unidadesPorLeitura } from './campos';
import type { PortaDoEstoque, ProdutoLido } from './contrato';
import { type Devidas, type Linha, novaLinha, type Soma } from './devidas';
import { type EstadoDaContagem, type Lido, produtoNaTela } from './estado';

type Contexto = Pick<ContextoDoControle, 'agora'> & { porta: Pick<PortaDoEstoque, 'contar'> };

const MAXIMO = 999_999;

/** What one reading of the product's code adds. */
const somaDaLeitura = (produto: ProdutoLido): Soma => {
  const { productId, descricao, unidade } = produto;
  return { productId, descricao, unidade, delta: unidadesPorLeitura(produto) };
};

const doProduto = ({ codigo, produto }: Lido, linha: Linha) =>
  linha.codigo === codigo || linha.enviada?.productId === produto.productId;

/** The total that a person types holds all that was read of the product until then. */
export const noTotalDigitado = (lido: Lido, linha: Linha): boolean =>
  doProduto(lido, linha) && linha.em < (lido.linha?.digitadoEm ?? 0);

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

const conferir = ({ produto, linha }: Lido) => {
  const { campos = {}, contado = null, digitadoEm = null } = linha ?? {};
  const total = totalDe(produto, campos);
  if (temCampoErrado(campos) || total > MAXIMO) throw new Error('Confira os números: só quantidades positivas.');
  return { total, contado, digitadoEm };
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
    const enviada = { ...(antes ?? soma), em: antes?.em ?? ms() };
    linha.enviada = enviada;
    devidas.guardar(linha);
    const contado = trocarContado(c, enviada.productId, null);
    try {
      const naLoja = await porta.contar(setor.countId ?? setor.id, enviada.productId, enviada.delta, linha.id);
      devidas.tirar(linha);
      anotar(c, enviada, naLoja);
      if (linha.total !== null) incluir(devidas, linha, enviada.productId);
      return naLoja;
    } catch (falha) {
      const fim = desfecho(falha);
      // Another window may have settled it. Asked now, for this also reads what the device has kept of the line.
      const devida = devidas.tem(linha);
      if (fim === 'recusada') {
        linha.enviada = null;
        trocarContado(c, enviada.productId, contado);
      }
      // Turned back at the door, a repeat tells nothing about the first try.
      else if (fim === 'na-porta') linha.enviada = antes ?? (linha.total === null ? null : { ...enviada, em: null });
      if (linha.total !== null) linha.onde = 'na-lista';
      // A total that the store does not take stays on the card alone.
      if (linha.total !== null && !linha.enviada) devidas.tirar(linha);
      else if (devida) devidas.guardar(linha);
      throw falha;
    }
  };

  /**
   * What got no answer goes again before anything else of its product, unchanged: only so does each answer
   * tell what the store holds now.
   */
  const acertar = async (c: EstadoDaContagem, productId: string, menos: Linha | null) => {
    for (const l of c.devidas.todas())
      if (l !== menos && l.enviada?.productId === productId && !venceu(l)) await enviar(c, l, l.enviada);
  };

  /** Counts a piece that was found. Null where a total that was typed later has it already. */
  const contar = async (c: EstadoDaContagem, linha: Linha, produto: ProdutoLido): Promise<number | null> => {
    const { devidas } = c;
    await acertar(c, produto.productId, linha);
    if (linha.noTotalDe.includes(produto.productId)) devidas.tirar(linha);
    return devidas.tem(linha) ? enviar(c, linha, somaDaLeitura(produto)) : null;
  };

  /** Makes the count hold what stands in the fields of the card. The store has more where somebody else counts too. */
  const salvar = async (c: EstadoDaContagem, lido: Lido): Promise<{ total: number; naLoja: number }> => {
    const { codigo, produto } = lido;
    const digitadoAntes = conferir(lido).digitadoEm;
    await acertar(c, produto.productId, null);
    // Pieces of it that never got their turn.
    for (const l of c.devidas.todas())
      if (l.codigo === codigo && l.em < (digitadoAntes ?? Number.POSITIVE_INFINITY) && !venceu(l))
        await contar(c, l, produto).catch(seRecusada);

    const { total, contado, digitadoEm } = conferir(lido);
    if (contado === null) {
      // Another window got the answer.
      c.lido = null;
      throw new Error('Leia o produto de novo para conferir o total.');
    }
    const linha = novaLinha(codigo, digitadoEm ?? ms(), total);
    const delta = milesimos(total - contado);
    const naLoja = delta ? await enviar(c, linha, { ...somaDaLeitura(produto), delta }) : total;
    if (digitadoEm !== null) incluir(c.devidas, linha, produto.productId);
    for (const l of c.devidas.todas()) if (venceu(l) && doProduto(lido, l)) c.devidas.tirar(l);
    if (lido.linha?.digitadoEm === digitadoEm) {
      const campos = naLoja === total ? lido.linha.campos : camposDoTotal(naLoja, produto);
      lido.linha = { ...lido.linha, campos, digitadoEm: null };
    }
    return { total, naLoja };
  };

  return { venceu, enviar, contar, salvar };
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
    const campos = lido.linha.digitadoEm === null ? camposDoTotal(qtd, lido.produto) : lido.linha.campos;
    lido.linha = { ...lido.linha, contado: qtd, campos };
  }
};
