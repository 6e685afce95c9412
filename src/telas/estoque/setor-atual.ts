import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { criarRascunho } from '../../kit/rascunho';
import { FalhaDaLoja } from '../../porta/resultado';
import { type Setor, setor } from './contrato';

/** Refusals after which a sector is not offered again: its count is closed, not this person's, or without a product. */
const SETOR_PERDIDO = ['COUNT_NOT_OPEN', 'COUNT_NOT_FOUND', 'NOTHING_COUNTED'];
export const perdeuSetor = (falha: unknown): boolean =>
  falha instanceof FalhaDaLoja && SETOR_PERDIDO.includes(falha.reason ?? '');

const guardado = v.object({
  setor,
  produtos: v.optional(v.array(v.string()), []),
  /** The store was asked to close this count, and has not answered yet. */
  encerrando: v.optional(v.boolean(), false),
});

/**
 * The sector in which this person last read a product. They go on there, also after a logout, without a new choice. If
 * the page ended while the count was being handed in, they choose anew: the list shows what became of it.
 */
export const criarSetorAtual = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>) => {
  const rascunho = criarRascunho(ctx, 'setor', lido => {
    const antes = v.parse(guardado, lido);
    return antes.encerrando ? null : antes;
  });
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
      if (ler()?.setor !== novo) guardar({ setor: novo, produtos: [], encerrando: false });
    },
    /** Notes a product that the store has counted. The sheet that ends the count tells how many there are. */
    contou: ({ id }: Setor, productId: string) => {
      const este = ler();
      if (este?.setor.id === id && !este.produtos.includes(productId))
        guardar({ ...este, produtos: [...este.produtos, productId] });
    },
    produtos: () => ler()?.produtos.length ?? 0,
    /** Notes that this count is being handed in, or that it stays open after all. */
    encerrando: ({ id }: Setor, encerrando: boolean) => {
      const este = ler();
      if (este?.setor.id === id) guardar({ ...este, encerrando });
    },
    /** Forgets a sector whose count is over, so that it is not offered again. */
    largar: ({ id }: Setor) => {
      if (ler()?.setor.id === id) guardar(null);
    },
  };
};
export type SetorAtual = ReturnType<typeof criarSetorAtual>;
