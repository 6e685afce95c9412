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

/** The quote that is being made, with the part of it that outlives a page thrown away in the background. */
export const criarVenda = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>) => {
  const copia = criarRascunho(ctx, 'orcamento', o => {
    const lido = v.safeParse(guardado, o);
    return lido.success ? lido.output : null;
  });
  let venda: RascunhoDoOrcamento | null = null;

  const lerCopia = (): RascunhoDoOrcamento => {
    const lida = copia.ler();
    if (!lida) return vendaVazia();
    const { linhas, enviado, anteriores } = lida;
    const carrinho = new Map(linhas.map((l): [string, LinhaDoOrcamento] => [l.item.presentationId, l]));
    return { ...vendaVazia(), carrinho, enviado: enviado && { ...enviado, resto: null }, anteriores };
  };

  const atual = (): RascunhoDoOrcamento => {
    // Nobody is in yet.
    if (!ctx.casca.pessoa) return vendaVazia();
    venda ??= lerCopia();
    return venda;
  };

  /** After each change of the cart, and before it is sent. */
  const guardar = () => {
    const { carrinho, enviado, anteriores } = atual();
    copia.guardar({
      linhas: [...carrinho.values()],
      enviado: enviado && { em: enviado.em, itens: enviado.itens },
      anteriores,
    });
  };

  return {
    atual,
    guardar,
    /**
     * The next quote, after this one was saved or given up. It may be promised for as long, and who went on
     * while it was being saved is searching for the next customer already.
     */
    comecarOutra: (salvo: string | null = null) => {
      const { validade, anteriores, busca, buscando, resultado } = atual();
      const daBusca = { busca, buscando, resultado, validade };
      venda = { ...vendaVazia(), ...daBusca, anteriores: salvo ? [...anteriores, salvo] : anteriores };
      guardar();
    },
  };
};
export type Venda = ReturnType<typeof criarVenda>;
