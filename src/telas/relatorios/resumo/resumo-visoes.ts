/*
 * Turns the figures of a period into markup: the cards, and the products without a cost as a sheet
 * or as a table. telaResumoLarga wraps telaResumoPeriodoApp, so both widths share the same cards
 * and differ in the calendar button and the table. Amounts written as text go through valorOu,
 * which settles unknown and hidden values in one place. Nothing is kept here; the state comes in
 * as arguments and taps leave as action names.
 */
import { diaBR, diasEntre, fimDoMes, inicioDoMes, nomeDaSemana } from '../../../kit/dia';
import { centavos } from '../../../kit/dinheiro';
import { ficha } from '../../../kit/ficha';
import { emFolha } from '../../../kit/folha';
import { barra } from '../../../kit/graficos';
import { emBlocos, linhaDoErro, semLista } from '../../../kit/lista';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { planilha } from '../../../kit/planilha';
import { plural, qtd } from '../../../kit/quantidade';
import { ajuda, botaoOlho, reaisOu, svg } from '../../../kit/visoes';
import { ocupada, PERIODOS_RECENTES, situacao } from '../comum-visoes';
import type { IntervaloDeDias } from '../periodo';
import type { ProdutoSemCusto, ResumoDoPeriodo } from './contrato';
import type { EstadoDoResumo } from './estado';

/**
 * semCusto is the help of the sheet and semCustoLargo that of the wide table, which leaves out the
 * advice on registering a cost.
 */
const AJUDA = {
  saidas: html`Contas pagas no período (Financeiro) + devoluções em dinheiro no caixa. Sangria não entra (o dinheiro só sai da gaveta para o cofre) e as contas dos centros de custo marcados como Mercadoria também não. Ex.: conta de luz R$ 1.200,00 paga dia 10 entra; sangria de R$ 500,00 do Caixa 1 não.`,
  lucro: html`Venda − custo dos produtos vendidos, pelo custo de hoje do cadastro (o médio das notas de compra; sem ele, o último custo). Produto sem custo fica fora. Ex.: vendeu R$ 10,00 de um produto de custo R$ 7,00 → lucro R$ 3,00.`,
  resultado: html`Lucro bruto − saídas. Número gerencial: não é o lucro contábil nem o fiscal. Ex.: lucro R$ 4.000,00 − saídas R$ 380,00 = R$ 3.620,00.`,
  semCusto: html`Produtos vendidos no período sem custo no cadastro: ficam fora do lucro bruto. Cadastre o custo (ou dê entrada da nota de compra) na Dervona. Ex.: SACOLA PERSONALIZADA vendida sem custo.`,
  semCustoLargo: html`Produtos vendidos no período sem custo no cadastro: ficam fora do lucro bruto. Ex.: SACOLA PERSONALIZADA vendida sem custo.`,
};

/**
 * Gives the heading for the chosen days, in one of three forms: a single day with its weekday, a
 * whole month, or a range with its number of days.
 */
export const rotuloPeriodo = ({ de, ate }: IntervaloDeDias): string => {
  if (de === ate) return `${diaBR(de)} · ${nomeDaSemana(de)}`;
  // The start drops its year when both ends share it: 2026-10-05 to 2026-10-19 reads "05/10 a
  // 19/10/2026 · 15 dias". Across a new year both ends keep theirs.
  const inicio = de.slice(0, 4) === ate.slice(0, 4) ? diaBR(de).slice(0, 5) : diaBR(de);
  // The end is compared with the last day of the month of the start, so two full months do not
  // count as one: 2026-09-01 to 2026-10-31 reads "61 dias".
  const mesInteiro = de === inicioDoMes(de) && ate === fimDoMes(de);
  return `${inicio} a ${diaBR(ate)} · ${mesInteiro ? 'mês inteiro' : `${diasEntre(de, ate) + 1} dias`}`;
};

