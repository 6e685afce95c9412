/*
 * Draws the first step of making a promotion, in which products are scanned or searched and
 * gathered in a list. `telaProdutos` puts the screen together from the state: the ways to find a
 * product, the codes that gave none, the results and the products already chosen. `codigos` and
 * `queFaltam` are exported, the latter with a prefix for its action names so that another screen
 * can use the same rows. The functions only read the state; what a tap does is decided by whoever
 * handles the `data-acao` names.
 */
import { emBlocos, linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ajuda, type Icone, reais, reaisOuTraco, svg } from '../../kit/visoes';
import { lendoCodigos } from './codigos-lidos';
import type { ProdutoDaPromocao } from './contrato';
import type { BuscaDePromocao, EstadoDoCriarPromocao, ListaLida } from './estado';
import { foraDaPromocao } from './linhas';

/**
 * The second code appears only when the product has one: with `mainCode` null the text ends after
 * the SKU.
 */
export const codigos = ({ sku, mainCode }: ProdutoDaPromocao): Marcacao =>
  html`Cód. ${esc(sku)}${mainCode && html` · ${esc(mainCode)}`}`;

const atalho = (acao: Marcacao, icone: Icone, rotulo: Marcacao) => html`
  <button type="button" class="cartao toca atalho abre atalho-promo" data-acao="${acao}">${svg(icone)}<b>${rotulo}</b></button>`;

/** The first step: what enters the promotion. */
export const telaProdutos = (s: EstadoDoCriarPromocao, temCamera: boolean): Marcacao => {
  const { busca, seguindo, escolhidos } = s;
  // Reading makes the scan button both busy and disabled. Without a camera it is only disabled,
  // and its small text sends the person to the search field.
  const lendo = busca.fase === 'lendo';
  const n = escolhidos.length;
  // The results get the chosen products as a set of ids, so that one already in the list can be
  // marked there. The button for the next step needs at least one product, and while `seguindo` is
  // true it is disabled and reads "Procurando…", so a second tap cannot start the step again.
  return html`
  <div class="lado-a-lado">
    ${atalho(html`pl-abrir`, 'etiqueta', html`Promoções da loja`)}
    ${atalho(html`pl-tv`, 'tv', html`Esgotou · ofertas na TV`)}
  </div>
  <button type="button" class="bipar" data-acao="pr-ler" aria-label="Bipar o produto com a câmera"${lendo && html` aria-busy="true"`}${(lendo || !temCamera) && html` disabled`}>
    ${svg('scanner')}<span><b>${lendo ? html`Lendo…` : html`Bipar o produto`}</b><small>${temCamera ? html`O código de barras da embalagem` : html`Este aparelho não lê código: busque abaixo`}</small></span>
  </button>
  <form class="campo com-botao" data-form="pr-busca" role="search" autocomplete="off">
    <div class="com-ajuda"><label for="termo">Ou busque</label>${ajuda(html`Ex.: café 500 · 000301 (código) · 2000001000137 (EAN)`)}</div>
    <input id="termo" name="termo" data-leitor="produto" value="${esc(busca.termo)}" maxlength="80" placeholder="nome ou código" enterkeyhint="search" autocomplete="off" autocapitalize="none" spellcheck="false">
    <button type="submit" class="b claro" aria-label="Procurar">${busca.fase === 'buscando' || lendoCodigos(s) ? html`…` : svg('busca')}</button>
  </form>
  ${queFaltam(s, html`pr`)}
  ${achados(busca, new Set(escolhidos.map(p => p.productId)))}
  ${n > 0 && html`<h2 class="titulo">Na promoção · ${esc(n)}</h2><div class="cartao registros na-promocao">${emBlocos(escolhidos, escolhido)}</div>`}
  <div class="ao-alcance botoes">
    <button type="button" class="b claro" data-acao="fechar-sub">Cancelar</button>
    <button type="button" class="b" data-acao="pr-desconto"${(n === 0 || seguindo) && html` disabled`}${seguindo && html` aria-busy="true"`}>${seguindo ? html`Procurando…` : html`Desconto (${esc(n)})`}</button>
  </div>`;
};

