import type { CaixaAoVivo, CaixaComSangria, PainelDoDia, Porta, ResumoDoCaixa } from './contrato';
import type { Nuvem } from './nuvem';

interface AoVivo {
  /** The store's calendar day. */
  dia: string;
  caixas: CaixaAoVivo[];
  sangrias?: Omit<CaixaComSangria, 'estado'>[];
}
interface Hoje {
  sales: { net: string | null; count: number | null; averageTicket: string | null };
  cash?: { divergentToday?: number };
  stock?: { negative?: number };
}

const porNumero = new Intl.Collator('pt-BR', { numeric: true, sensitivity: 'base' });

const contar = (n: number | undefined, um: string, varios: string) => (n ? [`${n} ${n === 1 ? um : varios}`] : []);

/** The day at a glance. What the person may not see comes as null and stays null. */
export const painelNuvem = ({ chamar, registro, pessoaLida, agora }: Nuvem) =>
  ({
    async painel(): Promise<PainelDoDia> {
      const atualizadoEm = agora().toISOString();
      const { dia, caixas, sangrias } = await chamar<AoVivo>('GET', '/v1/app/cash/live');
      const hoje = await chamar<Hoje>('GET', `/v1/reports/today?date=${encodeURIComponent(dia)}`);
      return {
        loja: pessoaLida()?.pessoa.loja ?? (await registro()).loja,
        unidade: '',
        vendasHoje: hoje.sales.net,
        numeroVendas: hoje.sales.count,
        ticketMedio: hoje.sales.averageTicket,
        variacao: null,
        alertas: [
          ...contar(
            hoje.cash?.divergentToday,
            'caixa fechado com diferença hoje',
            'caixas fechados com diferença hoje',
          ),
          ...contar(hoje.stock?.negative, 'produto com saldo negativo', 'produtos com saldo negativo'),
        ],
        aprovacoesPendentes: 0,
        caixas: [...caixas].sort((a, b) => porNumero.compare(a.numero, b.numero)),
        atualizadoEm,
        ...(sangrias?.length && {
          sangrias: sangrias.map(({ cashSessionId, numero, sangria, sangriaPct }) => ({
            cashSessionId,
            numero,
            estado: 'ABERTO' as const,
            ...(sangria && { sangria }),
            ...(typeof sangriaPct === 'number' && { sangriaPct }),
          })),
        }),
      };
    },

    resumoCaixa: (cashSessionId: string) =>
      chamar<ResumoDoCaixa | null>('GET', `/v1/app/cash/sessions/${encodeURIComponent(cashSessionId)}/summary`),
  }) satisfies Partial<Porta>;
