/*
 * Plays the store's part for purchase requests, from memory. Seeds are spread into single
 * requests, dated back from the moment the demo is created, and those records are the only state.
 * Groups are not stored: each call works them out from the requests, by product or by normalised
 * name. Closing a group writes into the same records, so the next list or group read shows it, and
 * creating the demo again starts from the seeds. Each call first waits a little, as a real
 * connection would.
 */
import { OPERADORES_DEMO } from '../../../demonstracao/pessoas';
import { type Dia, diaLocal } from '../../../kit/dia';
import { espera } from '../../../kit/espera';
import { milesimos } from '../../../kit/quantidade';
import { semAcento } from '../../../kit/sem-acento';
import type { ResultadoDaPorta } from '../../../porta/resultado';
import {
  type GrupoDePedidosDeCompra,
  JA_FECHADO,
  type ListaDePedidosDeCompra,
  type PedidosFechados,
  type PortaDosPedidos,
} from './contrato';

/** What a customer asked for at a register. */
interface Pedido {
  produto: Produto | null;
  nome: string;
  qtd: number;
  obs: string | null;
  em: Date;
  caixa: 1 | 2;
  operador: string;
  status: 'OPEN' | 'FULFILLED' | 'DISCARDED';
  motivo: string | null;
}
interface Produto {
  productId: string;
  sku: string;
  saldo: string;
}

/**
 * The order matters: the first operator is the default at register 1, the second at register 2,
 * and the third appears only where a seed names them.
 */
const [DO_CAIXA_1, DO_CAIXA_2, OUTRO_DO_CAIXA_2] = OPERADORES_DEMO;

interface Registro {
  /** How many days before the opening of the demo the product was asked for, and at which hour. */
  dias: number;
  hora: number;
  minuto: number;
  qtd?: number;
  obs?: string;
  caixa?: 1 | 2;
  operador?: string;
  nome?: string;
}
interface Semente {
  nome: string;
  produto?: Produto;
  quantos: number;
  /**
   * Called with `i` from 0 to `quantos` - 1; it must give the same kind of answer for each, as
   * nothing else varies the requests of a seed.
   */
  registro(i: number): Registro;
  /**
   * Seeds the requests as already fulfilled. With none open, the group stays out of the list, yet
   * it can still be read by its id.
   */
  comprado?: true;
}

const produto = (id: string, sku: string, saldo = '0'): Produto => ({ productId: `demo-p-${id}`, sku, saldo });

const CARVAO: readonly (readonly [dias: number, hora: number, minuto: number, qtd: number, obs?: string])[] = [
  [0, 10, 42, 2, 'churrasco no domingo'],
  [0, 9, 58, 1],
  [1, 18, 20, 3, 'levou de outra loja'],
  [1, 16, 5, 1],
  [1, 11, 30, 2],
  [2, 19, 12, 1, 'quer ser avisado'],
  [2, 10, 40, 2],
  [3, 17, 50, 1],
  [4, 9, 30, 1],
];

