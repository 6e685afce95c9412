/*
 * Builds the markup of the key search and of the invoice as a list of cards; the header and the
 * markers also serve the wide table. The functions only read what they are given, and buttons name
 * their action in `data-acao`. Costs and prices become numbers just for the bars, while the
 * printed amounts go to `reais` as they came. One scale is worked out for the whole invoice and
 * handed down to each row, which makes the bars comparable.
 */
import { cnpjBR } from '../../kit/cnpj';
import { diaBR } from '../../kit/dia';
import { ficha } from '../../kit/ficha';
import { barra } from '../../kit/graficos';
import { emBlocos, linhaDoErro, listaVazia } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { precoPelaMargem } from '../../kit/margens';
import { comVirgula } from '../../kit/quantidade';
import { ajuda, reais, svg } from '../../kit/visoes';
import type { ItemDaNota, NotaParaPrecificar } from './contrato';
import type { DecisaoDoItem, Decisoes, EstadoDoPrecificar, Filtro } from './estado';
import { decidido, filtrar, type MarcadorDoItem, marcadores, quantosDecididos } from './regras';

// ---- the access key ----

const EXEMPLO_DE_CHAVE = html`Ex.: 1326 0898 7654 3200 0198 5500 1000 0458 1200 0045 8127`;

/**
 * While the camera reads (`lendo`), only its own button is blocked: a typed key can still be sent,
 * and that search makes the camera's late answer void. Once the search runs (`buscando`), both
 * buttons are blocked.
 */
export const telaChave = ({ valor, erro, fase }: EstadoDoPrecificar['chave'], temCamera: boolean): Marcacao => {
  const ocupado = fase !== 'livre' && html` aria-busy="true"`;
  // Without a camera the button stays in place but disabled, and its small text points to the
  // field below.
  const semCamera = (!temCamera || fase !== 'livre') && html` disabled`;
  const titulo = { livre: html`Ler a chave`, lendo: html`Lendo…`, buscando: html`Buscando a nota…` };
  // The field's `maxlength` leaves room for a key typed in groups: 44 digits are eleven groups of
  // four, with ten blanks between them 54 characters, under the limit of 60.
  return html`
  <p class="apresenta com-icone">${svg('etiqueta')}<span><b>Leia a chave de acesso do DANFE</b> <small>O código de barras de 44 números, no alto da nota do fornecedor.</small></span></p>
  <button type="button" class="bipar" data-acao="pn-ler" aria-label="Ler a chave com a câmera"${ocupado}${semCamera}>
    ${svg('scanner')}<span><b>${titulo[fase]}</b><small>${temCamera ? html`Abre a câmera do celular` : html`Este aparelho não lê código pelo App: digite a chave`}</small></span>
  </button>
  <form class="campo com-botao" data-form="pn-chave">
    <div class="com-ajuda"><label for="chave">Ou digite os 44 números</label>${ajuda(EXEMPLO_DE_CHAVE)}</div>
    <input id="chave" name="chave" data-leitor value="${esc(valor)}" inputmode="numeric" maxlength="60" placeholder="0000 0000 0000 …" enterkeyhint="search" autocomplete="off"${erro && html` aria-invalid="true"`}>
    <button type="submit" class="b claro"${fase === 'buscando' && html` disabled`}>Buscar</button>
  </form>
  ${linhaDoErro(erro)}
  <p class="nota com-icone">${svg('etiqueta')}<span>A nota é achada em Compras; se não estiver, a loja baixa da SEFAZ pela chave. O estoque não entra por aqui.</span></p>`;
};

// ---- the invoice ----

