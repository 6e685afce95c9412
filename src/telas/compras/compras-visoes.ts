/*
 * Draws the purchases screen from a single state: the list of invoices with its filters, search
 * and total, and the panel of the chosen invoice. The two halves are tied by c.sel, which holds a
 * documentId. The list gives the panel its heading and total, while the items come from c.nota,
 * which is loaded separately and may lag behind the choice. Nothing is changed here; clicks leave
 * as "cx-" action codes.
 */
import { cnpjBR } from '../../kit/cnpj';
import { diaBR } from '../../kit/dia';
import { deCentavos } from '../../kit/dinheiro';
import { ficha } from '../../kit/ficha';
import { emPainel } from '../../kit/folha';
import { barra } from '../../kit/graficos';
import { linhaDoErro, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { buscaLarga, planilha, titulosQueOrdenam } from '../../kit/planilha';
import { plural, qtd } from '../../kit/quantidade';
import { ajuda, ddmmDoDia, reais, reaisOuTraco } from '../../kit/visoes';
import type { NotaParaPrecificar } from '../precificar/contrato';
import type { NotaDeCompra } from './contrato';
import type { EstadoDasCompras, FiltroDasCompras, PeriodoDasCompras } from './estado';
import { notasDaTela, PASSA, totalDa } from './regras';

/**
 * The code goes into the chip's action and is compared with c.periodo, so it must match the
 * state's value exactly.
 */
const PERIODOS: readonly (readonly [PeriodoDasCompras, Marcacao])[] = [
  ['7', html`7 dias`],
  ['30', html`30 dias`],
  ['MES', html`Este mês`],
];
/**
 * Each code is also a key of PASSA. The number on a chip comes from running that test over the
 * whole loaded list, so it stays the same whichever filter is chosen, and it is absent until a
 * list has arrived.
 */
const FILTROS: readonly (readonly [FiltroDasCompras, Marcacao])[] = [
  ['TODAS', html`Todas`],
  ['REVISAR', html`A revisar`],
  ['ENTRADA', html`A dar entrada`],
];

const AJUDA_CUSTO = html`O custo de aquisição por unidade do produto (o mesmo do Precificar). Ex.: CX c/ 12 por R$ 77,88 → R$ 6,49 a unidade.`;

/**
 * Cancelled is decided first, so a cancelled invoice never shows as reviewed or to be reviewed.
 * The list and the panel share this badge.
 */
const situacao = ({ cancelled, priceReview }: NotaDeCompra) => {
  if (cancelled) return html`<span class="selo cinza">cancelada</span>`;
  return priceReview ? html`<span class="selo">revisados</span>` : html`<span class="selo ambar">a revisar</span>`;
};

// ---- the list ----

export const telaComprasLarga = (c: EstadoDasCompras): Marcacao => html`
  <div class="lista">
    <div class="escolhas">
      <div class="fichas" role="group" aria-label="Período">${PERIODOS.map(([p, rotulo]) => ficha(`cx-periodo:${p}`, rotulo, p === c.periodo))}</div>
      <div class="fichas" role="group" aria-label="Notas">${FILTROS.map(([f, rotulo]) =>
        ficha(
          `cx-filtro:${f}`,
          html`${rotulo}${c.lista && html` · ${esc(c.lista.items.filter(PASSA[f]).length)}`}`,
          f === c.filtro,
        ),
      )}</div>
      ${buscaLarga(html`cx-busca`, c.busca, html`Fornecedor, NF-e ou chave`)}
    </div>
    ${c.lista ? html`${linhaDoErro(c.erro, html`cx-atualizar`)}${notas(c, c.lista)}` : semLista(c.erro, html`cx-atualizar`)}
  </div>`;

/** The period and the search that the rows answer. These may be those of an earlier question. */
const deQue = ({ de, truncated }: NonNullable<EstadoDasCompras['lista']>) => html`
  <small>${ddmmDoDia(de.from)} a ${ddmmDoDia(de.to)}${de.q && html` · “${esc(de.q)}”`}</small>
  ${truncated && html`<span class="selo ambar">lista cortada: use a busca</span>`}`;

/** The total that fills a bar. The largest 5% don't count: one huge invoice would make all other bars too short. */
const escalaDe = (totais: readonly number[]) => totais.toSorted((a, b) => b - a)[Math.floor(totais.length / 20)] ?? 0;

/**
 * Sum and bars are worked out from the rows on screen, not from the whole list, so both change
 * with the filter. With no rows the heading shows a sum of zero, and the text below tells a
 * question still under way from a period without invoices.
 */
const notas = (c: EstadoDasCompras, lista: NonNullable<EstadoDasCompras['lista']>) => {
  const daTela = notasDaTela(c);
  // With 40 rows the index is 2, so the third largest total fills a bar. Below 20 rows the index
  // is 0 and the largest one does.
  const escala = escalaDe(daTela.map(totalDa));
  // Adds whole cents and converts once at the end, which avoids the rounding errors of decimal
  // fractions.
  const soma = daTela.reduce((total, n) => total + totalDa(n), 0);
  const ordena = titulosQueOrdenam('cx-ordem', c.ordem);
  return html`
  <section class="cartao">
    <header class="linha"><h2>Notas de compra</h2>${deQue(lista)}<b class="fim valor">${reais(deCentavos(soma))}</b></header>
    ${
      daTela.length
        ? planilha({
            nome: html`Notas de compra`,
            classe: html`notas-de-compra`,
            colunas: {
              emissao: [ordena('DATA', html`Emissão`), n => (n.issueDate ? ddmmDoDia(n.issueDate) : html`—`)],
              nome: [
                ordena('FORNECEDOR', html`Fornecedor`),
                n => html`<span title="${esc(n.supplier.name)}">${esc(n.supplier.name)}</span>`,
              ],
              numero: [html`NF-e`, n => html`${esc(n.number)}/${esc(n.series)}`],
              total: [
                ordena('TOTAL', html`Total`),
                n => html`${reaisOuTraco(n.total)}${barra({ escala, partes: [{ valor: totalDa(n) }] })}`,
              ],
              precos: [html`Preços`, situacao],
            },
            itens: daTela,
            linha: n => ({ acao: `cx-nota:${n.documentId}`, escolhida: n.documentId === c.sel }),
            carregando: c.loading,
          })
        : listaVazia('nota', c.loading ? html`Consultando a loja…` : html`Nenhuma nota neste período.`)
    }
  </section>`;
};

// ---- the chosen invoice ----

export const painelDaNota = (c: EstadoDasCompras): Marcacao => {
  // Looks in the whole list rather than in the rows on screen, so the chosen invoice stays in the
  // panel when a filter hides its row. It goes away only when the list no longer contains it.
  const nota = c.lista?.items.find(n => n.documentId === c.sel);
  if (!nota) return emPainel({ rotulo: html`Nota`, classe: html`nota-escolhida` }, listaVazia('nota'));
  const { number, series, issueDate, supplier } = nota;
  // After a new choice c.nota may still hold the previous invoice. Comparing the ids keeps its
  // items from appearing under the wrong supplier.
  const aberta = c.nota?.documentId === nota.documentId ? c.nota : null;
  // The pricing button is disabled until the items are there. A cancelled invoice has no such
  // button, though its items are still listed.
  return emPainel(
    { rotulo: html`Nota escolhida`, classe: html`nota-escolhida` },
    html`
    <header>
      <h2>${esc(supplier.name)}</h2>
      <p class="nota">NF-e ${esc(number)} · série ${esc(series)}${issueDate && html` · ${esc(diaBR(issueDate))}`}${supplier.cnpj && html` · CNPJ <span class="inteiro">${esc(cnpjBR(supplier.cnpj))}</span>`}</p>
      ${situacao(nota)}
    </header>
    ${!nota.cancelled && html`<button type="button" class="b largo" data-acao="cx-precificar" data-enter="abre"${!aberta && html` disabled`}>Precificar <kbd>Enter</kbd></button>`}
    ${aberta ? itens(aberta, nota) : semItens(c)}`,
  );
};

/**
 * Stands in for the items until they arrive: no error means they are on their way. After a failure
 * the line carries the same action as a click on the row, so trying again opens the invoice anew.
 * The fallback for sel only satisfies the type, since the panel gets here with a chosen invoice.
 */
const semItens = ({ sel, erroNota }: EstadoDasCompras) =>
  erroNota === null
    ? html`<p class="nota" role="status">Abrindo a nota…</p>`
    : linhaDoErro(erroNota, html`cx-nota:${esc(sel ?? '')}`);

/**
 * Takes the items from the opened invoice but the footer's total from the list's entry. That total
 * is therefore the invoice's own figure and not a sum of the column above it, which shows
 * acquisition costs.
 */
const itens = ({ items }: NotaParaPrecificar, { total }: NotaDeCompra) => {
  // Uses the same condition as the badge in the product column, so the count in the footer agrees
  // with the badges. At zero it is left out.
  const semVinculo = items.filter(i => !i.product).length;
  // A pack shows its content after the unit: CX with a factor of 12 reads "CX c/ 12", and a factor
  // of 1 adds nothing. An acquisition cost marked nulo is handed on as null instead of as an
  // amount.
  return html`
  ${planilha({
    nome: html`Itens da nota`,
    classe: html`itens-da-compra`,
    colunas: {
      numero: [html`#`, i => esc(i.itemNumber)],
      nome: [html`Descrição na nota`, i => esc(i.description)],
      quantidade: [html`Qtd`, i => qtd(i.quantity)],
      unidade: [html`Un`, i => html`${esc(i.unit)}${Number(i.factor) > 1 && html` c/ ${qtd(i.factor)}`}`],
      custo: [html`Custo un`, i => reaisOuTraco(i.unitCost)],
      total: [html`Total`, ({ acquisitionCost: custo }) => reaisOuTraco(custo.nulo ? null : custo.custoTotal)],
      produto: [
        html`Produto`,
        i => (i.product ? esc(i.product.sku) : html`<span class="selo ambar">sem vínculo</span>`),
      ],
    },
    itens: items,
  })}
  <footer class="linha"><small class="meio">${plural(items.length, html`item`, html`itens`)}${semVinculo > 0 && html` · ${esc(semVinculo)} sem vínculo`}</small><small>Custo un</small>${ajuda(AJUDA_CUSTO)}<span class="fim">Total <strong>${reaisOuTraco(total)}</strong></span></footer>`;
};
