/*
 * Plays the store for the crediário screens, out of the demo's data in memory. The instalments are
 * one shared array: `receber` lowers or removes entries in it, and the list, the day's figures and
 * a customer's instalments are worked out from it anew at each call, so a payment shows in the
 * next reading. Amounts are whole cents inside and become decimal texts on the way out. Several
 * answers wait 150 ms first, so the screens also pass through their loading states.
 */
import { BANCOS_DEMO } from '../../demonstracao/bancos';
import { porForma, vendidoHoje } from '../../demonstracao/caixas';
import { resumirContas } from '../../demonstracao/contas';
import { DEVEDORES_DEMO, type DevedorDaDemo, resumirParcelas } from '../../demonstracao/crediario';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { compararNomes } from '../../kit/comparar-nomes';
import { diaLocal, diasEntre } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { CrediarioDeHoje, LinhaDoCrediario, PortaDoCrediario } from './contrato';
import { retratoDemo } from './retrato-demo';

/**
 * Both are optional: without them customers are not grouped by bank, and neither right is granted.
 */
export interface OpcoesDoCrediarioDemo {
  /** The store runs its credit by bank and pay day. */
  crediario?: 'banco';
  /** What the store grants whoever uses the demo. */
  concessoes?: readonly string[];
}

/**
 * The CASH entry is the one the counter takes as chosen until the person picks another.
 */
const FORMAS = [
  { methodId: 'demo-fp-1', kind: 'CASH', displayName: 'Dinheiro', active: true },
  { methodId: 'demo-fp-2', kind: 'PIX', displayName: 'Pix', active: true },
  { methodId: 'demo-fp-3', kind: 'CREDIT', displayName: 'Cartão', active: true },
];
/**
 * `imprimirNoCaixa` repeats these ids and names, so change them together.
 */
const CAIXAS = [
  { stationId: 'demo-st-1', displayName: 'Caixa 001' },
  { stationId: 'demo-st-2', displayName: 'Caixa 002' },
];

/**
 * The order matters: `linha` picks from it by index, and `card` sorts by it, with the late
 * customers first.
 */
const SITUACOES = ['EM_ATRASO', 'VENCE_HOJE', 'EM_DIA'] as const;

const certo = <T>(data: T): ResultadoDaPorta<T> => ({ ok: true, data });

