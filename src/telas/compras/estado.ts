import type { Ordem } from '../../kit/planilha';
import type { Consulta } from '../../porta/consulta';
import type { NotaParaPrecificar } from '../precificar/contrato';
import type { ConsultaDeCompras, ListaDeCompras } from './contrato';

export interface TelaDasCompras {
  t: 'compras';
}

export type PeriodoDasCompras = '7' | '30' | 'MES';
export type FiltroDasCompras = 'TODAS' | 'REVISAR' | 'ENTRADA';
export type ColunaDasCompras = 'DATA' | 'FORNECEDOR' | 'TOTAL';

/** The state of the list. It is kept when the screen closes: back from pricing, the person goes on where they were. */
export interface EstadoDasCompras extends Consulta {
  periodo: PeriodoDasCompras;
  filtro: FiltroDasCompras;
  busca: string;
  ordem: Ordem<ColunaDasCompras>;
  /** The last list that arrived, and the question that it answers; null before the first one. */
  lista: (ListaDeCompras & { de: ConsultaDeCompras }) | null;
  /** The chosen invoice's id. */
  sel: string | null;
  /** The last invoice that arrived with its items. Another one may be chosen by now. */
  nota: NotaParaPrecificar | null;
  /** Why the items of the chosen invoice did not arrive. */
  erroNota: string | null;
}
