/*
 * Lays out the bills as a table under the head shared with the narrow screen. Once a list has
 * arrived it stays visible, with a later error above it; before that, `semLista` takes its place.
 * Tab, chosen row and running payments come from the state passed in, and nothing is kept between
 * two drawings. Buttons and rows only carry action names, which are handled elsewhere.
 */
import type { Dia } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { linhaDoErro, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { type Planilha, planilha } from '../../kit/planilha';
import { plural } from '../../kit/quantidade';
import { ddmmDoDia, reais } from '../../kit/visoes';
import { cabecaDasContas, NENHUMA } from './contas-visoes';
import type { ListaDeContas, TituloAPagar } from './contrato';
import type { EstadoDasContas, FolhaPagar } from './estado';
import { parteAberta, quandoVence } from './regras';

/** The bills as a table, beside which the chosen one is paid. */
export const telaContasLarga = (e: EstadoDasContas, hoje: Dia): Marcacao => html`
  <div class="lista contas-largas">
    <div class="cabeca">${cabecaDasContas(e)}</div>
    ${e.lista ? tabela(e, e.lista, hoje) : semLista(e.erro, html`cp-atualizar`)}
  </div>`;

/**
 * The column and the footer both take their amount from here, so they agree. A bill with 40.00
 * paid and a balance of 60.00 counts as 40.00 under PAGAS and as 60.00 in the other tabs.
 */
const valorDe = ({ aba }: EstadoDasContas, { paid, balance }: TituloAPagar) => (aba === 'PAGAS' ? paid : balance);

const tabela = (e: EstadoDasContas, { items, truncated }: ListaDeContas, hoje: Dia) => {
  // Added in whole cents, since adding decimal fractions would bring rounding errors: 19.90 and
  // 0.10 give 1990 + 10 = 2000. Only the bills in the list count, so for a cut list this is not
  // the total of all bills.
  const soma = items.reduce((total, t) => total + centavos(valorDe(e, t)), 0);
  return html`
  ${linhaDoErro(e.erro, html`cp-atualizar`)}
  <section class="cartao">
    ${
      items.length
        ? planilha({
            nome: html`Contas`,
            classe: html`contas-da-loja`,
            colunas: colunas(e, hoje),
            itens: items,
            linha: t => ({ acao: `ca-linha:${t.titleId}`, escolhida: t.titleId === e.sel }),
            carregando: e.loading,
          })
        : listaVazia('CONTAS_PAGAR', NENHUMA[e.aba])
    }
    <footer class="linha"><small class="meio">${plural(items.length, html`conta`)}${truncated && html` · lista cortada`}</small><span class="fim">Total <strong>${reais(deCentavos(soma))}</strong></span></footer>
  </section>`;
};

/**
 * Built anew for each drawing, because the cells depend on the tab, today and the payments. The
 * Pagar button shows only while `pagamentos` has no entry for the bill's open part: `andamento`
 * then gives undefined, and `??` falls through to the button.
 */
const colunas = (e: EstadoDasContas, hoje: Dia): Planilha<TituloAPagar>['colunas'] => ({
  quem: [html`Fornecedor ou quem recebe`, t => esc(t.counterparty.name)],
  nome: [html`O que é`, t => esc(t.description)],
  vencimento: [html`Vencimento`, t => (e.aba === 'PAGAS' ? ddmmDoDia(t.dueDate) : vencimento(t, hoje))],
  parcela: [html`Parc.`, t => html`${esc(t.group.number)}/${esc(t.group.count)}`],
  valor: [html`Valor`, t => html`<b>${reais(valorDe(e, t))}</b>`],
  pagar: [
    VAZIO,
    // Tab skips this button and goes on to the form beside the list: the arrow keys lead from bill to bill.
    t =>
      e.aba === 'PAGAS'
        ? html`<span class="selo">PAGA</span>`
        : (andamento(e.pagamentos.get(parteAberta(t))) ??
          html`<button type="button" class="b claro pequeno" data-acao="cp-pagar:${esc(t.titleId)}" tabindex="-1">Pagar</button>`),
  ],
});

/** The state of a payment, in the row of its bill: the status line may show the notice of another one by now. */
const andamento = (f: FolhaPagar | undefined) =>
  f && (f.enviando ? html`<span class="selo cinza">pagando…</span>` : html`<span class="selo vermelho">confira</span>`);

const vencimento = ({ dueDate }: TituloAPagar, hoje: Dia) => {
  const { relativo, vencida } = quandoVence(dueDate, hoje);
  // Overdue wins over due today. For a later day this is false, and the span gets no class
  // attribute at all.
  const classe = vencida ? html`ruim` : dueDate === hoje && html`atv`;
  return html`<span${classe && html` class="${classe}"`}>${ddmmDoDia(dueDate)} · ${esc(relativo)}</span>`;
};
