/*
 * Draws the step where a promotion's discount is set, from the draft and its calculated lines, and
 * keeps no state. The parts that change while somebody types are built first, by the key of the
 * box that holds each. The full drawing puts these parts into their boxes, and a later update can
 * replace them one by one without touching the fields. One product gets a card with a summary; any
 * other number gets totals and a list of rows. A button carries its action and product id in
 * `data-acao`, so the drawing attaches no handlers.
 */
import { segmento } from '../../kit/ficha';
import { barra } from '../../kit/graficos';
import { emBlocos, linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO, verdade } from '../../kit/marcacao';
import { plural } from '../../kit/quantidade';
import { ajuda } from '../../kit/visoes';
import type { TipoDeRegra } from './contrato';
import type { EstadoDoCriarPromocao } from './estado';
import { type Calculo, campoReais, comDesconto, type LinhaDaPromocao, margemMedia, porPadrao } from './linhas';
import { codigos } from './produtos-visoes';
import { ABAIXO_SEM_DIREITO, pc1, pc2, pcN, plano, REGRAS, rs } from './textos';

const DICA_MARKUP = html`Ex.: custo 12,00 e venda 16,90 → 4,90 ÷ 12,00 = 40,83% (sobre o custo)`;
const DICA_MARGEM = html`Ex.: venda 16,90 e custo 12,00 → 4,90 ÷ 16,90 = 28,99% (sobre a venda, a conta da ficha)`;
const DICA_MEDIA = html`Ex.: média simples da margem dos produtos com custo — 27,0% antes → 18,9% na promoção`;
const DICA_POR = html`Ex.: 15,21 → 14,99 só para este produto; os outros seguem a regra. − e + mudam R$ 0,10 (segurando, R$ 1,00)`;
const DICA_PRECO = html`Ex.: 16,90 → 14,99. Começa no preço de agora; − e + mudam R$ 0,10 (segurando, R$ 1,00). Igual ao de agora: fica fora`;
const DICA_CIENCIA = html`Ex.: custo R$ 1,90 e por R$ 1,80 — cada venda dá R$ 0,10 de prejuízo`;
const DICA_BARRA = html`A barra é o preço de agora e a parte cheia é o custo. O traço marca o preço da promoção: quanto mais perto do custo, menos sobra.`;

// ---- one line ----

/** A bar as long as today's price, filled up to the cost, with a mark at the promotion's price. */
const barraDaLinha = ({ deC, custoC, porC, situacao }: LinhaDaPromocao) =>
  barra({
    escala: deC,
    partes: custoC === null ? [] : [{ valor: custoC, ...(situacao === 'abaixo' && { cor: html`vermelho` }) }],
    marcas: situacao === 'erro' || porC === null ? [] : [{ valor: porC }],
  });

/**
 * A line can carry several badges, such as one for another promotion and one for below cost. A
 * condition that fails leaves false or null in the list, which is filtered out so that the length
 * tells whether the wrapper is needed.
 */
const selos = ({ p, situacao, custoC }: LinhaDaPromocao) => {
  const todos = [
    p.activePromotion && html`<span class="selo ambar">em ${esc(p.activePromotion.code)}</span>`,
    situacao === 'abaixo' && html`<span class="selo vermelho">abaixo do custo</span>`,
    situacao === 'erro' && html`<span class="selo vermelho">recusado</span>`,
    custoC === null && html`<span class="selo cinza">sem custo</span>`,
  ].filter(s => s !== false && s !== null);
  return todos.length > 0 && html`<span class="selos-promo">${todos}</span>`;
};

/** An invalid general value makes every row wrong for the same reason: it is told once, above the buttons. */
const motivoDe = ({ situacao, loja, motivo, proprio, porC, p }: LinhaDaPromocao, precoFinal: boolean) => {
  if (situacao !== 'erro') return null;
  if (loja)
    return html`<p class="erro">${esc(motivo ?? 'Recusado.')}<button type="button" class="b texto" data-acao="pr-tirar:${esc(p.productId)}">Tirar</button></p>`;
  // The row tells the reason when the error is its own: its own price, the final price rule, or a
  // price that came out but cannot be used. Otherwise the general value gave no price, and
  // `situacaoGeral` tells it once.
  return (proprio || precoFinal || porC !== null) && html`<p class="erro">${esc(motivo ?? 'Confira o valor.')}</p>`;
};

/**
 * Without a discount the style sheet hides the first of two equal figures. It is drawn all the same, so that the first
 * tap on + finds the elements that it needs in all rows.
 */
