/*
 * Answers the catalogue's questions from the demo's data in memory. Each call waits 150 ms, builds
 * the rows anew from products and balances, and passes them to a function that filters, sorts and
 * cuts out one page. No rows are kept between calls, so the next answer follows the data as they
 * stand then.
 */
import type { DadosDaDemo } from '../../demonstracao/dados';
import { cortarPagina } from '../../demonstracao/paginas';
import { compararNomes } from '../../kit/comparar-nomes';
import { espera } from '../../kit/espera';
import { paraBusca } from '../../kit/para-busca';
import type {
  ColunaDoCatalogo,
  ConsultaDoCatalogo,
  PortaDoCatalogo,
  ProdutoDaTabela,
  TabelaDeProdutos,
} from './contrato';

const POR_PAGINA = 50;

const comparar = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/**
 * The words may stand in any order, but the description must contain each. An empty term splits
 * into one empty word, which keeps all rows. A number of 8 to 14 digits also finds the SKU that it
 * ends with: 7890000001234 finds 1234.
 */
const acha = (q: string) => {
  const termo = paraBusca(q);
  const palavras = termo.split(/\s+/);
  return ({ description, sku }: ProdutoDaTabela) =>
    palavras.every(p => paraBusca(description).includes(p)) ||
    termo === sku ||
    (/^\d{8,14}$/.test(termo) && termo.endsWith(sku));
};

const VALOR: Readonly<Partial<Record<ColunaDoCatalogo, (p: ProdutoDaTabela) => string | null>>> = {
  COST: p => p.cost,
  PRICE: p => p.price,
  MARGIN: p => p.marginPercent,
};

/** Rows without the figure come last either way. */
const emOrdem = ({ campo, dir }: ConsultaDoCatalogo['ordem']) => {
  const sinal = dir === 'DESC' ? -1 : 1;
  const porNome = (a: ProdutoDaTabela, b: ProdutoDaTabela) =>
    comparar(paraBusca(a.description), paraBusca(b.description));
  const valor = VALOR[campo];
  if (!valor)
    return (a: ProdutoDaTabela, b: ProdutoDaTabela) =>
      sinal * (campo === 'SKU' ? comparar(a.sku, b.sku) : porNome(a, b));
  return (a: ProdutoDaTabela, b: ProdutoDaTabela) => {
    const [va, vb] = [valor(a), valor(b)];
    // This result skips `sinal`, so DESC can't move the empty rows to the top. Two empty rows give
    // 0 and go by name.
    if (va === null || vb === null) return Number(va === null) - Number(vb === null) || porNome(a, b);
    return sinal * (Number(va) - Number(vb)) || porNome(a, b);
  };
};

export const produtosTabelaDemo = (
  produtos: readonly ProdutoDaTabela[],
  { q, filter, group, ordem, page }: ConsultaDoCatalogo,
  minima = '15',
): TabelaDeProdutos => {
  const passa = {
    ALL: () => true,
    NEGATIVE: (p: ProdutoDaTabela) => Number(p.balance) < 0,
    NO_COST: (p: ProdutoDaTabela) => p.cost === null,
    // The margin is already rounded in the rows built below: 14.96 has become '15.0', which is not
    // under 15.
    LOW_MARGIN: (p: ProdutoDaTabela) => p.marginPercent !== null && Number(p.marginPercent) < Number(minima),
  }[filter];
  // `filter` returns a new array, so the sort leaves the caller's list as it was.
  const achados = produtos
    .filter(acha(q))
    .filter(p => (!group || p.group === group) && passa(p))
    .sort(emOrdem(ordem));
  return {
    ...cortarPagina(achados, page, POR_PAGINA),
    total: achados.length,
    groups: [...new Set(produtos.flatMap(p => p.group ?? []))].sort(compararNomes),
    minimumMarginPercent: minima,
    canStock: true,
  };
};

/** The demo's products, with what the person has changed on other screens. */
export const criarCatalogoDemo = ({ estoque: { catalogo, saldos } }: DadosDaDemo): PortaDoCatalogo => ({
  produtosTabela: async consulta => {
    await espera(150);
    const produtos = catalogo.map((p): ProdutoDaTabela => {
      const { productId, sku, descricao, unidade, grupo, custo } = p;
      const price = p.catalogPrice ?? p.preco;
      // The margin is a share of the price, not of the cost: price 20 and cost 15 give 25.0.
      const margem = custo === null || !price ? null : ((Number(price) - Number(custo)) * 100) / Number(price);
      return {
        productId,
        sku,
        description: descricao,
        unit: unidade,
        group: grupo,
        cost: custo,
        price,
        marginPercent: margem === null ? null : margem.toFixed(1),
        balance: saldos.get(productId) ?? null,
      };
    });
    return produtosTabelaDemo(produtos, consulta);
  },
});
