/*
 * Invents 90 customer requests for a store, then lists them in groups, shows one group's entries
 * and closes groups as fulfilled or discarded. Groups are not stored: each call works them out
 * from the shared array by a key made of the product or the name, so a closing shows in the next
 * list. After the start no request is added or removed; only its status and closing reason change.
 */
import { type Produto, saldo } from '../dados/produtos.ts';
import { criarSorte } from '../dados/sorte.ts';
import type { Loja } from '../loja.ts';
import { comFuncao, comModulo, Recusa, type Rotas, texto } from '../rotas.ts';
import { diaLocal, HORA } from '../tempo.ts';
import { semAcento } from '../texto.ts';
import { somar } from './dia.ts';
import { lerPeriodo, noPeriodo } from './relatorios/periodo.ts';

/** What a customer asked for at a register, and the store did not have. */
interface Pedido {
  /**
   * Null for goods that the catalogue lacks; `nome` is then the free text that was asked for,
   * otherwise the product's description.
   */
  readonly produto: Produto | null;
  readonly nome: string;
  readonly quantos: number;
  readonly nota: string | null;
  readonly em: number;
  readonly caixa: string | null;
  readonly operador: string;
  status: 'OPEN' | 'FULFILLED' | 'DISCARDED';
  motivo: string | null;
}

/**
 * The first two differ only in upper and lower case, so `grupoDe` puts them into one group.
 */
const SEM_CADASTRO = [
  'Betoneira 150 litros',
  'BETONEIRA 150 LITROS',
  'telha ecológica verde 2 metros por 95 para garagem, a mesma que vendiam no ano passado',
  'Grama sintética',
  'massa p/ drywall 28kg',
];
const NOTAS = [null, null, null, 'cliente volta na sexta', 'obra grande, quer preço de atacado e entrega no sítio'];

const inventar = ({ semente, catalogo, turnos, agora }: Loja): Pedido[] => {
  const { entre } = criarSorte(semente + 50);
  const emFalta = catalogo.produtos.filter(p => saldo(p) <= 0).slice(0, 12);
  const caixas = turnos();
  return Array.from({ length: 90 }, (): Pedido => {
    // The product of two random numbers is small more often: so the first products are asked for most.
    const qual = Math.floor((entre(0, 99) * entre(0, 99) * (emFalta.length + SEM_CADASTRO.length)) / 9802);
    // The index runs through the missing products first and then through the free names. With 12
    // products and 5 names, the highest draw, 99 * 99 * 17 / 9802, is cut to 16, which is the last
    // name.
    const produto = emFalta[qual] ?? null;
    const caixa = caixas[entre(0, caixas.length - 1)];
    // The times lie 1 to 50400 minutes back, that is up to 35 days. About one request in ten names
    // no register.
    return {
      produto,
      nome: produto?.descricao ?? SEM_CADASTRO[qual - emFalta.length] ?? '',
      quantos: entre(1, 6),
      nota: NOTAS[entre(0, NOTAS.length - 1)] ?? null,
      em: agora().getTime() - entre(1, 35 * 24 * 60) * (HORA / 60),
      caixa: entre(0, 9) ? `Caixa ${caixa?.numero}` : null,
      operador: caixa?.operador ?? '',
      status: 'OPEN',
      motivo: null,
    };
  });
};

/**
 * The prefix keeps product ids and names apart. "Grama sintética" becomes n:GRAMA_SINTETICA, the
 * very key that `disputado` holds, so a change to this spelling must be made there too.
 */
const grupoDe = ({ produto, nome }: Pedido) =>
  produto
    ? `p:${produto.productId}`
    : `n:${semAcento(nome)
        .toUpperCase()
        .replace(/[^A-Z0-9]+/g, '_')}`;

