/*
 * Keeps the store's approval requests in one in-memory list and checks later changes against them.
 * `abrir` adds requests, fed by rotating samples or by people in the app, and listing or looking
 * up first brings the list up to the clock. `decidir` closes a pending request and, on approval,
 * gives it an `approvalId`. The person sends that id along with the change itself, and
 * `exigirAprovacao` compares person and change with the stored request before the change may go
 * on.
 */
import type { Alvo, Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { type Chamada, Recusa, type Rotas, soAprovadores, texto } from '../rotas.ts';
import type { criarTurnos } from './dia.ts';
import { comGaveta, MODELOS, type Modelo } from './pedidos-modelos.ts';

const VALIDADE_MS = 10 * 60_000;
const INTERVALO_MS = 2 * 60_000;

export interface Pedido {
  requestId: string;
  action: string;
  state: 'PENDING' | 'APPROVED' | 'DENIED' | 'EXPIRED';
  station: { displayName: string };
  requester: { displayName: string };
  /** The amount that the request is about, as decimal money; for a discount its percentage. */
  amount: string | null;
  reason: string;
  requestedAt: string;
  expiresAt: string;
  subject: {
    description: string | null;
    itemsCount: number;
    moreLines: number;
    lines: { description: string; quantity: string; total: string }[];
  };
  requesterRequestsToday: number;
  cashOperation?: Record<string, string | null>;
  /**
   * Set on approval only; the app sends it back as proof with the change.
   */
  approvalId?: string;
}

/**
 * A request for approval. When a person asks for it in the app, `alvo` is the change that it is for: the approval
 * serves no other.
 */
interface Guardado {
  readonly pedido: Pedido;
  /**
   * Null for sample requests, so no person can use their approval. It is compared by identity:
   * callers must pass the same `Pessoa` object.
   */
  readonly de: Pessoa | null;
  readonly alvo: Alvo | null;
  /** The changes for which the approval was used already: it serves each of them once. */
  readonly usos: Set<string>;
  /** The name of the person who approved it; null when a test command did. */
  por: string | null;
}

const FUNCOES: Readonly<Record<string, string>> = {
  produtos: 'Cadastrar e alterar produtos',
  promocoes: 'Criar promoções',
  'abaixo-do-custo': 'Vender abaixo do custo',
};

/**
 * What must agree between the approved change and the one now made. `exigirAprovacao` skips a
 * field that the change leaves undefined.
 */
const CAMPOS_DO_ALVO = ['action', 'permissionItemId', 'saleId', 'saleItemId', 'amount'] as const;

const textoOuNada = (valor: unknown) => (typeof valor === 'string' ? valor : null);

type Opcoes = Pick<Loja, 'agora' | 'movimento'> & ReturnType<typeof criarTurnos>;

export const criarPedidos = ({ agora, movimento, turnos, cumprir }: Opcoes) => {
  const guardados: Guardado[] = [];
  let proximoModelo = 0;
  let ultimoEm = agora().getTime();

  const abrir = (
    dados: Partial<Pedido> & Pick<Pedido, 'action'>,
    de: Pessoa | null = null,
    alvo: Alvo | null = null,
  ): Pedido => {
    const requester = dados.requester ?? { displayName: 'Ana Beatriz Lima' };
    // Counts by display name over the whole list, whatever state those requests are in.
    const antes = guardados.filter(g => g.pedido.requester.displayName === requester.displayName).length;
    const pedido: Pedido = {
      requestId: crypto.randomUUID(),
      state: 'PENDING',
      station: { displayName: 'Caixa 001' },
      amount: null,
      reason: 'Pedido do cliente',
      requestedAt: agora().toISOString(),
      expiresAt: new Date(agora().getTime() + VALIDADE_MS).toISOString(),
      subject: { description: null, itemsCount: 0, moreLines: 0, lines: [] },
      requesterRequestsToday: antes + 1,
      ...dados,
      requester,
    };
    guardados.push({ pedido, de, alvo, usos: new Set(), por: null });
    return pedido;
  };

  // Goes round the models and skips one for which `comGaveta` gives nothing. At least one model
  // must be usable, or the recursion would not end.
  const proximo = (): Modelo => {
    const modelo = MODELOS[proximoModelo++ % MODELOS.length];
    return (modelo && comGaveta(modelo, turnos())) ?? proximo();
  };
  const abrirProximo = (haMs = 0) => {
    const pedidoEm = agora().getTime() - haMs;
    abrir({
      ...proximo(),
      requestedAt: new Date(pedidoEm).toISOString(),
      expiresAt: new Date(pedidoEm + VALIDADE_MS).toISOString(),
    });
  };

  /** Brings the requests up to the clock: old ones expire, and in a moving store new ones arrive. */
  const emDia = () => {
    const ms = agora().getTime();
    // A request is already expired at the very millisecond of `expiresAt`. Decided requests keep
    // their state.
    for (const { pedido } of guardados)
      if (pedido.state === 'PENDING' && Date.parse(pedido.expiresAt) <= ms) pedido.state = 'EXPIRED';
    if (movimento && ms >= ultimoEm + INTERVALO_MS) {
      // Moves to now, not by one interval: after ten quiet minutes one request arrives, not five.
      // It also moves when four are pending, so the next chance comes two minutes later.
      ultimoEm = ms;
      if (guardados.filter(g => g.pedido.state === 'PENDING').length < 4) abrirProximo();
    }
    return guardados;
  };

  const achar = (id: string) => {
    const guardado = emDia().find(g => g.pedido.requestId === id);
    if (!guardado) throw new Recusa(404, 'REQUEST_NOT_FOUND');
    return guardado;
  };

  const decidir = (id: string, state: 'APPROVED' | 'DENIED', por: string | null = null) => {
    // `achar` expires old requests first, so a late decision ends in REQUEST_CLOSED.
    const guardado = achar(id);
    const { pedido } = guardado;
    if (pedido.state !== 'PENDING') throw new Recusa(409, 'REQUEST_CLOSED');
    pedido.state = state;
    guardado.por = por;
    if (state === 'APPROVED') {
      pedido.approvalId = crypto.randomUUID();
      cumprir(pedido, por);
    }
    return pedido;
  };

  const rotas: Rotas = {
    'GET /v1/pdv/approvals/requests': soAprovadores(() => ({ items: emDia().map(g => g.pedido) })),

    'POST /v1/pdv/approvals/requests': ({ pessoa, corpo }) => {
      const action = texto(corpo, 'action');
      const alvo: Alvo = {
        action,
        permissionItemId: textoOuNada(corpo.permissionItemId),
        saleId: textoOuNada(corpo.saleId),
        saleItemId: textoOuNada(corpo.saleItemId),
        amount: textoOuNada(corpo.amount),
      };
      // The id may join several functions: 'promocoes,abaixo-do-custo' becomes "Usar uma vez:
      // Criar promoções, Vender abaixo do custo". An unknown function is shown by its id.
      const funcoes = alvo.permissionItemId?.split(',').map(f => FUNCOES[f] ?? f);
      const pedido = {
        action,
        station: { displayName: 'App' },
        requester: { displayName: pessoa.nome },
        amount: textoOuNada(corpo.amount),
        reason: texto(corpo, 'reason'),
        subject: {
          description: funcoes ? `Usar uma vez: ${funcoes.join(', ')}` : null,
          itemsCount: 0,
          moreLines: 0,
          lines: [],
        },
      };
      return abrir(pedido, pessoa, alvo);
    },

    'GET /v1/pdv/approvals/requests/:id': ({ pessoa }, id) => {
      const { pedido, de } = achar(id);
      // Other people get the same answer as for an id that does not exist.
      if (de !== pessoa && !pessoa.modulos.includes('APROVAR')) throw new Recusa(404, 'REQUEST_NOT_FOUND');
      return pedido;
    },
    'POST /v1/pdv/approvals/requests/:id/approve': soAprovadores(({ pessoa }, id) =>
      decidir(id, 'APPROVED', pessoa.nome),
    ),
    'POST /v1/pdv/approvals/requests/:id/deny': soAprovadores((_, id) => decidir(id, 'DENIED')),
  };

  // Returns null where the person needs no approval, otherwise the approver's name, which is also
  // null after a test command. `quem` demands an approval even from people who normally need none.
  // Call it after all other checks and just before the change, because it uses the approval up.
  const exigirAprovacao = ({ pessoa, corpo }: Chamada, alvo: Alvo, quem?: 'ate do dono') => {
    if (!pessoa.comAprovacao && !quem) return null;
    if (!textoOuNada(corpo.approvalId)) throw new Recusa(403, 'APPROVAL_REQUIRED');
    // The check above has to come first: a missing id would equal the undefined `approvalId` of a
    // request that is still pending.
    const guardado = guardados.find(g => g.pedido.approvalId === corpo.approvalId);
    // The key order counts in this text, so a caller must build the same change in the same way
    // each time.
    const uso = JSON.stringify(alvo);
    const serve =
      guardado?.de === pessoa &&
      !guardado.usos.has(uso) &&
      CAMPOS_DO_ALVO.every(campo => alvo[campo] === undefined || (guardado.alvo?.[campo] ?? null) === alvo[campo]);
    if (!serve) throw new Recusa(409, 'APPROVAL_INVALID');
    guardado.usos.add(uso);
    return guardado.por;
  };

  // Oldest first. The first one, 130 seconds old, has 7 minutes 50 seconds left.
  for (const haMs of [130_000, 70_000, 5000]) abrirProximo(haMs);
  return {
    rotas,
    exigirAprovacao,
    pedirAprovacao: (pessoa: Pessoa, alvo: Alvo, reason: string) =>
      abrir(
        { action: alvo.action, station: { displayName: 'App' }, requester: { displayName: pessoa.nome }, reason },
        pessoa,
        alvo,
      ),
    pendentes: () => emDia().flatMap(({ pedido }) => (pedido.state === 'PENDING' ? [pedido] : [])),
    abrir,
    decidir,
    vencer: (id: string) => {
      achar(id).pedido.state = 'EXPIRED';
    },
  };
};