const SEMENTES: readonly Semente[] = [
  {
    nome: 'CARVÃO VEGETAL 3KG',
    produto: produto('carvao', '000355'),
    quantos: CARVAO.length,
    registro: i => {
      // The fallback only satisfies the type: `quantos` is the length of this table, so `i` stays
      // inside it.
      const [dias, hora, minuto, qtd, obs] = CARVAO[i] ?? [0, 0, 0, 0];
      return { dias, hora, minuto, qtd, caixa: i % 2 ? 2 : 1, ...(obs && { obs }) };
    },
  },
  {
    nome: 'LEITE EM PÓ 380 G',
    quantos: 7,
    // Typed in two ways, it is one product all the same.
    registro: i => ({
      dias: i % 3,
      hora: 17 - i,
      minuto: 10,
      ...(i % 2 && { nome: 'leite em pó 380g' }),
      ...(!i && { obs: 'lata, não sachê' }),
    }),
  },
  {
    nome: 'AZEITE DE OLIVA 500ML',
    produto: produto('azeite', '000518'),
    quantos: 6,
    // Alternates day and operator: `i` 0 is yesterday at 15:55 by the register's usual operator,
    // `i` 1 is two days ago at 15:54 by the other one.
    registro: i => ({
      dias: 1 + (i % 2),
      hora: 15,
      minuto: 55 - i,
      caixa: 2,
      ...(i % 2 && { operador: OUTRO_DO_CAIXA_2 }),
    }),
  },
  {
    nome: 'PILHA ALCALINA AAA',
    quantos: 5,
    registro: i => ({ dias: i % 4, hora: 9, minuto: 15 + i, qtd: i ? 1 : 4, caixa: i % 2 ? 2 : 1 }),
  },
  {
    nome: 'FRALDA G COM 44',
    produto: produto('fralda', '000733'),
    quantos: 4,
    registro: i => ({ dias: 2 + i, hora: 18, minuto: 40, caixa: 2, operador: OUTRO_DO_CAIXA_2 }),
  },
  {
    nome: 'ÁGUA MINERAL SEM GÁS 1,5L',
    produto: produto('agua', '000278'),
    quantos: 4,
    registro: i => ({ dias: i, hora: 8, minuto: 50, qtd: i ? 3 : 12, ...(!i && { obs: 'fardo fechado' }) }),
  },
  { nome: 'RAÇÃO PARA GATOS 1KG', quantos: 3, registro: i => ({ dias: 3 + i, hora: 11, minuto: 2 }) },
  {
    nome: 'DESINFETANTE LAVANDA 2L',
    produto: produto('desinf', '000612'),
    quantos: 2,
    registro: i => ({ dias: 4 + i, hora: 16, minuto: 21, caixa: 2 }),
  },
  { nome: 'VELA DE SETE DIAS', quantos: 2, registro: i => ({ dias: 4 + i, hora: 10, minuto: 5 }) },
  {
    nome: 'SABÃO EM PÓ 1,6KG',
    produto: produto('sabao', '000244', '3'),
    quantos: 1,
    registro: () => ({ dias: 5, hora: 14, minuto: 30, caixa: 2, operador: OUTRO_DO_CAIXA_2 }),
  },
  {
    nome: 'ÓLEO DE SOJA 900ML',
    produto: produto('oleo', '000119', '48'),
    quantos: 6,
    registro: i => ({ dias: 2 + i, hora: 12, minuto: 0 }),
    comprado: true,
  },
];

const semear = (hoje: Date): Pedido[] =>
  SEMENTES.flatMap(({ nome, produto = null, quantos, registro, comprado }) =>
    Array.from({ length: quantos }, (_, i): Pedido => {
      const { dias, hora, minuto, qtd = 1, obs = null, caixa = 1, ...r } = registro(i);
      // `Date` carries a day number below 1 into the month before: opened on 2 March, a request
      // with `dias` 2 gets day 0, the last of February.
      return {
        produto,
        nome: r.nome ?? nome,
        qtd,
        obs,
        em: new Date(hoje.getFullYear(), hoje.getMonth(), hoje.getDate() - dias, hora, minuto),
        caixa,
        operador: r.operador ?? (caixa === 1 ? DO_CAIXA_1 : DO_CAIXA_2),
        status: comprado ? 'FULFILLED' : 'OPEN',
        motivo: null,
      };
    }),
  );

/** "pó 380g" and "PÓ 380 G" are one name. */
export const chave = (nome: string): string =>
  semAcento(nome)
    .toUpperCase()
    .replace(/(\d)(?=[A-Z])/g, '$1_')
    .replace(/([A-Z])(?=\d)/g, '$1_')
    .replace(/[^A-Z0-9]+/g, '_')
    .replace(/^_|_$/g, '');

/**
 * The prefix keeps product ids and typed names apart, so a name can't fall into a registered
 * product's group. Both spellings of the milk powder give `n:LEITE_EM_PO_380_G`.
 */
const grupoDe = ({ produto, nome }: Pedido) => (produto ? `p:${produto.productId}` : `n:${chave(nome)}`);
const aberto = ({ status }: Pedido) => status === 'OPEN';
const somar = (pedidos: readonly Pedido[]) => String(milesimos(pedidos.reduce((s, p) => s + p.qtd, 0)));
const resumir = ({ nome, produto, em }: Pedido) => ({
  name: nome,
  productId: produto?.productId ?? null,
  onHand: produto?.saldo ?? null,
  lastAt: em.toISOString(),
});

