import { milesimos, pontoAmbiguo, pontoConfunde } from '../../kit/quantidade';
import type { ProdutoLido } from '../../porta/produto-lido';
import { campoErrado, estaoVazios, type TextosDosCampos, totalDe, unidadesPorLeitura } from './campos';
import { doProduto, type Linha, novaLinha, type Soma, talvezContada } from './devidas';
import { type EstadoDaContagem, type Lido, type LinhaDoProduto, produtoNaTela } from './estado';

const MAXIMO = 999_999;
/** A number with thousands points, as 1.234,5: without them it means the same. */
const COM_PONTOS = /^\s*\d[\d.]*\.\d+(,\d*)?\s*$/;

/** What one reading of the product's code adds to the count. */
export const somaDaLeitura = (produto: ProdutoLido): Soma => {
  const { productId, descricao, unidade } = produto;
  return { productId, descricao, unidade, delta: unidadesPorLeitura(produto) };
};

/** Whether a total typed later includes this piece. Such a total holds all that was read of the product before. */
export const noTotalDigitado = (todas: readonly Linha[], linha: Linha): boolean =>
  todas.some(t => t.total !== null && t.em > linha.em && t.enviada && doProduto(linha, t.codigo, t.enviada.productId));

/** The total in the fields of the card. Throws where they hold no valid one. */
export const conferir = ({ produto, linha }: Pick<Lido, 'produto' | 'linha'>) => {
  const { campos = {}, contado = null, digitada = null } = linha ?? {};
  const total = totalDe(produto, campos);
  const errado = campoErrado(campos);
  if (errado && pontoAmbiguo(errado)) throw new Error(pontoConfunde(errado));
  if (errado && COM_PONTOS.test(errado)) throw new Error(`O ponto de ${errado.trim()} confunde. Escreva sem ele.`);
  if (errado || total > MAXIMO) throw new Error('Confira os números: só quantidades positivas.');
  return { total, contado, digitada };
};

/** Drops the total that was typed on the card. If it was sent, it stays owed: the store may have counted it. */
export const esquecerDigitado = (c: EstadoDaContagem) => {
  const digitada = produtoNaTela(c)?.linha?.digitada;
  if (digitada && !talvezContada(digitada)) c.devidas.tirar(digitada);
};

/**
 * Takes over what now stands in the fields of the card. The device keeps the total from the first key on, for the phone
 * may throw the page away at any moment.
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
