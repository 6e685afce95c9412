/*
 * Builds the finance screen: seven totals and two lists, customer debts to receive and bills to
 * pay. The query's period and filter shape the lists, which are sorted by due date and include
 * what is already overdue. The totals are taken from the data before the period is applied, so
 * they stay the same when the reader switches period or list.
 */
import { emAberto } from '../../dados/contas.ts';
import type { Loja } from '../../loja.ts';
import { diaBR, diaLocal, somarDias } from '../../tempo.ts';
import { somar } from '../dia.ts';
import { dinheiro, emReais, pagina, type Registro } from './vista.ts';

const POR_PAGINA = 30;

export const criarFinanceiro =
  ({ nome, agora, turnos, clientes, dividas, recebidos, contas }: Loja) =>
  (busca: URLSearchParams) => {
    const hoje = diaLocal(agora());
    // Any value other than '7', or none, means 30 days.
    const dias = busca.get('days') === '7' ? 7 : 30;
    const filtro = busca.get('filter');
    const titulo = (title: string, vence: string, valor: number, oque?: string): Registro => ({
      title,
      subtitle: `${oque ? `${oque} · ` : ''}Vence ${diaBR(vence)}`,
      badge: vence < hoje ? 'Vencido' : 'A vencer',
      ...emReais(valor),
    });
    // There is no lower bound, so overdue titles pass too. If today is 10 March and the period is
    // 7 days, the last day let in is 17 March.
    const noPrazo = ({ vence }: { vence: string }) => vence <= somarDias(hoje, dias);
    // Built once so that each debt finds its customer's name without a search through all
    // customers.
    const nomes = new Map(clientes.map(c => [c.customerId, c.nome]));
    const aReceber = dividas
      .filter(noPrazo)
      .sort((a, b) => a.vence.localeCompare(b.vence))
      .map(d => titulo(nomes.get(d.customerId) ?? '', d.vence, d.aberto));
    // Kept apart from the period because the totals below use it as well. Bills with nothing left
    // to pay drop out here.
    const abertas = contas.filter(c => emAberto(c) > 0).sort((a, b) => a.vence.localeCompare(b.vence));
    const aPagar = abertas.filter(noPrazo).map(c => titulo(c.credor, c.vence, emAberto(c), c.descricao));

    /**
     * All pages of a list when its own filter is on. The summary has the first page, and `expand` leads to the rest.
     */
    const secao = (title: string, itens: readonly Registro[], expand: string) => {
      // Both answers start from the same paged section; the summary then clears `paging` and
      // offers `expand`, the filter value that opens the full list.
      const inteira = pagina(`${title} próximos ${dias} dias`, itens, POR_PAGINA, busca);
      return filtro === expand ? inteira : { ...inteira, paging: undefined, expand };
    };

    const aberto = somar(dividas, d => d.aberto);
    // The same test as the badge in `titulo`: what is due today is still 'A vencer', so it ends up
    // in `aberto - vencido`.
    const vencido = somar(dividas, d => (d.vence < hoje ? d.aberto : 0));
    const noCaixa = somar(turnos(), t => somar(t.recebimentos, r => r.total));
    // These receipts can be from other days, so they are narrowed to today by local date. The
    // register receipts above are summed as `turnos()` returns them.
    const foraDoCaixa = somar(recebidos, r => (diaLocal(new Date(r.em)) === hoje ? r.total : 0));
    // Both ends are included. For 10 March the three totals end on 9 March, cover 10 March, and
    // run from 11 to 17 March, so no bill counts twice.
    const pagarEntre = (de: string, ate: string) =>
      somar(abertas, c => (c.vence >= de && c.vence <= ate ? emAberto(c) : 0));
    return {
      title: 'Financeiro',
      subtitle: nome,
      metrics: [
        dinheiro('Crediário em aberto', aberto),
        dinheiro('Vencido', vencido),
        dinheiro('A vencer · inclui hoje', aberto - vencido),
        dinheiro('Crediário recebido hoje', noCaixa + foraDoCaixa),
        dinheiro('A pagar vencido', pagarEntre('', somarDias(hoje, -1))),
        dinheiro('A pagar hoje', pagarEntre(hoje, hoje)),
        dinheiro('A pagar · próximos 7 dias', pagarEntre(somarDias(hoje, 1), somarDias(hoje, 7))),
      ],
      sections: [
        ...(filtro === 'PAYABLE' ? [] : [secao('Crediário · vencidos e', aReceber, 'RECEIVABLE')]),
        ...(filtro === 'RECEIVABLE' ? [] : [secao('A pagar · vencidas e', aPagar, 'PAYABLE')]),
      ],
    };
  };