const valoresLinha = (l: LinhaDaPromocao) => {
  // Chooses the bold figure: with a discount 16,90 is followed by 14,99, and without one 16,90
  // stands in both places.
  const d = comDesconto(l);
  const antesEDepois = (antes: string, depois: string) => html`<s>${esc(antes)}</s><b>${esc(d ? depois : antes)}</b>`;
  return html`
  <div class="colunas ${!d && html`sem-desconto`}">
    <span><b>${esc(plano(l.custoC))}</b></span>
    <span class="${l.situacao === 'ok' && html`preco-bom`}">${antesEDepois(plano(l.deC), plano(l.porC))}</span>
    <span>${antesEDepois(pc1(l.mkA), pc1(l.mkD))}</span>
    <span>${antesEDepois(pc1(l.mgA), pc1(l.mgD))}</span>
  </div>`;
};

const textoPrecoFinal = (l: LinhaDaPromocao): Marcacao => {
  const { situacao, porC, deC, pct, custoC, mgA, mgD, mkA, mkD } = l;
  // Only a row left out gets these words. With a price of 16,90, typing 17,50 says above, while
  // 16,90 says equal; a missing price counts as zero and so falls into the second text.
  if (situacao === 'fora')
    return (porC ?? 0) > deC ? html`acima do preço atual: fica fora` : html`igual ao preço atual: fica fora`;
  if (!comDesconto(l)) return VAZIO;
  const preco = html`${esc(rs(deC))}${pct !== null && html` · −${esc(pct)}%`}`;
  // Margin and markup both need the cost, so without it the text stops at the price and the
  // discount.
  if (custoC === null) return html`${preco} · sem custo`;
  return html`${preco} · <span class="inteiro">margem ${esc(pcN(mgA, 1))} → <b>${esc(pc1(mgD))}</b></span> · <span class="inteiro">mk ${esc(pcN(mkA, 1))} → <b>${esc(pc1(mkD))}</b></span>`;
};

/** What changes of a row while somebody types or taps − and +. It stands below the row's field, which must not move. */
const figuras = (l: LinhaDaPromocao, precoFinal: boolean, algumDesconto: boolean) => {
  const ruim = l.situacao === 'abaixo' || l.situacao === 'erro';
  // A row left out turns grey only when another row has a discount. Before the first discount all
  // rows keep their normal look, instead of the whole list being grey.
  const cinza = l.situacao === 'fora' && algumDesconto;
  return html`<div class="figuras${ruim && html` ruim-promo`}${cinza && html` cinza`}">
    ${precoFinal ? html`<small>${textoPrecoFinal(l)}</small>` : valoresLinha(l)}
    ${barraDaLinha(l)}${selos(l)}${motivoDe(l, precoFinal)}
  </div>`;
};

export const resumoProduto = (l: LinhaDaPromocao): Marcacao => {
  const { deC, custoC, porC, situacao, pct } = l;
  const d = comDesconto(l);
  // An invalid price leaves the second column without a sale price, and so without a profit. A
  // product that is merely left out goes on at today's price.
  const depois = d ? porC : situacao === 'erro' ? null : deC;
  // In cents per unit, and null when the price or the cost is unknown. Sold at 16,90 with a cost
  // of 12,00 it gives 4,90; at 1,80 with a cost of 1,90 it gives −0,10, and the row's label
  // changes to Prejuízo. An unknown profit keeps the label Lucro.
  const lucro = (venda: number | null) => (venda === null || custoC === null ? null : venda - custoC);
  const linha = (rotulo: Marcacao, antes: Marcacao, na: Marcacao) =>
    html`<tr><th scope="row">${rotulo}</th><td>${antes}</td><td>${na}</td></tr>`;
  const valor = (texto: string) => html`<b>${esc(texto)}</b>`;
  const tom = situacao === 'abaixo' || situacao === 'erro' ? html` ruim-promo` : d && html` bom`;
  return html`
  <table class="resumo-promo${tom}">
    <thead><tr><td></td><th scope="col">Antes</th><th scope="col">Promoção</th></tr></thead>
    <tbody>
      ${linha(html`Venda`, esc(rs(deC)), html`${valor(rs(depois))}${d && pct !== null && html` <small>−${esc(pct)}%</small>`}`)}
      ${linha(html`Custo`, custoC === null ? html`— <span class="selo ambar">sem custo</span>` : esc(rs(custoC)), esc(rs(custoC)))}
      ${linha(html`Markup`, esc(pc2(l.mkA)), valor(pc2(l.mkD)))}
      ${linha(html`Margem`, esc(pc2(l.mgA)), valor(pc2(l.mgD)))}
      ${linha(html`${(lucro(depois) ?? 0) < 0 ? html`Prejuízo` : html`Lucro`} por un`, esc(rs(lucro(deC))), valor(rs(lucro(depois))))}
    </tbody>
  </table>`;
};

