/*
 * Holds the wording of the promotion screens and turns cents and percentages into display text.
 * The tables are Records over the contract's types, so a rule, place or situation added there does
 * not compile until it has its text here. The formatters build on each other, `plano` on `rs` and
 * the percentages on `pcN`, which keeps the dash for null and the real minus sign the same
 * throughout.
 */
import { deCentavos } from '../../kit/dinheiro';
import { html, type Marcacao } from '../../kit/marcacao';
import { comVirgula } from '../../kit/quantidade';
import { reais } from '../../kit/visoes';
import type { OndeVale, SituacaoDaPromocao, TipoDeRegra } from './contrato';

/**
 * `rotulo` is plain text because the validity step joins it with the typed value and escapes the
 * result; `dica` is markup and goes in as it stands.
 */
interface TextosDaRegra {
  rotulo: string;
  campo: string;
  dica: Marcacao;
}

/** The rules of a discount, in the order in which they are offered. */
export const REGRAS: Readonly<Record<TipoDeRegra, TextosDaRegra>> = {
  PERCENTUAL: {
    rotulo: '% de desconto',
    campo: 'Desconto %',
    dica: html`Ex.: 10 → R$ 16,90 sai por R$ 15,21. Começa em 0; − e + mudam 1 ponto`,
  },
  VALOR_MENOS: {
    rotulo: 'R$ a menos',
    campo: 'Quanto a menos (R$)',
    dica: html`Ex.: 1,00 → R$ 16,90 sai por R$ 15,90. − e + mudam R$ 0,10 (segurando, R$ 1,00)`,
  },
  PRECO_FINAL: {
    rotulo: 'Preço final',
    campo: 'Preço da promoção (R$)',
    dica: html`Ex.: 14,99 → cada produto sai por R$ 14,99`,
  },
  MARGEM_MINIMA: {
    rotulo: 'Margem mínima',
    campo: 'Margem mínima %',
    dica: html`Ex.: 20 → custo R$ 12,00 sai por R$ 15,00 (20% sobre a venda, a conta da ficha). Começa na margem de agora; − e + mudam 1 ponto`,
  },
};

/**
 * The keys are also the list of accepted values: `ehOnde` lets a tap through only if its argument
 * is a key here. Their order is the order of the buttons.
 */
export const ONDE: Readonly<Record<OndeVale, Marcacao>> = {
  CAIXAS: html`Caixas`,
  TOTENS: html`Totens`,
  AMBOS: html`Caixas e totens`,
};

/** `cor` colours the badge and the line of days; without it they are green. */
export const SITUACAO: Readonly<Record<SituacaoDaPromocao, { rotulo: string; cor?: Marcacao }>> = {
  AGENDADA: { rotulo: 'Agendada', cor: html`azul` },
  ATIVA: { rotulo: 'Ativa' },
  VENCIDA: { rotulo: 'Vencida', cor: html`ambar` },
  ENCERRADA: { rotulo: 'Encerrada', cor: html`cinza` },
};

export const LEMBRETE_ESTOQUE_TV = html`Esta loja não confere estoque. Acabou? Toque em Esgotou.`;
export const ABAIXO_SEM_DIREITO =
  'Abaixo do custo: seu perfil não vende abaixo do custo. Mude o desconto ou tire o produto.';
/**
 * With n = 1 it says "o recusado", with n = 3 "os 3 recusados". `salvar` asks for it only when the
 * count is not 0.
 */
export const tireRecusados = (n: number): string =>
  `Tire ${n === 1 ? 'o recusado' : `os ${n} recusados`} (o motivo está em cada um) para seguir.`;
export const OUTROS_VALORES = 'A loja conferiu com outros valores: veja e toque em Validade de novo.';

// ---- figures, with a real minus sign instead of a hyphen ----

const MENOS = '−';

/**
 * The sign is taken off before formatting and put back in front, so for −150 cents the minus comes
 * before the currency sign, not between it and the digits.
 */
export const rs = (centavos: number | null): string =>
  centavos === null ? '—' : `${centavos < 0 ? MENOS : ''}${reais(deCentavos(Math.abs(centavos)))}`;

/** An amount without "R$", for the columns of a table. */
export const plano = (centavos: number | null): string => rs(centavos).replace('R$ ', '');

/**
 * `x` is already in percent, not a fraction: −3.456 with 2 places becomes −3,46.
 */
export const pcN = (x: number | null, casas: number): string =>
  x === null ? '—' : `${x < 0 ? MENOS : ''}${comVirgula(Math.abs(x).toFixed(casas))}`;
/**
 * Null is caught here as well, or the dash from `pcN` would get a percent sign.
 */
export const pc1 = (x: number | null): string => (x === null ? '—' : `${pcN(x, 1)}%`);
export const pc2 = (x: number | null): string => (x === null ? '—' : `${pcN(x, 2)}%`);
