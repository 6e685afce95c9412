import { lerQuantidade, milesimos, pontoAmbiguo, quantidade, textoDoCampo } from '../../kit/quantidade';
import type { Embalagem, ProdutoLido } from '../../porta/produto-lido';

/** A count in closed packages, by the factor they hold, and loose units. */
export interface CamposDaContagem {
  porFator: Readonly<Record<string, number>>;
  un: number;
}

/** The text in each field, by the field's name, exactly as typed: a half-typed number must survive a redraw. */
export type TextosDosCampos = Readonly<Record<string, string>>;

export const SOLTAS = 'un';
export const nomeDoCampo = ({ fator }: Pick<Embalagem, 'fator'>) => `f:${fator}`;

/** One field for each factor: a second package of 12 would count the same boxes again. */
export const embalagensDistintas = (embalagens: readonly Embalagem[] = []): Embalagem[] => {
  const vistos = new Set<number>();
  return embalagens.filter(({ fator }) => {
    const n = Number(fator);
    return n > 0 && !vistos.has(n) && vistos.add(n);
  });
};

/** The largest package takes what fits in it, loose units the rest. */
export const camposDe = (total: number, embalagens: readonly Embalagem[]): CamposDaContagem => {
  const porFator = Object.fromEntries(embalagens.map(e => [e.fator, 0]));
  const maior = embalagens.reduce<Embalagem | null>((m, e) => (m && Number(m.fator) >= Number(e.fator) ? m : e), null);
  if (!maior || !Number.isInteger(total) || total < 0) return { porFator, un: total };
  const fator = Number(maior.fator);
  const fechadas = Math.floor(total / fator);
  return { porFator: { ...porFator, [maior.fator]: fechadas }, un: milesimos(total - fechadas * fator) };
};

export const totalDosCampos = ({ porFator, un }: CamposDaContagem): number =>
  milesimos(Object.entries(porFator).reduce((soma, [fator, n]) => soma + Number(fator) * n, un));

/** The base units that the fields of a product stand for. */
export const totalDe = ({ embalagens = [] }: ProdutoLido, textos: TextosDosCampos): number =>
  totalDosCampos(lerCampos(textos, embalagens));

const numero = (texto: string): number => (pontoAmbiguo(texto) ? Number.NaN : lerQuantidade(texto));

/** An empty field, or one whose text is no quantity, counts as 0. Of packages only whole ones count. */
export const valorDoCampo = (nome: string, texto = ''): number => {
  const n = numero(texto) || 0;
  return nome === SOLTAS ? milesimos(n) : Math.trunc(n);
};

export const lerCampos = (textos: TextosDosCampos, embalagens: readonly Embalagem[]): CamposDaContagem => ({
  porFator: Object.fromEntries(embalagens.map(e => [e.fator, valorDoCampo(nomeDoCampo(e), textos[nomeDoCampo(e)])])),
  un: valorDoCampo(SOLTAS, textos[SOLTAS]),
});

export const estaoVazios = (textos: TextosDosCampos): boolean => Object.values(textos).every(t => t.trim() === '');

/** The text of the first field that was filled in with something that is no quantity. */
export const campoErrado = (textos: TextosDosCampos): string | undefined =>
  Object.values(textos).find(t => t.trim() !== '' && Number.isNaN(numero(t)));

export const textosDe = ({ porFator, un }: CamposDaContagem): TextosDosCampos => ({
  ...Object.fromEntries(Object.entries(porFator).map(([fator, n]) => [nomeDoCampo({ fator }), textoDoCampo(n)])),
  [SOLTAS]: textoDoCampo(un),
});

export const unidadesPorLeitura = (p: ProdutoLido): number => Number(p.quantidadePorLeitura ?? 1) || 1;

/** The package that a reading of this code counts, if it is one that has a field. */
export const pacoteLido = (p: ProdutoLido): Embalagem | undefined => {
  const porLeitura = unidadesPorLeitura(p);
  return porLeitura > 1 ? p.embalagens?.find(e => Number(e.fator) === porLeitura) : undefined;
};

export const camposDoTotal = (total: number, { embalagens = [] }: ProdutoLido): TextosDosCampos =>
  textosDe(camposDe(total, embalagens));

/**
 * The fields after a reading: what stood there and this reading. If that does not make the store's total, they are
 * filled in anew from it.
 */
export const camposComLeitura = (
  antes: TextosDosCampos | undefined,
  produto: ProdutoLido,
  total: number,
): TextosDosCampos => {
  const somados = antes && comLeitura(lerCampos(antes, produto.embalagens ?? []), produto);
  return somados && totalDosCampos(somados) === total ? textosDe(somados) : camposDoTotal(total, produto);
};

/** A package read adds one to its own field; any other reading adds loose units. */
const comLeitura = ({ porFator, un }: CamposDaContagem, produto: ProdutoLido): CamposDaContagem => {
  const pacote = pacoteLido(produto);
  return pacote
    ? { porFator: { ...porFator, [pacote.fator]: (porFator[pacote.fator] ?? 0) + 1 }, un }
    : { porFator, un: milesimos(un + unidadesPorLeitura(produto)) };
};

/** The sum as text: "10 CX × 12 + 4 UN". Empty for a product without packages, where there is nothing to add up. */
export const contaDosCampos = (
  { porFator, un }: CamposDaContagem,
  embalagens: readonly Embalagem[],
  unidade: string,
): string => {
  if (!embalagens.length) return '';
  const partes = embalagens
    .filter(e => porFator[e.fator])
    .map(e => `${porFator[e.fator]} ${e.unidade.toUpperCase()} × ${quantidade(Number(e.fator))}`);
  if (un || !partes.length) partes.push(`${quantidade(un)} ${unidade.toUpperCase()}`);
  return partes.join(' + ');
};
