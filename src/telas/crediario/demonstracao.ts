import { BANCOS_DEMO } from '../../demonstracao/bancos';
import { porForma, vendidoHoje } from '../../demonstracao/caixas';
import { resumirContas } from '../../demonstracao/contas';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { DEVEDORA_DEMO } from '../../demonstracao/pessoas';
import { compararNomes } from '../../kit/comparar-nomes';
import { diaLocal, somarDias } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { CrediarioDeHoje, LinhaDoCrediario, PortaDoCrediario } from './contrato';
import { retratoDemo } from './retrato-demo';

export interface OpcoesDoCrediarioDemo {
  /** The store runs its credit by bank and pay day. */
  crediario?: 'banco';
  /** What the store grants whoever uses the demo. */
  concessoes?: readonly string[];
}

const [PRIMEIRO, SEGUNDO, TERCEIRO] = BANCOS_DEMO;

interface Devedor {
  nome: string;
  banco: string | null;
  diaDePagar: number | null;
  parcelas: number;
  vencido: string;
  aberto: string;
  /** How many days late the first instalment is; -1 when it is due today, 0 when it is not due yet. */
  atraso: number;
  em7Dias?: true;
  retrato?: true;
}

const devedor = (
  nome: string,
  { id }: { id: string | null },
  diaDePagar: number | null,
  parcelas: number,
  vencido: string,
  aberto: string,
  atraso: number,
  mais: Pick<Devedor, 'em7Dias' | 'retrato'> = {},
): Devedor => ({ nome, banco: id, diaDePagar, parcelas, vencido, aberto, atraso, ...mais });

const COM_RETRATO = { retrato: true } as const;
const CARTEIRA: readonly Devedor[] = [
  devedor(DEVEDORA_DEMO, PRIMEIRO, 5, 3, '140.00', '420.00', 15, COM_RETRATO),
  devedor('BENEDITO ROCHA', PRIMEIRO, 5, 2, '48.00', '96.00', 3, COM_RETRATO),
  devedor('CLEIDE MARIA NUNES', PRIMEIRO, 5, 2, '0.00', '310.50', 0, { em7Dias: true, retrato: true }),
  devedor('DAMIÃO SOUSA LIMA', PRIMEIRO, 5, 1, '0.00', '230.00', -1),
  devedor('EDNA BATISTA', PRIMEIRO, 10, 2, '35.00', '180.00', 6, COM_RETRATO),
  devedor('FRANCISCO DAS CHAGAS NETO', PRIMEIRO, 20, 1, '0.00', '120.00', 0, { em7Dias: true }),
  devedor('GERALDO PINTO', SEGUNDO, 10, 4, '260.00', '640.00', 10, COM_RETRATO),
  devedor('IVONE CASTRO MELO', SEGUNDO, 10, 1, '75.00', '75.00', 4),
  devedor('JOAQUIM TELES', TERCEIRO, 20, 1, '95.40', '95.40', 8, COM_RETRATO),
  devedor('LINDALVA DE SOUZA', TERCEIRO, 20, 3, '62.00', '280.00', 2, COM_RETRATO),
  devedor('MOACIR VIEIRA', { id: null }, null, 2, '0.00', '190.00', 0, { em7Dias: true }),
];

const FORMAS = [
  { methodId: 'demo-fp-1', kind: 'CASH', displayName: 'Dinheiro', active: true },
  { methodId: 'demo-fp-2', kind: 'PIX', displayName: 'Pix', active: true },
  { methodId: 'demo-fp-3', kind: 'CREDIT', displayName: 'Cartão', active: true },
];
const CAIXAS = [
  { stationId: 'demo-st-1', displayName: 'Caixa 001' },
  { stationId: 'demo-st-2', displayName: 'Caixa 002' },
];

const VENCE_HOJE = '1180.00';

const SITUACOES = ['EM_ATRASO', 'VENCE_HOJE', 'EM_DIA'] as const;
const situacao = (atraso: number) => SITUACOES[atraso > 0 ? 0 : atraso < 0 ? 1 : 2];

const somar = (carteira: readonly Devedor[], campo: 'aberto' | 'vencido') =>
  carteira.reduce((soma, d) => soma + centavos(d[campo]), 0);

const certo = <T>(data: T): ResultadoDaPorta<T> => ({ ok: true, data });

