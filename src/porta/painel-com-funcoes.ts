/*
 * Cuts a full panel down to what a profile may see. `visaoInicio` says which figures stay; the
 * others become null, and the cash withdrawals go through `sangriaNoModo`. A profile without
 * restrictions gets the same panel object back.
 */
import { centavos } from '../kit/dinheiro';
import type { CaixaComSangria, PainelDoDia, Sangria } from './contrato';
import { type FuncoesDoApp, inicioRestrito, type ModoDaSangria, SANGRIA_FAZER_PCT, visaoInicio } from './funcoes';

const pctDoLimite = ({ limite, dinheiro }: Sangria): number | null => {
  if (!limite || !dinheiro) return null;
  // Rounded down, so that the limit does not show as reached too early: 1999 cents of 2000 give
  // 99, not 100.
  const pct = Math.floor((centavos(dinheiro) * 100) / centavos(limite));
  // With a limit of zero `pct` is infinite where there is cash, and NaN where there is none.
  return Number.isNaN(pct) ? 0 : Math.min(999, Math.max(0, pct));
};

const sangriaNoModo = ({ estado, sangria }: CaixaComSangria, modo: ModoDaSangria) => {
  if (!sangria || modo === 'NAO') return {};
  if (modo === 'VALORES') return { sangria };
  // In the remaining mode amounts never go out, only a percentage, and only for an open register.
  // From `SANGRIA_FAZER_PCT` up a `sangria` without amounts goes with it.
  const sangriaPct = estado === 'ABERTO' ? pctDoLimite(sangria) : null;
  if (sangriaPct === null) return {};
  return sangriaPct < SANGRIA_FAZER_PCT
    ? { sangriaPct }
    : { sangriaPct, sangria: { limite: null, dinheiro: null, pct: sangriaPct } };
};

/** For the demo: the panel as a store would send it to this profile. */
export const painelComFuncoes = (painel: PainelDoDia, funcoes: FuncoesDoApp | undefined): PainelDoDia => {
  const perfil = funcoes && { funcoes };
  if (!inicioRestrito(perfil)) return painel;
  const v = visaoInicio(perfil);
  // `sangria` and `sangriaPct` are taken off first, so that the spread cannot carry them past the
  // mode.
  const caixas = painel.caixas.map(({ sangria, sangriaPct: _, ...caixa }) => ({
    ...caixa,
    ...sangriaNoModo({ ...caixa, ...(sangria && { sangria }) }, v.sangria),
    total: v.valores ? caixa.total : null,
    vendas: v.qtdVendas ? caixa.vendas : null,
  }));
  const visivel = {
    ...painel,
    vendasHoje: v.valores ? painel.vendasHoje : null,
    ticketMedio: v.valores ? painel.ticketMedio : null,
    numeroVendas: v.qtdVendas ? painel.numeroVendas : null,
  };
  if (v.caixas) return { ...visivel, caixas };
  // Without the right to see registers, their withdrawals still go out as a list of their own. A
  // percentage of 0 counts too, hence the comparison with undefined.
  const sangrias = caixas
    .filter(c => c.sangria || c.sangriaPct !== undefined)
    .map(({ cashSessionId, numero, estado, sangria, sangriaPct }) => ({
      cashSessionId,
      numero,
      estado,
      ...(sangria && { sangria }),
      ...(sangriaPct !== undefined && { sangriaPct }),
    }));
  return { ...visivel, caixas: [], ...(sangrias.length && { sangrias }) };
};