export const cabecalhoNota = (n: NotaParaPrecificar): Marcacao => html`
  <header class="cartao da-nota">
    <b>${esc(n.supplier.name)}</b>
    <small>CNPJ <span class="inteiro">${esc(cnpjBR(n.supplier.cnpj))}</span></small>
    <small>NF-e ${esc(n.number)} · série ${esc(n.series)}${n.issueDate && html` · ${esc(diaBR(n.issueDate))}`}${n.totalNet && html` · <span class="inteiro">total ${reais(n.totalNet)}</span>`}</small>
    <p class="marcas">
      ${n.source === 'SEFAZ' ? html`<span class="selo azul">baixada da SEFAZ pela chave</span>` : html`<span class="selo">achada na loja</span>`}
      ${n.priceReview && html`<span class="selo ambar">preços revisados por ${esc(n.priceReview.by)}</span>`}
      <span class="selo cinza">${n.receivingStatus === 'RECEIVED' ? html`estoque já deu entrada` : html`estoque não entra aqui`}</span>
    </p>
  </header>`;

// ---- its items ----

const SELO: Readonly<Record<MarcadorDoItem['tom'], Marcacao>> = {
  ruim: html`selo vermelho`,
  at: html`selo ambar`,
  ok: html`selo`,
  '': html`selo cinza`,
};

/**
 * The tone picks the class through `SELO`. Its type asks for an entry for each tone, the empty one
 * included, so a new tone does not compile until it has a class.
 */
export const marcas = (lista: readonly MarcadorDoItem[]): Marcacao => html`
  <span class="marcas">${lista.map(m => html`<span class="${SELO[m.tom]}">${m.texto}</span>`)}</span>`;

/** The lowest price that leaves the store's margin. */
const precoMinimo = ({ unitCost }: ItemDaNota, minima: string) => Number(precoPelaMargem(unitCost, Number(minima)));

/**
 * The scale of the bars, the same for all items that are compared, with room for prices that will be raised. Decisions
 * do not change it: so each decision changes its own row alone.
 */
export const escalaDe = (items: readonly ItemDaNota[], minima: string): number => {
  // Three numbers for each item: today's price, the invoice's cost and the lowest price with
  // enough margin. An item without a product gives NaN for the first, and a null cost gives 0.
  const valores = items.flatMap(i => [Number(i.product?.currentPrice), Number(i.unitCost), precoMinimo(i, minima)]);
  // The filter must drop NaN, since a single one would make `Math.max` answer NaN for the whole
  // list. The leading 0 keeps an empty list from giving minus infinity. If the highest value is
  // 8.00, the scale is 8.8, and a bar of 8.00 takes about 91% of it.
  return 1.1 * Math.max(0, ...valores.filter(v => v > 0));
};

/** A bar as long as the price, filled up to the cost. Ticks: today's cost, and the lowest price with enough margin. */
export const barraDoItem = (item: ItemDaNota, preco: string | null, minima: string, escala: number): Marcacao => {
  // A null price becomes 0 here, so the bar has no length; the colour below still looks at `preco`
  // itself to tell that case.
  const [venda, custo] = [Number(preco), Number(item.unitCost)];
  // The missing price is tested first: as 0 it would be below any cost and turn the bar red. With
  // a cost of 5.00, a price of 4.50 gives red, and 8.00 gives null, which leaves the colour to
  // `barra`.
  const cor = preco === null ? html`cinza` : custo > venda ? html`vermelho` : null;
  // `cor` is left out rather than passed as null. Each tick is added only if its cost is known; a
  // missing one turned into a number could land at the start of the bar.
  return barra({
    escala,
    tamanho: venda,
    partes: [{ valor: custo, ...(cor && { cor }) }],
    marcas: [
      ...(item.product?.currentCost ? [{ valor: Number(item.product.currentCost), cor: html`cinza` }] : []),
      ...(item.unitCost ? [{ valor: precoMinimo(item, minima), cor: html`ambar` }] : []),
    ],
  });
};

const AJUDA_BARRA = html`A barra é o preço de venda e a parte cheia é o custo da nota, na mesma escala em todos os itens. Traço cinza: o custo de hoje. Traço amarelo: o preço que deixa a margem mínima.`;

