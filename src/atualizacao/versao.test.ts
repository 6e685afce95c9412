/*
 * Checks how a published version is read and how it compares with the installed one. ler lays each
 * case's changes over one valid entry, so a null result comes from the changed field.
 */
import { expect, test } from 'vitest';
import { lerPublicada, situacaoDaVersao } from './versao';

const NUVEM = 'https://nuvem.aruve.example';
const ARQUIVO = { versionCode: 7, versionName: '2026.10.24', url: `${NUVEM}/app/ARUVE-App.apk` };
const ler = (mudancas: object) => lerPublicada({ ...ARQUIVO, ...mudancas }, NUVEM);

test('a published version is read, with its name and notes trimmed', () => {
  // The padded name has 1 + 38 + 1 = 40 characters, just within the limit, which is measured
  // before trimming.
  expect(ler({ versionName: ` ${'v'.repeat(38)} `, notas: ' Ajustes. ', minVersionCode: 7 })).toEqual({
    ...ARQUIVO,
    versionName: 'v'.repeat(38),
    minVersionCode: 7,
    sha256: null,
    tamanhoBytes: null,
    notas: 'Ajustes.',
  });
  expect(ler({ notas: 'n'.repeat(201) })?.notas).toBeNull();
});

// 2 ** 53 is one past the largest safe integer. The 41-character name fails although trimming
// would leave 40, and the minimum 8 is above the published 7.
test.each([
  { versionCode: 0 },
  { versionCode: 2 ** 53 },
  { versionName: ` ${'v'.repeat(40)}` },
  { versionName: ' ' },
  { minVersionCode: 8 },
  { sha256: 'A'.repeat(64) },
  { tamanhoBytes: 1.5 },
  { url: 'https://outra.example/app/ARUVE-App.apk' },
  { url: 'http://nuvem.aruve.example/app/ARUVE-App.apk' },
  { url: 'https://eu@nuvem.aruve.example/app/ARUVE-App.apk' },
  { url: `${NUVEM}/app/fora/ARUVE-App.apk` },
  { url: `${NUVEM}/app/ARUVE-App.zip` },
])('%j means no update', mudanca => {
  expect(ler(mudanca)).toBeNull();
});

test.each([
  [7, null, 'EM_DIA'],
  [6, null, 'DISPONIVEL'],
  [6, 6, 'DISPONIVEL'],
  [6, 7, 'OBRIGATORIA'],
] as const)('installed %i, published 7 with minimum %s: %s', (instalado, minVersionCode, situacao) => {
  const instalada = { versionCode: instalado, versionName: 'x' };
  expect(situacaoDaVersao(instalada, { versionCode: 7, minVersionCode })).toBe(situacao);
});
