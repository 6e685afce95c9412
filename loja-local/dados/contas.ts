/*
 * Builds a store's bills to pay from a fixed table and works out how much of each is paid. Every
 * row of the table becomes a run of instalments 30 days apart, dated from the day of `agora`, so
 * the mix of paid, overdue and future bills is the same on any start day. The open amount is not
 * stored: it is worked out from the payments on each call.
 */
import { diaLocal, somarDias } from '../tempo.ts';

/** One payment of a bill; money in cents. */
export interface Baixa {
  readonly date: string;
  readonly principal: number;
  readonly interest: number;
  readonly discount: number;
  readonly methodId: string | null;
  readonly note: string | null;
}

/** A bill that the store has to pay, or one instalment of it. */
export interface Conta {
  readonly titleId: string;
  readonly credor: string;
  readonly descricao: string;
  readonly numero: number;
  readonly parcelas: number;
  readonly vence: string;
  readonly valor: number;
  readonly centro: string | null;
  readonly forma: string | null;
  readonly baixas: readonly Baixa[];
}

/**
 * Only `principal` counts: interest and discount do not change how much is paid off. A bill
 * without payments gives 0.
 */
export const pago = ({ baixas }: Conta): number => baixas.reduce((s, b) => s + b.principal, 0);
export const emAberto = (conta: Conta): number => conta.valor - pago(conta);

/**
 * The `centro` of a row in MENSAIS is a `costCenterId` from this list. No type ties the two, so an
 * id renamed here must be renamed there too.
 */
export const CENTROS = [
  { costCenterId: 'luz', code: 'ADM.LUZ', displayName: 'Energia elétrica', kind: 'EXPENSE', active: true },
  { costCenterId: 'aluguel', code: 'ADM.ALUGUEL', displayName: 'Aluguel e condomínio', kind: 'EXPENSE', active: true },
  { costCenterId: 'pessoal', code: 'ADM.PESSOAL', displayName: 'Salários e encargos', kind: 'EXPENSE', active: true },
  { costCenterId: 'frete', code: 'LOJA.FRETE', displayName: 'Fretes e carretos', kind: 'BOTH', active: true },
  { costCenterId: 'mercadoria', code: 'MERC', displayName: 'Compras de mercadoria', kind: 'EXPENSE', active: true },
  { costCenterId: 'vendas', code: 'REC.VENDAS', displayName: 'Vendas', kind: 'INCOME', active: true },
  { costCenterId: 'obra', code: 'ADM.OBRA', displayName: 'Obra da filial', kind: 'EXPENSE', active: false },
];

/**
 * Bills that come every 30 days. `primeira` says how many days from the start of the local store the first one is due.
 */
const MENSAIS: readonly [
  credor: string,
  descricao: string,
  primeira: number,
  valor: number,
  centro: string,
  forma: string,
][] = [
  [
    'Cimentos Rio Negro Indústria e Comércio de Materiais de Construção Ltda.',
    'Cimento CP II 50 kg, 6 cargas',
    -86,
    128_430_75,
    'mercadoria',
    'boleto',
  ],
  [
    'Condomínio Galpões do Distrito',
    'Aluguel e condomínio do depósito 2, com a área do pátio de carga e descarga',
    -81,
    18_600_00,
    'aluguel',
    'pix',
  ],
  ['Luz do Vale Energia', 'Energia elétrica, loja e depósito', -90, 7_918_36, 'luz', 'boleto'],
  ['Transportes Irmãos Saraiva', 'Fretes da quinzena', -63, 4_350_00, 'frete', 'pix'],
  ['Tintas Solimões', 'Tinta acrílica, NF 88213', -75, 23_117_09, 'mercadoria', 'boleto'],
  ['Rezende Contabilidade', 'Honorários', -88, 2_450_00, 'pessoal', 'pix'],
  ['Ferragens Paulista Distribuidora', 'Ferragens e fechaduras, NF 5502', -70, 9_874_40, 'mercadoria', 'boleto'],
  ['Fibra Veloz Internet', 'Internet e telefone', -78, 389_90, 'luz', 'debito'],
];
/**
 * At 30 days apart, the last instalment falls 390 days after `primeira`.
 */
const VEZES = 14;

/** Bills due more than 20 days ago were paid on their day. Later ones are open, so a few are overdue. */
export const criarContas = (loja: string, agora: Date): Conta[] => {
  const hoje = diaLocal(agora);
  return MENSAIS.flatMap(([credor, descricao, primeira, valor, centro, forma], i) =>
    Array.from({ length: VEZES }, (_, n): Conta => {
      const dia = primeira + 30 * n;
      const vence = somarDias(hoje, dia);
      const baixa = { date: vence, principal: valor, interest: 0, discount: 0, methodId: forma, note: null };
      // Both numbers come from positions, so reordering the rows of MENSAIS gives the bills other
      // ids.
      const titleId = `${loja}-p-${i + 1}-${n + 1}`;
      const conta = { titleId, credor, descricao, numero: n + 1, parcelas: VEZES, vence, valor, centro, forma };
      // The limit is strict: a bill due exactly 20 days ago stays open. A row with `primeira` -63
      // gives -63 and -33, both paid in full, then -3, open and overdue, then 27, not yet due.
      return { ...conta, baixas: dia < -20 ? [baixa] : [] };
    }),
  );
};
