interface ComId {
  requestId: string;
}

/** Another order counts as a change: the list on screen would no longer be the store's. */
export const mudouALista = (antes: readonly ComId[], agora: readonly ComId[]): boolean =>
  antes.length !== agora.length || agora.some((p, i) => p.requestId !== antes[i]?.requestId);
