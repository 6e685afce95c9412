/*
 * Draws the pairing screen from an empty configuration with a few fields changed per case, and
 * compares the markup with the fragments that must and must not be in it.
 */
import { expect, test } from 'vitest';
import type { Config } from './contrato';
import { configVazia } from './estado';
import { telaConfig } from './visoes-config';

/**
 * With `iphoneIcone` set, the Safari hint can appear, so its absence from the invite case is down
 * to `convite`.
 */
const VAZIA = configVazia({ digital: { confirmar: async () => true }, iphoneIcone: true });
const feito = { pessoa: 'Helena', loja: 'Mercado' };
const transferencia = { link: null, code: '12345678', ate: '2026-01-01T12:00:00Z' };

test.each<[string, Partial<Config>, string[], string[]]>([
  ['the ordinary form', {}, ['cfg-qr', 'ou digite', 'Já usa o ARUVÉ no Safari?', 'Nome deste celular'], ['readonly']],
  [
    'an invite fixes the code and leaves one way',
    { convite: true, codigo: '12345678' },
    ['value="12345678"', 'readonly', 'Nome deste aparelho'],
    ['cfg-qr', 'ou digite', 'Já usa o ARUVÉ no Safari?'],
  ],
  [
    'a transfer without its link',
    { feito, transferencia },
    ['Continuar no Safari'],
    ['cfg-copiar-convite', 'Se o ícone'],
  ],
])('%s', (_, muda, tem, naoTem) => {
  const tela = telaConfig({ ...VAZIA, ...muda });
  // What is left after the filter is the missing fragments, so a failure names them.
  expect(tem.filter(t => !tela.includes(t))).toEqual([]);
  expect(naoTem.filter(t => tela.includes(t))).toEqual([]);
});
