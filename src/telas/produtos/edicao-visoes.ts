/*
 * Draws the screen for editing a product, as markup computed from the edit alone. The phase picks
 * one of two bodies inside the same form element: the fields, or the review of what would change.
 * Both end in a submit button, so what a submit means depends on the phase. The review asks the
 * rules for the list of changes on each draw and keeps none of its own, and long texts in it are
 * compared word by word to mark what differs.
 */
import { AVISO_AGUARDANDO } from '../../kit/aguardando';
import { dinheiroContrato } from '../../kit/dinheiro';
import { AJUDA_FOTO, fotoSegura, identificacaoDoProduto } from '../../kit/foto-de-produto';
import { soDepoisDeLer } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { linhaSku, skuCurto } from '../../kit/sku';
import { ajuda, comValores, svg } from '../../kit/visoes';
import { margem } from './campos';
import { codigoDaBase, type Mudanca, mudancasDaEdicao, produtoDaFicha, type Troca } from './edicao-regras';
import type { Apresentacao, Edicao, FotoDaEdicao } from './estado';
import { avisoDaFalta, botaoLerCodigo, campo, campoDeValor, escolha, FRACIONA, ORIGENS, opcoesUnidade } from './pecas';

/**
 * Markup is measured on the cost and margin on the price, so the same 4,00 of gain is 40% of 10,00
 * but 28,6% of 14,00.
 */
const AJUDA_PRECO = html`Ex.: custo 10,00 e markup 40 → preço 14,00 (margem 28,6%). Aumento de preço segue a regra da etiqueta: o caixa só cobra o novo depois da etiqueta trocada.`;
const AJUDA_APRESENTACAO = html`Ex.: caixa com 12 — nome “CX 12”, código de barras da caixa (bipe), fator 12 (unidades na caixa), preço R$ 49,90. Tirar uma apresentação a desativa: as vendas antigas continuam.`;

/** The person sees the form, not the review of the changes. */
export const noFormulario = ({ fase }: Edicao): boolean => fase === 'editar' || fase === 'relendo';

/**
 * The suffix in data-de gives the review another key than the fields have, while "editar" and
 * "relendo" share one. With novalidate the browser does not check the fields itself: messages come
 * from the edit's "falta".
 */
export const telaEditarProduto = (e: Edicao, temCamera: boolean): Marcacao => html`
  <form class="form-do-produto" data-form="editar" data-de="${esc(e.ficha.productId)}${!noFormulario(e) && html`:conferir`}" novalidate>
    ${noFormulario(e) ? formulario(e, temCamera) : conferencia(e)}
  </form>`;

// ---- the form ----

const formulario = (e: Edicao, temCamera: boolean) => {
  const { campos, ficha, falta, unidades } = e;
  // Taken from the sheet, so it still shows the stored unit after another is chosen. Without a
  // barcode the filter leaves "UN" alone, with no stray dot.
  const detalhe = [ficha.baseUnit.toUpperCase(), codigoDaBase(ficha)?.value].filter(Boolean).join(' · ');
  // An origin that the list does not know gets an entry of its own, labelled with the raw value;
  // otherwise no option would match what the edit holds.
  const origens = ORIGENS.some(([valor]) => valor === campos.origem)
    ? ORIGENS
    : [...ORIGENS, [campos.origem, campos.origem] as const];
  const relendo = e.fase === 'relendo';
  // The field names are a contract. A refusal names "descricao", "preco", "custo" or "ap-nome-0",
  // and must find the same name here for the message to reach its field. The data-r mark on the
  // margin is what digitarNaFicha looks up to rewrite the figure without a redraw.
  return html`
  ${e.foto && quadroDaFoto(e.foto, e)}
  <section class="cartao lista">
    ${campo('descricao', html`Descrição`, campos.descricao, { atributos: html`maxlength="200" data-maiusculas autocapitalize="characters"`, falta })}
    <div class="lado-a-lado">
      ${escolha('unidade', html`Unidade`, opcoesUnidade(unidades, campos.unidade), campos.unidade)}
      ${escolha('fracionar', html`Fraciona (0,5)`, FRACIONA, campos.fracionar)}
    </div>
    ${linhaSku(ficha.sku, detalhe)}
  </section>
  <section class="cartao lista">
    <div class="tres-valores">
      ${campoDeValor('custo', html`Custo`, campos.custo, falta)}
      ${campo('markup', html`Markup %`, campos.markup, { atributos: html`inputmode="decimal" maxlength="8" data-troca` })}
      ${campoDeValor('preco', html`Preço`, campos.preco, falta)}
    </div>
    <div class="com-ajuda"><p>Margem <b data-r="margem">${margemDaEdicao(e)}</b></p>${ajuda(AJUDA_PRECO)}</div>
  </section>
  <section class="cartao lista">
    <div class="lado-a-lado">
      ${campo('ncm', html`NCM`, campos.ncm, { atributos: html`inputmode="numeric" maxlength="10"` })}
      ${campo('cest', html`CEST`, campos.cest, { atributos: html`inputmode="numeric" maxlength="9"` })}
    </div>
    ${escolha('origem', html`Origem`, origens, campos.origem)}
  </section>
  <div class="com-ajuda"><h2>Apresentações · ${esc(e.aps.length)}</h2>${ajuda(AJUDA_APRESENTACAO)}</div>
  ${e.aps.map(ap => apresentacao(ap, e, temCamera))}
  <button type="button" class="b claro largo" data-acao="ed-mais">+ Apresentação</button>
  ${avisoDaFalta(falta)}
  <div class="ao-alcance botoes">
    <button type="button" class="b claro" data-acao="ed-cancelar">Cancelar</button>
    <button type="submit" class="b"${relendo && html` disabled aria-busy="true"`}>${relendo ? html`Conferindo…` : html`Conferir`}</button>
  </div>`;
};

