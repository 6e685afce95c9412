import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { criarRascunho } from '../../kit/rascunho';
import { lista } from '../../porta/esquemas';
import { quantidadeValida } from './carrinho';
import { itemParaVender } from './contrato';
import type { LinhaDoOrcamento, RascunhoDoOrcamento } from './estado';

export const vendaVazia = (): RascunhoDoOrcamento => ({
  busca: '',
  buscando: false,
  resultado: null,
  carrinho: new Map(),
  validade: null,
  cliente: { nome: '', telefone: '' },
  obs: '',
  erro: null,
  enviando: false,
  lendo: false,
  enviado: null,
  anteriores: [],
});

const guardado = v.object({
  linhas: lista(
    v.object({
      item: itemParaVender,
      quantidade: v.pipe(
        v.string(),
        v.check(q => quantidadeValida(q, true) !== null),
      ),
    }),
  ),
  enviado: v.nullable(
    v.object({
      em: v.number(),
      itens: v.array(v.object({ productId: v.string(), presentationId: v.string(), quantidade: v.string() })),
    }),
  ),
  anteriores: lista(v.string()),
});

/**
 * The quote that is being made. If the phone throws the page away in the background, the next page has the cart again,
 * but not the customer.
 */
export const criarVenda = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>) => {
  const copia = criarRascunho(ctx, 'orcamento', o => {
    const lido = v.safeParse(guardado, o);
    return lido.success ? lido.output : null;
  });

  const lerCopia = (): RascunhoDoOrcamento => {
    const lida = copia.ler();
    if (!lida) return vendaVazia();
    const { linhas, enviado, anteriores } = lida;
    const carrinho = new Map(linhas.map((l): [string, LinhaDoOrcamento] => [l.item.presentationId, l]));
    return { ...vendaVazia(), carrinho, enviado: enviado && { ...enviado, resto: null }, anteriores };
  };
  let venda = lerCopia();

  /** To be called after each change of the cart, and before the quote is sent. */
  const guardar = () => {
    const { carrinho, enviado, anteriores } = venda;
    copia.guardar({
      linhas: [...carrinho.values()],
      enviado: enviado && { em: enviado.em, itens: enviado.itens },
      anteriores,
    });
  };

  return {
    atual: () => venda,
    guardar,
    /**
     * Begins the next quote, after this one was saved (`salvo` is its id) or given up. The validity stays, for it is
     * the same today, and so does the search: the person may already be looking for the next customer's products.
     */
    comecarOutra: (salvo: string | null = null) => {
      const { validade, anteriores, busca, buscando, resultado } = venda;
      const daBusca = { busca, buscando, resultado, validade };
      venda = { ...vendaVazia(), ...daBusca, anteriores: salvo ? [...anteriores, salvo] : anteriores };
      guardar();
    },
  };
};
export type Venda = ReturnType<typeof criarVenda>;
