import { decimalOuNada } from '../../dinheiro.ts';
import { cortarPagina } from '../../paginas.ts';

// The parts of which the answers for module screens are made.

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
  const { items, page, pages } = cortarPagina(itens, busca, porPagina);
  return {
    title,
    total: itens.length,
    items,
    more: page < pages,
    ...(pages > 1 && { paging: { page, pages } }),
  };
};
