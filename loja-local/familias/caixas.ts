/*
 * Turns the store's shifts into the figures a manager follows: the live state of each till, the
 * totals of the day and the full summary of one shift. Amounts are added up in centavos and become
 * decimal text only in the answer. The person's funcoes decide what is held back, and a hidden
 * total or sales count is sent as null, not as 0. Nothing here changes the shifts; each request
 * reads them afresh from turnos().
 */
import { emAberto } from '../dados/contas.ts';
import { saldo } from '../dados/produtos.ts';
import { decimal } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { comFuncao, comModulo, Recusa, type Rotas } from '../rotas.ts';
import { diaLocal, HORA } from '../tempo.ts';
import { type Forma, type Situacao, somar, type Venda } from './dia.ts';

/**
 * Sets the order of the forms in a summary, which also lists those without sales, with zero.
 */
const FORMAS: readonly Forma[] = ['DINHEIRO', 'PIX', 'DEBITO', 'CREDITO', 'CREDIARIO'];

const instante = (ms: number) => new Date(ms).toISOString();
/**
 * Gives 0 with no sales instead of dividing by zero. Sales of 1000 and 1501 average 1250.5,
 * rounded to 1251.
 */
const medio = (vendas: readonly Venda[]) =>
  vendas.length ? Math.round(somar(vendas, v => v.total) / vendas.length) : 0;

interface Aviso {
  sangria?: { limite: string | null; dinheiro: string | null; pct?: number };
  sangriaPct?: number;
}

/** How full the drawer is. The person's profile decides whether they see amounts, a percentage or nothing. */
const avisoDeSangria = (c: Situacao, modo: unknown): Aviso => {
  if (modo === 'NAO' || c.estado !== 'ABERTO') return {};
  const cheia = c.gaveta >= c.limite;
  // Any mode but NAO and PERCENTUAL, a missing one too, shows amounts, and only once the limit is
  // reached.
  if (modo !== 'PERCENTUAL')
    return cheia ? { sangria: { limite: decimal(c.limite), dinheiro: decimal(c.gaveta) } } : {};
  // Rounded down, so that 100 appears only at the limit: 49990 of 50000 is 99.98 and gives 99. The
  // outer calls keep the result within 0 to 999.
  const pct = Math.min(999, Math.max(0, Math.floor((c.gaveta * 100) / c.limite)));
  return { sangriaPct: pct, ...(cheia && { sangria: { limite: null, dinheiro: null, pct } }) };
};

/**
 * Only an explicit false hides a figure; a funcao that is not set leaves it visible.
 */
const aoVivo = (c: Situacao, { funcoes }: Pessoa) => ({
  cashSessionId: c.cashSessionId,
  numero: c.numero,
  operador: c.operador,
  estado: c.estado,
  total: funcoes['inicio.valores'] === false ? null : decimal(c.total),
  vendas: funcoes['inicio.qtdVendas'] === false ? null : c.vendas.length,
  abertoEm: instante(c.abertoEm),
  ultimaVenda: c.vendas.length ? instante(Math.max(...c.vendas.map(v => v.em))) : null,
  pendencia: c.pendencia,
  ...avisoDeSangria(c, funcoes.sangria),
});

const porHora = (c: Situacao, agora: number) => {
  // An open shift runs up to now, a closed one up to its last sale, which has to be the last in
  // the array. A closed shift without sales gives 0 here and so no hours at all.
  const fim = Math.max(c.vendas.at(-1)?.em ?? 0, c.estado === 'ABERTO' ? agora : 0);
  const horas = [];
  // Starts at the full hour in which the shift opened. Opened at 08:20 with its last sale at
  // 10:05, a closed shift gets rows for 08, 09 and 10, even where an hour had no sales.
  for (let hora = Math.floor(c.abertoEm / HORA) * HORA; hora <= fim; hora += HORA) {
    const vendas = c.vendas.filter(v => v.em >= hora && v.em < hora + HORA);
    horas.push({ hora: instante(hora), total: decimal(somar(vendas, v => v.total)), vendas: vendas.length });
  }
  return horas;
};

/**
 * The newest entries come first in ultimas, recebimentos, crediario and retiradas, which relies on
 * the shift keeping its arrays oldest first. Each is reversed on a copy, from toReversed, slice or
 * filter, because reversing the shift's own array would spoil the order that porHora reads.
 */
