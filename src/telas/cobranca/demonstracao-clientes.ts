/*
 * Holds a compact table of debtors and unfolds it into the objects that the demo's port works on.
 * The rows themselves are never changed: each call builds new customers and instalments, so two
 * ports share no balances. What the demo may change later is left without `readonly`: the balance
 * of an instalment, and a customer's position, situation and return date.
 */
import type { GeoDaCasa, Situacao } from './contrato';

/** `venceEm` counts days from today: so an instalment is equally late on whatever day the demo is opened. */
export interface ParcelaDaDemo {
  readonly titleId: string;
  readonly reference: string;
  readonly number: number;
  readonly count: number;
  readonly venceEm: number;
  /** What is owed of the instalment in cents, without fine and interest. */
  aberto: number;
}

export interface DevedorDaDemo {
  readonly id: string;
  readonly nome: string;
  readonly bloqueado: boolean;
  readonly bairro: string;
  readonly rua: string;
  readonly numero: string;
  readonly referencia: string | null;
  geo: GeoDaCasa | null;
  situacao: Situacao;
  /**
   * Days from today, so 1 is tomorrow; null when no return is set.
   */
  voltarEm: number | null;
  readonly parcelas: ParcelaDaDemo[];
}

/**
 * The optional fields are those that get a default in `criarDevedoresDaDemo`. An explicit
 * undefined would override that default, so leave a field out instead.
 */
type Dados = Pick<DevedorDaDemo, 'nome' | 'bairro' | 'rua' | 'numero'> &
  Partial<Pick<DevedorDaDemo, 'bloqueado' | 'referencia' | 'situacao' | 'voltarEm'>> & {
    /** Where the house is: latitude, longitude and accuracy. */
    casa?: readonly [number, number, number];
    /** Each instalment: reference, number, count, days until it is due, cents. */
    parcelas: readonly (readonly [string, number, number, number, number])[];
  };

/**
 * The order counts: a row's position gives the customer's id, and the demo's month history refers
 * to customers by index. Add new rows at the end.
 */
const DEVEDORES: readonly Dados[] = [
  {
    nome: 'Raimunda Nonata Pinheiro',
    bairro: 'Compensa',
    rua: 'Rua São Pedro',
    numero: '118',
    referencia: 'portão azul, ao lado da padaria',
    casa: [-3.1072, -60.0561, 6],
    parcelas: [
      ['VD 004512', 2, 5, -6, 450_00],
      ['VD 004512', 3, 5, 25, 450_00],
      ['VD 004688', 1, 3, -4, 441_90],
      ['VD 004688', 2, 3, 27, 441_90],
    ],
  },
  {
    nome: 'Adalberto Queiroz',
    bairro: 'Compensa',
    rua: 'Beco Boa Esperança',
    numero: '27',
    casa: [-3.1049, -60.0602, 12],
    parcelas: [['MIGRADO 0381', 3, 4, -32, 1300_00]],
  },
  {
    nome: 'Jucilene Batista da Costa',
    bairro: 'Santo Antônio',
    rua: 'Rua Lauro Cavalcante',
    numero: '902',
    referencia: 'em frente ao campo',
    casa: [-3.1187, -60.0418, 8],
    parcelas: [
      ['VD 004731', 1, 2, 0, 240_00],
      ['VD 004731', 2, 2, 30, 240_00],
    ],
  },
  {
    nome: 'Ednaldo Farias',
    bairro: 'Glória',
    rua: 'Rua Coronel Salgado',
    numero: '55',
    referencia: 'fundos da oficina',
    situacao: 'VOLTAR',
    voltarEm: 1,
    parcelas: [['VD 004290', 2, 3, -15, 520_00]],
  },
  {
    nome: 'Marlene Tavares',
    bairro: 'São Raimundo',
    rua: 'Rua Virgílio Ramos',
    numero: '340',
    casa: [-3.1214, -60.0363, 5],
    parcelas: [
      ['VD 004755', 1, 2, 3, 180_00],
      ['VD 004755', 2, 2, 33, 180_00],
    ],
  },
  {
    nome: 'Cleber Moura',
    bloqueado: true,
    bairro: 'Alvorada',
    rua: 'Rua 7',
    numero: '14',
    casa: [-3.0804, -60.0449, 30],
    parcelas: [['VD 003977', 3, 4, -60, 800_00]],
  },
];

/**
 * The defaults stand before `...dados` so that a row can override them; id, position and
 * instalments stand after it because they are built here.
 */
export const criarDevedoresDaDemo = (): DevedorDaDemo[] =>
  DEVEDORES.map(({ casa, parcelas, ...dados }, i) => ({
    bloqueado: false,
    referencia: null,
    situacao: 'A_VISITAR',
    voltarEm: null,
    ...dados,
    id: `demo-cob-${i + 1}`,
    geo: casa ? { latitude: casa[0], longitude: casa[1], accuracyMeters: casa[2] } : null,
    parcelas: parcelas.map(([reference, number, count, venceEm, aberto], n) => {
      // Both positions count from 1: the second instalment of the first customer is
      // `demo-cob-1-2`, unique across the table.
      return { titleId: `demo-cob-${i + 1}-${n + 1}`, reference, number, count, venceEm, aberto };
    }),
  }));
