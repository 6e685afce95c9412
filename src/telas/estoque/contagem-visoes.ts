/*
 * Turns the state of the count into markup, and keeps no state of its own. `telaContagem` puts the
 * screen together from top to bottom and picks the parts by the mode, by what was read last and by
 * what the app's functions allow. What the person can do is written into the markup as `data-acao`
 * and `data-form` names, which the controller receives as text. `ocupada` runs through nearly all
 * parts: it disables buttons and changes their words while a code is read or a total is sent.
 */
import { segmento } from '../../kit/ficha';
import { emFolha } from '../../kit/folha';
import { emBlocos } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { plural, quantidade } from '../../kit/quantidade';
import { svg } from '../../kit/visoes';
import type { FuncoesDoScanner } from '../../porta/funcoes';
import type { ProdutoLido } from '../../porta/produto-lido';
import { unidadesPorLeitura } from './campos';
import { cartaoContagem } from './campos-visoes';
import type { EstadoDaContagem, Lido, LinhaDaContagem, NaLista, NaoEncontrado } from './estado';
import { linhaEtiqueta, linhaPreco } from './preco-visoes';

/**
 * A part that is not wanted comes out as false or null, and the template has to render that as
 * nothing. The switch between counting and prices needs both functions, since with one there is
 * nothing to choose. The list of counted products stays in both modes, while the fields and the
 * button that ends the count belong to counting.
 */
export const telaContagem = (
  c: EstadoDaContagem,
  funcoes: FuncoesDoScanner,
  naLista: NaLista,
  podeCadastrar: boolean,
): Marcacao => {
  const contando = c.modo === 'CONTAGEM';
  return html`
    ${funcoes.contagem && funcoes.precos && trocaDeModo(c)}
    ${botaoBipar(c)}
    ${formularioDoCodigo(c)}
    ${aindaNaoContados(c, naLista)}
    ${c.lido ? cartaoLido(c.lido, c, funcoes, podeCadastrar) : NADA_LIDO}
    ${contando ? contagemDoLido(c) : html`<p class="nota">Preços: leia a etiqueta e confira o preço do sistema.</p>`}
    ${c.contadas.produtos.length > 0 && html`<div class="cartao contagens">${emBlocos(c.contadas.produtos, linhaContada)}</div>`}
    ${contando && fim(c)}`;
};

const trocaDeModo = ({ modo, ocupada }: EstadoDaContagem) => {
  const botao = (valor: EstadoDaContagem['modo'], rotulo: Marcacao) =>
    segmento(`modo:${valor}`, rotulo, modo === valor, ocupada !== null);
  return html`<div class="segmentos">${botao('CONTAGEM', html`Contagem`)}${botao('PRECOS', html`Preços`)}</div>`;
};

/**
 * The keys are the values of `ocupada`, with 'livre' standing in for null.
 */
const BIPAR = {
  livre: html`<b>Bipar</b><small>Abre a câmera do celular</small>`,
  lendo: html`<b>Lendo…</b><small>Aponte para o código de barras</small>`,
  enviando: html`<b>Confirmando…</b>`,
};

/** Tells that the codes from a barcode reader have arrived, though their products are not on screen yet. */
const naFila = (n: number) => html`<b>Lendo…</b><small>${esc(n)} códigos na fila</small>`;

/**
 * The queue is mentioned from two codes on. With one code in it the usual "Aponte para o código de
 * barras" stays; with three it says "3 códigos na fila".
 */
const botaoBipar = ({ ocupada, fila }: EstadoDaContagem) => html`
  <button type="button" class="bipar" data-acao="ler" aria-label="Bipar: abrir a câmera para ler o código de barras"${ocupada && html` disabled`}>
    ${svg('scanner')}<span>${ocupada === 'lendo' && fila.length > 1 ? naFila(fila.length) : BIPAR[ocupada ?? 'livre']}</span>
  </button>`;

/** The field for codes. It is never disabled: a barcode reader types the next code while this one is being read. */
const formularioDoCodigo = ({ podeProcurar }: EstadoDaContagem) => html`
  <form class="campo com-botao" data-form="codigo-coleta">
    <label for="codigo">Ou digite: código, EAN ou nome</label>
    <input id="codigo" name="codigo" data-leitor maxlength="64" placeholder="Código ou nome" enterkeyhint="search" autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false" aria-label="Código, EAN ou nome do produto">
    <button type="submit" class="b claro">Conferir</button>
    ${podeProcurar && html`<button type="button" class="b claro" data-acao="procurar" aria-label="Procurar por descrição">${svg('busca')}</button>`}
  </form>`;

/**
 * With no card at all `lido?.produto` is undefined, not null, so nothing is filtered out. After a
 * code that was not found, the entry equal to that code goes. An entry such as "nada × 2" is
 * another text and stays, because the card does not tell how many pieces are missing.
 */
const aindaNaoContados = ({ lido, ocupada }: EstadoDaContagem, { naoContados, aConferir }: NaLista) => {
  // The card says already that the code read last was not found: the list leaves it out.
  const codigos = naoContados.filter(codigo => lido?.produto !== null || codigo !== lido.codigo);
  // The frame appears if either list has something, and each paragraph then has its own condition.
  // "Ler de novo" belongs to the first list: the products in the second are to be settled by
  // reading them and saving a total.
  return (
    codigos.length + aConferir.length > 0 &&
    html`
    <section class="atencao nao-contados" role="status" data-sem-foco>
      ${
        codigos.length > 0 &&
        html`
        <p>Ainda não contados: <b>${esc(codigos.join(', '))}</b></p>
        <button type="button" class="b claro pequeno" data-acao="ler-que-faltam"${ocupada && html` disabled`}>Ler de novo</button>`
      }
      ${
        aConferir.length > 0 &&
        html`<p>Sem resposta da loja há mais de um dia: <b>${esc(aConferir.join(', '))}</b>. Leia, confira o total e salve.</p>`
      }
    </section>`
  );
};

