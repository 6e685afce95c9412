import type { FolhaDoFluxo, TelaDoFluxo } from './fluxo/estado';
import type { TelaDoKardex } from './kardex/estado';
import type { FolhaDosPedidos, TelaDosPedidos } from './pedidos/estado';
import type { FolhaDoResumo, TelaDoResumo } from './resumo/estado';

export type TelaDosRelatorios = TelaDosPedidos | TelaDoFluxo | TelaDoKardex | TelaDoResumo;
export type FolhaDosRelatorios =
  /** The sheets of the reports. `relatorios` is the one that asks "Qual relatório?". */
  { t: 'relatorios' } | FolhaDosPedidos | FolhaDoFluxo | FolhaDoResumo;
