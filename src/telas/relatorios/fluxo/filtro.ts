import type { FluxoDeCaixa } from './contrato';

/** The tills and the people that a report covers: in a question none means all, in the filter's sheet each has its tick. */
export type Escolha = Readonly<Record<'caixas' | 'operadores', readonly string[]>>;

/** All that the answer lists. After another period these may be others. */
export const listados = ({ stations, operators }: FluxoDeCaixa): Escolha => ({
  caixas: stations.map(c => c.stationId),
  operadores: operators.map(o => o.userId),
});

export const alternar = (ids: readonly string[], id: string): string[] =>
  ids.includes(id) ? ids.filter(i => i !== id) : [...ids, id];

export const marcados = (todos: readonly string[], marcas: readonly string[]): string[] =>
  todos.filter(id => marcas.includes(id));

/** The ticks as a question has them; null when nothing would be left to ask for. */
export const paraPerguntar = (todos: readonly string[], marcas: readonly string[]): string[] | null => {
  const ficam = marcados(todos, marcas);
  if (ficam.length === todos.length) return [];
  return ficam.length ? ficam : null;
};