/** Shows the codes that were read and added no product, so that the person notices before they leave the shelf. */
export const queFaltam = ({ faltam }: ListaLida, prefixo: Marcacao) => {
  // `faltam` maps a code to its entry. A `motivo` of `null` gives an empty array, which `flatMap`
  // drops: with one entry at `null` and one with a text, a single row is drawn.
  const linhas = [...faltam].flatMap(([codigo, { motivo }]) =>
    motivo === null
      ? []
      : html`
      <div class="linha"><span class="meio">${esc(motivo)}</span>
        <button type="button" class="fecha" data-acao="${prefixo}-largar:${esc(codigo)}" aria-label="Deixar ${esc(codigo)} fora">${svg('fechar')}</button></div>`,
  );
  // Gives `false` for an empty list, so that the section and its button to search again disappear
  // together.
  return (
    linhas.length > 0 &&
    html`
    <section class="atencao faltam-promo" role="status">${linhas}
      <button type="button" class="b claro pequeno" data-acao="${prefixo}-de-novo">Procurar de novo</button></section>`
  );
};

/**
 * Covers the phases of a search one by one. During `lendo` nothing is drawn, so earlier results do
 * not stay under the scan button.
 */
const achados = (busca: BuscaDePromocao, escolhidos: ReadonlySet<string>) => {
  switch (busca.fase) {
    case 'livre':
    case 'lendo':
      return null;
    case 'buscando':
      return html`<p class="nota" role="status">Procurando…</p>`;
    case 'falhou':
      return linhaDoErro(busca.motivo);
    case 'pronta':
      // `pronta` with no items is an answer too: it gets its own sentence with the searched term,
      // unlike the error of `falhou`.
      return busca.itens.length
        ? html`<div class="cartao registros" data-de="${esc(busca.termo)}">${emBlocos(busca.itens, p => achado(p, escolhidos.has(p.productId)))}</div>`
        : html`<p class="nota" role="status">Nada encontrado para “${esc(busca.termo)}”.</p>`;
  }
};

/**
 * The button is disabled for a product that is already in the list and for one that
 * `foraDaPromocao` gives a reason against. When both hold, "na lista" is shown and the reason is
 * not.
 */
const achado = (p: ProdutoDaPromocao, naLista: boolean) => html`
  <li><button type="button" class="linha achado-promo" data-acao="pr-add:${esc(p.productId)}"${(naLista || foraDaPromocao(p)) && html` disabled`}>
    <span class="meio"><b>${esc(p.description)}</b><small>${codigos(p)}</small></span><span class="fim">${naLista ? html`<span class="selo">na lista</span>` : selo(p)}</span>
  </button></li>`;

/**
 * The order decides what is seen: a reason against the product hides its active promotion, and an
 * active promotion hides the price. The amber badge alone does not disable the button. A product
 * with no price gets nothing here.
 */
const selo = (p: ProdutoDaPromocao) => {
  const fora = foraDaPromocao(p);
  if (fora) return html`<span class="selo vermelho">${esc(fora)}</span>`;
  if (p.activePromotion) return html`<span class="selo ambar">em ${esc(p.activePromotion.code)}</span>`;
  return p.price && html`<b>${reais(p.price)}</b>`;
};

/**
 * Here a missing price goes through `reaisOuTraco`, whereas the search result leaves the place
 * empty. The button removes by `productId`, the same key under which the product was added.
 */
const escolhido = (p: ProdutoDaPromocao) => html`
  <li class="linha">
    <span class="meio"><b>${esc(p.description)}</b>${p.activePromotion && html`<small>já em ${esc(p.activePromotion.code)}</small>`}</span>
    <span class="fim"><b>${reaisOuTraco(p.price)}</b></span>
    <button type="button" class="fecha" data-acao="pr-tirar:${esc(p.productId)}" aria-label="Tirar ${esc(p.description)}">${svg('fechar')}</button>
  </li>`;
