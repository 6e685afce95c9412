import { diaLocal, somarDias } from '../tempo.ts';
import type { Cliente } from './clientes.ts';
import type { Estabelecimento } from './estabelecimentos.ts';
import { criarSorte } from './sorte.ts';

/** One purchase on credit. */
export interface Compra {
  readonly groupId: string;
  readonly referencia: string;
  /** The day of the purchase. */
  readonly emitida: string;
  /** What was bought on credit, in cents: all instalments together. */
  readonly valor: number;
  /** The store's CNPJ that sold on credit and gets the money. */
  readonly fiscalEstablishmentId: string;
}

/** One instalment that a customer still owes. `baixar` (../dividas.ts) takes it off the list once it is paid. */
export interface Divida {
  readonly titleId: string;
  readonly customerId: string;
  readonly compra: Compra;
  /** The instalment `numero` of `de`. */
  readonly numero: number;
  readonly de: number;
  /** The day on which the instalment is due. */
  readonly vence: string;
  readonly valor: number;
  /** What is still owed of it, in cents, without fine and interest. */
  aberto: number;
  /**
   * What is left of the fine. Null until the customer has paid something after the due date: until then it is a share
   * of `aberto`.
   */
  multa: number | null;
  /** The interest owed up to `jurosAte`; from then on it grows with the days. */
  juros: number;
  jurosAte: string;
}

/** What a customer has paid for instalments, at the counter or to a collector. The registers keep their own. */
export interface Recebido {
  readonly customerId: string;
  /** When the money was taken, in milliseconds. */
  readonly em: number;
  readonly methodId: string;
  /** How many instalments got a part of it. */
  readonly parcelas: number;
  /** In cents, with fine and interest. */
  readonly total: number;
}

interface Venda {
  /** The customer's code. */
  codigo: string;
  parcelas: number;
  /** How many instalments are paid already. */
  pagas?: number;
  valor: number;
  /** Days from today to the first open instalment; the others follow every 30 days. */
  primeira: number;
  atacado?: true;
}

/** What the first customers owe. It is always the same, so that tests can name it. */
const CONHECIDAS: readonly Venda[] = [
  { codigo: '00001', parcelas: 4, pagas: 2, valor: 1300_00, primeira: -32 },
  { codigo: '00001', parcelas: 3, valor: 2418_33, primeira: 12, atacado: true },
  { codigo: '00002', parcelas: 2, pagas: 1, valor: 48_00, primeira: 0 },
  { codigo: '00003', parcelas: 5, pagas: 2, valor: 100_00, primeira: -15 },
  { codigo: '00005', parcelas: 3, valor: 219_90, primeira: 4 },
  { codigo: '00006', parcelas: 2, pagas: 1, valor: 75_50, primeira: 20 },
];
const CONHECIDOS = 7;

/** Every third customer with credit has bought on it, in monthly instalments; some are late. */
export const criarDividas = (
  clientes: readonly Cliente[],
  estabelecimentos: readonly Estabelecimento[],
  semente: number,
  agora: Date,
): Divida[] => {
  const { sorte, entre } = criarSorte(semente);
  const hoje = diaLocal(agora);
  const sorteadas = clientes.slice(CONHECIDOS).flatMap(({ codigo, limite }): Venda[] => {
    if (limite === null || sorte() > 0.33) return [];
    const parcelas = entre(1, 6);
    const valor = Math.round((limite * (0.2 + sorte() * 0.7)) / parcelas);
    return [{ codigo, parcelas, valor, primeira: entre(-45, 30) }];
  });

  const daVenda = ({ codigo, parcelas, pagas = 0, valor, primeira, atacado }: Venda, i: number): Divida[] => {
    const cliente = clientes.find(c => c.codigo === codigo);
    const deQuem = estabelecimentos[atacado ? 1 : 0];
    if (!cliente || !deQuem) return [];
    const { customerId } = cliente;
    const numeroDaVenda = String(4000 + i).padStart(6, '0');
    const compra: Compra = {
      groupId: `${customerId}-g${numeroDaVenda}`,
      referencia: `Venda ${numeroDaVenda}`,
      emitida: somarDias(hoje, primeira - 30 * (pagas + 1)),
      valor: valor * parcelas,
      fiscalEstablishmentId: deQuem.fiscalEstablishmentId,
    };
    return Array.from({ length: parcelas - pagas }, (_, n) => {
      const vence = somarDias(hoje, primeira + 30 * n);
      const numero = pagas + n + 1;
      const titleId = `${compra.groupId}-t${numero}`;
      const divida = { titleId, customerId, compra, numero, de: parcelas, vence, valor, aberto: valor };
      return { ...divida, multa: null, juros: 0, jurosAte: vence };
    });
  };
  return [...CONHECIDAS, ...sorteadas].flatMap(daVenda);
};
