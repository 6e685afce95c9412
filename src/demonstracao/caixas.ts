import type { FormaDePagamento } from '../porta/contrato';
import { OPERADORES_DEMO } from './pessoas';

/** An open register, and what it has sold today: so many cents in so many sales. */
export interface CaixaDaDemo {
  readonly i: number;
  readonly operador: string;
  centavos: number;
  vendas: number;
}

const VENDIDO = [
  { centavos: 421_030, vendas: 96 },
  { centavos: 387_715, vendas: 88 },
  { centavos: 295_400, vendas: 64 },
  { centavos: 210_645, vendas: 51 },
  { centavos: 158_220, vendas: 37 },
  { centavos: 97_310, vendas: 22 },
];

export const criarCaixasDaDemo = (): CaixaDaDemo[] =>
  VENDIDO.map((vendido, i) => ({ ...vendido, i, operador: OPERADORES_DEMO[i] ?? '' }));

/** What the whole store has sold today. */
export const vendidoHoje = (caixas: readonly CaixaDaDemo[]) => ({
  centavos: caixas.reduce((soma, c) => soma + c.centavos, 0),
  vendas: caixas.reduce((soma, c) => soma + c.vendas, 0),
});

export const numeroDoCaixa = (i: number): string => String(i + 1).padStart(3, '0');

const FORMAS: readonly { forma: FormaDePagamento; peso(i: number): number }[] = [
  { forma: 'PIX', peso: i => 38 - i },
  { forma: 'DINHEIRO', peso: i => 24 + i },
  { forma: 'DEBITO', peso: () => 18 },
  { forma: 'CREDITO', peso: () => 15 },
  { forma: 'CREDIARIO', peso: () => 5 },
];
export const formaDe = (n: number): FormaDePagamento => FORMAS[n % FORMAS.length]?.forma ?? 'OUTRA';

/** Splits a value by weights; the first part takes what is left over, so the parts add up to the value. */
export const reparte = (valor: number, pesos: readonly number[]): number[] => {
  const soma = pesos.reduce((a, b) => a + b, 0);
  const partes = pesos.map(peso => Math.floor((valor * peso) / soma));
  const sobra = valor - partes.reduce((a, b) => a + b, 0);
  return partes.map((parte, i) => (i === 0 ? parte + sobra : parte));
};

/** What these registers have sold by each form of payment. */
export const porForma = (...caixas: readonly CaixaDaDemo[]) => {
  const partes = caixas.map(c => {
    const pesos = FORMAS.map(f => f.peso(c.i));
    return { centavos: reparte(c.centavos, pesos), vendas: reparte(c.vendas, pesos) };
  });
  const somar = (campo: 'centavos' | 'vendas', n: number) => partes.reduce((soma, p) => soma + (p[campo][n] ?? 0), 0);
  return FORMAS.map(({ forma }, n) => ({ forma, centavos: somar('centavos', n), vendas: somar('vendas', n) }));
};
