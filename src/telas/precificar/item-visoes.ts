/*
 * Draws the step in which one item of the invoice gets its price, and the two sheets that open
 * over it. An item without a product offers to find one; an item with a product shows its costs
 * and a form where price, markup and margin are edited together. The functions read the state and
 * return markup, with what the person can do named in `data-acao` and `data-form`. What is typed
 * lives in `rascunho`, and errors are looked up there by field name, so a redraw restores both.
 */
import { achadosDaBusca } from '../../kit/busca-de-produto';
import { emFolha } from '../../kit/folha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { margemPct, markupPct, pct, pctComSinal, variacaoPct } from '../../kit/margens';
import { comVirgula } from '../../kit/quantidade';
import { ajuda, comValores, reais, svg } from '../../kit/visoes';
import { nomeDoPacote, precoAteAqui } from './campos';
import type { ItemDaNota, NotaParaPrecificar, ProdutoDoItem } from './contrato';
import type { EstadoDoPrecificar, FolhaDaQueda, FolhaEscolher, ProdutoAchado, RascunhoDoItem } from './estado';
import { barraDoItem, escalaDe, marcas } from './nota-visoes';
import { descricaoDe, LIMIAR_CUSTO_SUBIU, marcadores, quantosDecididos } from './regras';

/**
 * Explains a figure that arrives ready in `unitCost`; nothing here computes it. With 120 of
 * product, 12 of discount, 6 of freight and 6 of taxes, for 5 boxes of 12: 120 ÷ 5 ÷ 12 = 2.00 a
 * unit.
 */
const AJUDA_CUSTO = html`Ex.: (produto − desconto + frete + IPI + ICMS-ST) ÷ quantidade ÷ unidades por caixa`;
/**
 * Markup is measured on the cost and margin on the price: 6.49 × 1.40 = 9.09, and (9.09 − 6.49) ÷
 * 9.09 = 28.6%.
 */
const AJUDA_PRECO = html`Mudar um recalcula os outros dois, sobre o custo da nota. Ex.: custo 6,49 e markup 40% → venda 9,09; margem 28,6%`;
/**
 * The 6% is rounded for reading. The exact ratio is 90.00 ÷ (12 × 7.99) = 0.93867, and 12 × 8.49 ×
 * 0.93867 gives 95.63; a flat 6% would give 95.77. Keep the numbers consistent with each other
 * when editing the text.
 */
const AJUDA_APRESENTACOES = html`Ex.: caixa c/ 12 a R$ 90,00 com a unidade a R$ 7,99 (6% de desconto) → unidade a R$ 8,49, caixa a R$ 95,63`;

/** Names whose form this is: what is typed for one item never stays for the next. */
const deQuem = (nota: NotaParaPrecificar, item: ItemDaNota) => esc(`${nota.documentId}:${item.itemNumber}`);

export const telaItem = (estado: EstadoDoPrecificar): Marcacao => {
  const { nota, idx, decisoes } = estado;
  const item = nota?.items[idx];
  // Covers both a missing invoice and an `idx` beyond its last item. `idx` is a position from
  // zero, while `itemNumber` is the invoice's own number; the two need not agree.
  if (!nota || !item) return VAZIO;
  // The product alone decides which form is drawn, so once a link puts one in the item, the next
  // drawing shows the price fields.
  return html`
  <p class="titulo">${esc(idx + 1)} de ${esc(nota.items.length)} <small>${esc(quantosDecididos(nota, decisoes))} revisados</small></p>
  ${item.product ? comProduto(estado, nota, item, item.product) : semProduto(estado, nota, item)}`;
};

const identificacao = (item: ItemDaNota) => {
  // The supplier's code and the EAN vanish together with their separators when empty. The
  // supplier's description is added beside the quantity only when a product is linked, to let the
  // person compare it with the title.
  const { itemNumber, supplierItemCode, gtin, description, quantity, unit, product } = item;
  return html`
    <header class="qual-item">
      <small>item ${esc(itemNumber)}${supplierItemCode && html` · ${esc(supplierItemCode)}`}${gtin && html` · EAN ${esc(gtin)}`}</small>
      <h2>${esc(descricaoDe(item))}</h2>
      <small>${product && html`${esc(description)} · `}${esc(comVirgula(quantity))} ${esc(unit)}</small>
    </header>`;
};

const semProduto = ({ erro, ligando }: EstadoDoPrecificar, nota: NotaParaPrecificar, item: ItemDaNota) => {
  // Looked up by item number, so linking one item does not block the button of another. While it
  // is busy, the search icon is left out as well.
  const ocupado = ligando.has(item.itemNumber) && html` disabled aria-busy="true"`;
  return html`
  <section class="cartao um-item" data-de="${deQuem(nota, item)}">
    ${identificacao(item)}
    ${marcas(marcadores(item, nota.minimumMarginPercent))}
    <p>Nenhum produto da loja está ligado a este item (fornecedor/código e EAN não bateram).</p>
    ${linhaDoErro(erro)}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="pn-pular" data-enter>Cadastrar depois</button>
      <button type="button" class="b" data-acao="pn-escolher"${ocupado}>${!ocupado && svg('busca')}Escolher produto</button>
    </div>
  </section>`;
};