// ---- the product just read ----

const NADA_LIDO = html`<p class="nota nada-lido">Toque em <b>Bipar</b> e aponte a câmera para o código de barras.</p>`;

/**
 * A null `produto` means that the store knows no such code. That case returns first, so the rest
 * can rely on a product.
 */
const cartaoLido = (
  lido: Lido | NaoEncontrado,
  c: EstadoDaContagem,
  funcoes: FuncoesDoScanner,
  podeCadastrar: boolean,
) => {
  if (!lido.produto) return naoEncontrado(lido.codigo, c.podeProcurar, podeCadastrar);
  const { codigo, em, produto } = lido;
  // `data-de` joins the code with `em`, so two cards for the same code differ as soon as their
  // `em` does.
  return html`
    <section class="cartao lido" role="status" data-de="${esc(codigo)}:${esc(em)}">
      <small>${esc(codigo)} · agora</small>
      <h2>${esc(produto.descricao)}</h2>
      ${produto.apresentacao && html`<small>${porLeitura(produto, produto.apresentacao)}</small>`}
      ${linhaPreco(produto, funcoes.precos)}
      ${c.modo === 'PRECOS' && linhaEtiqueta(lido)}
    </section>`;
};

/**
 * For a box of 12 this gives "Caixa c/ 12 · 12 UN por leitura". A product without
 * `quantidadePorLeitura` counts as 1 per reading. The joined text is escaped once, here.
 */
const porLeitura = (produto: ProdutoLido, apresentacao: string) =>
  esc(`${apresentacao} · ${quantidade(unidadesPorLeitura(produto))} ${produto.unidade} por leitura`);

/**
 * One sentence for each of the four cases, matching the buttons in `naoEncontrado`: nobody is told
 * to search or register where that button is absent.
 */
const oQueFazer = (podeProcurar: boolean, podeCadastrar: boolean) => {
  if (podeProcurar)
    return podeCadastrar
      ? html`Procure pela descrição ou cadastre.`
      : html`Procure pela descrição ou peça o cadastro a quem tem permissão.`;
  return podeCadastrar ? html`Confira os dados e cadastre.` : html`Peça o cadastro a quem tem permissão.`;
};

/**
 * The register action carries the code after a colon, so that it need not be typed again. It is
 * escaped there too, as it may be anything that was typed into the field.
 */
const naoEncontrado = (codigo: string, podeProcurar: boolean, podeCadastrar: boolean) => html`
  <section class="cartao lido" role="status">
    <small>${esc(codigo)} · agora</small>
    <h2>Código não encontrado</h2>
    <p>Nenhum produto da loja tem este código. ${oQueFazer(podeProcurar, podeCadastrar)}</p>
    <div class="botoes">
      ${podeProcurar && html`<button type="button" class="b claro" data-acao="procurar">Procurar por descrição</button>`}
      ${podeCadastrar && html`<button type="button" class="b" data-acao="cadastrar:${esc(codigo)}">Cadastrar produto</button>`}
    </div>
  </section>`;

/**
 * Nothing for an empty screen or an unknown code, and the fields once the line is there. In
 * between, an empty box is shown while something is under way. With no line and nothing under way,
 * as after a refused reading, there is nothing to correct.
 */
const contagemDoLido = ({ lido, ocupada }: EstadoDaContagem) => {
  if (!lido?.produto) return null;
  if (lido.linha) return cartaoContagem(lido.codigo, lido.produto, lido.linha, ocupada);
  return ocupada && html`<div class="espera contados"></div>`;
};

// ---- what this count holds ----

const linhaContada = ({ descricao, qtd, unidade }: LinhaDaContagem) => html`
  <li class="linha"><span class="meio">${esc(descricao)}</span><b class="fim">${esc(quantidade(qtd))} ${esc(unidade.toLowerCase() || 'un')}</b></li>`;

/**
 * This button asks first: the one that hands the count in, 'encerrar-setor', is on the sheet.
 * Anything under way disables it, but its words change just while something is being sent.
 */
const fim = ({ contadas, ocupada }: EstadoDaContagem) => html`
  <p class="nota">${esc(contadas.linhas)} registros · ${esc(contadas.produtos.length)} produtos</p>
  <button type="button" class="b claro largo" data-acao="terminar-contagem"${ocupada && html` disabled`}>${ocupada === 'enviando' ? html`Confirmando…` : html`Terminar minha contagem`}</button>`;

/**
 * When a saved product's card closes, the button that opens this sheet moves up to where "Salvar e próximo" was, on
 * the right. "Terminar" is on the left, so that a finger that goes on tapping there does not hand the count in as well.
 */
export const folhaTerminar = ({ setor, ocupada }: EstadoDaContagem, produtos: number): Marcacao =>
  emFolha(
    { rotulo: html`Terminar minha contagem`, fechar: html`fechar-folha` },
    html`
    <h2>Terminar a contagem de ${esc(setor.nome)}?</h2>
    <p><b>${plural(produtos, html`produto contado`, html`produtos contados`)}</b> neste celular.</p>
    <p class="nota">O setor fica encerrado. Só a Dervona, na retaguarda, pode abrir de novo.</p>
    <div class="botoes">
      <button type="button" class="b" data-acao="encerrar-setor"${ocupada && html` disabled`}>Terminar</button>
      <button type="button" class="b claro" data-acao="fechar-folha">Voltar</button>
    </div>`,
  );