// ---- what changes in place ----

export interface FragmentosDoDesconto {
  /** The changing parts, by the `data-r` of the element that holds each. */
  html: ReadonlyMap<string, Marcacao>;
  /** The values of fields that nobody has typed into, by the field's name. */
  campos: ReadonlyMap<string, string>;
  /** The person may go on to the next step. */
  validade: boolean;
}

/**
 * The first card counts as ok only the lines in that state; those below cost are in the second
 * card, and refused or left out lines show only in the total. Without an average margin the third
 * card has a dash.
 */
const cartoes = (linhas: readonly LinhaDaPromocao[], abaixo: number) => {
  const ok = linhas.filter(l => l.situacao === 'ok').length;
  const m = margemMedia(linhas);
  return html`
    <p class="numero"><small>Produtos</small><b>${esc(linhas.length)} · ${esc(ok)} ok</b></p>
    <p class="numero${abaixo > 0 && html` ruim-promo`}"><small>Abaixo</small><b>${esc(abaixo)}</b></p>
    <p class="numero"><small>Margem média</small><b>${m ? html`${esc(pcN(m.antes, 1))} → ${esc(pc1(m.promocao))}` : html`—`}</b></p>`;
};

/** One line of a fixed height above the buttons: what it says never moves what a finger is tapping. */
const situacaoGeral = (s: EstadoDoCriarPromocao, podeAbaixo: boolean, linhas: readonly LinhaDaPromocao[]) => {
  // Looks only for errors that gave no price at all. An error with a price is told in the
  // product's own row or summary.
  const impossivel = linhas.find(l => l.situacao === 'erro' && l.porC === null);
  const abaixo = linhas.filter(l => l.situacao === 'abaixo').length;
  const n = linhas.filter(comDesconto).length;
  // The order is the priority, since there is room for one message: first a value that cannot be
  // used, then the missing permission, then the box to tick, and last the count. The box is
  // therefore not offered to somebody who may not sell below cost.
  if (impossivel?.motivo) {
    // Name the product with the invalid price: among a hundred it would be hard to find.
    const seu = linhas.length > 1 && (impossivel.proprio || s.regra === 'PRECO_FINAL');
    return html`<p class="ruim-promo" role="status">${seu && html`${esc(impossivel.p.description)}: `}${esc(impossivel.motivo)}</p>`;
  }
  if (abaixo && !podeAbaixo) return html`<p class="ruim-promo" role="status">${esc(ABAIXO_SEM_DIREITO)}</p>`;
  if (abaixo)
    return html`<label class="ciencia"><input type="checkbox" name="ciencia"${s.ciencia && html` checked`}><span>Ciente: ${linhas.length > 1 && html`${esc(abaixo)} `}abaixo do custo</span></label>${ajuda(DICA_CIENCIA)}`;
  return n ? html`<p>${plural(n, html`produto`)} com desconto</p>` : html`<p>Nenhum produto com desconto.</p>`;
};

/**
 * Builds what both the full drawing and the update in place show. Each key must match a box that
 * `telaDesconto` draws in the same state, or the part has nowhere to go.
 */