/**
 * A photo that exists but cannot be shown leaves just the camera icon; "Sem foto" is added when
 * there is none. The button depends on "pode", and outside "editar" it is disabled, so also while
 * the sheet is being read again.
 */
const quadroDaFoto = ({ pode, tem, url }: FotoDaEdicao, { ficha, fase }: Edicao) => html`
  <section class="cartao foto-da-ficha">
    <div class="moldura">${
      fotoSegura(url, html`Foto do produto`) ?? html`${svg('camera')}${!tem && html`<small>Sem foto</small>`}`
    }</div>
    <div class="meio">
      <div class="com-ajuda"><h2>Foto do produto</h2>${ajuda(esc(AJUDA_FOTO))}</div>
      <small>${identificacaoDoProduto(produtoDaFicha(ficha))}</small>
      ${pode && html`<button type="button" class="b ${tem && html`claro`}" data-acao="fp-ficha"${fase !== 'editar' && html` disabled`}>${tem ? html`Trocar foto` : html`Fotografar`}</button>`}
    </div>
  </section>`;

/** The margin. Cost and price are read as the save reads them; the form for a new product has another rule. */
const margemDaEdicao = ({ campos }: Edicao): Marcacao =>
  esc(margem(dinheiroContrato(campos.custo), dinheiroContrato(campos.preco)));

/** One package. A barcode reader ends the code with Enter: `form=""` keeps that from submitting the form. */
const apresentacao = (ap: Apresentacao, { falta, lendo }: Edicao, temCamera: boolean) => html`
  <section class="cartao lista" data-de="${esc(ap.n)}">
    <div class="lado-a-lado">
      ${campo(`ap-nome-${ap.n}`, html`Nome`, ap.nome, { atributos: html`maxlength="40" placeholder="CX 12"`, falta })}
      ${campo(`ap-fator-${ap.n}`, html`Fator`, ap.fator, { atributos: html`inputmode="decimal" maxlength="11" placeholder="12"`, falta })}
    </div>
    ${campo(`ap-cod-${ap.n}`, html`Código de barras`, ap.codigo, {
      atributos: html`form="" inputmode="numeric" maxlength="32" data-leitor="troca" autocapitalize="none" autocorrect="off" spellcheck="false" enterkeyhint="next"`,
      aoLado: botaoLerCodigo(
        html`ed-bipar:${esc(ap.n)}`,
        html`Bipar o código da apresentação`,
        lendo === ap.n,
        !temCamera || lendo !== null,
      ),
    })}
    <div class="preco-e-tirar">
      ${campoDeValor(`ap-preco-${ap.n}`, html`Preço`, ap.preco, falta)}
      <button type="button" class="b claro perigo" data-acao="ed-tirar:${esc(ap.n)}">Tirar</button>
    </div>
  </section>`;

// ---- the review of the changes ----