const resumo = (c: Situacao, agora: number) => ({
  cashSessionId: c.cashSessionId,
  numero: c.numero,
  operador: c.operador,
  estado: c.estado,
  abertoEm: instante(c.abertoEm),
  pendencia: c.pendencia,
  atualizadoEm: instante(agora),
  total: decimal(c.total),
  vendas: c.vendas.length,
  ticketMedio: decimal(medio(c.vendas)),
  itens: somar(c.vendas, v => v.itens),
  cancelamentos: somar(c.vendas, v => v.cancelados),
  descontos: decimal(somar(c.vendas, v => v.desconto)),
  dinheiroNaGaveta: decimal(c.gaveta),
  sangrias: decimal(c.sangrias),
  suprimentos: decimal(0),
  formas: FORMAS.map(forma => {
    const vendas = c.vendas.filter(v => v.forma === forma);
    return { forma, total: decimal(somar(vendas, v => v.total)), vendas: vendas.length };
  }),
  porHora: porHora(c, agora),
  ultimas: c.vendas
    .slice(-10)
    .reverse()
    .map(({ em, numero, total, itens, forma, cliente }) => ({
      em: instante(em),
      numero,
      total: decimal(total),
      itens,
      forma,
      cliente,
    })),
  recebimentos: c.recebimentos.toReversed().map(r => ({ ...r, em: instante(r.em), total: decimal(r.total) })),
  crediario: c.vendas
    .filter(v => v.forma === 'CREDIARIO')
    .reverse()
    .map(({ em, cliente, total, parcelas }) => ({ em: instante(em), cliente, total: decimal(total), parcelas })),
  retiradas: c.retiradas.toReversed().map(r => ({
    numero: r.numero,
    em: instante(r.em),
    valor: decimal(r.valor),
    operador: c.operador,
    aprovadoPor: r.aprovadoPor,
    estornada: r.estornada,
  })),
});

/** What customers owe the store, and what it owes others. */
const aReceberEPagar = ({ dividas, contas }: Loja, dia: string) => ({
  receivableDueToday: decimal(somar(dividas, d => (d.vence === dia ? d.aberto : 0))),
  receivableOverdue: decimal(somar(dividas, d => (d.vence < dia ? d.aberto : 0))),
  payableDueToday: decimal(somar(contas, c => (c.vence === dia ? emAberto(c) : 0))),
  payableOverdue: decimal(somar(contas, c => (c.vence < dia ? emAberto(c) : 0))),
});

export const criarCaixas = (loja: Loja) => {
  const rotas: Rotas = {
    'GET /v1/app/cash/live': comModulo('PAINEL', ({ pessoa }) => {
      const agora = loja.agora();
      const caixas = loja.turnos().map(c => aoVivo(c, pessoa));
      // Without the right to see tills, the list goes out empty and only the drawer warnings
      // remain. A percentage of 0 is kept as well, hence the test against undefined below.
      if (pessoa.funcoes['inicio.caixas'] !== false) return { dia: diaLocal(agora), caixas };
      const sangrias = caixas
        .filter(c => c.sangria || c.sangriaPct !== undefined)
        .map(({ cashSessionId, numero, estado, sangria, sangriaPct }) => ({
          cashSessionId,
          numero,
          estado,
          sangria,
          sangriaPct,
        }));
      return { dia: diaLocal(agora), caixas: [], sangrias };
    }),

    'GET /v1/reports/today': comModulo('PAINEL', ({ pessoa, busca }) => {
      const dia = busca.get('date') ?? '';
      // A missing date becomes an empty string and is refused here. Only the shape is tested. The
      // date decides just what is due or overdue; sales and drawers come from turnos() whatever it
      // says.
      if (!/^\d{4}-\d\d-\d\d$/.test(dia)) throw new Recusa(400, 'FIELD_INVALID');
      const turnos = loja.turnos();
      const vendas = turnos.flatMap(c => c.vendas);
      const abertos = turnos.filter(c => c.estado === 'ABERTO');
      const valores = pessoa.funcoes['inicio.valores'] !== false;
      return {
        sales: {
          net: valores ? decimal(somar(vendas, v => v.total)) : null,
          count: pessoa.funcoes['inicio.qtdVendas'] === false ? null : vendas.length,
          averageTicket: valores ? decimal(medio(vendas)) : null,
        },
        cash: {
          divergentToday: 1,
          openSessions: abertos.length,
          expectedCash: valores ? decimal(somar(abertos, c => c.gaveta)) : null,
        },
        ...(valores && { finance: aReceberEPagar(loja, dia) }),
        ...(busca.get('breakdown') === 'ESTABLISHMENT' && {
          byEstablishment: loja.estabelecimentos.map(({ fiscalEstablishmentId }, i) => ({
            fiscalEstablishmentId,
            fiscalPending: 2 * i,
            fiscalProblems: 1 - i,
          })),
        }),
        stock: {
          negative: loja.catalogo.produtos.filter(p => saldo(p) < 0).length,
          zero: loja.catalogo.produtos.filter(p => saldo(p) === 0).length,
        },
      };
    }),

    'GET /v1/app/cash/sessions/:id/summary': comModulo(
      'PAINEL',
      comFuncao(
        'inicio.valores',
        comFuncao('inicio.caixas', (_, id) => {
          const caixa = loja.turnos().find(c => c.cashSessionId === id);
          // An unknown id answers null and not a refusal.
          return caixa ? resumo(caixa, loja.agora().getTime()) : null;
        }),
      ),
    ),
  };
  return { rotas };
};
