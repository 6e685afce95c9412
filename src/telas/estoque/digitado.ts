import { milesimos, semPonto } from '../../kit/quantidade';
import { campoErrado, estaoVazios, type TextosDosCampos, totalDe, unidadesPorLeitura } from './campos';
import type { ProdutoLido } from './contrato';
import { doProduto, type Linha, novaLinha, type Soma, talvezContada } from './devidas';
import { type EstadoDaContagem, type Lido, type LinhaDoProduto, produtoNaTela } from './estado';

const MAXIMO = 999_999;

/** What one reading of the product's code adds. */
export const somaDaLeitura = (produto: ProdutoLido): Soma => {
  const { productId, descricao, unidade } = produto;
  return { productId, descricao, unidade, delta: unidadesPorLeitura(produto) };
};

/** The total that a person types holds all that was read of the product until then. */
export const noTotalDigitado = (todas: readonly Linha[], linha: Linha): boolean =>
  todas.some(t => t.total !== null && t.em > linha.em && t.enviada && doProduto(linha, t.codigo, t.enviada.productId));

/** The total on the card. Fails where its fields hold none. */
export const conferir = ({ produto, linha }: Lido) => {
  const { campos = {}, contado = null, digitada = null } = linha ?? {};
  const total = totalDe(produto, campos);
  const errado = campoErrado(campos);
  if (errado?.includes('.')) throw new Error(semPonto(errado));
  if (errado || total > MAXIMO) throw new Error('Confira os números: só quantidades positivas.');
  return { total, contado, digitada };
};

/** The person takes back what was typed on the card. What is on its way stays owed. */
export const esquecerDigitado = (c: EstadoDaContagem) => {
  const digitada = produtoNaTela(c)?.linha?.digitada;
  if (digitada && !talvezContada(digitada)) c.devidas.tirar(digitada);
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
