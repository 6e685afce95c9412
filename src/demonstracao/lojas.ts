/*
 * Wraps a one-store `Porta` so that it answers for two stores. The first store reuses the day and
 * approvals of the port it is given, and the second is made up here with one register, one request
 * and its own count of readings. Callers list the stores and then ask for a store's port by id;
 * whatever else they call still goes to the base port.
 */
import type { LojaPareada, PainelDoDia, PedidoDeAprovacao, Porta, PortaDaLoja } from '../porta/contrato';
import { criarAbastecimentoDemo } from '../telas/abastecimento/demonstracao';
import { LOJA_DEMO, OPERADORES_DEMO } from './pessoas';

export interface OpcoesDasLojasDemo {
  /** The second store stops answering after its first reading. */
  offline?: boolean;
  /** The second store has no supply between stores. */
  semRecurso?: boolean;
}

const FILIAL_DEMO = `${LOJA_DEMO} Vila Nova`;
const OPERADORA = OPERADORES_DEMO[3];
const CAFE = 'CAFÉ TORRADO 500G FICTÍCIO';

/** The demo as a device that is paired with two stores. */
export const comLojasDemonstracao = (
  base: Porta,
  agora: () => Date,
  { offline = false, semRecurso = false }: OpcoesDasLojasDemo = {},
): Porta => {
  // With `offline`, the list shows the second store as offline from the start, although its first
  // reading still answers. `atual` stays with the first store because `selecionar` refuses every
  // change.
  const lojas: LojaPareada[] = [
    {
      id: 'demo-loja-matriz',
      nome: LOJA_DEMO,
      online: true,
      atual: true,
      legado: false,
      physicalSiteId: 'demo-site-matriz',
      storeNodeId: 'demo-node-matriz',
    },
    {
      id: 'demo-loja-filial',
      nome: FILIAL_DEMO,
      online: !offline,
      atual: false,
      legado: false,
      physicalSiteId: 'demo-site-filial',
      storeNodeId: 'demo-node-filial',
    },
  ];
  // The keys have to equal the ids in `lojas`; `daLoja` answers null for any other id.
  const portas = new Map<string, PortaDaLoja>([
    ['demo-loja-matriz', { ...dia(base), abastecimento: comAbastecimento(agora, true) }],
    ['demo-loja-filial', { ...criarFilial(agora, offline), abastecimento: comAbastecimento(agora, !semRecurso) }],
  ]);
  return {
    ...base,
    lojas: {
      // Callers get a copy, so changing an entry does not touch the demo's own list.
      listar: async () => structuredClone(lojas),
      // The second store has only its day, approvals and supplies: it cannot be opened.
      selecionar: async () => false,
      descartar() {},
      mesmaPessoa: async () => true,
      daLoja: id => portas.get(id) ?? null,
    },
  };
};

/**
 * The functions move to a new object, so they must not rely on `this` being the base port.
 */
const dia = ({ painel, pedidos, decidir }: Porta) => ({ painel, pedidos, decidir });

/**
 * The port is made once per store and each call answers the same one, so its state lasts between
 * visits.
 */
const comAbastecimento = (agora: () => Date, ligado: boolean) => {
  const porta = criarAbastecimentoDemo(agora, ligado);
  return async () => porta;
};

const criarFilial = (agora: () => Date, offline: boolean): Pick<Porta, 'painel' | 'pedidos' | 'decidir'> => {
  const hojeAs = (hora: number, minuto: number) => {
    // `setHours` changes this very Date and works in local time, so `agora` has to return a new
    // one at each call.
    const instante = agora();
    instante.setHours(hora, minuto, 0, 0);
    return instante.toISOString();
  };
  let pedidos: PedidoDeAprovacao[] = [
    {
      requestId: 'req-demo-filial',
      acao: 'ITEM_REMOVE',
      caixa: 'Caixa 1',
      operador: OPERADORA,
      valor: '18.90',
      motivo: 'Cliente desistiu',
      pedidoEm: hojeAs(9, 40),
      venceEm: new Date(agora().getTime() + 8 * 60_000).toISOString(),
      assunto: {
        descricao: CAFE,
        itens: 12,
        linhas: [{ descricao: CAFE, quantidade: '1 UN', total: '18.90' }],
        maisLinhas: 0,
      },
      pedidosHojeDoOperador: 1,
    },
  ];
  let leituras = 0;
  // Only `painel` raises the count. The first reading makes it 1 and passes; the second makes it
  // 2, and from then on both `painel` and `pedidos` throw when the store is offline.
  const responder = <T>(resposta: T): T => {
    if (offline && leituras > 1) throw new Error('Sem resposta da loja.');
    return resposta;
  };

  return {
    async painel(): Promise<PainelDoDia> {
      leituras++;
      // The store has a single register, so this is both its total and the store's. The average is
      // written out by hand: 12095.30 / 168 is about 71.996, shown as 72.00. Change the three
      // together.
      const total = '12095.30';
      const caixa = {
        cashSessionId: 'demo-filial-1',
        numero: '1',
        operador: OPERADORA,
        estado: 'ABERTO',
        total,
        vendas: 168,
        abertoEm: hojeAs(7, 10),
        ultimaVenda: agora().toISOString(),
        pendencia: null,
        sangria: { limite: '4000', dinheiro: '4310.40' },
      } as const;
      return responder({
        loja: FILIAL_DEMO,
        unidade: 'Vila Nova',
        vendasHoje: total,
        numeroVendas: 168,
        ticketMedio: '72.00',
        variacao: 9,
        alertas: [],
        aprovacoesPendentes: pedidos.length,
        caixas: [caixa],
        atualizadoEm: agora().toISOString(),
      });
    },
    pedidos: async () => responder(structuredClone(pedidos)),
    async decidir(id) {
      // The next `painel` counts what is left, here 0 instead of 1. An unknown id removes nothing
      // and is answered in the same way.
      pedidos = pedidos.filter(p => p.requestId !== id);
      return { ok: true, data: null };
    },
  };
};
