/*
 * Draws the wide layout of an invoice: a table of the items that pass the filter, and a panel for
 * the open item, or a button to start when none is open. Both parts are built from the state alone
 * and change nothing; a click comes back as the name in `data-acao`. A row's action, `pn-item:`
 * plus the item number, is also what `abrirNumero` hands to `mostrarEscolhida` together with a
 * fresh panel, so the two spellings must stay equal.
 */
import { ficha } from '../../kit/ficha';
import { listaVazia } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { pctComSinal, variacaoPct } from '../../kit/margens';
import { type Planilha, planilha } from '../../kit/planilha';
import { comVirgula, qtd } from '../../kit/quantidade';
import { reais, reaisOuTraco, svg } from '../../kit/visoes';
import type { ItemDaNota } from './contrato';
import type { DecisaoDoItem, EstadoDoPrecificar, Filtro } from './estado';
import { telaItem } from './item-visoes';
import { cabecalhoNota, marcas } from './nota-visoes';
import { CUSTO_IGUAL, decidido, filtrar, LIMIAR_CUSTO_SUBIU, marcadores, quantosDecididos } from './regras';

/**
 * The chips stand in this order. Each count comes from `filtrar` with the chip's own filter, not
 * with the one in force.
 */
const FILTROS: readonly (readonly [Filtro, Marcacao])[] = [
  ['TODOS', html`Todos`],
  ['ALERTA', html`Com alerta`],
  ['SEM_VINCULO', html`Sem vínculo`],
  ['PENDENTES', html`Pendentes`],
];

/** The invoice's items as a table; the open one stands beside it (`painelDoItem`). */
export const telaPrecificarLarga = (s: EstadoDoPrecificar): Marcacao => {
  const { nota, filtro, decisoes } = s;
  if (!nota) return VAZIO;
  const { items, minimumMarginPercent: minima } = nota;
  const passam = filtrar(nota, filtro, decisoes);
  // The table marks the open row by identity (`i === aberto`), so `filtrar` has to pass on the
  // invoice's own item objects, not copies. If the open item does not pass the filter, no row is
  // marked.
  const aberto = s.tela === 'item' ? items[s.idx] : undefined;
  // Counted over the whole invoice, whatever the filter shows. At zero there is nothing to finish
  // with, and the button is disabled.
  const feitos = quantosDecididos(nota, decisoes);
  return html`
  <div class="lista nota-larga">
    <div class="topo-da-nota">${cabecalhoNota(nota)}<button type="button" class="b claro" data-acao="pn-nova">Outra nota</button></div>
    <section class="cartao">
      <header class="linha">
        <div class="fichas meio" role="group" aria-label="Itens">${FILTROS.map(([f, rotulo]) =>
          ficha(`pn-filtro:${f}`, html`${rotulo} · ${esc(filtrar(nota, f, decisoes).length)}`, f === filtro),
        )}</div>
        <small class="fim">margem mínima ${esc(comVirgula(minima))}%</small>
      </header>
      ${
        passam.length
          ? planilha({
              nome: html`Itens da nota`,
              classe: html`itens-largos`,
              colunas: colunas(decisoes, minima),
              itens: passam,
              linha: i => ({
                acao: `pn-item:${i.itemNumber}`,
                escolhida: i === aberto,
                classe: decidido(i, decisoes) ? html`feito` : undefined,
              }),
            })
          : listaVazia('aprovar', html`Nenhum item neste filtro.`)
      }
      <footer class="linha">
        <div class="meio"><small role="status">${esc(feitos)} de ${esc(items.length)} revisados</small>
          <progress max="${esc(items.length)}" value="${esc(feitos)}" aria-label="Itens revisados"></progress></div>
        <button type="button" class="b claro fim" data-acao="pn-terminar"${!feitos && html` disabled`}>Terminar (${esc(feitos)})</button>
      </footer>
    </section>
  </div>`;
};

const variacao = ({ product, unitCost }: ItemDaNota) => {
  const v = variacaoPct(product?.currentCost, unitCost);
  // NaN has to leave here: both comparisons below are false for it, so it would go on to be
  // printed as a percentage without a class.
  if (Number.isNaN(v)) return html`—`;
  // The limit itself counts on both sides. Between the two, `classe` is false and the span gets no
  // class attribute.
  const classe = v >= LIMIAR_CUSTO_SUBIU ? html`ruim` : v <= -LIMIAR_CUSTO_SUBIU && html`okv`;
  return html`<span${classe && html` class="${classe}"`}>${esc(pctComSinal(v))}</span>`;
};

const novo = (decisao: DecisaoDoItem | undefined) => {
  if (!decisao) return VAZIO;
  // A decision without a price means that today's price stays. No decision at all leaves the cell
  // empty, so the two cases can be told apart.
  return decisao.price ? html`<b>${reais(decisao.price)}</b>` : html`<span class="selo cinza">mantido</span>`;
};

/**
 * Made anew for each drawing, because the cells close over the decisions and the minimum margin of
 * that moment. `CUSTO_IGUAL` is taken out by identity: this works only while `marcadores` puts
 * that very object in its list.
 */
const colunas = (decisoes: EstadoDoPrecificar['decisoes'], minima: string): Planilha<ItemDaNota>['colunas'] => ({
  numero: [html`#`, i => esc(i.itemNumber)],
  nome: [
    html`Item da nota`,
    i => html`${esc(i.description)} <small class="inteiro">· ${qtd(i.quantity)} ${esc(i.unit)}</small>`,
  ],
  custo: [html`Custo nota`, i => reaisOuTraco(i.unitCost)],
  variacao: [html`Var.`, variacao],
  venda: [html`Venda hoje`, i => reaisOuTraco(i.product?.currentPrice)],
  novo: [html`Novo`, i => novo(decisoes.get(i.itemNumber))],
  alertas: [
    html`Alertas`,
    i => marcas(marcadores(i, minima, decisoes.get(i.itemNumber)?.price).filter(m => m !== CUSTO_IGUAL)),
  ],
});

/**
 * Also drawn without the table, when the person goes from one item to the next; so it must not
 * rely on anything that only a full redraw would bring up to date.
 */
export const painelDoItem = (s: EstadoDoPrecificar): Marcacao =>
  s.tela === 'item'
    ? html`<div class="lista">${telaItem(s)}</div>`
    : html`
  <section class="painel" aria-label="Item">
    <div class="vazio">${svg('etiqueta')}</div>
    <button type="button" class="b largo" data-acao="pn-revisar" data-enter="abre">${s.nota && quantosDecididos(s.nota, s.decisoes) ? html`Continuar a revisão` : html`Revisar item a item`} <kbd>Enter</kbd></button>
  </section>`;