const conferencia = (e: Edicao) => {
  const { campos, ficha, fase, falta } = e;
  const mudancas = mudancasDaEdicao(e);
  // Going back is blocked during "gravando" but stays open during "aguardando". Saving needs the
  // phase "conferir" and at least one change; in the other phases of the review the button shows
  // as busy.
  const gravando = fase === 'gravando';
  // An emptied description falls back to the sheet's, so the heading has a name. An empty list has
  // two readings: if a save was sent before, the store already holds all of this; if not, nothing
  // was changed.
  return html`
  <header class="quem-muda">
    <h2>${esc(campos.descricao.trim() || ficha.description)}</h2>
    <small>SKU ${esc(skuCurto(ficha.sku))} · ${esc(ficha.baseUnit.toUpperCase())}</small>
  </header>
  ${
    mudancas.length
      ? html`<ul class="cartao mudancas">${mudancas.map(mudanca)}</ul>`
      : html`<p class="cartao nota">${e.enviada ? html`Já está salvo: a loja tem tudo como está aqui.` : html`Nada mudou.`}</p>`
  }
  ${avisoDaFalta(falta)}
  ${fase === 'aguardando' && AVISO_AGUARDANDO}
  <div class="ao-alcance botoes">
    <button type="button" class="b claro" data-acao="ed-voltar"${gravando && html` disabled`}>Voltar</button>
    <button type="submit" class="b"${soDepoisDeLer(falta && 'frase' in falta ? falta.frase : null)}${(fase !== 'conferir' || !mudancas.length) && html` disabled`}${fase !== 'conferir' && html` aria-busy="true"`}>${fase === 'conferir' ? html`Salvar` : html`Salvando…`}</button>
  </div>`;
};

/**
 * With changes to list, the text is a small note after them, as for a new unit. Without any, as
 * for a package added or removed, the text is itself the value and stands in bold.
 */
const mudanca = ({ oQue, trocas = [], texto = '' }: Mudanca) => html`
  <li><small>${esc(oQue)}:</small> ${trocas.map((t, i) => html`${troca(t, i === trocas.length - 1)} `)}${
    trocas.length ? texto && html`<small>${esc(texto)}</small>` : html`<b>${comValores(texto)}</b>`
  }</li>`;

/** One change, with the dot that separates it from the next one: so no line begins with a dot. */
const troca = ({ campo, antes, agora }: Troca, ultima: boolean) => {
  const [era, sera] = soOQueMuda(antes, agora);
  return html`<span class="troca">${campo && html`${esc(campo)} `}<span class="era">${era}</span> <b>→ ${sera}</b>${!ultima && html` ·`}</span>`;
};

/** Of two long names the words that differ stand out. */
const soOQueMuda = (antes: string, agora: string): [Marcacao, Marcacao] => {
  // Compares by position from both ends. "CAFÉ TORRADO 500G" and "CAFÉ MOÍDO 500G" share one word
  // at the start and one at the end, so TORRADO and MOÍDO are marked.
  const [a, b] = [antes.split(' '), agora.split(' ')];
  const menor = Math.min(a.length, b.length);
  let inicio = 0;
  while (inicio < menor && a[inicio] === b[inicio]) inicio++;
  let fim = 0;
  // The limit keeps a word from counting in both the start and the end. From "CX CX CX" to "CX CX
  // CX CX" the start takes three, so the end must take none, or words would be drawn twice.
  while (fim < menor - inicio && a.at(-1 - fim) === b.at(-1 - fim)) fim++;
  // With fewer than three words on the shorter side, or none in common, marking would help little:
  // both texts are shown whole.
  if (menor < 3 || inicio + fim === 0) return [comValores(antes), comValores(agora)];
  const marcar = (palavras: string[]) => {
    // Worked out for each side, since the two may differ in length while the shared end is equally
    // long.
    const ate = palavras.length - fim;
    const igual = (parte: string[]) => parte.map(p => esc(p));
    const meio = palavras.slice(inicio, ate).join(' ');
    // A side with nothing of its own gets no mark. When FORTE is added in "CAFÉ TORRADO FORTE
    // 500G", the old text has an empty middle, and an empty part would leave a double space in the
    // join below.
    const partes = [
      ...igual(palavras.slice(0, inicio)),
      ...(meio ? [html`<mark>${esc(meio)}</mark>`] : []),
      ...igual(palavras.slice(ate)),
    ];
    return html`${partes.map((p, i) => html`${i > 0 && html` `}${p}`)}`;
  };
  return [marcar(a), marcar(b)];
};