// ---- an item with its product ----

const comProduto = (
  { rascunho, erro }: EstadoDoPrecificar,
  nota: NotaParaPrecificar,
  item: ItemDaNota,
  produto: ProdutoDoItem,
) => html`
  <form class="cartao um-item" data-form="pn-item" data-de="${deQuem(nota, item)}">
    ${identificacao(item)}
    ${valores(item, produto, nota.minimumMarginPercent)}
    <div class="com-ajuda preco-novo"><h3>Preço novo</h3>${ajuda(AJUDA_PRECO)}</div>
    <div class="precos">
      ${campo('venda', html`Venda`, rascunho.venda, html`0,00`, rascunho)}
      ${campo('markup', html`Markup %`, rascunho.markup, html`40`, rascunho)}
      ${campo('margem', html`Margem %`, rascunho.margem, html`28,6`, rascunho)}
    </div>
    ${erroDoCampo('venda', rascunho)}
    <div class="peso" data-r="pn-peso">${pesoDoPreco(nota, item, rascunho)}</div>
    ${produto.presentations.length > 0 && apresentacoes(produto, rascunho)}
    ${linhaDoErro(erro)}
    <div class="botoes" data-sem-foco>
      <button type="button" class="b claro" data-acao="pn-pular">Pular</button>
      <button type="button" class="b claro" data-acao="pn-manter">Manter preço</button>
      <button type="submit" class="b" data-enter>Salvar e próximo</button>
    </div>
  </form>`;

/** How the price in the form stands to the cost; it follows each key. */
export const pesoDoPreco = (nota: NotaParaPrecificar, item: ItemDaNota, { venda }: RascunhoDoItem): Marcacao => {
  // `comProduto` places this in the `pn-peso` slot, apart from the fields, so it can be drawn
  // again without touching the one being typed in.
  const minima = nota.minimumMarginPercent;
  // While the typed text does not yet make a price, today's price stands in; with neither, the bar
  // and the marks get null.
  const preco = precoAteAqui(venda) ?? item.product?.currentPrice ?? null;
  // This bar is compared with no other item's, so its scale leaves more room for a higher price.
  const escala = 1.5 * escalaDe([item], minima);
  // Bar and marks receive the same price, so that they cannot disagree about it.
  return html`${barraDoItem(item, preco, minima, escala)}${marcas(marcadores(item, minima, preco))}`;
};

const valores = ({ unitCost, unit, factor, acquisitionCost }: ItemDaNota, p: ProdutoDoItem, minima: string) => {
  // How far the invoice's cost is from today's, in percent; NaN when it cannot be worked out.
  const variacao = variacaoPct(p.currentCost, unitCost);
  // The threshold counts in both directions, and anything strictly between them is "igual". NaN
  // fails both comparisons and would land there too, but the markup below leaves the variation out
  // in that case.
  const tom = variacao >= LIMIAR_CUSTO_SUBIU ? html`sobe` : variacao <= -LIMIAR_CUSTO_SUBIU ? html`desce` : html`igual`;
  // Both are taken over the invoice's cost, not today's, to show what the current price would
  // yield on the goods that came. At 7.99 over 6.49, markup is 23.1% and margin 18.8%.
  const [markup, margem] = [markupPct(p.currentPrice, unitCost), margemPct(p.currentPrice, unitCost)];
  // A margin equal to the minimum is not below it. With no margin to compare, NaN makes this
  // false, so a product without a price gets a dash and no warning.
  const abaixo = margem < Number(minima);
  const ouTraco = (valor: number) => (Number.isNaN(valor) ? html`—` : esc(pct(valor)));
  // The package note, such as "c/ 12", needs a factor above 1 and an acquisition cost that could
  // be worked out. Costs and prices are tested as text, so null or empty shows a dash or "sem
  // preço" instead of an amount.
  return html`
    <div class="valores">
      <div class="numero"><small>Custo da nota</small><b>${unitCost ? reais(unitCost) : html`—`}</b>
        ${!acquisitionCost.nulo && html`<small>por ${esc(p.baseUnit)}${Number(factor) > 1 && html` · <span class="inteiro">${esc(unit)} c/ ${esc(comVirgula(factor))}</span>`}</small>`}</div>
      ${ajuda(AJUDA_CUSTO)}
      <div class="numero"><small>Custo de hoje</small><b>${p.currentCost ? reais(p.currentCost) : html`—`}</b>
        ${!Number.isNaN(variacao) && html`<small class="${tom}">${esc(pctComSinal(variacao))}</small>`}</div>
      <div class="numero"><small>Venda hoje</small><b>${p.currentPrice ? reais(p.currentPrice) : html`sem preço`}</b>
        <small><span class="inteiro">markup ${ouTraco(markup)} ·</span> <span class="inteiro">margem ${ouTraco(margem)}${abaixo && html` ·`}</span>${abaixo && html` abaixo da mínima`}</small></div>
    </div>`;
};