/**
 * Today's price stays visible beside the decision: an arrow and the new price, or the word for a
 * kept one. Without a decision nothing is added.
 */
const precoDaLinha = ({ product }: ItemDaNota, decisao: DecisaoDoItem | undefined) => html`
  <span>venda ${product?.currentPrice ? reais(product.currentPrice) : html`—`}${decisao && (decisao.price ? html` → <b>${reais(decisao.price)}</b>` : html` · mantido`)}</span>`;

/** A row shows only what belongs to its own item: so it can be drawn anew without the others. */
const linhaDoItem = (item: ItemDaNota, decisoes: Decisoes, minima: string, escala: number): Marcacao => {
  const decisao = decisoes.get(item.itemNumber);
  const { itemNumber, description, unitCost, product } = item;
  // A kept price is a decision whose price is null, so `??` falls through to today's price and the
  // bar stays as it was. Without a product or a new price the result is null, and the bar is grey.
  const preco = decisao?.price ?? product?.currentPrice ?? null;
  // The markers get the decided price alone, not `preco`: `marcadores` can thus tell a new price
  // from today's. The number in the action is what `abrirNumero` looks the item up by.
  return html`
  <li><button type="button" class="cartao toca item-da-nota${decidido(item, decisoes) && html` decidido`}" data-acao="pn-item:${esc(itemNumber)}">
    <b>${esc(description)}</b>
    <small><span>custo da nota ${unitCost ? reais(unitCost) : html`—`}</span>${product?.currentCost && html` · <span>hoje ${reais(product.currentCost)}</span>`} · ${precoDaLinha(item, decisao)}</small>
    ${barraDoItem(item, preco, minima, escala)}
    ${marcas(marcadores(item, minima, decisao?.price))}
  </button></li>`;
};

export const telaNota = ({ nota, filtro, decisoes }: EstadoDoPrecificar): Marcacao => {
  if (!nota) return VAZIO;
  const { items, minimumMarginPercent: minima } = nota;
  const feitos = quantosDecididos(nota, decisoes);
  // The chip for all items has no count, as the heading above already gives the total.
  const botao = (qual: Filtro, rotulo: Marcacao) =>
    ficha(
      `pn-filtro:${qual}`,
      html`${rotulo}${qual !== 'TODOS' && html` · ${esc(filtrar(nota, qual, decisoes).length)}`}`,
      filtro === qual,
    );
  // Taken from all items and not from the filtered ones, so a bar keeps its length when the filter
  // changes.
  const escala = escalaDe(items, minima);
  // Each row is drawn from its own item, the decisions and the shared scale, without looking at
  // its neighbours.
  const linhas = emBlocos(
    filtrar(nota, filtro, decisoes),
    i => linhaDoItem(i, decisoes, minima, escala),
    html`itens-da-nota`,
  );
  return html`
  ${cabecalhoNota(nota)}
  <div class="andamento-da-nota">
    <div class="com-ajuda"><h2>${esc(feitos)} de ${esc(items.length)} revisados</h2>${ajuda(AJUDA_BARRA)}<small class="minima">margem mínima ${esc(comVirgula(minima))}%</small></div>
    <progress max="${esc(items.length)}" value="${esc(feitos)}" aria-label="Itens revisados"></progress>
  </div>
  <div class="botoes">
    <button type="button" class="b claro" data-acao="pn-terminar"${!feitos && html` disabled`}>Terminar (${esc(feitos)})</button>
    <button type="button" class="b" data-acao="pn-revisar" data-enter>${feitos ? html`Continuar a revisão` : html`Revisar item a item`}</button>
  </div>
  <div class="fichas">
    ${botao('TODOS', html`Todos`)}${botao('ALERTA', html`Com alerta`)}${botao('SEM_VINCULO', html`Sem vínculo`)}${botao('PENDENTES', html`Pendentes`)}
  </div>
  ${linhas.length ? linhas : listaVazia('aprovar', html`Nenhum item neste filtro.`)}`;
};
