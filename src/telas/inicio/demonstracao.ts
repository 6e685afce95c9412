/*
 * Plays the part of the server for a demonstration store, with registers, approval requests and
 * help requests held in memory. State moves only when it is asked for: a panel reading sells, a
 * question about requests may let a new one in, and expiry is judged against the clock at each
 * reading. The registers and the requests share two things, the pending list and the array of
 * approved withdrawals, so a decision shows in the next panel and summary. Sales and help requests
 * are written into the `DadosDaDemo` that is passed in.
 */
import { type CaixaDaDemo, formaDe, numeroDoCaixa, porForma, reparte, vendidoHoje } from '../../demonstracao/caixas';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { DONA_DEMO, LOJA_DEMO, OPERADORES_DEMO, UNIDADE_DEMO } from '../../demonstracao/pessoas';
import { deCentavos, centavos as emCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import type { CaixaAoVivo, PedidoDeAjuda, PedidoDeAprovacao, Porta, ResumoDoCaixa } from '../../porta/contrato';
import type { FuncoesDoApp } from '../../porta/funcoes';
import { painelComFuncoes } from '../../porta/painel-com-funcoes';

export interface OpcoesDoDia {
  /** The store shows a seller neither approval requests nor help requests. */
  vendedor?: boolean;
  /**
   * Counted from the first question about requests; 4000 when left out.
   */
  novoPedidoEmMs?: number;
  ajuda?: boolean;
  /**
   * Counted from the first reading of the help list; when left out, no further help request
   * arrives.
   */
  ajudaNovaEmMs?: number;
  funcoes?: FuncoesDoApp;
}

type Retirada = NonNullable<ResumoDoCaixa['retiradas']>[number];

const MINUTO = 60_000;
const ESPERA_DA_DECISAO_MS = 400;
const CERVEJA = 'CERVEJA PILSEN 350ML';
const CLIENTES = ['Rosana Prado', 'Tiago Melo', 'Vera Lins'] as const;

/**
 * These are indexes from zero: 2 is register 003, and 0 is register 001.
 */
const COM_PENDENCIA = 2;
const NO_LIMITE = 0;
/**
 * Used by both panel and summary, so that register 001 shows the same cash in each, above its
 * limit of 4000.
 */
const NA_GAVETA_CHEIA = '4120.75';
/**
 * These appear in the panel only; they are not among the registers that sell or have a summary.
 */
const FECHADOS = ['007', '008'];

/**
 * Without sales the average is zero instead of a division by zero.
 */
const media = (centavos: number, vendas: number) => deCentavos(vendas ? Math.round(centavos / vendas) : 0);
/**
 * Register 001 has been open for 300 minutes, 002 for 290, and so on.
 */
const minutosAberto = (i: number) => 300 - 10 * i;

type DiaDaDemonstracao = Pick<Porta, 'painel' | 'resumoCaixa' | 'pedidos' | 'decidir' | 'ajudas'>;

/**
 * A store whose day moves while somebody watches: every reading of the panel makes one sale, and
 * requests arrive some seconds after the first question. No timer runs here.
 */
export const criarDiaDemonstracao = (dados: DadosDaDemo, opcoes: OpcoesDoDia): DiaDaDemonstracao => {
  const { agora } = dados;
  const ha = (minutos: number) => new Date(agora().getTime() - minutos * MINUTO).toISOString();
  // `pendentes` and `retiradas` are kept out of the result. `retiradas` must stay the very array
  // that `decidir` pushes into, or the registers would not learn of an approval.
  const { pendentes, retiradas, ...pedidos } = criarPedidos(agora, opcoes);
  return {
    ...criarCaixas(dados.caixas, ha, opcoes, pendentes, retiradas),
    ...pedidos,
    ...(opcoes.ajuda && !opcoes.vendedor && { ajudas: criarAjudas(dados, opcoes) }),
  };
};

const criarCaixas = (
  caixas: readonly CaixaDaDemo[],
  ha: (minutos: number) => string,
  { funcoes }: OpcoesDoDia,
  pendentes: () => readonly PedidoDeAprovacao[],
  aprovadas: readonly Retirada[],
): Pick<Porta, 'painel' | 'resumoCaixa'> => {
  let passo = 0;
  // Nobody has sold yet, and -1 matches no register.
  let ultimoAVender = -1;

  // Registers take turns. The step is raised before the amount is worked out: the first sale gives
  // register 001 1990 + 1 * 731 = 2721 cents. Amounts run from 1990 to 6376 cents and repeat their
  // pattern every seven sales. With no registers the index is NaN, and nothing is sold.
  const vender = () => {
    ultimoAVender = passo % caixas.length;
    passo += 1;
    const caixa = caixas[ultimoAVender];
    if (!caixa) return;
    caixa.centavos += 1_990 + (passo % 7) * 731;
    caixa.vendas += 1;
  };

  // One approved withdrawal settles the matter for good, as only one register asks for it.
  const faltaSangria = () => !aprovadas.length;
  const situacaoDo = (i: number): Pick<CaixaAoVivo, 'estado' | 'pendencia'> =>
    i === COM_PENDENCIA && faltaSangria()
      ? { estado: 'PENDENCIA', pendencia: 'Sangria pendente' }
      : { estado: 'ABERTO', pendencia: null };
  // The register that sold last shows zero minutes; the others show 1, 3, 5 and so on by index.
  const minutosDaUltimaVenda = (i: number) => (i === ultimoAVender ? 0 : 1 + 2 * i);

  const aoVivo = ({ i, operador, centavos, vendas }: CaixaDaDemo): CaixaAoVivo => ({
    cashSessionId: numeroDoCaixa(i),
    numero: numeroDoCaixa(i),
    operador,
    ...situacaoDo(i),
    total: deCentavos(centavos),
    vendas,
    abertoEm: ha(minutosAberto(i)),
    ultimaVenda: ha(minutosDaUltimaVenda(i)),
    ...(i === NO_LIMITE && { sangria: { limite: '4000', dinheiro: NA_GAVETA_CHEIA } }),
  });

  const fechado = (numero: string): CaixaAoVivo => ({
    cashSessionId: numero,
    numero,
    operador: null,
    estado: 'FECHADO',
    total: '0.00',
    vendas: 0,
    abertoEm: null,
    ultimaVenda: null,
    pendencia: null,
  });

  return {
    async painel() {
      // The sale comes before everything is read, so totals, average and last sale time all
      // include it.
      vender();
      const { centavos: total, vendas: numeroVendas } = vendidoHoje(caixas);
      // This counts without letting a new request arrive; a conditional notice that does not apply
      // is `false` and is filtered out below.
      const { length: esperando } = pendentes();
      return painelComFuncoes(
        {
          loja: LOJA_DEMO,
          unidade: UNIDADE_DEMO,
          vendasHoje: deCentavos(total),
          numeroVendas,
          ticketMedio: media(total, numeroVendas),
          variacao: 12,
          alertas: [
            esperando > 0 && `${esperando} ${esperando === 1 ? 'aprovação' : 'aprovações'} esperando você`,
            faltaSangria() && 'Caixa 003 com sangria pendente',
          ].filter(a => a !== false),
          aprovacoesPendentes: esperando,
          caixas: [...caixas.map(aoVivo), ...FECHADOS.map(fechado)],
          atualizadoEm: ha(0),
        },
        funcoes,
      );
    },

    async resumoCaixa(numero): Promise<ResumoDoCaixa | null> {
      // The number is text: "002" becomes index 1. A closed or unknown number finds no register
      // and gives null.
      const caixa = caixas.find(c => c.i === Number(numero) - 1);
      if (!caixa) return null;
      const { i, operador, centavos, vendas } = caixa;
      const formas = porForma(caixa);
      const dinheiro = formas.find(f => f.forma === 'DINHEIRO')?.centavos ?? 0;
      const retirada = { operador, estornada: false };
      const duas = [
        { ...retirada, numero: '2', em: ha(35 + i), valor: '200.00', aprovadoPor: DONA_DEMO },
        { ...retirada, numero: '1', em: ha(140 + i), valor: '300.00', aprovadoPor: null },
      ];
      // Register 003 shows what was approved, as a copy of the shared array. Another register
      // shows two fixed withdrawals once its cash exceeds 800.00, so that the 500.00 can be taken
      // from it.
      const retiradas = i === COM_PENDENCIA ? [...aprovadas] : dinheiro > 80_000 ? duas : [];
      const retirado = retiradas.reduce((soma, r) => soma + emCentavos(r.valor), 0);
      // Apart from register 001 with its fixed amount, the drawer is 200.00 plus cash sales less
      // withdrawals: with 969.28 in cash and 500.00 withdrawn it holds 669.28.
      return {
        cashSessionId: numeroDoCaixa(i),
        numero: numeroDoCaixa(i),
        operador,
        ...situacaoDo(i),
        abertoEm: ha(minutosAberto(i)),
        atualizadoEm: ha(0),
        total: deCentavos(centavos),
        vendas,
        ticketMedio: media(centavos, vendas),
        itens: 3 * vendas + i,
        cancelamentos: i % 3 === 0 ? 1 : 0,
        descontos: deCentavos(450 * i),
        dinheiroNaGaveta: i === NO_LIMITE ? NA_GAVETA_CHEIA : deCentavos(20_000 + dinheiro - retirado),
        sangrias: deCentavos(retirado),
        suprimentos: '0.00',
        formas: formas.map(({ forma, centavos, vendas }) => ({ forma, total: deCentavos(centavos), vendas })),
        porHora: vendasPorHora(caixa, ha),
        ultimas: ultimasVendas(i, minutosDaUltimaVenda(i), ha),
        recebimentos: [{ em: ha(12), cliente: CLIENTES[1], parcelas: 2, total: '75', forma: 'PIX' }],
        crediario: [{ em: ha(18), cliente: CLIENTES[2], total: '120', parcelas: 3 }],
        retiradas,
      };
    },
  };
};

const vendasPorHora = ({ i, centavos, vendas }: CaixaDaDemo, ha: (minutos: number) => string) => {
  const aberto = minutosAberto(i);
  // One weight from 6 to 14 for each hour begun since opening. Register 002, open for 290 minutes,
  // gets five: 9, 7, 14, 12 and 10. Amounts and sales are shared out by the same weights, so a
  // strong hour is strong in both.
  const pesos = Array.from({ length: Math.ceil(aberto / 60) }, (_, h) => 6 + ((7 * h + 3 * i) % 9));
  const quantas = reparte(vendas, pesos);
  return reparte(centavos, pesos).map((total, h) => ({
    hora: ha(aberto - 60 * h),
    total: deCentavos(total),
    vendas: quantas[h] ?? 0,
  }));
};

const ultimasVendas = (i: number, minutosDaUltima: number, ha: (minutos: number) => string) => {
  // Runs backwards from the latest sale, which agrees with the time shown in the panel. For
  // register 001 with a sale just made, the five lie 0, 7, 13, 18 and 22 minutes back.
  let minutos = minutosDaUltima;
  return [0, 1, 2, 3, 4].map(k => {
    if (k) minutos += 2 + ((5 * k + i) % 6);
    return {
      em: ha(minutos),
      numero: String(412 - 37 * i - k).padStart(6, '0'),
      total: deCentavos(1_290 + ((2_711 * k + 977 * i) % 18_000)),
      itens: 1 + ((k + i) % 7),
      forma: formaDe(k + i),
      cliente: (k + i) % 4 === 0 ? (CLIENTES[k % 3] ?? null) : null,
    };
  });
};

/** Whether something that comes once, some time after the first question, is due now. */
const criarChegada = (agora: () => Date, depoisDeMs: number | undefined) => {
  // Set by the first call, not at creation, so the wait begins when somebody first looks.
  let primeira: number | null = null;
  // Without a delay it counts as arrived already, and the answer stays false.
  let chegou = depoisDeMs === undefined;
  return () => {
    primeira ??= agora().getTime();
    // With 4000, calls at 0 and 3999 ms give false, the first from 4000 ms on gives true, and
    // those after it false again.
    if (chegou || agora().getTime() - primeira < (depoisDeMs ?? 0)) return false;
    chegou = true;
    return true;
  };
};

const criarPedidos = (agora: () => Date, { vendedor, novoPedidoEmMs = 4_000 }: OpcoesDoDia) => {
  const em = (ms: number) => new Date(agora().getTime() + ms).toISOString();
  const valor = '300.00';
  // Made once, so its times run from the start of the day, and `decidir` can recognise it by
  // identity.
  const sangria: PedidoDeAprovacao = {
    requestId: 'req-demo-sangria',
    acao: 'WITHDRAWAL',
    caixa: 'Caixa 003',
    operador: OPERADORES_DEMO[2],
    valor,
    motivo: 'Excesso de dinheiro na gaveta',
    pedidoEm: em(-MINUTO),
    venceEm: em(4 * MINUTO),
    assunto: { descricao: null, itens: null, linhas: [], maisLinhas: 0 },
    pedidosHojeDoOperador: 1,
  };
  // A function, because its two minutes must run from its arrival and not from the start of the
  // day.
  const excluirItem = (): PedidoDeAprovacao => ({
    requestId: 'req-demo-excluir',
    acao: 'ITEM_REMOVE',
    caixa: 'Caixa 005',
    operador: OPERADORES_DEMO[0],
    valor: '10.98',
    motivo: 'Cliente desistiu',
    pedidoEm: em(0),
    venceEm: em(2 * MINUTO),
    assunto: {
      descricao: CERVEJA,
      itens: 12,
      linhas: [{ descricao: CERVEJA, quantidade: '2 UN', total: '10.98' }],
      maisLinhas: 0,
    },
    pedidosHojeDoOperador: 2,
  });

  let pedidos = vendedor ? [] : [sangria];
  const chegouOutro = criarChegada(agora, novoPedidoEmMs);
  // Expired requests are hidden at each reading; no timer has to remove them.
  const pendentes = () => pedidos.filter(p => Date.parse(p.venceEm) > agora().getTime());
  /** The approved withdrawals, all from the one register that asks for them. */
  const retiradas: Retirada[] = [];

  return {
    pendentes,
    retiradas,
    async pedidos() {
      // The seller is tested first, so that nothing ever arrives for one. A new request goes on
      // top.
      if (!vendedor && chegouOutro()) pedidos = [excluirItem(), ...pedidos];
      // Callers get a deep copy; changes to it do not reach the requests kept here.
      return structuredClone(pendentes());
    },
    async decidir(requestId, decisao) {
      await espera(ESPERA_DA_DECISAO_MS);
      // Looked up after the wait, so a request that expired or was decided meanwhile is refused.
      // Of two decisions at the same time, the second finds it gone.
      const pedido = pendentes().find(p => p.requestId === requestId);
      if (!pedido) return { ok: false, motivo: 'Este pedido já foi decidido ou venceu.' };
      pedidos = pedidos.filter(p => p !== pedido);
      // Any other decision just removes the request. This one also records the withdrawal, which
      // ends the register's pending state and lowers nothing but its own drawer.
      if (pedido === sangria && decisao === 'APROVAR') {
        const { operador } = sangria;
        retiradas.push({ numero: '1', em: em(0), valor, operador, aprovadoPor: DONA_DEMO, estornada: false });
      }
      return { ok: true, data: null };
    },
  } satisfies Pick<Porta, 'pedidos' | 'decidir'> & Record<string, unknown>;
};

const criarAjudas = (dados: DadosDaDemo, { ajudaNovaEmMs }: OpcoesDoDia): NonNullable<Porta['ajudas']> => {
  const { agora } = dados;
  const pedido = (requestId: string, i: 0 | 1 | 2, motivo: string, haMinutos: number): PedidoDeAjuda => ({
    requestId,
    caixa: `Caixa ${numeroDoCaixa(i)}`,
    operador: OPERADORES_DEMO[i],
    motivo,
    pedidoEm: new Date(agora().getTime() - haMinutos * MINUTO).toISOString(),
    atendidoPor: null,
  });
  // The list lives in `dados`, where other holders of the same object can see it, and is replaced
  // rather than changed in place.
  dados.ajudas = [pedido('ajd-demo-sos', 2, 'SOS — urgente', 2), pedido('ajd-demo-preco', 0, 'Preço divergente', 7)];
  const chegouOutra = criarChegada(agora, ajudaNovaEmMs);

  return {
    async lista() {
      // A new request comes in only when the list is read, and goes to the end.
      if (chegouOutra()) dados.ajudas = [...dados.ajudas, pedido('ajd-demo-troco', 1, 'Sem troco', 0)];
      return structuredClone(dados.ajudas);
    },
    async atender(requestId) {
      await espera(ESPERA_DA_DECISAO_MS);
      // As with approvals, the search follows the wait, so a request answered twice succeeds once.
      const atendida = dados.ajudas.find(a => a.requestId === requestId);
      if (!atendida) return { ok: false, motivo: 'Este pedido já foi atendido.' };
      dados.ajudas = dados.ajudas.filter(a => a !== atendida);
      // The answer is a new object that names who attended; the request itself has left the list.
      return { ok: true, data: { ...atendida, atendidoPor: DONA_DEMO } };
    },
  };
};
