/*
 * Makes up a day of sales so that the TV can run without the cloud. `fetchDemo` reads the options
 * once and gives back a function that stands in for the network request, choosing by the address
 * between a code, its state and a whole panel. `painelDemo` works the sales out from the positions
 * of store and register, so the same options give the same sales at each reading and only the
 * times move. Sums go from register to store to group, which keeps the totals in agreement.
 */
import { LOJA_DEMO } from '../demonstracao/pessoas';
import type { CaixaDaTv, LojaDaTv, PainelDaTv, PareamentoDaTv, SangriaDaTv } from './contrato';
import type { Pedir } from './rede';

const LOJAS = ['Matriz', 'Vila Nova', 'Jardim das Palmeiras', 'Centro', 'Praia', 'Estação', 'Porto', 'Serra'];
const OPERADORES = [
  'Bruna Alves',
  'Caio Henrique',
  'Davi Moreira',
  'Elisa Prado',
  'Fábio Nunes',
  'Gabi Torres',
  'Hugo Batista',
  'Íris Camargo',
  'João Vicente',
  'Karina Lopes',
  'Lucas Ferraz',
  'Maíra Teles',
  'Nilo Andrade',
  'Olga Siqueira',
];

/** The cash in the registers' drawers, and how much each may hold, in whole reais. */
const GAVETAS = [1200, 3400, 4210, 1800, 3600, 900];
const LIMITE = 4000;

export interface OpcoesDaDemoTv {
  /** Sales 27 times as large. */
  grande: boolean;
  ocultos: boolean;
  lojas: number;
  modo: 'ALTERNAR' | 'LADO';
  /** How many registers each store has; 0 leaves the demo's usual number. */
  caixas: number;
  /** The stores watch their drawers, so the TV shows how full they are. */
  sangria: boolean;
  /** The second store does not answer. */
  fora: boolean;
}

export const opcoesDemoDaUrl = (busca: URLSearchParams): OpcoesDaDemoTv => {
  const ligada = (nome: string) => busca.get(nome) === '1';
  // A missing name reads as 0 and a word as NaN, so both give the default, as does a negative
  // number.
  const numero = (nome: string, padrao: number) => {
    const n = Number(busca.get(nome));
    return Number.isFinite(n) && n > 0 ? n : padrao;
  };
  return {
    grande: ligada('grande'),
    ocultos: ligada('ocultos'),
    lojas: Math.min(LOJAS.length, numero('lojas', 2)),
    modo: busca.get('modo') === 'LADO' ? 'LADO' : 'ALTERNAR',
    caixas: numero('caixas', 0),
    sangria: ligada('sangria'),
    fora: ligada('fora'),
  };
};

const somar = <T>(lista: readonly T[], valor: (item: T) => number) => lista.reduce((soma, x) => soma + valor(x), 0);
const listar = <T>(quantos: number, fazer: (i: number) => T) => Array.from({ length: quantos }, (_, i) => fazer(i));
/**
 * Cents become text with a decimal point: 510260 gives '5102.60'.
 */
const dinheiro = (centavos: number) => (centavos / 100).toFixed(2);
const pct = (parte: number, todo: number) => Math.round((parte * 100) / todo);

/**
 * The list of drawers repeats after its sixth. 1200 of 4000 is 30% and 'OK', 3400 is 85% and
 * 'ALERTA', 4210 is 105% and 'LIMITE'. Rounding down keeps a drawer just under the limit from
 * showing 100%. The suggested amount leaves 200 reais behind: 4010 out of 4210.
 */
const gaveta = (i: number, ocultos: boolean): SangriaDaTv => {
  const cheia = GAVETAS[i % GAVETAS.length] ?? 0;
  const parte = Math.floor((cheia * 100) / LIMITE);
  return {
    nivel: cheia >= LIMITE ? 'LIMITE' : parte >= 80 ? 'ALERTA' : 'OK',
    pct: parte,
    ...(!ocultos && {
      dinheiro: dinheiro(cheia * 100),
      limite: dinheiro(LIMITE * 100),
      sugerido: dinheiro((cheia - 200) * 100),
    }),
  };
};

/**
 * Sales fall by 411.30 for each further register and by 330.00 for each further store: the third
 * register of the second store has 5102.60 - 822.60 - 330.00 = 3950.00. The lower bound, which
 * rises with the register, keeps long lists above zero; in the first store it takes over at the
 * twelfth.
 */
