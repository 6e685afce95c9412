/*
 * Searches the catalogue and turns products into rows, and builds the page of one product with its
 * balances by location, its packagings and the data for changing stock or price. One row function
 * feeds both the list and the page, and the factory's flag switches the figure it shows. Balances
 * are held in thousandths of a unit and become text on the way out.
 */
import { ehLocal, escopoDe, LOCAIS, type Produto, saldo } from '../../dados/produtos.ts';
import type { Loja } from '../../loja.ts';
import type { Pessoa } from '../../pessoas.ts';
import { permissaoDe } from '../../pessoas.ts';
import { emReais, medida, pagina, type Registro } from './vista.ts';

/** Long on purpose: the app must cope with whatever a store sends at once. */
const POR_PAGINA = 300;

/**
 * Keyed by plain string, so a balance under a location that `LOCAIS` doesn't list can still be
 * looked up and then falls back to its own key.
 */
const NOMES_DOS_LOCAIS = new Map<string, string>(Object.entries(LOCAIS));

/**
 * 1500 gives '1.5' and 2000 gives '2'. The decimal point stays for values the app reads; the
 * subtitle in `linha` swaps it for a comma.
 */
const unidades = (milesimos: number) => String(milesimos / 1000);
const negativo = (milesimos: number) => (milesimos < 0 ? 'Negativo' : '');

/** What the app needs to offer a stock adjustment. Locations that have the product come first. */
const ajusteOferecido = (p: Produto, pessoa: Pessoa) => {
  // `in` asks whether the product has an entry for the location, not whether the balance is above
  // zero, so an entry of 0 still comes first. The sort is stable, so ties keep the order of
  // `LOCAIS`.
  const locais = Object.keys(LOCAIS)
    .filter(ehLocal)
    .toSorted((a, b) => Number(b in p.saldos) - Number(a in p.saldos));
  return {
    productId: p.productId,
    descricao: p.descricao,
    unidade: p.unidade,
    fracionado: p.fracionado,
    permissao: permissaoDe(pessoa),
    areas: locais.map(local => ({
      stockLocationId: local,
      nome: LOCAIS[local],
      saldo: unidades(p.saldos[local] ?? 0),
      scope: escopoDe(local),
    })),
  };
};

/** The module screens of products, with their prices, and of stock (`comoEstoque`), with balances. */
export const criarMercadorias = ({ nome, catalogo }: Loja, comoEstoque: boolean) => {
  const title = comoEstoque ? 'Estoque' : 'Produtos';
  const linha = (p: Produto): Registro => ({
    id: p.productId,
    title: p.descricao,
    subtitle: `${p.sku} · ${p.unidade} · saldo ${unidades(saldo(p)).replace('.', ',')}`,
    badge: negativo(saldo(p)),
    ...(comoEstoque ? { value: unidades(saldo(p)) } : emReais(p.noCaixa)),
  });

  return {
    lista: (busca: URLSearchParams, _: string, pessoa: Pessoa) => {
      const achados = catalogo.procurar(busca.get('q') ?? '');
      // Taken from the whole search result before the filter applies, so the two counts don't
      // change when the reader picks a filter.
      const negativos = achados.filter(p => saldo(p) < 0);
      const filtro = busca.get('filter');
      const ficam = filtro === 'NEGATIVE' ? negativos : filtro === 'LOW' ? [] : achados;
      const contas = [
        medida('Produtos na busca', String(achados.length)),
        medida('Com saldo negativo', String(negativos.length)),
      ];
      // Only the stock list shows the counts, and only the product list offers the price edit.
      return {
        title,
        subtitle: nome,
        ...(comoEstoque && { metrics: contas }),
        sections: [pagina('Produtos encontrados', ficam.map(linha), POR_PAGINA, busca)],
        ...(!comoEstoque && { productEdit: { permissao: permissaoDe(pessoa) } }),
      };
    },

    ficha: (id: string, pessoa: Pessoa) => {
      const p = catalogo.doId(id);
      // Lists just the locations that have an entry, unlike `ajusteOferecido`, which offers every
      // known location and fills in 0.
      const locais = Object.entries(p.saldos).map(([local, daqui]) => {
        return { title: NOMES_DOS_LOCAIS.get(local) ?? local, value: unidades(daqui), badge: negativo(daqui) };
      });
      // A packaging's own price wins. Otherwise it is the unit price times the factor: 450 for one
      // unit and a factor of 12 give 5400. If the product has no price either, the result is null,
      // not zero.
      const embalagens = p.embalagens.map(e => ({
        title: e.nome,
        subtitle: e.codigo ?? 'sem código',
        ...emReais(e.preco ?? (p.noCaixa === null ? null : p.noCaixa * e.fator)),
      }));
      // Both screens share this page; just the title and the figure in the product's row differ.
      // The note appears while the product is in `etiquetas`.
      return {
        title,
        subtitle: p.grupo,
        sections: [
          { title: 'Produto', items: [linha(p)] },
          { title: 'Saldo por local', items: locais },
          {
            title: 'Códigos e embalagens',
            items: [{ title: p.codigo, subtitle: p.unidade, ...emReais(p.noCaixa) }, ...embalagens],
          },
        ],
        notes: catalogo.etiquetas.has(p) ? ['O preço novo espera a troca da etiqueta.'] : [],
        stockAdjust: ajusteOferecido(p, pessoa),
        productEdit: { permissao: permissaoDe(pessoa) },
      };
    },
  };
};
