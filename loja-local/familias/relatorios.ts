/*
 * Ties four GET paths to handlers that are built once from the same store, each wrapped by
 * comFuncao inside comModulo with its keys.
 */
import type { Loja } from '../loja.ts';
import { comFuncao, comModulo, type Rotas } from '../rotas.ts';
import { criarFluxo } from './relatorios/fluxo.ts';
import { criarKardex } from './relatorios/kardex.ts';
import { criarResumo } from './relatorios/resumo.ts';

/** The reports: cash flow, summary of a period, and the stock statement. */
export const criarRelatorios = (loja: Loja) => {
  // Built once for both kardex routes, so the list and the single statement count from the same
  // opening moment and the same set of starting products.
  const kardex = criarKardex(loja);
  const rotas: Rotas = {
    'GET /v1/reports/cash-flow': comModulo('RELATORIOS', comFuncao('rel.fluxoCaixa', criarFluxo(loja))),
    'GET /v1/reports/period-summary': comModulo('RELATORIOS', comFuncao('rel.resumo', criarResumo(loja))),
    'GET /v1/reports/kardex': comModulo('RELATORIOS', comFuncao('mais.kardex', kardex.lista)),
    'GET /v1/reports/kardex/:id': comModulo(
      'RELATORIOS',
      comFuncao('mais.kardex', (c, productId = '') => kardex.produto(c, productId)),
    ),
  };
  return { rotas };
};
