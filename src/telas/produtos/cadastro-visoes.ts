/*
 * Draws the registration form from the state it is given and changes none of it. The frame holds
 * the bar of steps, the body of the current step, the review on the last one, the fault and the
 * buttons; PASSOS picks the body by the step number. Taps and typing come back through the
 * data-acao, data-form and name values written here, so renaming one also means changing its
 * handler. The review is built from lerCadastro, so the person sees the values as they would be
 * sent.
 */
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { A_CAMINHO } from '../../kit/numeros';
import { linhaSku } from '../../kit/sku';
import { reais } from '../../kit/visoes';
import { areaEscolhida, CODIGO_DE_ARQUIVADO, lerCadastro, totalDePassos } from './cadastro-regras';
import { dinheiroDoCadastro, margem } from './campos';
import type { Cadastro } from './estado';
import {
  avisoDaFalta,
  botaoLerCodigo,
  campo,
  campoDeValor,
  escolha,
  FRACIONA,
  type Opcao,
  ORIGENS,
  opcoesUnidade,
} from './pecas';

/**
 * What this says about blank and zero rests on estoqueDoCadastro, which gives null for both;
 * change them together.
 */
const AJUDA_ESTOQUE_INICIAL = html`Grava junto com o cadastro, uma vez só. Em branco ou zero: não lança estoque. Ex.: 12 — o produto nasce com 12 no estoque. Depois, o saldo muda pelas compras, vendas e ajustes.`;

/** `contando`: the new product goes into the count from which it was opened. */
export const telaCadastro = (c: Cadastro, temCamera: boolean, contando: boolean): Marcacao => {
  // Worked out at each drawing: if areas arrive while the person is on step 3, the next redraw
  // drops the review and the button says "Continuar" again.
  const ultimo = c.passo === totalDePassos(c);
  // HTML forms cannot be nested, so the code's own form stands empty beside the main one and the
  // code field joins it by its form attribute. novalidate keeps the browser's own messages away,
  // so faults come from the step rules alone.
  return html`
  <form id="cad-codigo" data-form="cad-codigo" hidden></form>
  <form class="form-do-produto" data-form="cadastro" data-de="${esc(c.passo)}" novalidate>
    ${etapas(c)}
    ${PASSOS[c.passo](c, temCamera)}
    ${ultimo && revisao(c)}
    ${!sobOCodigo(c) && avisoDaFalta(c.falta)}
    <div class="ao-alcance botoes">
      ${
        c.passo === 1
          ? html`<button type="button" class="b claro" data-acao="cancelar-cadastro">Cancelar</button>`
          : html`<button type="button" class="b claro" data-acao="cadastro-voltar"${enviando(c) && html` disabled`}>Voltar</button>`
      }
      <button type="submit" class="b"${enviando(c) && html` disabled aria-busy="true"`}>${rotulo(c, ultimo, contando)}</button>
    </div>
  </form>`;
};

/**
 * Reading with the camera ('lendo') is left out: it happens on step 1, where the camera button
 * shows it, and the submit handler returns early while it lasts.
 */
const enviando = ({ ocupado }: Cadastro) => ocupado === 'esperando' || ocupado === 'cadastrando';

/**
 * The state 'esperando' keeps its usual words on a disabled button, since nothing has been sent by
 * then.
 */
const rotulo = ({ ocupado }: Cadastro, ultimo: boolean, contando: boolean) => {
  if (ocupado === 'cadastrando') return html`Cadastrando…`;
  if (!ultimo) return html`Continuar`;
  return contando ? html`Cadastrar e contar` : html`Cadastrar`;
};

const etapas = (c: Cadastro) => {
  // Without areas the review shares the third step, hence the other name. The list must stay as
  // long as totalDePassos says: two names plus two, or two plus one.
  const nomes = ['Dados e preço', 'Apresentações', ...(c.areas.length ? ['Fiscal', 'Estoque'] : ['Fiscal e revisão'])];
  // Steps count from 1 while the list index counts from 0. On step 2 the first item is "feita",
  // the second is the current step and the third gets no attribute.
  const situacao = (n: number) => (n === c.passo ? html` aria-current="step"` : n < c.passo && html` class="feita"`);
  return html`<ol class="etapas">${nomes.map((nome, i) => html`<li${situacao(i + 1)}>${esc(nome)}</li>`)}</ol>`;
};

