import type { Aba, EstadoDoControle, TelaDeDentro } from './contrato';

/** Where a notice or a request leads: whatever was open gives way to it. The caller draws. */
export const irPara = (estado: EstadoDoControle, aba: Aba, sub: TelaDeDentro | null = null) => {
  estado.aba = aba;
  estado.sub = sub;
  estado.folha = null;
  estado.toast = null;
};
