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

/** It outlives the screen: whoever comes back from pricing goes on where they were. */
export interface EstadoDasCompras extends Consulta {
  periodo: PeriodoDasCompras;
  filtro: FiltroDasCompras;
  busca: string;
  ordem: Ordem<ColunaDasCompras>;
  /** The last answer, with what it answers; null until one comes. */
  lista: (ListaDeCompras & { de: ConsultaDeCompras }) | null;
  /** The chosen invoice's id. */
  sel: string | null;
  /** The last one that came with its items. */
  nota: NotaParaPrecificar | null;
  /** Why the chosen one did not. */
  erroNota: string | null;
}