// ---- data and price ----

/** An error that is about the code stands right below the code, not at the end of the form. */
const sobOCodigo = ({ passo, falta }: Cadastro) =>
  passo === 1 && falta && (!('frase' in falta) || falta.frase === CODIGO_DE_ARQUIVADO);

const linhaSkuPrevisto = (sku: string) => linhaSku(sku, 'próximo da sequência · o número deste produto');

const dados = (c: Cadastro, temCamera: boolean) => {
  // The expected SKU has three states: undefined while the answer is on its way, null when no
  // number is to be shown, and a text when there is one. Turning undefined into null would hide
  // the line that says it is coming.
  const { campos, falta, unidades, skuPrevisto } = c;
  return html`
  <section class="cartao lista">
    ${skuPrevisto === undefined ? html`<p class="sku-a-caminho">SKU ${A_CAMINHO}</p>` : skuPrevisto && linhaSkuPrevisto(skuPrevisto)}
    ${c.codigoFixo ? html`<p>Código lido: <b>${esc(campos.codigo)}</b></p>` : codigo(c, temCamera)}
    ${sobOCodigo(c) && avisoDaFalta(falta)}
    ${campo('descricao', html`Descrição`, campos.descricao, { atributos: html`maxlength="120" data-maiusculas autocapitalize="characters" placeholder="ex.: BISCOITO RECHEADO CHOCOLATE 140 G"`, falta })}
    <div class="lado-a-lado">
      ${escolha('unidade', html`Unidade`, opcoesUnidade(unidades, campos.unidade), campos.unidade)}
      ${escolha('fracionar', html`Fraciona (0,5)`, FRACIONA, campos.fracionar)}
    </div>
  </section>
  <section class="cartao lista">
    <div class="tres-valores">
      ${campoDeValor('custo', html`Custo`, campos.custo, falta)}
      ${campo('markup', html`Markup %`, campos.markup, { atributos: html`inputmode="decimal" maxlength="8" data-troca placeholder="40"` })}
      ${campoDeValor('preco', html`Preço de venda`, campos.preco, falta)}
    </div>
    <p class="nota">Margem: <b data-r="margem">${margemDoCadastro(c)}</b> · o preço sai do custo e do markup (ou digite o preço e o markup acompanha).</p>
  </section>`;
};

/** The code field has a form of its own: Enter, which a barcode reader types after a code, must not end the step. */
const codigo = ({ campos, falta, ocupado }: Cadastro, temCamera: boolean) =>
  campo('codigo', html`Código de barras ou interno`, campos.codigo, {
    atributos: html`form="cad-codigo" inputmode="numeric" maxlength="32" placeholder="ex.: 7891000100103" data-leitor autocapitalize="none" autocorrect="off" spellcheck="false" enterkeyhint="next"`,
    aoLado: temCamera
      ? botaoLerCodigo(html`cad-bipar`, html`Bipar o código de barras`, ocupado === 'lendo', ocupado !== null)
      : html``,
    falta,
  });

/**
 * Step 1 and the review share this, so both show the same margin. It works from the typed cost and
 * price, and therefore follows a price that completarPreco has filled in.
 */
const margemDoCadastro = ({ campos }: Cadastro): Marcacao =>
  esc(margem(dinheiroDoCadastro(campos.custo), dinheiroDoCadastro(campos.preco)));

// ---- packages ----

const fardo = ({ campos, falta, temFardo }: Cadastro) => html`
  <section class="cartao lista">
    <header>
      <h2>Unidade · ${esc(campos.unidade)}</h2>
      <small>Código ${esc(campos.codigo.trim())} · <span class="inteiro">${reais(dinheiroDoCadastro(campos.preco) ?? '')}</span></small>
    </header>
    <label class="interruptor"><span>Também vende em fardo ou caixa</span><input type="checkbox" role="switch" name="temFardo"${temFardo && html` checked`}></label>
    ${
      temFardo &&
      html`
    <div class="tres-valores">
      ${campo('fardoNome', html`Nome`, campos.fardoNome, { atributos: html`maxlength="30"` })}
      ${campo('fardoFator', html`Quantas unidades`, campos.fardoFator, { atributos: html`inputmode="numeric" maxlength="6" placeholder="12"`, falta })}
      ${campoDeValor('fardoPreco', html`Preço do fardo`, campos.fardoPreco, falta)}
    </div>`
    }
  </section>`;

