import { esc, html, type Marcacao } from './marcacao';

// The TV page uses this too, and its browsers are old: no BigInt here, nor anything newer than ES2017.

/** The number with one added, exact however many digits it has. */
const maisUm = (digitos: string) =>
  digitos.replace(/(^|[0-8])(9*)$/, (_, d: string, noves: string) => `${Number(d) + 1}${'0'.repeat(noves.length)}`);

/** Sign and whole cents, exact however large the amount is; half a cent counts as one. */
export const lerDinheiro = (valor: string): { negativo: boolean; centavos: string } | null => {
  const [, sinal, inteiro = '', fracao = ''] = /^(-?)(\d+)(?:\.(\d+))?$/.exec(valor.trim()) ?? [];
  if (!inteiro) return null;
  const centavos = (inteiro + fracao.slice(0, 2).padEnd(2, '0')).replace(/^0+(?=\d)/, '');
  return {
    negativo: sinal === '-' && /[1-9]/.test(inteiro + fracao),
    centavos: fracao.charAt(2) >= '5' ? maisUm(centavos) : centavos,
  };
};

/**
 * Money as people read it. The digits are taken as written, never through a fraction in binary:
 * a total must show the same cents as the store's own.
 */
export const reais = (valor: string | number): Marcacao => {
  const lido = lerDinheiro(typeof valor === 'number' ? valor.toFixed(6) : valor);
  if (!lido) return html`R$ —`;
  const centavos = lido.centavos.padStart(3, '0');
  const milhares = centavos.slice(0, -2).replace(/\B(?=(\d{3})+$)/g, '.');
  return esc(`${lido.negativo ? '-' : ''}R$ ${milhares},${centavos.slice(-2)}`);
};