/** `comCalendario`: the calendar stands beside the screen, which then needs no button for it. */
export const telaResumoPeriodoApp = (e: EstadoDoResumo, ocultar: boolean, comCalendario = false): Marcacao => {
  // With figures at hand, an error stands as a line above them and they stay readable. With view
  // null, semLista takes their place and gets rp-atualizar as the action for asking again.
  const { periodo, view, loading, erro } = e;
  return html`
  <div class="lista relatorio"${ocupada(loading)}>
    <div class="fichas">
      ${PERIODOS_RECENTES.map(p => ficha(`rp-periodo:${p.periodo}`, p.rotulo, p.periodo === periodo))}
      ${!comCalendario && ficha('rp-calendario', svg('calendario'), periodo === 'DATAS', html`Escolher as datas`)}
    </div>
    ${situacao(loading && view !== null, esc(rotuloPeriodo(e)), botaoOlho(ocultar, true))}
    ${view ? html`${linhaDoErro(erro)}${cartoes(view, ocultar)}` : semLista(erro, html`rp-atualizar`)}
  </div>`;
};

/** An unknown value shows as "—", also while amounts are hidden: there is nothing to hide. */
const valorOu = (valor: string | null, ocultar: boolean) =>
  html`<span class="inteiro">${valor === null ? html`—` : reaisOu(valor, ocultar)}</span>`;
/**
 * An unknown amount is not negative, so its card keeps the normal look; the null test must also
 * come first because centavos is meant for a real amount.
 */
const negativo = (valor: string | null) => valor !== null && centavos(valor) < 0;

/**
 * The button for products without a cost appears from one product on. It sends rp-semcusto on both
 * widths, and the controller decides between scrolling to the table and opening the sheet.
 */
const cartoes = ({ sales, outflows, grossProfit, result }: ResumoDoPeriodo, ocultar: boolean) => {
  const valor = (v: string | null) => valorOu(v, ocultar);
  const { margin, marginPct, withoutCost } = grossProfit;
  const titulo = (nome: Marcacao, dica: Marcacao) => html`<div class="com-ajuda"><h2>${nome}</h2>${ajuda(dica)}</div>`;
  return html`
  <section class="destaque vendeu">
    <h2>Vendeu</h2><b>${valor(sales.net)}</b>
    <small>${plural(sales.count, html`venda`)} · ticket ${valor(sales.averageTicket)}</small>
  </section>
  <div class="pares">
    <section class="cartao">
      ${titulo(html`Saídas`, AJUDA.saidas)}
      <b class="valor">${valor(outflows.total)}</b>
      <small>despesas ${valor(outflows.payables)}<br>devoluções ${valor(outflows.refunds)}</small>
    </section>
    <section class="cartao${negativo(margin) && html` negativo`}">
      ${titulo(html`Lucro bruto`, AJUDA.lucro)}
      <b class="valor">${valor(margin)}</b>
      <small>venda − custo${marginPct !== null && html` · ${esc(marginPct.toLocaleString('pt-BR', { maximumFractionDigits: 1 }))}%`}</small>
    </section>
    <section class="cartao resultado${negativo(result) && html` negativo`}">
      ${titulo(html`Resultado`, AJUDA.resultado)}
      <b class="valor">${valor(result)}</b>
      <small>lucro − saídas</small>
      ${comparar({ 'Lucro bruto': margin, Saídas: outflows.total, Resultado: result })}
    </section>
  </div>
  ${
    withoutCost.products > 0 &&
    html`<button type="button" class="atencao sem-custo abre" data-acao="rp-semcusto">${svg('atencao')}<span>${plural(withoutCost.products, html`produto`)} sem custo ${withoutCost.products === 1 ? html`ficou` : html`ficaram`} fora do lucro</span></button>`
  }`;
};

/** The amounts as bars on one scale; those below zero are red. */
const comparar = (valores: Readonly<Record<string, string | null>>) => {
  // Unknown amounts are dropped instead of being drawn as zero, so a person who may not see the
  // profit gets no misleading empty bar.
  const conhecidos = Object.entries(valores).flatMap(([nome, v]) => (v === null ? [] : { nome, valor: centavos(v) }));
  // The largest distance from zero sets the scale. With a profit of R$ 4.000,00, outflows of R$
  // 380,00 and a result of R$ 3.620,00 it is 400000 cents, and the outflows take 38000 of it.
  const escala = Math.max(...conhecidos.map(c => Math.abs(c.valor)));
  // Math.max of an empty list is -Infinity, and amounts that are all zero give 0. Both fail this
  // test, so no bar is drawn against a scale that cannot divide.
  if (!(escala > 0)) return null;
  // Bars have no direction, so the length uses the absolute value and the colour carries the sign.
  // Red wins over orange. The name 'Saídas' is both the label and the key for orange: a change in
  // cartoes must be made here too.
  return html`<ul class="comparacao">${conhecidos.map(({ nome, valor }) => {
    const cor = valor < 0 ? html`vermelho` : nome === 'Saídas' && html`laranja`;
    return html`<li><small>${esc(nome)}</small>${barra({ escala, partes: [{ valor: Math.abs(valor), ...(cor && { cor }) }] })}</li>`;
  })}</ul>`;
};

