/** A product's code as the app and the store accept it when typed. */
export const CODIGO_ACEITO = /^[A-Za-z0-9][A-Za-z0-9._-]{0,31}$/;
/** A search for one product's code, as a barcode reader types it too. */
export const CODIGO_DIGITADO = /^\d{4,14}$/;
/** Whether a text, typed where a code goes, can only be part of a name. */
export const pareceNome = (texto: string): boolean => /\p{L}/u.test(texto) && (/\s/.test(texto) || !/\d/.test(texto));
export const LEITURA_RECUSADA = 'Este código não é de produto. Leia o código de barras (EAN) ou digite.';

export type CodigoLido = { codigo: string; erro?: never } | { erro: string; codigo?: never };

/** GTIN-8, 12, 13 or 14 whose last digit is the GS1 mod-10 check digit of the others. */
export const gtinValido = (texto: string): boolean => {
  if (!/^(\d{8}|\d{12,14})$/.test(texto)) return false;
  const [conferidor = 0, ...outros] = Array.from(texto, Number).reverse();
  const soma = outros.reduce((total, digito, i) => total + digito * (i % 2 ? 1 : 3), 0);
  return conferidor === (10 - (soma % 10)) % 10;
};

/** The last digit of an access key, worked out from the others. Their weights are 2 to 9 from the right, then again. */
const digitoDaChave = (digitos: string): number => {
  const soma = Array.from(digitos, Number)
    .reverse()
    .reduce((total, digito, i) => total + digito * (2 + (i % 8)), 0);
  const resto = soma % 11;
  return resto < 2 ? 0 : 11 - resto;
};

/** The 44 digits of an invoice's access key (model 55), however they were grouped; it is no product's code. */
export const chaveDeAcesso = (texto: string): string | null => {
  const chave = texto.replace(/\D/g, '');
  return /^\d{20}55\d{22}$/.test(chave) && digitoDaChave(chave.slice(0, 43)) === Number(chave[43]) ? chave : null;
};

/**
 * The GTIN with which a reading begins. All digits up to the first other character count: a longer number is never cut
 * back until it happens to pass.
 */
export const gtinNoComeco = (leitura: string): string | null => {
  const digitos = /^\d+/.exec(leitura.trim())?.[0] ?? '';
  return gtinValido(digitos) ? digitos : null;
};

/**
 * What a camera read is worth as a product's code. The store's shelf labels are in Code 128, and so are
 * makers' tracking labels, which put dates and lots after the GTIN: nothing of those may go any further.
 */
export const codigoLido = (leitura: string): CodigoLido => {
  const codigo = gtinNoComeco(leitura) ?? leitura.trim();
  return CODIGO_ACEITO.test(codigo) ? { codigo } : { erro: LEITURA_RECUSADA };
};

/** A pack's code is its number typed before the unit's code, as at the register. */
export const codigoComPrefixo = (busca: string, codigo: string): { alvo: string; prefixo: string | null } => {
  const prefixo = /^\d{1,3}$/.exec(busca.trim())?.[0] ?? null;
  return { alvo: (prefixo ?? '') + codigo, prefixo };
};

/** Only a GTIN may be written with or without leading zeros; internal codes must be equal to the letter. */
export const mesmoCodigo = (a: string, b: string): boolean =>
  a === b || (gtinValido(a) && gtinValido(b) && a.replace(/^0+/, '') === b.replace(/^0+/, ''));

export interface LinhaComCodigo {
  /** Every active code of the product, or of this package of it; older stores do not send them. */
  codes?: readonly string[] | undefined;
  ean?: string | null | undefined;
  /** The product's own code, its SKU. */
  code: string;
}

export const itemDoCodigo = <T extends LinhaComCodigo>(linhas: readonly T[], codigo: string): T | undefined =>
  linhas.find(l => [...(l.codes ?? []), l.ean].some(c => c && mesmoCodigo(c, codigo))) ??
  linhas.find(l => l.code === codigo);