// ---- fiscal ----

const fiscal = ({ campos, falta }: Cadastro) => html`
  <section class="cartao lista">
    ${campo('ncm', html`NCM (8 números)`, campos.ncm, { atributos: html`inputmode="numeric" maxlength="10" placeholder="00000000"`, falta })}
    <div class="lado-a-lado">
      ${campo('cest', html`CEST (se tiver)`, campos.cest, { atributos: html`inputmode="numeric" maxlength="9"` })}
      ${escolha('origem', html`Origem`, ORIGENS, campos.origem, falta)}
    </div>
    <p class="nota">Sem o fiscal completo o produto não vende (P5). O resto da ficha fica na <span class="inteiro">Dervona › Produtos</span>.</p>
  </section>`;

// ---- the first stock ----

const estoque = (c: Cadastro) => {
  const { areas, campos, falta } = c;
  // The same choice that the rules make when sending, so the CNPJ list below belongs to the area
  // that will receive the stock.
  const area = areaEscolhida(c);
  const cnpjs = (area?.establishments ?? []).map((e): Opcao => [e.fiscalEstablishmentId, e.nome]);
  // A list is offered only where there is something to choose. With one area and one CNPJ neither
  // appears, and estoqueDoCadastro takes the first of each.
  const onde = areas.map((a): Opcao => [a.stockLocationId, a.nome]);
  return html`
  <section class="cartao lista">
    ${campo('estoque', html`Estoque inicial · ${esc(campos.unidade)}`, campos.estoque, { atributos: html`inputmode="decimal" maxlength="14" placeholder="0"`, dica: AJUDA_ESTOQUE_INICIAL, falta })}
    ${
      (onde.length > 1 || cnpjs.length > 1) &&
      html`
    <div class="lado-a-lado">
      ${onde.length > 1 && escolha('estoqueArea', html`Onde`, onde, area?.stockLocationId ?? '')}
      ${cnpjs.length > 1 && escolha('estoqueCnpj', html`CNPJ`, cnpjs, campos.estoqueCnpj)}
    </div>`
    }
  </section>`;
};

/**
 * Stands after the four functions because it reads them while the module loads, and a const cannot
 * be read before its line has run. telaCadastro may use it from above, since it is called only
 * later.
 */
const PASSOS: Readonly<Record<Cadastro['passo'], (c: Cadastro, temCamera: boolean) => Marcacao>> = {
  1: dados,
  2: fardo,
  3: fiscal,
  4: estoque,
};

// ---- what will be registered ----

const revisao = (c: Cadastro) => {
  // Shows converted values instead of the typed text: a package name left blank appears as
  // "Fardo", and the NCM appears as digits only.
  const r = lerCadastro(c);
  // An empty price and a null cost both become a dash, so reais is not called without an amount.
  const valor = (preco: string | null) => (preco ? reais(preco) : html`—`);
  const partes = [
    esc(r.codigo),
    esc(r.unidade),
    html`custo ${valor(r.custo)}`,
    html`<b class="venda">venda ${valor(r.preco)}</b>`,
    html`margem ${margemDoCadastro(c)}`,
  ];
  // NCM, CEST and origin are repeated only on step 4. When step 3 is the last, their fields stand
  // on the same screen just above. The dot goes before each part but the first, so none is left
  // over at the end.
  return html`
  <section class="cartao revisao">
    <b>${esc(r.descricao || '—')}</b>
    <p>${partes.map((p, i) => html`${i > 0 && html` · `}<span class="inteiro">${p}</span>`)}</p>
    ${r.fardo && html`<p>${esc(r.fardo.nome)} com ${esc(r.fardo.fator)} · <span class="inteiro">${reais(r.fardo.preco)}</span></p>`}
    ${c.passo === 4 && html`<p>NCM ${esc(r.ncm || '—')}${r.cest && html` · CEST ${esc(r.cest)}`} · origem ${esc(r.origem || '—')}</p>`}
  </section>`;
};
