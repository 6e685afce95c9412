import type { TelaDeDentro } from '../../casca/contrato';
import type { Modulo } from '../../porta/contrato';
import type { Filtro, ModuloDeLeitura, PerguntaAoModulo, VistaDoModulo } from './contrato';

/** The names that these modules have in the person's rights. */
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
  /** The filter chosen on the screen. A search for a code may go without it, as it could hide the product. */
  filtro: Filtro;
  /** The text in the search field. A code is taken out at once: a barcode reader types the next one there. */
  busca: string;
  /** The last answer. It stays until a newer one arrives, so it may belong to an earlier question. */
  view: VistaDoModulo | null;
  /** All lists by their question: back from a record, the list shows at once. */
  readonly listas: Map<string, VistaDoModulo>;
  /** Answers about single records, dropped once a write may have changed them. */
  readonly registros: Map<string, VistaDoModulo>;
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
