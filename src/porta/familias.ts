import { umaVez } from '../kit/uma-vez';
import type { Familias } from './contrato';
import type { Nuvem } from './nuvem';

/** A line a feature: its operations at the store. */
export const familiasNuvem = (nuvem: Nuvem): Familias => ({
  estoque: umaVez(async () => (await import('../telas/estoque/porta')).estoqueNuvem(nuvem)),
  contasPagar: umaVez(async () => (await import('../telas/contas/porta')).contasNuvem(nuvem)),
  modulos: umaVez(async () => (await import('../telas/modulos/porta')).modulosNuvem(nuvem)),
});
