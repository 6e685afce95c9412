import type { Loja } from '../../loja.ts';
import type { Chamada } from '../../rotas.ts';
import { apurar } from './caixas.ts';
import { direto } from './direto.ts';
import { escada } from './escada.ts';
import { financeiroDe } from './financeiro.ts';

/** The cash flow report. Each company uses one of two models; here the stores differ, so that both can be seen. */
export const criarFluxo =
  (loja: Loja) =>
  ({ busca, pessoa }: Chamada) => {
    const apuracao = apurar(loja, busca);
    if (loja.semente % 2 === 0) return escada(apuracao);
    return direto(apuracao, financeiroDe(loja, pessoa, apuracao.periodo), busca.get('mode') === 'DETAIL');
  };
