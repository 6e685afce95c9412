/*
 * Pins down which texts count as a product's code, from check digits through camera readings and
 * pack prefixes to finding a line in a list. Reading and comparing both build on the GTIN check,
 * so a change there moves their results too. Internal codes are the fallback wherever that check
 * fails.
 */
import { expect, test } from 'vitest';
import {
  chaveDeAcesso,
  codigoComPrefixo,
  codigoLido,
  gtinValido,
  itemDoCodigo,
  LEITURA_RECUSADA,
  mesmoCodigo,
} from './codigos';

/**
 * The twelve digits before the last, weighted 3, 1, 3… from the right, add up to 73, so the check
 * digit is 10 − 3 = 7.
 */
const EAN = '7891000315507';

test('a GTIN has one of four lengths and the right check digit', () => {
  for (const bom of ['96385074', '036000291452', EAN, '17891000315504']) expect(gtinValido(bom), bom).toBe(true);
  // Nothing is trimmed here, and `\d` takes ASCII digits only, so the same number in Arabic-Indic
  // digits fails.
  for (const ruim of ['7891000315508', '123456789', '', ` ${EAN}`, '٩٦٣٨٥٠٧٤'])
    expect(gtinValido(ruim), ruim).toBe(false);
});

test('an access key has 44 digits of an invoice, in whatever groups, and the last one checks the others', () => {
  const chave = '13260898765432000198550010000458120000458127';
  expect(chaveDeAcesso(chave.replace(/.{4}/g, '$& '))).toBe(chave);
  // A changed digit, another document model, one digit too many.
  for (const outra of [chave.replace('2608', '2609'), chave.replace('9855', '9865'), `${chave}0`])
    expect(chaveDeAcesso(outra), outra).toBeNull();
});

// A reading that fails as a GTIN is still tried whole as an internal code. That is why both
// fourteen-digit cases survive despite a wrong check digit, while 7891000315508:10L55 is refused
// for its colon.
test.each([
  ['tracking label', `${EAN}:17260101:10L55`, EAN],
  ['letters right after the GTIN', `${EAN}LOTE`, EAN],
  ['spaces around', `  ${EAN}\n`, EAN],
  ['fourteen digits are not cut back to thirteen', `${EAN}1`, `${EAN}1`],
  ['pack written before the unit', `1${EAN}`, `1${EAN}`],
  ['internal code', 'AB-12.3_x', 'AB-12.3_x'],
  ['longest internal code', '9'.repeat(32), '9'.repeat(32)],
  ['too long', 'A'.repeat(33), null],
  ['wrong check digit before other fields', '7891000315508:10L55', null],
  ['space inside', 'AB 12', null],
  ['begins with a hyphen', '-12', null],
  ['link', 'https://loja.example/p', null],
  ['blank', ' \t', null],
])('camera read: %s', (_, leitura, codigo) => {
  expect(codigoLido(leitura)).toEqual(codigo === null ? { erro: LEITURA_RECUSADA } : { codigo });
});

test('only a number of up to three digits in the search is a pack prefix', () => {
  expect(codigoComPrefixo(' 12 ', EAN)).toEqual({ alvo: `12${EAN}`, prefixo: '12' });
  for (const busca of ['1234', '1a', 'café', '']) {
    expect(codigoComPrefixo(busca, EAN)).toEqual({ alvo: EAN, prefixo: null });
  }
});

test('leading zeros matter in internal codes, not in GTINs', () => {
  // A leading zero adds nothing to the weighted sum, so the longer form keeps a valid check digit.
  expect(mesmoCodigo(EAN, `0${EAN}`)).toBe(true);
  expect(mesmoCodigo('036000291452', '0036000291452')).toBe(true);
  expect(mesmoCodigo('0012', '12')).toBe(false);
});

test('a line that lists the code wins over one whose SKU is the code', () => {
  const sku = { code: EAN };
  const apresentacao = { code: 'P1', codes: ['1', `0${EAN}`] };
  const antiga = { code: 'P2', ean: '96385074' };
  const linhas = [sku, apresentacao, antiga];
  // `sku` stands first in the list, yet loses: listed codes are searched through all lines before
  // any `code` is compared.
  expect(itemDoCodigo(linhas, EAN)).toBe(apresentacao);
  expect(itemDoCodigo(linhas, '96385074')).toBe(antiga);
  expect(itemDoCodigo([sku], EAN)).toBe(sku);
  expect(itemDoCodigo(linhas, '')).toBeUndefined();
});