/**
 * The id must stay equal to the one in `aria-describedby` of `campo`, or a screen reader loses the
 * link between field and message. For a package, `nome` is what `nomeDoPacote` returns, whereas
 * its typed price is found in `apres` by the bare `presentationId`.
 */
const erroDoCampo = (nome: string, { erros }: RascunhoDoItem) =>
  erros[nome] && html`<p class="erro" role="alert" id="erro-${esc(nome)}">${esc(erros[nome])}</p>`;

/** One field. `enterkeyhint="go"` lets Enter save from it: otherwise an Android keyboard goes on to the next field. */
const campo = (nome: string, rotulo: Marcacao, valor: string, exemplo: Marcacao, { erros }: RascunhoDoItem) => html`
  <div class="campo">
    <label for="${esc(nome)}">${rotulo}</label>
    <input id="${esc(nome)}" name="${esc(nome)}" value="${esc(valor)}" inputmode="decimal" data-troca${nome === 'venda' && html` data-digitos`} enterkeyhint="go" maxlength="14" placeholder="${exemplo}" autocomplete="off"${erros[nome] && html` aria-invalid="true" aria-describedby="erro-${esc(nome)}"`}>
  </div>`;

const apresentacoes = ({ presentations }: ProdutoDoItem, rascunho: RascunhoDoItem) => html`
  <div class="com-ajuda"><small>Apresentações acompanham, mantendo o desconto de hoje</small>${ajuda(AJUDA_APRESENTACOES)}</div>
  <div class="pacotes">${presentations.map(a => {
    const nome = nomeDoPacote(a.presentationId);
    const rotulo = html`${esc(a.name)} c/ ${esc(comVirgula(a.factor))}${a.price && html` · <span class="inteiro">hoje ${reais(a.price)}</span>`}`;
    return html`${campo(nome, rotulo, rascunho.apres[a.presentationId] ?? '', html`0,00`, rascunho)}${erroDoCampo(nome, rascunho)}`;
  })}</div>`;

// ---- sheets over it ----

const BUSCA = {
  dica: html`Digite parte do nome (ex.: "detergente 500"), o código do produto ou o EAN.`,
  // Each result carries its product's id in the action, as in `pn-ligar:123`, so a tap tells which
  // one was chosen.
  escolher: ({ productId }: ProdutoAchado) => html`pn-ligar:${esc(productId)}`,
};

/**
 * The term is written back from the search state, so a redraw with results does not empty the
 * field. The button is disabled during a search, which prevents a second submit from it.
 */
export const folhaEscolherProduto = ({ b }: FolhaEscolher): Marcacao =>
  emFolha(
    { rotulo: html`Escolher produto`, fechar: html`pn-fechar-folha`, classe: html`alta` },
    html`
    <h2>Escolher produto</h2>
    <form class="campo com-botao" data-form="pn-busca">
      <label for="termo">Nome, código do produto ou EAN</label>
      <input id="termo" name="termo" data-leitor="produto" value="${esc(b.termo)}" enterkeyhint="search" maxlength="120" placeholder="ex.: detergente 500" autocomplete="off">
      <button type="submit" class="b claro"${b.fase === 'buscando' && html` disabled`}>${svg('busca')}Procurar</button>
    </form>
    ${achadosDaBusca(b, BUSCA)}
    <p class="nota">O vínculo fica guardado para as próximas notas deste fornecedor.</p>
    <button type="button" class="b claro largo" data-acao="pn-fechar-folha">Voltar</button>`,
  );

/**
 * The sheet holds the decision while it waits for an answer. One reason is shown: being below the
 * cost goes before the size of the fall, so a drop from 10.00 to 4.90 with a cost of 6.00 mentions
 * the cost alone. Without an earlier price, the "era" part is left out.
 */
export const folhaConfirmarQueda = ({ decisao, antes, abaixoDoCusto }: FolhaDaQueda): Marcacao =>
  emFolha(
    { rotulo: html`Confirmar o preço`, fechar: html`pn-fechar-folha` },
    html`
    <h2>${comValores(`${reais(decisao.price)}${antes ? `, era ${reais(antes)}` : ''}. Confirma?`)}</h2>
    <p>${abaixoDoCusto ? html`Esse preço fica ABAIXO do custo da nota.` : html`Queda de mais da metade do preço de hoje.`}</p>
    <div class="botoes">
      <button type="button" class="b claro" data-acao="pn-fechar-folha">Corrigir</button>
      <button type="button" class="b" data-acao="pn-confirmar-queda">Confirmar</button>
    </div>`,
  );
