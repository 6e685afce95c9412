import type { ContextoDoControle } from '../../casca/contrato';

/** The store refuses the registers' requests to everybody else: each question would be in vain. */
export const podeAprovar = ({ casca, ligada }: Pick<ContextoDoControle, 'casca' | 'ligada'>): boolean =>
  !!casca.pessoa?.modulos.includes('APROVAR') && ligada('aprovar');

interface ComId {
  requestId: string;
}

/** Another order counts as a change: the list on screen would no longer be the store's. */
export const mudouALista = (antes: readonly ComId[], agora: readonly ComId[]): boolean =>
  antes.length !== agora.length || agora.some((p, i) => p.requestId !== antes[i]?.requestId);
