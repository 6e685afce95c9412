import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { criarRascunho } from '../../kit/rascunho';
import { type Setor, setor } from './contrato';

const guardado = v.object({ setor, produtos: v.optional(v.array(v.string()), []) });

/** The sector in which this person last read a product. They go on there, also after a logout, without a new choice. */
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
    /** Notes a product that the store has counted. The sheet that ends the count tells how many there are. */
    contou: ({ id }: Setor, productId: string) => {
      const este = ler();
      if (este?.setor.id === id && !este.produtos.includes(productId))
        guardar({ ...este, produtos: [...este.produtos, productId] });
    },
    produtos: () => ler()?.produtos.length ?? 0,
    /** Forgets a sector whose count is over, so that it is not offered again. */
    largar: ({ id }: Setor) => {
      if (ler()?.setor.id === id) guardar(null);
    },
  };
};
export type SetorAtual = ReturnType<typeof criarSetorAtual>;
