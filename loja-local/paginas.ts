/** The page of a list that is asked for, or the nearest one that there is. */
export const cortarPagina = <T>(itens: readonly T[], busca: URLSearchParams, porPagina: number) => {
  const pages = Math.max(1, Math.ceil(itens.length / porPagina));
  const page = Math.min(pages, Math.max(1, Number(busca.get('page')) || 1));
  return { items: itens.slice((page - 1) * porPagina, page * porPagina), page, pages };
};