/** The purchase requests: what customers asked for and the store did not have. */
export const criarPedidosDeCompra = (loja: Loja) => {
  const pedidos = inventar(loja);
  // The latest request comes first; `resumir` relies on this.
  const doGrupo = (groupId: string) => pedidos.filter(p => grupoDe(p) === groupId).sort((a, b) => b.em - a.em);
  const aberto = (p: Pedido) => p.status === 'OPEN';
  /** With `movimento`, another buyer fulfils this group right after it was opened, so that one can try that case. */
  const disputado = 'n:GRAMA_SINTETICA';

  const resumir = (groupId: string, todos: readonly Pedido[], contados: readonly Pedido[]) => {
    const abertos = todos.filter(aberto);
    // The latest open request gives the group its name and product; once all are closed, the
    // latest of all does. A group without any request is a 404.
    const [ultimo] = abertos.length ? abertos : todos;
    if (!ultimo) throw new Recusa(404, 'REQUEST_NOT_FOUND');
    const { produto, nome, em } = ultimo;
    return {
      groupId,
      name: nome,
      productId: produto?.productId ?? null,
      sku: produto?.sku ?? null,
      onHand: produto && String(saldo(produto) / 1000),
      requests: contados.length,
      quantity: String(somar(contados, p => p.quantos)),
      openTotal: abertos.length,
      lastAt: new Date(em).toISOString(),
    };
  };

  const fechar = (groupId: string, status: 'FULFILLED' | 'DISCARDED', motivo: string | null) => {
    // Requests closed earlier keep their status and reason. With nothing open, which includes an
    // unknown group, the answer is a 409.
    const abertos = doGrupo(groupId).filter(aberto);
    if (!abertos.length) throw new Recusa(409, 'NOTHING_OPEN');
    for (const p of abertos) Object.assign(p, { status, motivo });
    return { groupId, closed: abertos.length };
  };

  const listar = (busca: URLSearchParams) => {
    const periodo = lerPeriodo(busca);
    const items = [...new Set(pedidos.filter(aberto).map(grupoDe))]
      .map(groupId => {
        const todos = doGrupo(groupId);
        // The period limits the counts but not the groups: one with 3 open requests, none of them
        // in the period, is still listed, with `requests` 0 and `openTotal` 3.
        const contados = todos.filter(p => aberto(p) && noPeriodo(diaLocal(new Date(p.em)), periodo));
        return resumir(groupId, todos, contados);
      })
      .filter(g => busca.get('onlyUnlinked') !== 'true' || g.productId === null)
      .sort((a, b) => b.requests - a.requests || b.openTotal - a.openTotal || b.lastAt.localeCompare(a.lastAt));
    // The totals are taken from the filtered groups, so they follow `onlyUnlinked` as well.
    return {
      ...periodo,
      items,
      totals: {
        requests: somar(items, g => g.requests),
        groups: items.length,
        unlinked: items.filter(g => g.productId === null).length,
      },
    };
  };

  const abrir = (groupId: string) => {
    const todos = doGrupo(groupId);
    return {
      ...resumir(groupId, todos, todos.filter(aberto)),
      entries: todos.map(p => ({
        requestedAt: new Date(p.em).toISOString(),
        station: p.caixa,
        operator: p.operador,
        quantity: String(p.quantos),
        note: p.nota,
        status: p.status,
        closeReason: p.motivo,
      })),
    };
  };

  const rota = (atender: Parameters<typeof comModulo>[1]) =>
    comModulo('PEDIDOS_COMPRAS', comFuncao('mais.pedidosCompras', atender));
  const rotas: Rotas = {
    'GET /v1/purchase-requests': rota(({ busca }) => listar(busca)),
    'GET /v1/purchase-requests/groups/:id': rota((_, groupId = '') => {
      const grupo = abrir(groupId);
      // `grupo` was read before the closing, so the caller still sees open requests, and an
      // attempt to fulfil them then gets the 409. The test of `openTotal` keeps a later visit from
      // running into that refusal itself.
      if (loja.movimento && groupId === disputado && grupo.openTotal) fechar(groupId, 'FULFILLED', null);
      return grupo;
    }),
    'POST /v1/purchase-requests/groups/:id/fulfill': rota((_, groupId = '') => fechar(groupId, 'FULFILLED', null)),
    'POST /v1/purchase-requests/groups/:id/discard': rota(({ corpo }, groupId = '') =>
      fechar(groupId, 'DISCARDED', texto(corpo, 'reason')),
    ),
  };
  return { rotas, atender: (groupId: string) => fechar(groupId, 'FULFILLED', null) };
};