// ---- products without a cost ----

const vendaSemCusto = ({ net, truncated, items }: ResumoDoPeriodo['grossProfit']['withoutCost'], ocultar: boolean) =>
  html`venda ${valorOu(net, ocultar)}${truncated && html` · os ${esc(items.length)} maiores`}`;

/**
 * Lists the products that the profit leaves out, for windows without the table. The controller
 * asks for it once figures have arrived, so the view is not null here.
 */
export const folhaSemCustoResumo = ({ grossProfit: { withoutCost } }: ResumoDoPeriodo, ocultar: boolean): Marcacao => {
  // products counts them all, while items may hold just the largest ones when truncated is set.
  // The title therefore uses products, and the note below says how many are listed.
  const { products, items } = withoutCost;
  // An empty sku shows as a dash, so that the line keeps its shape.
  const produto = (p: ProdutoSemCusto) => html`
    <li class="linha">
      <div class="meio"><b>${esc(p.description)}</b><small>CÓD ${esc(p.sku || '—')} · ${qtd(p.quantity)} ${esc(p.baseUnit.toUpperCase())}</small></div>
      <b class="fim">${valorOu(p.net, ocultar)}</b>
    </li>`;
  // The close control of the sheet and the Fechar button send the same action, so either way out
  // does the same.
  return emFolha(
    { rotulo: html`Produtos sem custo`, fechar: html`fechar-folha` },
    html`
    <div class="com-ajuda"><h2>Sem custo · ${esc(products)}</h2>${ajuda(AJUDA.semCusto)}</div>
    <p class="nota">${vendaSemCusto(withoutCost, ocultar)}</p>
    <div class="registros">${emBlocos(items, produto)}</div>
    <button type="button" class="b claro largo" data-acao="fechar-folha">Fechar</button>`,
  );
};

/** On a wide window the products without a cost stand in a table below the figures, not in a sheet. */
export const telaResumoLarga = (e: EstadoDoResumo, ocultar: boolean): Marcacao => html`
  <div class="lista">${telaResumoPeriodoApp(e, ocultar, true)}${e.view && semCusto(e.view, ocultar)}</div>`;

/**
 * The class sem-custo-largo is more than style: rp-semcusto looks for it on the page to know that
 * the table is there to scroll to. Renaming it would make the button open the sheet on a wide
 * window.
 */
const semCusto = ({ grossProfit: { withoutCost } }: ResumoDoPeriodo, ocultar: boolean) => {
  const { products, items } = withoutCost;
  // The section stands even with nothing to list, showing a count and a note. It is items, not
  // products, that chooses between the table and the note.
  return html`
  <section class="cartao sem-custo-largo">
    <header class="linha"><div class="com-ajuda"><h2>Sem custo · ${esc(products)}</h2>${ajuda(AJUDA.semCustoLargo)}</div><small class="fim">${vendaSemCusto(withoutCost, ocultar)}</small></header>
    ${
      items.length
        ? planilha({
            nome: html`Produtos sem custo`,
            classe: html`produtos-sem-custo`,
            colunas: {
              sku: [html`Cod`, p => esc(p.sku || '—')],
              nome: [html`Produto`, p => esc(p.description)],
              quantidade: [html`Qtd`, p => qtd(p.quantity)],
              unidade: [html`Un`, p => esc(p.baseUnit.toUpperCase())],
              venda: [html`Venda`, p => valorOu(p.net, ocultar)],
            },
            itens: items,
          })
        : html`<p class="nota">Nenhum produto sem custo no período.</p>`
    }
  </section>`;
};
