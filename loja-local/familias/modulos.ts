/*
 * Builds the GET routes behind the app's module screens and puts each of them behind a module
 * check and a function check. The factories all receive the same store, and `ler` turns a view
 * that returns a plain object into a route handler. The product table goes without `ler` and
 * answers in its own shape.
 */
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { comFuncao, comModulo, type Rotas } from '../rotas.ts';
import { criarClientela } from './modulos/clientes.ts';
import { criarFinanceiro } from './modulos/financeiro.ts';
import { criarMercadorias } from './modulos/produtos.ts';
import { criarTabela } from './modulos/tabela.ts';
import { criarVendas } from './modulos/vendas.ts';

/** The module screens of the app, which only show: sales, finance, customers, products and stock. */
export const criarModulos = (loja: Loja) => {
  const vendas = criarVendas(loja);
  const clientela = criarClientela(loja);
  // One factory serves both screens; the flag decides whether a row shows a price or a balance.
  const produtos = criarMercadorias(loja, false);
  const estoque = criarMercadorias(loja, true);

  const ler = (
    modulo: string,
    funcao: string,
    vista: (busca: URLSearchParams, id: string, pessoa: Pessoa) => object,
  ) => {
    // The list routes have no `:id`, hence the default.
    const responder = comFuncao(funcao, ({ busca, pessoa }, id = '') => {
      // The order of the spread matters: a view's own metrics or notes replace the empty ones,
      // while `updatedAt` comes last and can't be replaced by a view.
      return { metrics: [], notes: [], ...vista(busca, id, pessoa), updatedAt: loja.agora().toISOString() };
    });
    return comModulo(modulo, responder);
  };
  // The product and stock `lista` functions take their arguments in the order `ler` passes them,
  // so they go in directly. Each `ficha` starts with the id and needs a small adapter.
  const rotas: Rotas = {
    'GET /v1/app/products/table': comModulo('PRODUTOS', comFuncao('mais.produtos', criarTabela(loja))),
    'GET /v1/app/modules/sales': ler('VENDAS', 'mais.vendas', vendas.lista),
    'GET /v1/app/modules/sales/:id': ler('VENDAS', 'mais.vendas', (_, id) => vendas.ficha(id)),
    'GET /v1/app/modules/finance': ler('FINANCEIRO', 'mais.financeiro', criarFinanceiro(loja)),
    'GET /v1/app/modules/customers': ler('CLIENTES', 'mais.clientes', (busca, _, pessoa) =>
      clientela.lista(busca, pessoa),
    ),
    'GET /v1/app/modules/customers/:id': ler('CLIENTES', 'mais.clientes', (_, id, pessoa) =>
      clientela.ficha(id, pessoa),
    ),
    'GET /v1/app/modules/products': ler('PRODUTOS', 'mais.produtos', produtos.lista),
    'GET /v1/app/modules/products/:id': ler('PRODUTOS', 'mais.produtos', (_, id, pessoa) => produtos.ficha(id, pessoa)),
    'GET /v1/app/modules/stock': ler('ESTOQUE', 'mais.estoque', estoque.lista),
    'GET /v1/app/modules/stock/:id': ler('ESTOQUE', 'mais.estoque', (_, id, pessoa) => estoque.ficha(id, pessoa)),
  };
  return { rotas };
};
