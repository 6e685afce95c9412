/*
 * Builds the day's panel from two readings, one after the other: the live registers come first,
 * because their `dia` is the date for which the sales report is asked. If either reading fails,
 * there is no panel at all. The summary of a single register is a separate reading, through the
 * plain `ler`.
 */
import * as v from 'valibot';
import { aoVivo, hoje, resumo } from './caixas';
import type { PainelDoDia, Porta } from './contrato';
import type { NuvemDaLoja } from './nuvem';

/**
 * Compares digits as numbers, so that register "2" comes before "10".
 */
const porNumero = new Intl.Collator('pt-BR', { numeric: true, sensitivity: 'base' });

/**
 * Gives a list to spread into the alerts: zero, null and undefined add nothing, 1 gives "1 produto
 * com saldo negativo" and 3 gives "3 produtos com saldo negativo".
 */
const contar = (n: number | null | undefined, um: string, varios: string) =>
  n ? [`${n} ${n === 1 ? um : varios}`] : [];

/** The day at a glance. What the person may not see comes as null and stays null. */
export const painelNuvem = ({ ler, lerSempre, registro, pessoaLida, agora }: NuvemDaLoja) =>
  ({
    async painel(sinal?: AbortSignal): Promise<PainelDoDia> {
      // Taken before the readings, so that the panel does not claim to be newer than its figures.
      const atualizadoEm = agora().toISOString();
      const { dia, caixas, sangrias } = await lerSempre('/v1/app/cash/live', aoVivo, sinal);
      const { sales, cash, stock } = await lerSempre(`/v1/reports/today?date=${encodeURIComponent(dia)}`, hoje, sinal);
      return {
        loja: pessoaLida()?.pessoa.loja ?? (await registro()).loja,
        unidade: '',
        vendasHoje: sales.net,
        numeroVendas: sales.count,
        ticketMedio: sales.averageTicket,
        variacao: null,
        alertas: [
          ...contar(cash?.divergentToday, 'caixa fechado com diferença hoje', 'caixas fechados com diferença hoje'),
          ...contar(stock?.negative, 'produto com saldo negativo', 'produtos com saldo negativo'),
        ],
        aprovacoesPendentes: 0,
        caixas: [...caixas].sort((a, b) => porNumero.compare(a.numero, b.numero)),
        atualizadoEm,
        ...(sangrias.length && { sangrias: sangrias.map(s => ({ ...s, estado: 'ABERTO' as const })) }),
      };
    },

    resumoCaixa: (cashSessionId: string, sinal?: AbortSignal) =>
      ler(`/v1/app/cash/sessions/${encodeURIComponent(cashSessionId)}/summary`, v.nullable(resumo), sinal),
  }) satisfies Partial<Porta>;