/** What customers of the fictitious store asked for; grouped, counted and closed by the store's own rules. */
export const criarPedidosComprasDemo = (agora: () => Date): PortaDosPedidos => {
  // Seeded once and shared by the calls below, which change the records in place. Later calls
  // don't move the dates, even when the day changes.
  const pedidos = semear(agora());
  /** The requests of a group, the newest first. */
  const doGrupo = (groupId: string) =>
    pedidos.filter(p => grupoDe(p) === groupId).sort((a, b) => b.em.getTime() - a.em.getTime());

  // The period limits only `requests` and `quantity`. The group is listed as long as anything in
  // it is open, so `requests` may be 0. For the charcoal, with today as the whole period, it
  // counts 2 requests (quantities 2 and 1) while `openTotal` is 9.
  const resumoNoPeriodo = (groupId: string, from: Dia, to: Dia) => {
    const abertos = doGrupo(groupId).filter(aberto);
    // `doGrupo` sorts newest first, so this request gives the group its name and `lastAt`, even
    // when it lies outside the period.
    const [ultimo] = abertos;
    if (!ultimo) return [];
    const contados = abertos.filter(p => diaLocal(p.em) >= from && diaLocal(p.em) <= to);
    return [
      {
        ...resumir(ultimo),
        groupId,
        requests: contados.length,
        quantity: somar(contados),
        openTotal: abertos.length,
      },
    ];
  };

  const fechar = async (
    groupId: string,
    status: 'FULFILLED' | 'DISCARDED',
    motivo: string | null,
  ): Promise<ResultadoDaPorta<PedidosFechados>> => {
    await espera(200);
    // Looked up after the wait, so that of two closings sent together the second finds nothing
    // open and is refused. All open requests of the group are closed, whatever period the list was
    // showing.
    const abertos = doGrupo(groupId).filter(aberto);
    if (!abertos.length) return { ok: false, motivo: JA_FECHADO, codigo: 'NOTHING_OPEN' };
    for (const p of abertos) Object.assign(p, { status, motivo });
    return { ok: true, data: { closed: abertos.length } };
  };

  return {
    lista: async ({ from, to, onlyUnlinked }): Promise<ListaDePedidosDeCompra> => {
      await espera(200);
      // The set leaves each group once, and a group with nothing open yields an empty array, which
      // `flatMap` drops. Ties in the period's requests go to the group with more open in all, then
      // to the latest one.
      const items = [...new Set(pedidos.map(grupoDe))]
        .flatMap(groupId => resumoNoPeriodo(groupId, from, to))
        .filter(g => !onlyUnlinked || g.productId === null)
        .sort(
          (a, b) => b.requests - a.requests || b.openTotal - a.openTotal || Date.parse(b.lastAt) - Date.parse(a.lastAt),
        );
      // Counted after the filter: with `onlyUnlinked`, the totals cover just the unregistered
      // products. `groups` includes those with 0 requests in the period.
      const totals = {
        requests: items.reduce((s, g) => s + g.requests, 0),
        groups: items.length,
        unlinked: items.filter(g => g.productId === null).length,
      };
      return { items, totals };
    },

    grupo: async (groupId): Promise<GrupoDePedidosDeCompra> => {
      await espera(150);
      const todos = doGrupo(groupId);
      const abertos = todos.filter(aberto);
      // A fully closed group is still shown, under its newest request, with `openTotal` 0. Only an
      // id that matches no request throws.
      const ultimo = abertos[0] ?? todos[0];
      if (!ultimo) throw new Error('Este pedido não está mais na lista.');
      return {
        ...resumir(ultimo),
        sku: ultimo.produto?.sku ?? null,
        openTotal: abertos.length,
        quantity: somar(abertos),
        entries: todos.map(p => ({
          requestedAt: p.em.toISOString(),
          station: `Caixa 00${p.caixa}`,
          operator: p.operador,
          note: p.obs,
          quantity: String(p.qtd),
          status: p.status,
          closeReason: p.motivo,
        })),
      };
    },

    atender: groupId => fechar(groupId, 'FULFILLED', null),
    descartar: (groupId, reason) => fechar(groupId, 'DISCARDED', reason),
  };
};