export const fragmentosDesconto = (
  s: EstadoDoCriarPromocao,
  podeAbaixo: boolean,
  { linhas, itens }: Calculo,
): FragmentosDoDesconto => {
  const precoFinal = s.regra === 'PRECO_FINAL';
  const abaixo = linhas.filter(l => l.situacao === 'abaixo').length;
  const algumDesconto = linhas.some(comDesconto);
  const partes = new Map([
    ['pr-erro', linhaDoErro(s.erro) ?? VAZIO],
    ['pr-ciencia', situacaoGeral(s, podeAbaixo, linhas)],
  ]);
  const campos = new Map<string, string>();
  const [unica] = linhas;
  // The test on the length matters: `unica` is also set when there are several lines. With no
  // lines at all the other branch runs and gives only the cards.
  if (unica && linhas.length === 1)
    partes.set('pr-resumo', html`${barraDaLinha(unica)}${resumoProduto(unica)}${motivoDe(unica, precoFinal)}`);
  else {
    partes.set('pr-cards', cartoes(linhas, abaixo));
    for (const l of linhas) partes.set(`pr-li:${l.p.productId}`, figuras(l, precoFinal, algumDesconto));
    // Only the open row has a summary and a field of its own. Under the final price rule every row
    // shows its field all the time, so none opens.
    const aberta = !precoFinal && linhas.find(l => l.p.productId === s.aberto);
    if (aberta) {
      partes.set(`pr-res:${aberta.p.productId}`, resumoProduto(aberta));
      // While the product has no price of its own, its field follows the rule: 16,90 at 10% off
      // shows 15,21, and changes with the general value. Once a price is typed it is left out
      // here, so the update does not write over it.
      if (!s.porItem.has(aberta.p.productId))
        campos.set(`por:${aberta.p.productId}`, campoReais(porPadrao(s, aberta.p) ?? aberta.deC));
    }
  }
  // Products below cost need both the permission and the tick; a tick left in the draft is not
  // enough without the permission.
  const ciente = !abaixo || (podeAbaixo && s.ciencia);
  // The button also waits while the store is calculating, so a second request is not started from
  // it.
  return { html: partes, campos, validade: !s.calculando && algumDesconto && itens.erro === null && ciente };
};

// ---- the step ----

interface Passos {
  /** What − and + change: the general value, or one product's price. */
  alvo: string;
  nome: string;
  valor: string;
  rotulo: string;
  /** Another row follows: the keyboard's Enter key leads to its field. */
  segue?: boolean;
}

/**
 * The sign must stay the last character of the action, after a colon: the handler cuts off the
 * last two characters to get the target, and reads the sign from the end. `nome` matters as well,
 * because the handler finds the field by it: `valor`, or `por:` with the product id.
 */
const passos = ({ alvo, nome, valor, rotulo, segue }: Passos) => html`
  <div class="passos-promo campo" data-sem-foco>
    <button type="button" data-acao="pr-passo:${esc(alvo)}:-" aria-label="Menos">−</button>
    <input name="${esc(nome)}" value="${esc(valor)}" inputmode="decimal" maxlength="12" data-troca enterkeyhint="${segue ? html`next` : html`go`}" autocomplete="off" aria-label="${esc(rotulo)}">
    <button type="button" data-acao="pr-passo:${esc(alvo)}:+" aria-label="Mais">+</button>
  </div>`;

/**
 * The fragments must come from the same state and calculation as the other arguments, since the
 * boxes drawn here are filled from them by key.
 */
