import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { criarRascunho } from '../../kit/rascunho';
import { type Setor, setor } from './contrato';

const guardado = v.object({ setor });

/** The sector in which this person last read a product: also after a logout they go on there, without choosing it again. */
export const criarSetorAtual = (ctx: Pick<ContextoDoControle, 'estado' | 'opcoes'>) => {
  const rascunho = criarRascunho(ctx, 'setor', lido => v.parse(guardado, lido));
  let atual: Setor | null | undefined;
  const mudar = (novo: Setor | null) => {
    atual = novo;
    rascunho.guardar(novo && { setor: novo });
  };
  return {
    ler: (): Setor | null => {
      atual ??= rascunho.ler()?.setor ?? null;
      return atual;
    },
    mudar,
    /** The store has closed it or given it away: it is not offered again. */
    largar: ({ id }: Setor) => {
      if (atual?.id === id) mudar(null);
    },
  };
};
