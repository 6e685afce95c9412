import type { Cliente } from '../dados/clientes.ts';
import { criarSorte } from '../dados/sorte.ts';
import { centavos } from '../dinheiro.ts';
import { diaLocal, diasEntre, HORA, meiaNoite, somarDias } from '../tempo.ts';
import type { Pedido } from './pedidos.ts';

/** A sale. Its amounts are in cents, its instants in milliseconds. */
export type Forma = 'DINHEIRO' | 'PIX' | 'DEBITO' | 'CREDITO' | 'CREDIARIO';
export interface Venda {
  em: number;
  numero: string;
  itens: number;
  cancelados: number;
  desconto: number;
  total: number;
  forma: Forma;
  cliente: string | null;
  parcelas: number;
}
export interface Recebimento {
  em: number;
  cliente: string;
  parcelas: number;
  total: number;
  forma: Forma;
}
export interface Retirada {
  em: number;
  numero: string;
  valor: number;
  aprovadoPor: string;
  estornada: boolean;
}
interface Turno extends Caixa {
  cashSessionId: string;
  abertoEm: number;
  vendas: Venda[];
  recebimentos: Recebimento[];
  retiradas: Retirada[];
}
interface Caixa {
  numero: string;
  operador: string;
  /** Mean time between two sales, in minutes, and their mean amount. */
  ritmo: number;
  ticket: number;
  fundo: number;
  limite: number;
  /** Whether somebody takes money out of the drawer in time. Otherwise it ends up over its limit. */
  recolhe: boolean;
  /** Hours after the opening at which the register stops selling. */
  fechaEm?: number;
  pendencia?: string | undefined;
}

const DURACAO_DO_DIA = 24 * HORA;
const GERENTE = 'Rogério Nakamura';

const CAIXAS: readonly Caixa[] = [
  {
    numero: '001',
    operador: 'Ana Beatriz Lima',
    ritmo: 5,
    ticket: 86_40,
    fundo: 300_00,
    limite: 2500_00,
    recolhe: true,
  },
  {
    numero: '002',
    operador: 'Cleiton Farias',
    ritmo: 6,
    ticket: 64_90,
    fundo: 300_00,
    limite: 1500_00,
    recolhe: false,
  },
  {
    numero: '003',
    operador: 'Maria do Perpétuo Socorro Vasconcelos',
    ritmo: 8,
    ticket: 142_75,
    fundo: 300_00,
    limite: 3000_00,
    recolhe: true,
  },
  { numero: '004', operador: 'Wesley Prado', ritmo: 4, ticket: 38_20, fundo: 200_00, limite: 1000_00, recolhe: false },
  {
    numero: '005',
    operador: 'Luana Siqueira',
    ritmo: 9,
    ticket: 211_35,
    fundo: 300_00,
    limite: 3000_00,
    recolhe: true,
  },
  {
    numero: '006',
    operador: 'Edson Teixeira',
    ritmo: 7,
    ticket: 58_10,
    fundo: 200_00,
    limite: 2000_00,
    recolhe: true,
    fechaEm: 6,
    pendencia: 'conferência do fechamento pendente',
  },
  {
    numero: '007',
    operador: 'Priscila Amorim',
    ritmo: 6,
    ticket: 71_80,
    fundo: 200_00,
    limite: 2000_00,
    recolhe: true,
    fechaEm: 5,
  },
  // The wholesale counter: few sales, large ones.
  {
    numero: '010',
    operador: 'Raimundo Castelo',
    ritmo: 24,
    ticket: 6480_00,
    fundo: 500_00,
    limite: 9000_00,
    recolhe: false,
  },
];

export const nomeDoCaixa = ({ numero }: Pick<Caixa, 'numero'>): string => `Caixa ${numero}`;

const sortearForma = (sorte: number): Forma => {
  if (sorte < 0.3) return 'DINHEIRO';
  if (sorte < 0.58) return 'PIX';
  if (sorte < 0.78) return 'DEBITO';
  return sorte < 0.94 ? 'CREDITO' : 'CREDIARIO';
};