export const telaDesconto = (
  s: EstadoDoCriarPromocao,
  calculo: Calculo,
  fragmentos: FragmentosDoDesconto,
): Marcacao => {
  const { regra, valor, calculando } = s;
  const { linhas } = calculo;
  const { campo, dica } = REGRAS[regra];
  const precoFinal = regra === 'PRECO_FINAL';
  const [unica] = linhas;
  // Set only for exactly one line, and decides between the two layouts as the fragments do:
  // `pr-resumo` for one product, `pr-cards` and the rows otherwise.
  const uma = linhas.length === 1 ? unica : undefined;
  // Draws the box that a later update looks for by its `data-r`. The class goes on the box itself,
  // so it stays when the content is replaced.
  const r = (chave: string, classe?: Marcacao) =>
    html`<div data-r="${esc(chave)}"${classe && html` class="${classe}"`}>${fragmentos.html.get(chave)}</div>`;
  const porDe = ({ p, deC }: LinhaDaPromocao, rotulo: string, segue = false) => {
    const { productId } = p;
    const nome = `por:${productId}`;
    // The fragments hold a default only for an open row under a general rule. Under the final
    // price rule the field therefore starts at today's price.
    const padrao = fragmentos.campos.get(nome) ?? campoReais(deC);
    // What the person typed comes first, even when it is invalid or empty, because `??` passes
    // over only a missing entry. A redraw thus does not throw away half-typed text.
    return passos({ alvo: productId, nome, valor: s.porItem.get(productId) ?? padrao, rotulo, segue });
  };
  // Its target is the word `valor`, which the handler tells from a product id by looking for a
  // product first.
  const geral = () => passos({ alvo: 'valor', nome: 'valor', valor, rotulo: campo });

  // The field stands outside the `pr-li` box, between the name and the figures, so that new
  // figures do not replace the input while somebody types. The `pr-res` box exists only while the
  // row is open, as its fragment does.
  const linhaTabela = (l: LinhaDaPromocao) => {
    const { productId, description } = l.p;
    const aberta = s.aberto === productId;
    return html`
    <li class="produto-promo" data-de="${esc(productId)}">
      <button type="button" class="nome-promo" data-acao="pr-item:${esc(productId)}" aria-expanded="${verdade(aberta)}"><b>${esc(description)}</b><span aria-hidden="true">${aberta ? html`▴` : html`▾`}</span></button>
      ${aberta && html`<div class="com-ajuda"><small>"Por" só deste</small>${ajuda(DICA_POR)}</div>${porDe(l, '"Por" só deste')}`}
      ${r(`pr-li:${productId}`)}
      ${aberta && html`${r(`pr-res:${productId}`)}<button type="button" class="b claro pequeno" data-acao="pr-tirar:${esc(productId)}">Tirar da promoção</button>`}
    </li>`;
  };
  // The field is always visible here, so the name is plain text and not a button that opens the
  // row.
  const linhaPrecoFinal = (l: LinhaDaPromocao) => html`
    <li class="produto-promo" data-de="${esc(l.p.productId)}">
      <b class="nome-promo">${esc(l.p.description)}</b>
      ${porDe(l, 'Preço da promoção', true)}
      ${r(`pr-li:${l.p.productId}`)}
    </li>`;

  // The badge of another promotion is drawn in the header because the summary part, unlike the
  // rows, brings no badges.
  const deUm = (l: LinhaDaPromocao) => html`
    <section class="cartao um-produto-promo">
      <header><b>${esc(l.p.description)}</b><small>${codigos(l.p)}${l.p.activePromotion && html` <span class="selo ambar">em ${esc(l.p.activePromotion.code)}</span>`}</small></header>
      <div class="com-ajuda"><b>${esc(campo)}</b>${ajuda(precoFinal ? DICA_PRECO : dica)}</div>
      ${precoFinal ? porDe(l, campo) : geral()}
      ${r('pr-resumo')}
      ${ajudasDasFiguras}
    </section>`;
  // The four column titles must keep the order of the cells in `valoresLinha`. Under the final
  // price rule there is neither a general value nor columns: each row has its own field and one
  // line of text.
  const deVarios = () => html`
    <section class="cartao todos-promo">
      ${!precoFinal && html`<div class="com-ajuda"><b>${esc(campo)}</b>${ajuda(dica)}</div>${geral()}`}
      ${r('pr-cards', html`cartoes-promo`)}
    </section>
    ${!precoFinal && html`<div class="colunas cabeca-promo"><span>Custo</span><span>Venda</span><span>Markup</span><span>Margem</span></div>`}
    <div class="cartao produtos-promo">${emBlocos(linhas, precoFinal ? linhaPrecoFinal : linhaTabela)}</div>
    ${ajudasDasFiguras}`;

  // The button to the next step has a `data-r` but no fragment: an update only switches its
  // `disabled`. Its text and `aria-busy` change with a full drawing, which is why the start and
  // the end of a calculation redraw the screen.
  return html`
  <div class="segmentos regras-promo">${Object.entries(REGRAS).map(([kind, { rotulo }]) => segmento(`pr-regra:${kind}`, esc(rotulo), kind === regra))}</div>
  <form class="desconto-promo" data-form="pr-desconto" data-de="${esc(regra)}" autocomplete="off">
    ${uma ? deUm(uma) : deVarios()}
    <div class="ao-alcance">
      ${r('pr-erro')}
      ${r('pr-ciencia', html`situacao-promo`)}
      <div class="botoes" data-sem-foco>
        <button type="button" class="b claro" data-acao="pr-voltar-produtos">Produtos</button>
        <button type="submit" class="b" data-r="pr-ir"${!fragmentos.validade && html` disabled`}${calculando && html` aria-busy="true"`}>${calculando ? html`Conferindo…` : html`Validade`}</button>
      </div>
    </div>
  </form>`;
};

/** What the figures mean, once for all of them. */
const ajudasDasFiguras = html`
  <details class="ajuda figuras-promo"><summary>O que é cada número</summary>
    <dl><dt>Markup</dt><dd>${DICA_MARKUP}</dd><dt>Margem</dt><dd>${DICA_MARGEM}</dd><dt>Margem média</dt><dd>${DICA_MEDIA}</dd><dt>Barra</dt><dd>${DICA_BARRA}</dd></dl>
  </details>`;

/**
 * Narrows a text, such as the end of a `pr-regra:` action, to a known rule. `Object.hasOwn` looks
 * only at the table's own keys, so an inherited name such as `toString` is not taken for a rule.
 */
export const ehRegra = (texto: string | undefined): texto is TipoDeRegra =>
  texto !== undefined && Object.hasOwn(REGRAS, texto);
