import type { ContextoDoControle } from '../../casca/contrato';

/** Whether the person may see the registers' requests. The store refuses them to all others, so it is not asked. */
export const podeAprovar = ({ casca, ligada }: Pick<ContextoDoControle, 'casca' | 'ligada'>): boolean =>
  !!casca.pessoa?.modulos.includes('APROVAR') && ligada('aprovar');

interface ComId {
  requestId: string;
}

/** Whether the list has other requests than before, or the same ones in another order. */
export const mudouALista = (antes: readonly ComId[], agora: readonly ComId[]): boolean =>
  antes.length !== agora.length || agora.some((p, i) => p.requestId !== antes[i]?.requestId);