const criarTurno = (
  caixa: Caixa,
  loja: string,
  inicio: number,
  ultimo: number,
  semente: number,
  clientes: readonly Cliente[],
): Turno => {
  const { sorte, entre } = criarSorte(semente);
  const cliente = () => clientes[entre(0, clientes.length - 1)]?.nome ?? '';
  const abertoEm = inicio + Math.floor(sorte() * 25) * 60_000;
  const fim = caixa.fechaEm ? Math.min(ultimo, inicio + caixa.fechaEm * HORA) : ultimo;
  const turno: Turno = {
    ...caixa,
    cashSessionId: `${loja}-${caixa.numero}-${Math.floor(inicio / 1000).toString(36)}`,
    abertoEm,
    vendas: [],
    recebimentos: [],
    retiradas: [],
  };
  let gaveta = caixa.fundo;
  let em = abertoEm;
  for (let n = 1; ; n++) {
    em += Math.round(caixa.ritmo * (0.3 + 1.4 * sorte()) * 60_000);
    if (em >= fim) return turno;
    const forma = sortearForma(sorte());
    const desconto = sorte() < 0.12 ? Math.round(caixa.ticket * 0.05) : 0;
    const total = Math.round(caixa.ticket * (0.2 + 1.6 * sorte())) - desconto;
    turno.vendas.push({
      em,
      numero: `${caixa.numero}${String(n).padStart(4, '0')}`,
      itens: 1 + Math.floor(sorte() * 14),
      cancelados: sorte() < 0.06 ? 1 : 0,
      desconto,
      total,
      forma,
      cliente: forma === 'CREDIARIO' || sorte() < 0.15 ? cliente() : null,
      parcelas: forma === 'CREDIARIO' ? 1 + Math.floor(sorte() * 6) : 1,
    });
    if (forma === 'DINHEIRO') gaveta += total;
    if (n % 17 === 0) {
      const pago = { em: em + 60_000, cliente: cliente(), parcelas: 1 + (n % 3), total: 120_00 + n * 35 };
      turno.recebimentos.push({ ...pago, forma: 'PIX' });
    }
    if (!caixa.recolhe || gaveta < caixa.limite * 0.8) continue;
    const valor = Math.floor((gaveta - caixa.fundo) / 50_00) * 50_00;
    const numero = String(turno.retiradas.length + 1).padStart(3, '0');
    const estornada = turno.retiradas.length === 1;
    turno.retiradas.push({ em: em + 30_000, numero, valor, aprovadoPor: GERENTE, estornada });
    if (!estornada) gaveta -= valor;
  }
};

export const somar = <T>(lista: readonly T[], valor: (item: T) => number) =>
  lista.reduce((s, item) => s + valor(item), 0);

/** The register as it stands at an instant: what is still to come is left out. */
const ateAgora = (turno: Turno, agora: number, dia: string) => {
  const passou = ({ em }: { em: number }) => em <= agora;
  const vendas = turno.vendas.filter(passou);
  const recebimentos = turno.recebimentos.filter(passou);
  const retiradas = turno.retiradas.filter(passou);
  const sangrias = somar(retiradas, r => (r.estornada ? 0 : r.valor));
  const fechado = turno.fechaEm !== undefined && agora >= turno.abertoEm + turno.fechaEm * HORA;
  return {
    ...turno,
    /** The calendar day to which the shift belongs. */
    dia,
    vendas,
    recebimentos,
    retiradas,
    sangrias,
    total: somar(vendas, v => v.total),
    gaveta: turno.fundo + somar(vendas, v => (v.forma === 'DINHEIRO' ? v.total : 0)) - sangrias,
    estado: !fechado ? 'ABERTO' : turno.pendencia ? 'PENDENCIA' : 'FECHADO',
    pendencia: fechado ? (turno.pendencia ?? null) : null,
  };
};
export type Situacao = ReturnType<typeof ateAgora>;

interface Onde {
  id: string;
  semente: number;
  clientes: readonly Cliente[];
  agora(): Date;
}

/** The registers' shifts, and what approvals do to them. */
export const criarTurnos = ({ id, semente, clientes, agora }: Onde) => {
  // The store never closes. It has been selling for eight hours when the server starts, at any time of day; each day
  // after that one begins at midnight.
  const primeiro = diaLocal(agora());
  const abriu = agora().getTime() - 8 * HORA;
  // The sales of a day are invented when somebody first asks for them. Customers registered since the start are left
  // out: they would otherwise have bought before they existed.
  const antigos = [...clientes];

  /** Invents a whole day of sales beforehand. `ateAgora` then shows those that have happened by now. */
  const criarDia = (dia: string): Turno[] => {
    const haDias = diasEntre(dia, primeiro);
    const inicio = haDias < 0 ? meiaNoite(dia) : abriu - haDias * DURACAO_DO_DIA;
    const fim = haDias > 0 ? inicio + DURACAO_DO_DIA : meiaNoite(somarDias(dia, 1));
    return CAIXAS.map((caixa, i) => criarTurno(caixa, id, inicio, fim, (semente + 100 * haDias) * 7919 + i, antigos));
  };
  const dias = new Map<string, Turno[]>();
  const turnosDe = (dia: string) => {
    const turnos = dias.get(dia) ?? criarDia(dia);
    dias.set(dia, turnos);
    return turnos;
  };

  /** The registers as they stand now, with their sales of today, or of the last `quantos` days. */
  const turnos = (quantos = 1): Situacao[] => {
    const instante = agora().getTime();
    return Array.from({ length: quantos }, (_, haDias) => {
      const dia = somarDias(diaLocal(agora()), -haDias);
      return turnosDe(dia).map(turno => ateAgora(turno, instante, dia));
    }).flat();
  };

  /** Does what a register was allowed to do: money leaves its drawer, or its closing is no longer pending. */
  const cumprir = ({ action, station, amount, requestedAt }: Pedido, por: string | null) => {
    const turno = turnosDe(diaLocal(new Date(requestedAt))).find(t => nomeDoCaixa(t) === station.displayName);
    if (!turno) return;
    if (action === 'CLOSING') turno.pendencia = undefined;
    if (action !== 'WITHDRAWAL') return;
    const numero = String(turno.retiradas.length + 1).padStart(3, '0');
    const valor = centavos(amount) ?? 0;
    turno.retiradas.push({ em: agora().getTime(), numero, valor, aprovadoPor: por ?? GERENTE, estornada: false });
  };

  return { turnos, cumprir };
};
