import type { TelaDeDentro } from '../../casca/contrato';
import type { Modulo } from '../../porta/contrato';
import type { Filtro, ModuloDeLeitura, PerguntaAoModulo, VistaDoModulo } from './contrato';

/** What the person's modules call them. */
export const CODIGO_DO_MODULO = {
  sales: 'PDV',
  finance: 'FINANCEIRO',
  customers: 'CLIENTES',
  products: 'PRODUTOS',
  stock: 'ESTOQUE',
} as const satisfies Record<ModuloDeLeitura, Modulo>;

export interface ConsultaDoModulo {
  readonly module: ModuloDeLeitura;
  query: PerguntaAoModulo;
  /** The chosen one. What is asked may go without it, for a code that it hides. */
  filtro: Filtro;
  /** What the search field shows. A code leaves it at once: a collector goes on typing. */
  busca: string;
  /** The last answer. While another is on its way, and when none comes, it is older than the question. */
  view: VistaDoModulo | null;
  /** All that came, by its question: back from a record, the list is there at once. */
  readonly vistas: Map<string, VistaDoModulo>;
  ocupada: 'consultando' | 'lendo' | null;
  error: string | null;
  /** The code last searched for, when the store has none like it. */
  naoAchado: string | null;
}

export interface TelaDoModulo {
  t: 'modulo';
  m: ConsultaDoModulo;
  /** The table that this product's sheet was opened from. */
  volta?: Extract<TelaDeDentro, { t: 'produtos' }>;
}
