import { centavos, deCentavos } from '../../../kit/dinheiro';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { reais, reaisOu } from '../../../kit/visoes';
import type { FluxoDireto, FluxoModelo2 } from './contrato';

/** An amount from the store. Null or absent when it gives none: then "—" shows, also while amounts are hidden. */
export type Valor = string | null | undefined;

const AUSENTE = html`—`;
const OCULTO = html`•••••`;

/** An amount in cents, for drawings and comparisons. */
export const emCentavos = (valor: Valor): number => (valor == null ? 0 : centavos(valor));

/** The sum of some amounts. Null as soon as one of them is unknown: a part must not pass for the whole. */
export const somar = (...valores: readonly Valor[]): string | null => {
  const total = valores.reduce((s, v) => s + (v == null ? Number.NaN : centavos(v)), 0);
  return Number.isNaN(total) ? null : deCentavos(total);
};

/** As the first model writes amounts: R$ 1.234,56. */
export const valorOu = (valor: Valor, ocultar: boolean): Marcacao =>
  valor == null ? AUSENTE : reaisOu(valor, ocultar);

// ---- as the second model writes amounts, with a minus sign of the same width as the digits ----

const semSinal = (valor: string) => reais(valor).replace('-', '');
const menos = (valor: string) => (emCentavos(valor) < 0 ? '−' : '');

/** An amount without "R$": −1.234,56. */
export const simples = (valor: Valor, ocultar: boolean): Marcacao => {
  if (valor == null) return AUSENTE;
  return ocultar ? OCULTO : esc(menos(valor) + semSinal(valor).replace('R$ ', ''));
};

/** An amount with "R$": −R$ 1.234,56. */
export const dinheiro = (valor: Valor, ocultar: boolean): Marcacao => {
  if (valor == null) return AUSENTE;
  return ocultar ? html`R$ ${OCULTO}` : esc(menos(valor) + semSinal(valor));
};

/** An amount without its cents: −1.234. */
export const curto = (valor: Valor, ocultar: boolean): Marcacao => {
  if (valor == null) return AUSENTE;
  return ocultar ? html`•••` : esc(simples(valor, false).slice(0, -3));
};

/** An amount in a sentence, which is never broken over two lines. */
export const inteiro = (valor: Marcacao): Marcacao => html`<span class="inteiro">${valor}</span>`;

// ---- words ----

const SIGLA: Readonly<Record<string, string>> = {
  CASH: 'DIN',
  PIX: 'PIX',
  DEBIT: 'CDE',
  CREDIT: 'CCR',
  STORE_CREDIT: 'CRED',
  FOOD_VOUCHER: 'VA',
  MEAL_VOUCHER: 'VR',
};

/** The short code of a payment form. */
export const siglaApp = ({ forms }: FluxoModelo2, formKey: string): Marcacao => {
  if (formKey === 'OTHER:faturado') return html`FAT`;
  const kind = forms.find(f => f.key === formKey)?.kind ?? formKey;
  return esc((Object.hasOwn(SIGLA, kind) && SIGLA[kind]) || 'OUT');
};

/** Why the store's finance is not in the figures. */
export const naoApurado = ({ finance }: FluxoDireto): Marcacao =>
  finance === 'NO_ACCESS' ? html`sem acesso` : html`fora do filtro`;