/** Eleven customers, and the store's rule of fine and interest for whoever is late. */
export const criarCrediarioDemo = (
  { agora, caixas, contas, estoque }: DadosDaDemo,
  { crediario, concessoes = [] }: OpcoesDoCrediarioDemo,
): PortaDoCrediario => {
  const porBanco = crediario === 'banco';
  /** Principal received, in cents, by instalment. */
  const pagos = new Map<string, number>();
  const daquiA = (dias: number) => somarDias(diaLocal(agora()), dias);
  const idDe = (i: number) => `demo-cr-${i + 1}`;
  const acharDevedor = (customerId: string) => CARTEIRA.findIndex((_, i) => idDe(i) === customerId);

  /** The customer after what was received here. What is overdue stands in the first instalment. */
  const comoEsta = (d: Devedor, i: number): Devedor => {
    const pago = Array.from({ length: d.parcelas }, (_, k) => pagos.get(`${idDe(i)}-t${k + 1}`) ?? 0);
    const vencido = Math.max(0, centavos(d.vencido) - (pago[0] ?? 0));
    return {
      ...d,
      vencido: deCentavos(vencido),
      aberto: deCentavos(centavos(d.aberto) - pago.reduce((soma, valor) => soma + valor, 0)),
      atraso: d.atraso > 0 && !vencido ? 0 : d.atraso,
    };
  };

  const linha = (d: Devedor, i: number): LinhaDoCrediario => ({
    customerId: idDe(i),
    name: d.nome,
    bankId: d.banco,
    payDay: d.diaDePagar,
    titles: d.parcelas,
    overdue: d.vencido,
    open: d.aberto,
    situation: situacao(d.atraso),
    daysLate: Math.max(0, d.atraso),
    oldestDue: daquiA(d.atraso > 0 ? -d.atraso : d.atraso < 0 ? 0 : d.em7Dias ? 4 : 12),
    dueNext7: d.em7Dias === true,
    hasPhoto: d.retrato === true,
  });

  const doBanco = (linhas: readonly LinhaDoCrediario[], bankId: string | null) => {
    const suas = linhas.filter(l => l.bankId === bankId);
    const dias = new Set(suas.flatMap(l => l.payDay ?? []));
    return {
      clientes: suas.length,
      emAtraso: suas.filter(l => l.situation === 'EM_ATRASO').length,
      dias: [...dias].sort((a, b) => a - b).map(dia => ({ dia })),
    };
  };

  const card = (): CrediarioDeHoje => {
    const carteira = CARTEIRA.map(comoEsta);
    const linhas = carteira
      .map(linha)
      .filter(l => centavos(l.open) > 0)
      .sort(
        (a, b) =>
          SITUACOES.indexOf(a.situation) - SITUACOES.indexOf(b.situation) ||
          b.daysLate - a.daysLate ||
          compararNomes(a.name, b.name),
      );
    const resta = (antes: number, campo: 'aberto' | 'vencido') =>
      deCentavos(antes - somar(CARTEIRA, campo) + somar(carteira, campo));
    const quantos = (vale: (l: LinhaDoCrediario) => boolean) => linhas.filter(vale).length;
    const emAtraso = quantos(l => l.situation === 'EM_ATRASO');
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
      // The totals are those of the whole store, whose other customers are not in this list.
      totais: { emAberto: resta(14920_00, 'aberto'), vencido: resta(2316_00, 'vencido'), venceHoje: VENCE_HOJE },
    };
  };

  const parcelasDe = (d: Devedor, customerId: string) => {
    const total = centavos(d.aberto);
    const parte = Math.round(total / d.parcelas);
    return Array.from({ length: d.parcelas }, (_, k) => {
      const valor = k === d.parcelas - 1 ? total - parte * k : parte;
      const titleId = `${customerId}-t${k + 1}`;
      const aberto = Math.max(0, valor - (pagos.get(titleId) ?? 0));
      const atrasada = k === 0 && centavos(d.vencido) > 0;
      const daysLate = atrasada ? d.atraso : 0;
      return {
        titleId,
        number: k + 2,
        count: d.parcelas + 1,
        dueDate: k === 0 ? (linha(d, 0).oldestDue ?? daquiA(0)) : daquiA(15 + 30 * k),
        open: deCentavos(aberto),
        daysLate,
        // Rounded half up; the collectors' demo rounds them down, as their store does.
        fine: deCentavos(atrasada ? Math.round(aberto * 0.02) : 0),
        interest: deCentavos(Math.round((aberto * 0.01 * daysLate) / 30)),
      };
    });
  };

  return {
    hoje: async () => {
      await espera(150);
      return certo(card());
    },
    resumoDia: async () => {
      await espera(150);
      const vendido = vendidoHoje(caixas);
      const { dueTodayBalance, overdueBalance } = resumirContas(contas, diaLocal(agora()));
      const ids = new Set([...estoque.catalogo, ...estoque.produtos].map(p => p.productId));
      const saldos = [...ids].map(id => Number(estoque.saldos.get(id) ?? 0));
      const emDinheiro = porForma(...caixas).find(f => f.forma === 'DINHEIRO')?.centavos ?? 0;
      return certo({
        sales: { net: deCentavos(vendido.centavos), count: vendido.vendas },
        cash: { openSessions: caixas.length, expectedCash: deCentavos(emDinheiro) },
        finance: { receivableDueToday: VENCE_HOJE, payableDueToday: dueTodayBalance, payableOverdue: overdueBalance },
        stock: { zero: saldos.filter(s => s === 0).length, negative: saldos.filter(s => s < 0).length },
      });
    },
    parcelas: async customerId => {
      await espera(150);
      const i = acharDevedor(customerId);
      const d = CARTEIRA[i];
      if (!d) return { ok: false, motivo: 'Cliente não encontrado.' };
      const installments = parcelasDe(d, customerId);
      return certo({
        customer: { name: d.nome, document: null, status: 'ACTIVE' },
        purchases: [{ reference: 'Venda 000123', installments }],
        open: deCentavos(installments.reduce((s, i) => s + centavos(i.open), 0)),
        overdue: comoEsta(d, i).vencido,
      });
    },
    formas: async () => FORMAS,
    receber: async ({ lines }) => {
      await espera(150);
      for (const l of lines) pagos.set(l.titleId, (pagos.get(l.titleId) ?? 0) + centavos(l.principal));
      return certo({ items: [] });
    },
    caixas: async () => certo(CAIXAS),
    imprimirNoCaixa: async ({ stationId }) => {
      await espera(150);
      return certo({ displayName: stationId === 'demo-st-2' ? 'Caixa 002' : 'Caixa 001' });
    },
    foto: async customerId => {
      const i = acharDevedor(customerId);
      return CARTEIRA[i]?.retrato
        ? certo({ mime: 'image/svg+xml', dataBase64: btoa(retratoDemo(i + 1)) })
        : { ok: false, motivo: 'Sem foto.' };
    },
    acesso: async () =>
      certo({
        'inicio.crediario': concessoes.includes('inicio.crediario'),
        'crediario.receber': concessoes.includes('crediario.receber'),
      }),
  };
};
