/*
 * Draws the bills to pay as cards, together with the head of totals, tabs and filter that the wide
 * table also uses. All of it is worked out from the state and today's date at each drawing. The
 * tab decides most of it: which filters there are, whether a card offers payment or tells how it
 * was paid, and whether a chart of the coming days stands above the list. An old list stays on the
 * screen, marked as `antiga`, while a new one loads or after it failed.
 */
import { type Dia, diasEntre, somarDias } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { opcao, segmento } from '../../kit/ficha';
import { barra, grafico } from '../../kit/graficos';
import { emBlocos, linhaDoErro, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { cartaoNumero } from '../../kit/numeros';
import { ddmmDoDia, reais } from '../../kit/visoes';
import type { ListaDeContas, ResumoDasContas, TituloAPagar } from './contrato';
import type { AbaDasContas, EstadoDasContas, FiltroDasContas } from './estado';
import { consultaContas, nomeForma, quandoVence, ultimaBaixa } from './regras';

/** The number of days in the chart when the filter sets no last day. */
const DIAS_DO_GRAFICO = 30;

/**
 * The values must be ones that the query understands for that tab. An empty row means that the tab
 * has no filter, and `filtro` then draws no field.
 */
const FILTROS: Readonly<Record<AbaDasContas, readonly (readonly [FiltroDasContas, Marcacao])[]>> = {
  VENCIDAS: [],
  AVENCER: [
    ['TODOS', html`Qualquer vencimento`],
    ['7', html`Próx. 7 dias`],
    ['MES', html`Até o fim do mês`],
  ],
  PAGAS: [
    ['MES', html`Pagas este mês`],
    ['MES_ANT', html`Pagas no mês passado`],
  ],
};

export const NENHUMA: Readonly<Record<AbaDasContas, Marcacao>> = {
  VENCIDAS: html`Nenhuma conta vencida.`,
  AVENCER: html`Nenhuma conta a vencer.`,
  PAGAS: html`Nenhuma conta paga neste mês.`,
};

/** Totals, tabs, filter, and the way to a new bill. */
export const cabecaDasContas = (e: EstadoDasContas): Marcacao => html`
  ${totais(e.resumo)}
  <div class="segmentos abas-das-contas">
    ${aba(e, 'VENCIDAS', html`Vencidas${!!e.resumo?.overdueCount && html` · ${esc(e.resumo.overdueCount)}`}`)}
    ${aba(e, 'AVENCER', html`A vencer`)}
    ${aba(e, 'PAGAS', html`Pagas`)}
  </div>
  <div class="filtro-das-contas">
    ${filtro(e)}
    <button type="button" class="b pequeno" data-acao="cp-nova">+ Nova conta</button>
  </div>`;

/**
 * An error without a list fills the place of the list; with a list it becomes a line above the
 * bills.
 */
export const telaContasPagarApp = (e: EstadoDasContas, hoje: Dia): Marcacao =>
  html`${cabecaDasContas(e)}${e.lista ? lista(e, e.lista, hoje) : semLista(e.erro, html`cp-atualizar`)}`;

const totais = (resumo: ResumoDasContas | null) => {
  // A dash means that the totals have not arrived, which must not look like a zero: "0.00" is
  // shown as an amount.
  const valor = (v: string | undefined) => (v === undefined ? html`—` : reais(v));
  // Without totals this counts as zero, so the warning class appears only for a known overdue
  // balance.
  const haVencidas = centavos(resumo?.overdueBalance ?? '0') > 0;
  return html`
  <div class="numeros totais-das-contas${haVencidas && html` com-vencidas`}">
    ${cartaoNumero(html`Vencidas`, valor(resumo?.overdueBalance))}
    ${cartaoNumero(html`Vence hoje`, valor(resumo?.dueTodayBalance))}
    ${cartaoNumero(html`Próx. 7 dias`, valor(resumo?.next7Balance))}
  </div>`;
};

const aba = (e: EstadoDasContas, qual: AbaDasContas, rotulo: Marcacao) =>
  segmento(`cp-aba:${qual}`, rotulo, e.aba === qual);

/**
 * The select carries its tab in `data-de`, as the same value can occur in two tabs: MES means due
 * by the month's end in one and paid this month in the other.
 */
const filtro = (e: EstadoDasContas) => {
  const opcoes = FILTROS[e.aba];
  return (
    opcoes.length > 0 &&
    html`<div class="campo"><select data-campo="cp-filtro" data-de="${esc(e.aba)}" aria-label="Vencimento">${opcoes.map(([valor, rotulo]) => opcao(valor, rotulo, e.filtro))}</select></div>`
  );
};

/**
 * A cut list gets no chart, since the sums of its days could be too low.
 */
const lista = (e: EstadoDasContas, { items, truncated }: ListaDeContas, hoje: Dia) => {
  return html`
    ${linhaDoErro(e.erro, html`cp-atualizar`)}
    ${e.aba === 'AVENCER' && !truncated && porDia(e, items, hoje)}
    ${items.length ? emBlocos(items, t => (e.aba === 'PAGAS' ? linhaPaga(t, e) : linhaAberta(t, hoje)), html`lista contas${(e.loading || e.erro !== null) && html` antiga`}`) : listaVazia('CONTAS_PAGAR', NENHUMA[e.aba])}
    ${truncated && html`<p class="nota">Lista cortada: use o filtro.</p>`}`;
};

/** What falls due on each of the days that were asked for, so that a heavy one is seen before it comes. */
const porDia = (e: EstadoDasContas, items: readonly TituloAPagar[], hoje: Dia) => {
  // The query's last day replaces the default, which is 29 days from now: thirty days with today.
  // `consultaContas` has to leave `to` out when there is no limit, because a key holding undefined
  // would replace the default too.
  const { to } = { to: somarDias(hoje, DIAS_DO_GRAFICO - 1), ...consultaContas(e, hoje) };
  // Both ends count: from today to a day 29 days away makes 30.
  const dias = diasEntre(hoje, to) + 1;
  // Filled with real zeros, not left as holes: the `in` test below finds only positions that
  // exist.
  const saldos = Array.from({ length: dias }, () => 0);
  for (const { dueDate, balance } of items) {
    const i = diasEntre(hoje, dueDate);
    // A bill due before today or after the last day has no position here and is skipped. With
    // thirty days, one due in 40 days has index 40, while the last is 29.
    if (i in saldos) saldos[i] = (saldos[i] ?? 0) + centavos(balance);
  }
  // When several days share this amount, `indexOf` below names the earliest.
  const maior = Math.max(...saldos);
  // No chart when nothing is due on these days, or when the period is today alone and there is
  // nothing to compare.
  if (!maior || dias === 1) return null;
  const dia = (i: number) => ddmmDoDia(somarDias(hoje, i));
  // Only every seventh column is labelled: today, then days 7, 14, 21 and 28 of a thirty-day
  // chart.
  const colunas = saldos.map((valor, i) => ({
    valor,
    agora: i === 0,
    ...(i % 7 === 0 && { rotulo: i ? dia(i) : html`hoje` }),
  }));
  return html`
    <section class="cartao">
      <small>Dia mais pesado: ${dia(saldos.indexOf(maior))} · <b class="inteiro">${reais(deCentavos(maior))}</b></small>
      ${grafico(html`Saldo a vencer em cada um dos próximos ${esc(dias)} dias`, colunas)}
    </section>`;
};

/** The number of the instalment stays with the last word: alone on a line it says nothing. */
const oQueE = ({ description, group }: TituloAPagar) =>
  html`${esc(description)}${group.count > 1 && html`&nbsp;·&nbsp;${esc(group.number)}/${esc(group.count)}`}`;

const linhaAberta = (t: TituloAPagar, hoje: Dia) => {
  const { texto, vencida } = quandoVence(t.dueDate, hoje);
  // A partly paid bill shows its open balance and a bar of what is paid: with 200.00 in all and
  // 50.00 paid, the part is 5000 on a scale of 20000.
  const parcial = t.status === 'PARTIAL';
  // The id ties the button to the name above it, so that a screen reader can tell the many Pagar
  // buttons apart.
  const id = esc(t.titleId);
  return html`
  <li class="cartao linha conta" data-de="${id}">
    <div class="meio">
      <b id="cp-${id}">${esc(t.counterparty.name)}</b>
      <small>${oQueE(t)}${parcial && html` · parcial`}</small>
      <small${vencida && html` class="vencida"`}>${esc(texto)}</small>
    </div>
    <div class="fim">
      <b>${reais(t.balance)}</b>
      <button type="button" class="b claro pequeno" data-acao="cp-pagar:${id}" aria-describedby="cp-${id}">Pagar</button>
    </div>
    ${parcial && barra({ escala: centavos(t.amount), partes: [{ valor: centavos(t.paid) }] })}
  </li>`;
};

const linhaPaga = (t: TituloAPagar, { formas }: EstadoDasContas) => {
  // There may be no payment to show. The card then says just "paga", without a day, and the method
  // is looked up with null.
  const baixa = ultimaBaixa(t);
  const forma = nomeForma(formas, baixa?.methodId ?? null);
  return html`
  <li class="cartao linha conta" data-de="${esc(t.titleId)}">
    <div class="meio">
      <b>${esc(t.counterparty.name)}</b>
      <small>${oQueE(t)}</small>
      <small>paga${baixa && html` ${ddmmDoDia(baixa.date)}`}${forma !== null && html` · ${esc(forma)}`}</small>
    </div>
    <div class="fim"><b>${reais(t.paid)}</b><span class="selo">PAGA</span></div>
  </li>`;
};
