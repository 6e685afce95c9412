import * as v from 'valibot';
import { mudancasNosClientes } from '../../porta/cliente';
import { lista, numeroOuNada, seVier, sim, texto, textoOuNada } from '../../porta/esquemas';
import { mudancasOferecidas } from '../../porta/produto';

export type ModuloDeLeitura = 'sales' | 'finance' | 'customers' | 'products' | 'stock';

const FILTROS = ['ALL', 'NEGATIVE', 'LOW', 'RECEIVABLE', 'PAYABLE'] as const;
export type Filtro = (typeof FILTROS)[number];
const PERIODOS = [1, 7, 30] as const;
export type Periodo = (typeof PERIODOS)[number];

export const lerFiltro = (texto: string | undefined) => FILTROS.find(f => f === texto);
export const lerPeriodo = (texto: string | undefined) => PERIODOS.find(p => String(p) === texto);

export interface PerguntaAoModulo {
  days?: Periodo;
  q?: string;
  filter?: Filtro;
  /** The page of the list; the first one when absent. */
  page?: number;
  /** The id of one record, which is then asked for in place of the list. */
  id?: string;
}

const registro = v.object({
  /** The id by which the record opens a sheet of its own; absent where it has none. */
  id: seVier(v.string()),
  title: v.string(),
  subtitle: texto,
  badge: texto,
  /** Decimal text with a point. Absent when the record has no value; null when its value is not known. */
  value: seVier(textoOuNada),
  /** The value is an amount, not a count. */
  money: sim,
});
export type RegistroDoModulo = v.InferOutput<typeof registro>;

const secao = v.object({
  title: v.string(),
  /** How many records the section has in all. */
  total: numeroOuNada,
  items: lista(registro),
  /** The filter that shows all of the section. */
  expand: seVier(v.picklist(FILTROS)),
  /** The store sent only a part of the section's records. */
  more: sim,
  paging: seVier(v.object({ page: v.number(), pages: v.number() })),
});
export type SecaoDoModulo = v.InferOutput<typeof secao>;

const medida = v.object({ label: v.string(), value: textoOuNada, money: sim });
export type MedidaDoModulo = v.InferOutput<typeof medida>;

export const vistaDoModulo = v.object({
  title: texto,
  subtitle: texto,
  updatedAt: textoOuNada,
  metrics: v.fallback(lista(medida), []),
  sections: lista(secao),
  notes: v.fallback(lista(v.string()), []),
  ...mudancasOferecidas,
  ...mudancasNosClientes,
});
/** What the store says about one of its areas, or about one record there. */
export type VistaDoModulo = v.InferOutput<typeof vistaDoModulo>;

export interface PortaDosModulos {
  consultarModulo(modulo: ModuloDeLeitura, pergunta: PerguntaAoModulo, sinal?: AbortSignal): Promise<VistaDoModulo>;
}
