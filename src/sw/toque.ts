import { urlDoChamadoNoPainel } from '../aparelho/suporte';

/** A support ticket opens in the maker's panel, which has its own login. */
export const painelDoAviso = (url: string): string | null =>
  url.startsWith('./#suporte/') ? urlDoChamadoNoPainel(url.slice('./#suporte/'.length)) : null;

/**
 * Whether a window is the app that can open the notice: not the TV page, and not the demo, which knows no such request.
 * On a paired device a window that was opened with only `demo=1` shows the real app, or, if it was opened before the
 * pairing, gives way to it at the tap (`principal.ts`).
 */
export const abreAvisos = (janela: string, escopo: string): boolean => {
  if (!janela.startsWith(escopo) || janela.startsWith(`${escopo}tv/`)) return false;
  const { search, searchParams } = new URL(janela);
  return searchParams.get('demo') !== '1' || search === '?demo=1';
};
