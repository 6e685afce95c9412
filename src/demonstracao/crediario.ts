import { type Dia, somarDias } from '../kit/dia';
import { BANCOS_DEMO } from './bancos';
import { DEVEDORA_DEMO } from './pessoas';

/** An instalment that a customer still owes. */
export interface ParcelaDaDemo {
  readonly titleId: string;
  readonly customerId: string;
  readonly nome: string;
  /** It is instalment `number` of `count`. */
  readonly number: number;
  readonly count: number;
  readonly vence: Dia;
  /** What is left of it, in cents, without fine and interest. */
  aberto: number;
}

export interface DevedorDaDemo {
  customerId: string;
  nome: string;
  banco: string | null;
  diaDePagar: number | null;
  /** How many instalments the customer owes at first, and how much they are together, in cents. */
  parcelas: number;
  deve: number;
  /** So many days after the demo's first day the first of them is due. */
  vence: number;
  retrato?: true;
}

const [{ id: PRIMEIRO }, { id: SEGUNDO }, { id: TERCEIRO }] = BANCOS_DEMO;
const CARTEIRA: readonly Omit<DevedorDaDemo, 'customerId'>[] = [
  { nome: DEVEDORA_DEMO, banco: PRIMEIRO, diaDePagar: 5, parcelas: 3, deve: 420_00, vence: -15, retrato: true },
  { nome: 'BENEDITO ROCHA', banco: PRIMEIRO, diaDePagar: 5, parcelas: 2, deve: 96_00, vence: -3, retrato: true },
  { nome: 'CLEIDE MARIA NUNES', banco: PRIMEIRO, diaDePagar: 5, parcelas: 2, deve: 310_50, vence: 4, retrato: true },
  { nome: 'DAMIÃO SOUSA LIMA', banco: PRIMEIRO, diaDePagar: 5, parcelas: 1, deve: 230_00, vence: 0 },
  { nome: 'EDNA BATISTA', banco: PRIMEIRO, diaDePagar: 10, parcelas: 2, deve: 180_00, vence: -6, retrato: true },
  { nome: 'FRANCISCO DAS CHAGAS NETO', banco: PRIMEIRO, diaDePagar: 20, parcelas: 1, deve: 120_00, vence: 4 },
  { nome: 'GERALDO PINTO', banco: SEGUNDO, diaDePagar: 10, parcelas: 4, deve: 640_00, vence: -10, retrato: true },
  { nome: 'IVONE CASTRO MELO', banco: SEGUNDO, diaDePagar: 10, parcelas: 1, deve: 75_00, vence: -4 },
  { nome: 'JOAQUIM TELES', banco: TERCEIRO, diaDePagar: 20, parcelas: 1, deve: 95_40, vence: -8, retrato: true },
  { nome: 'LINDALVA DE SOUZA', banco: TERCEIRO, diaDePagar: 20, parcelas: 3, deve: 280_00, vence: -2, retrato: true },
  { nome: 'MOACIR VIEIRA', banco: null, diaDePagar: null, parcelas: 2, deve: 190_00, vence: 4 },
];

/** The customers of the credit list. */
export const DEVEDORES_DEMO = CARTEIRA.map((d, i) => ({ ...d, customerId: `demo-cr-${i + 1}` }));

const NOMES = ['Alice', 'Benedito', 'Clara', 'Dalva', 'Evandro', 'Flávia', 'Gilson', 'Heloísa'];
/**
 * Other debts, none of them due within the next seven days: the credit list does without them. With them the finance
 * module's list is longer than a page.
 */
const OUTROS = Array.from({ length: 63 }, (_, i) => ({
  customerId: `demo-outro-${i + 1}`,
  nome: NOMES[i % NOMES.length] ?? '',
  parcelas: 1,
  deve: (80 + ((13 * i) % 150)) * 100,
  vence: 8 + (i % 23),
}));

/** What customers owe the store, and the payments that it has received. */
export const criarCrediarioDaDemo = (primeiroDia: Dia) => ({
  /** Without those that are paid. */
  parcelas: [...DEVEDORES_DEMO, ...OUTROS].flatMap(({ customerId, nome, parcelas, deve, vence }) => {
    const parte = Math.round(deve / parcelas);
    return Array.from(
      { length: parcelas },
      (_, k): ParcelaDaDemo => ({
        titleId: `${customerId}-t${k + 1}`,
        customerId,
        nome,
        number: k + 2,
        count: parcelas + 1,
        vence: somarDias(primeiroDia, k ? 15 + 30 * k : vence),
        aberto: k === parcelas - 1 ? deve - parte * k : parte,
      }),
    );
  }),
  /** In cents, with fine and interest. */
  recebidos: [{ dia: primeiroDia, valor: 375_00 }],
});

/** In cents, without fine and interest. */
export const resumirParcelas = (parcelas: readonly ParcelaDaDemo[], hoje: Dia) => {
  const somar = (suas: readonly ParcelaDaDemo[]) => suas.reduce((soma, p) => soma + p.aberto, 0);
  return {
    aberto: somar(parcelas),
    vencido: somar(parcelas.filter(p => p.vence < hoje)),
    venceHoje: somar(parcelas.filter(p => p.vence === hoje)),
  };
};
