import { CODIGO_ACEITO, gtinValido } from '../../kit/codigos';
import { campoDinheiro, centavos, comPonto, deCentavos, decimal, valorDigitado } from '../../kit/dinheiro';
import { campoPct, margemPct, markupPct, pct, precoPeloMarkupNota } from '../../kit/margens';
import type { Unidade } from '../../kit/unidades';

// ---- amounts ----

/** How a form reads what is typed as money: null for an empty field, undefined for a wrong one. */
export type LeitorDeDinheiro = (texto: string) => string | null | undefined;

/** How the form for a new product reads money. The edit has another rule: `dinheiroContrato`. */
export const dinheiroDoCadastro: LeitorDeDinheiro = texto => {
  if (!texto.trim()) return null;
  const valor = valorDigitado(texto);
  return valor === null ? undefined : deCentavos(centavos(valor));
};

/** The markup in percent: 0 for an empty field, null for a text that is no number. */
const lerMarkup = (texto: string): number | null => {
  const [, sinal, valor = ''] = /^\s*([-−]?)(.*)$/.exec(texto) ?? [];
  const lido = valor.trim() ? decimal(valor) : sinal ? null : '0';
  return lido === null ? null : Number(sinal ? `-${lido}` : lido);
};

/** The price that cost and markup make; null where they make none. */
export const precoPeloMarkup = (custo: string | null | undefined, markup: string): string | null => {
  const lido = lerMarkup(markup);
  const preco = lido === null ? null : precoPeloMarkupNota(custo, lido);
  return Number(preco) > 0 ? preco : null;
};

/** The markup as its field shows it: 40, 28,6 or -20. Empty when cost or price is missing. */
export const markupDe = (custo: string | null | undefined, preco: string | null | undefined): string =>
  campoPct(markupPct(preco, custo)).replace(/,0$/, '');

export const margem = (custo: string | null | undefined, preco: string | null | undefined): string =>
  Number(custo) > 0 && Number(preco) > 0 ? pct(margemPct(preco, custo)) : '—';

export type CampoDoPreco = 'custo' | 'markup' | 'preco';
export interface CamposDoPreco extends Record<CampoDoPreco, string> {
  /**
   * "1" where the price was typed before there was a cost: it stays, and the markup follows. A text, as all fields of the
   * kept draft are.
   */
  precoFica?: string;
}

/** What the other two fields say after the person has typed into one of the three. Only those that change. */
export const acompanharPreco = (
  ler: LeitorDeDinheiro,
  campos: CamposDoPreco,
  digitado: CampoDoPreco,
): Partial<CamposDoPreco> => {
  const custo = ler(campos.custo);
  if (digitado === 'preco') {
    const markup = markupDe(custo, ler(campos.preco));
    return markup ? { markup } : {};
  }
  // Without a markup no price follows from the cost: one that was typed before stays.
  if (digitado === 'custo' && !campos.markup.trim()) return {};
  const preco = precoPeloMarkup(custo, campos.markup);
  return preco ? { preco: campoDinheiro(preco) } : {};
};

// ---- quantities ----

const semZeros = (valor: string) => valor.replace(/^0+(?=\d)/, '').replace(/\.0+$|(\.\d*?[1-9])0+$/, '$1');

/** How many base units a package holds; a point is always decimal. */
export const fatorContrato = (texto: string): string | null => {
  const valor = texto.trim().replace(',', '.');
  return /^\d{1,7}(\.\d{1,3})?$/.test(valor) && Number(valor) > 0 ? semZeros(valor) : null;
};

/** A typed quantity of stock. With a comma its points only group thousands. */
export const quantidadeAjuste = (texto: string, fracionado: boolean): string | null => {
  const valor = comPonto(texto.trim());
  if (!/^\d{1,9}(\.\d{1,3})?$/.test(valor)) return null;
  const lida = semZeros(valor);
  return fracionado || !lida.includes('.') ? lida : null;
};

// ---- codes and units ----

/** What a package's code is in the edit; a new product's goes by another rule (porta.ts). */
export const tipoDoCodigo = (texto: string): string => {
  const codigo = texto.trim();
  if (/^(\d{8}|\d{13})$/.test(codigo) && gtinValido(codigo)) return `EAN${codigo.length}`;
  return CODIGO_ACEITO.test(codigo) ? 'INTERNAL' : 'OTHER';
};

export const fracionada = (unidades: readonly Unidade[], sigla: string): boolean =>
  unidades.some(u => u.sigla === sigla && u.fracionada);

/** The units to choose from. The product's own is one of them, whatever the store lists. */
export const unidadesCom = (unidades: readonly Unidade[], atual: string): readonly Unidade[] =>
  !atual || unidades.some(u => u.sigla === atual)
    ? unidades
    : [...unidades, { sigla: atual, nome: 'do cadastro', fracionada: false }];
