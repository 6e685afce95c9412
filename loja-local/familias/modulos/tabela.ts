/*
 * Answers a request with one page of the catalogue as a table that can be searched, filtered and
 * sorted. Filtering and sorting come before the page cut, so the total covers all matches and the
 * order runs on from page to page. Filters and numeric columns are looked up by name in two
 * tables.
 */
import { type Produto, saldo } from '../../dados/produtos.ts';
import { decimalOuNada } from '../../dinheiro.ts';
import type { Loja } from '../../loja.ts';
import { cortarPagina } from '../../paginas.ts';
import { type Chamada, Recusa } from '../../rotas.ts';
import { semAcento } from '../../texto.ts';

const POR_PAGINA = 50;
/**
 * Kept as text because the answer sends it as it stands; the filter turns it into a number.
 */
const MARGEM_MINIMA = '18';

/**
 * A share of the price, not a markup on the cost: price 1000 and cost 800 give 20. A price of null
 * or 0 gives null, which also avoids dividing by zero, while a cost of 0 is valid and gives 100.
 */
const margem = ({ preco, custo }: Produto) => (preco && custo !== null ? ((preco - custo) * 100) / preco : null);

const VALOR: Readonly<Record<string, (p: Produto) => number | null>> = {
  COST: p => p.custo,
  PRICE: p => p.preco,
  MARGIN: margem,
};

const PASSA: Readonly<Record<string, (p: Produto) => boolean>> = {
  NEGATIVE: p => saldo(p) < 0,
  NO_COST: p => p.custo === null,
  // An unknown margin counts as 100 and so is never low. A margin of exactly 18 isn't low either.
  LOW_MARGIN: p => (margem(p) ?? 100) < Number(MARGEM_MINIMA),
};

/** The catalogue as a table. Products that lack the figure by which it is sorted come last in both directions. */
export const criarTabela = ({ nova, catalogo }: Loja) => {
  const escrever = (p: Produto) => ({
    productId: p.productId,
    sku: p.sku,
    description: p.descricao,
    unit: p.unidade,
    group: p.grupo,
    cost: decimalOuNada(p.custo),
    price: decimalOuNada(p.preco),
    marginPercent: margem(p)?.toFixed(1) ?? null,
    balance: String(saldo(p) / 1000),
  });

  return ({ busca }: Chamada) => {
    // An older store doesn't have this route.
    if (!nova) throw new Recusa(403, 'ROUTE_NOT_ALLOWED');
    const grupo = busca.get('group');
    // A filter name without an entry lets every product through.
    const passa = PASSA[busca.get('filter') ?? ''] ?? (() => true);
    const coluna = busca.get('sort') ?? 'DESCRIPTION';
    // Undefined for 'DESCRIPTION' and 'SKU'. The comparison then sees 0 against 0 and goes on to
    // the text.
    const valor = VALOR[coluna];
    const sinal = busca.get('dir') === 'DESC' ? -1 : 1;
    const texto = (p: Produto) => (coluna === 'SKU' ? p.sku : semAcento(p.descricao));
    const comparar = (a: Produto, b: Produto) => {
      const [va, vb] = valor ? [valor(a), valor(b)] : [0, 0];
      // Returns before `sinal` is applied; otherwise a descending sort would bring the missing
      // figures to the top.
      if (va === null || vb === null) return Number(va === null) - Number(vb === null);
      return sinal * (va - vb || (texto(a) < texto(b) ? -1 : 1));
    };
    const achados = catalogo
      .procurar(busca.get('q') ?? '')
      .filter(p => (!grupo || p.grupo === grupo) && passa(p))
      .sort(comparar);
    // `groups` below comes from the whole catalogue, not from the matches, so the choices don't
    // shrink once a group is picked.
    const { items, page, pages } = cortarPagina(achados, busca, POR_PAGINA);
    return {
      items: items.map(escrever),
      total: achados.length,
      page,
      pages,
      groups: [...new Set(catalogo.produtos.map(p => p.grupo))].sort(),
      minimumMarginPercent: MARGEM_MINIMA,
      canStock: true,
    };
  };
};