/** Eleven customers, and the store's rule of fine and interest for whoever is late. */
export const criarCrediarioDemo = (
  { agora, caixas, contas, crediario: { parcelas, recebidos }, estoque }: DadosDaDemo,
  { crediario, concessoes = [] }: OpcoesDoCrediarioDemo,
): PortaDoCrediario => {
  const porBanco = crediario === 'banco';
  // Asked anew at each use, so a demo left open past midnight moves on to the next day.
  const hoje = () => diaLocal(agora());
  const acharDevedor = (customerId: string) => DEVEDORES_DEMO.find(d => d.customerId === customerId);
  const parcelasDe = (customerId: string) => parcelas.filter(p => p.customerId === customerId);

  /** The customer's line in the list; none for one who owes nothing any more. */
  const linha = ({ customerId, nome, banco, diaDePagar, retrato }: DevedorDaDemo): LinhaDoCrediario[] => {
    const suas = parcelasDe(customerId);
    // The first instalment decides the situation, the days late and the oldest due day, so each
    // customer's instalments must stand in order of due day.
    const [primeira] = suas;
    // An empty array makes `flatMap` in `card` leave the customer out.
    if (!primeira) return [];
    const { aberto, vencido } = resumirParcelas(suas, hoje());
    // Days from today to the due day, negative when late. At -8 the situation is EM_ATRASO with 8
    // days late, at 0 it is VENCE_HOJE, and at 5 it is EM_DIA and due within seven days.
    const faltam = diasEntre(hoje(), primeira.vence);
    return [
      {
        customerId,
        name: nome,
        bankId: banco,
        payDay: diaDePagar,
        titles: suas.length,
        overdue: deCentavos(vencido),
        open: deCentavos(aberto),
        situation: SITUACOES[faltam < 0 ? 0 : faltam ? 2 : 1],
        daysLate: Math.max(0, -faltam),
        oldestDue: primeira.vence,
        dueNext7: faltam > 0 && faltam <= 7,
        hasPhoto: retrato === true,
      },
    ];
  };

  const doBanco = (linhas: readonly LinhaDoCrediario[], bankId: string | null) => {
    const suas = linhas.filter(l => l.bankId === bankId);
    // A customer without a pay day adds nothing, and a day shared by several counts once.
    const dias = new Set(suas.flatMap(l => l.payDay ?? []));
    return {
      clientes: suas.length,
      emAtraso: suas.filter(l => l.situation === 'EM_ATRASO').length,
      dias: [...dias].sort((a, b) => a - b).map(dia => ({ dia })),
    };
  };

  const card = (): CrediarioDeHoje => {
    // By situation, then the longest delay first, then by name.
    const linhas = DEVEDORES_DEMO.flatMap(linha).sort(
      (a, b) =>
        SITUACOES.indexOf(a.situation) - SITUACOES.indexOf(b.situation) ||
        b.daysLate - a.daysLate ||
        compararNomes(a.name, b.name),
    );
    const { aberto, vencido, venceHoje } = resumirParcelas(parcelas, hoje());
    const quantos = (vale: (l: LinhaDoCrediario) => boolean) => linhas.filter(vale).length;
    const emAtraso = quantos(l => l.situation === 'EM_ATRASO');
    // The last group has a null `bankId`, which `doBanco` matches with the customers who have no
    // bank.
    const grupos = [
      ...BANCOS_DEMO.map(({ id, ...b }) => ({ bankId: id, ...b })),
      { bankId: null, nome: 'Sem banco', sigla: null, cor: 'CINZA' },
    ];
    return {
      porBanco,
      bancos: porBanco ? grupos.map(b => ({ ...b, ...doBanco(linhas, b.bankId) })) : [],
      linhas,
      geral: {
        vencidos: emAtraso,
        venceHoje: quantos(l => l.situation === 'VENCE_HOJE'),
        proximos7: quantos(l => l.situation === 'EM_DIA' && l.dueNext7),
      },
      alerta: { clientesEmAtraso: emAtraso },
      totais: { emAberto: deCentavos(aberto), vencido: deCentavos(vencido), venceHoje: deCentavos(venceHoje) },
    };
  };

  return {
    hoje: async () => {
      await espera(150);
      return certo(card());
    },
    resumoDia: async () => {
      await espera(150);
      const vendido = vendidoHoje(caixas);
      const { dueTodayBalance, overdueBalance } = resumirContas(contas, hoje());
      // A product may be in both lists; the set counts it once. One without a balance is taken as
      // 0 below and so adds to `zero`.
      const ids = new Set([...estoque.catalogo, ...estoque.produtos].map(p => p.productId));
      const saldos = [...ids].map(id => Number(estoque.saldos.get(id) ?? 0));
      const emDinheiro = porForma(...caixas).find(f => f.forma === 'DINHEIRO')?.centavos ?? 0;
      return certo({
        sales: { net: deCentavos(vendido.centavos), count: vendido.vendas },
        cash: { openSessions: caixas.length, expectedCash: deCentavos(emDinheiro) },
        finance: {
          receivableDueToday: deCentavos(resumirParcelas(parcelas, hoje()).venceHoje),
          payableDueToday: dueTodayBalance,
          payableOverdue: overdueBalance,
        },
        stock: { zero: saldos.filter(s => s === 0).length, negative: saldos.filter(s => s < 0).length },
      });
    },
    parcelas: async customerId => {
      await espera(150);
      const devedor = acharDevedor(customerId);
      if (!devedor) return { ok: false, motivo: 'Cliente não encontrado.' };
      const suas = parcelasDe(customerId);
      const { aberto, vencido } = resumirParcelas(suas, hoje());
      const installments = suas.map(({ titleId, number, count, vence, aberto }) => {
        // The due day comes first here, so the difference is positive when late. With 4800 cents
        // and 3 days, the fine is 96 and the interest 4.8, rounded to 5. An instalment that isn't
        // late gets 0 for both.
        const daysLate = Math.max(0, diasEntre(vence, hoje()));
        return {
          titleId,
          number,
          count,
          dueDate: vence,
          open: deCentavos(aberto),
          daysLate,
          // Rounded half up; the collectors' demo rounds them down, as their store does.
          fine: deCentavos(daysLate ? Math.round(aberto * 0.02) : 0),
          interest: deCentavos(Math.round((aberto * 0.01 * daysLate) / 30)),
        };
      });
      return certo({
        customer: { name: devedor.nome, document: null, status: 'ACTIVE' },
        purchases: [{ reference: 'Venda 000123', installments }],
        open: deCentavos(aberto),
        overdue: deCentavos(vencido),
      });
    },
    formas: async () => FORMAS,
    // The payment method and the tenders play no part here: the lines alone change the debt.
    receber: async ({ date, lines }) => {
      await espera(150);
      for (const { titleId, principal, interest } of lines) {
        const parcela = parcelas.find(p => p.titleId === titleId);
        // A line whose instalment is not in the list, such as one already settled, is passed over
        // and not recorded as received.
        if (!parcela) continue;
        // Interest does not lower the debt: the charges are worked out again from what stays open.
        parcela.aberto -= centavos(principal);
        // Removed in place, because the other readings use this same array. The customer's next
        // instalment then becomes the first.
        if (!parcela.aberto) parcelas.splice(parcelas.indexOf(parcela), 1);
        // The money taken includes the charges: 28.99 and 1.01 are recorded as 3000 cents.
        recebidos.push({ dia: date, valor: centavos(principal) + centavos(interest) });
      }
      return certo({ items: [] });
    },
    caixas: async () => certo(CAIXAS),
    imprimirNoCaixa: async ({ stationId }) => {
      await espera(150);
      return certo({ displayName: stationId === 'demo-st-2' ? 'Caixa 002' : 'Caixa 001' });
    },
    foto: async customerId => {
      const i = DEVEDORES_DEMO.findIndex(d => d.customerId === customerId);
      // An unknown customer has index -1, finds no entry and gets the same answer as one without a
      // portrait. `btoa` throws on characters above U+00FF, so the drawing must do without them.
      return DEVEDORES_DEMO[i]?.retrato
        ? certo({ mime: 'image/svg+xml', dataBase64: btoa(retratoDemo(i + 1)) })
        : { ok: false, motivo: 'Sem foto.' };
    },
    // A right that is not granted is answered as a plain false, not left out.
    acesso: async () =>
      certo({
        'inicio.crediario': concessoes.includes('inicio.crediario'),
        'crediario.receber': concessoes.includes('crediario.receber'),
      }),
  };
};
