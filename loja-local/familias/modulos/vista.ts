import { decimalOuNada } from '../../dinheiro.ts';

// What a module's answer is made of.

export interface Registro {
  id?: string;
  title: string;
  subtitle?: string;
  badge?: string;
  value?: string | null;
  money?: boolean;
}

export const medida = (label: string, value: string) => ({ label, value, money: false });
export const emReais = (centavos: number | null) => ({ value: decimalOuNada(centavos), money: true });
export const dinheiro = (label: string, centavos: number | null) => ({ label, ...emReais(centavos) });

/** One page of a list, as long as `porPagina`. */
export const pagina = (title: string, itens: readonly Registro[], porPagina: number, busca: URLSearchParams) => {
  const pages = Math.max(1, Math.ceil(itens.length / porPagina));
  const page = Math.min(pages, Math.max(1, Number(busca.get('page')) || 1));
  return {
    title,
    total: itens.length,
    items: itens.slice((page - 1) * porPagina, page * porPagina),
    more: page < pages,
    ...(pages > 1 && { paging: { page, pages } }),
  };
};
