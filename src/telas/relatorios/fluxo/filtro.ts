import type { FluxoDeCaixa } from './contrato';

/**
 * The registers and cashiers that a report covers. An empty list means all in a question, none in the filter's sheet.
 */
export type Escolha = Readonly<Record<'caixas' | 'operadores', readonly string[]>>;

/** All registers and cashiers that the answer lists. Another period may have others. */
export const listados = ({ stations, operators }: FluxoDeCaixa): Escolha => ({
  caixas: stations.map(c => c.stationId),
  operadores: operators.map(o => o.userId),
});

export const alternar = (ids: readonly string[], id: string): string[] =>
  ids.includes(id) ? ids.filter(i => i !== id) : [...ids, id];

export const marcados = (todos: readonly string[], marcas: readonly string[]): string[] =>
  todos.filter(id => marcas.includes(id));

/** The ticks in the form of a question: an empty list when all are ticked, null when none is. */
export const paraPerguntar = (todos: readonly string[], marcas: readonly string[]): string[] | null => {
  const ficam = marcados(todos, marcas);
  if (ficam.length === todos.length) return [];
  return ficam.length ? ficam : null;
};