export const painelDemo = (o: OpcoesDaDemoTv, agora: Date, caladaDesde: Date): PainelDaTv => {
  const haMinutos = (minutos: number) => new Date(agora.getTime() - minutos * 60_000).toISOString();
  // In the demo's usual layout the sixth register is closed. The second store has only three
  // there, so it has no closed one.
  const fechado = (i: number) => !o.caixas && i === 5;
  /** What each register has sold, in cents: a list for each store. */
  const vendidos = listar(o.lojas, l =>
    listar(o.caixas || (l === 1 ? 3 : 6), i =>
      fechado(i) ? 0 : Math.max(180_00 + 37_00 * i, 5102_60 - 411_30 * i - 330_00 * l) * (o.grande ? 27 : 1),
    ),
  );
  // Added up in cents, before any rounding to text or percentages.
  const totais = vendidos.map(caixas => somar(caixas, v => v));
  const totalDoGrupo = somar(totais, t => t);

  const caixaDemo = (vendido: number, i: number, total: number): CaixaDaTv => {
    const valor = o.ocultos ? { pctDia: pct(vendido, total) } : { total: dinheiro(vendido) };
    const numero = String(i + 1);
    if (fechado(i))
      return {
        numero,
        operador: null,
        estado: 'FECHADO',
        vendas: 0,
        abertoEm: null,
        ultimaVenda: null,
        aprovar: 0,
        sangria: null,
        ...valor,
      };
    return {
      numero,
      operador: OPERADORES[i % OPERADORES.length] ?? null,
      estado: 'ABERTO',
      vendas: 37 + ((31 * i) % 80),
      abertoEm: haMinutos(380 - 7 * i),
      ultimaVenda: haMinutos(i),
      aprovar: [0, 2, 0, 1][i] ?? 0,
      sangria: o.sangria ? gaveta(i, o.ocultos) : null,
      ...valor,
    };
  };

  // The average ticket divides cents by sales: the second store's usual 13083.90 over 37 + 68 + 99
  // = 204 sales gives '64.14'.
  const lojas = vendidos.map((porCaixa, l): LojaDaTv => {
    const total = totais[l] ?? 0;
    const caixas = porCaixa.map((vendido, i) => caixaDemo(vendido, i, total));
    // Registers at their limit go to the front and the others keep their order: the usual six
    // become 3, 1, 2, 4, 5, 6 when drawers are watched. A long list is cut at its end on the
    // store's screen, so these stay in sight.
    const noLimite = (c: CaixaDaTv) => c.sangria?.nivel === 'LIMITE';
    const abertos = caixas.filter(c => c.estado !== 'FECHADO');
    const numeroVendas = somar(abertos, c => c.vendas);
    // The silent store keeps its figures and is only marked as silent. With one store the option
    // has no effect.
    const calada = o.fora && l === 1;
    return {
      id: `demo-loja-${l + 1}`,
      nome: `${LOJA_DEMO} ${LOJAS[l]}`,
      situacao: calada ? 'SEM_RESPOSTA' : 'OK',
      semRespostaDesde: calada ? caladaDesde.toISOString() : null,
      temDados: true,
      numeroVendas,
      caixasAbertos: abertos.length,
      caixasTotal: caixas.length,
      variacaoPct: l === 1 ? -3 : 12,
      aprovar: somar(abertos, c => c.aprovar),
      aprovarPorCaixa: abertos.filter(c => c.aprovar).map(c => ({ caixa: c.numero, pedidos: c.aprovar })),
      caixas: [...caixas.filter(noLimite), ...caixas.filter(c => !noLimite(c))],
      ...(o.ocultos
        ? { pctGrupo: pct(total, totalDoGrupo) }
        : { total: dinheiro(total), ticketMedio: dinheiro(total / numeroVendas) }),
    };
  });

  return {
    contrato: '1.0.0',
    atualizadoEm: agora.toISOString(),
    tv: { nome: 'TV do escritório', grupo: LOJA_DEMO, modo: o.modo, segundos: 15, oculto: o.ocultos },
    grupo: {
      numeroVendas: somar(lojas, l => l.numeroVendas),
      caixasAbertos: somar(lojas, l => l.caixasAbertos),
      caixasTotal: somar(lojas, l => l.caixasTotal),
      aprovar: somar(lojas, l => l.aprovar),
      ...(!o.ocultos && { total: dinheiro(totalDoGrupo) }),
    },
    lojas,
  };
};

/** Answers in the cloud's place on a page with `demo=1`. */
export const fetchDemo = (busca: URLSearchParams, agora: () => Date): Pedir => {
  const opcoes = opcoesDemoDaUrl(busca);
  let leituras = 0;
  const emMinutos = (minutos: number) => new Date(agora().getTime() + minutos * 60_000);
  const corpoDe = (endereco: string): PareamentoDaTv | PainelDaTv => {
    // Tested before the looser `includes` below, which would match this address too and answer a
    // request for a code with a state.
    if (endereco.endsWith('/pairing'))
      return {
        pairingId: 'demo-tv',
        secret: 'kelp',
        code: 'W3PZ9H',
        expiresAt: emMinutos(292 / 60).toISOString(),
        qrText: 'ARUVE-TV:W3PZ9H',
      };
    if (endereco.includes('/pairing')) return { state: 'WAITING' };
    // The first reading succeeds even with `semconexao=1`, so the screen has figures before the
    // connection drops. Thrown inside the async function below, the error reaches the caller as a
    // rejected promise.
    if (leituras++ && busca.get('semconexao') === '1') throw new Error('sem conexão');
    return painelDemo(opcoes, agora(), emMinutos(-12));
  };
  return async endereco => new Response(JSON.stringify(corpoDe(endereco)));
};
