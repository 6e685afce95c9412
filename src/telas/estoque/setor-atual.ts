import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { criarRascunho } from '../../kit/rascunho';
import { type Setor, setor } from './contrato';

const guardado = v.object({ setor, produtos: v.optional(v.array(v.string()), []) });

/** The sector in which this person last read a product: also after a logout they go on there, without choosing it again. */
export const criarSetorAtual = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>) => {
  const rascunho = criarRascunho(ctx, 'setor', lido => v.parse(guardado, lido));
  let atual: v.InferOutput<typeof guardado> | null = null;
  const ler = () => {
    atual ??= rascunho.ler();
    return atual;
  };
  const guardar = (novo: typeof atual) => {
    atual = novo;
    rascunho.guardar(novo);
  };
  return {
    ler: (): Setor | null => ler()?.setor ?? null,
    mudar: (novo: Setor) => {
      if (ler()?.setor !== novo) guardar({ setor: novo, produtos: [] });
    },
    /** The store has taken a piece of this product. */
    contou: ({ id }: Setor, productId: string) => {
      const este = ler();
      if (este?.setor.id === id && !este.produtos.includes(productId))
        guardar({ ...este, produtos: [...este.produtos, productId] });
    },
    produtos: () => ler()?.produtos.length ?? 0,
    /** It leads nowhere any more: it is not offered again. */
    largar: ({ id }: Setor) => {
      if (ler()?.setor.id === id) guardar(null);
    },
  };
};
export type SetorAtual = ReturnType<typeof criarSetorAtual>;
