import { esc, html, type Marcacao, VAZIO } from './marcacao';
import { quantidade } from './quantidade';
import { type Icone, svg } from './visoes';

// What stands where a list will be, and a list of thousands of rows.

export const listaBuscando = (frase: Marcacao): Marcacao =>
  html`<p class="nota" role="status">${frase}</p><div class="espera"></div><div class="espera"></div>`;

/** Nothing came, and no earlier answer is left to show: why, and another try. `acao` asks the store again. */
export const listaFalhou = (motivo: string, acao: Marcacao, rotulo = html`Tentar de novo`): Marcacao => html`
  <div class="vazio" role="alert">${svg('atencao')}<p>${esc(motivo)}</p>
    <button type="button" class="b claro" data-acao="${acao}">${rotulo}</button></div>`;

/** As `listaFalhou`, for a screen that has a "Voltar" of its own: both buttons stand side by side. */
export const telaFalhou = (motivo: string, acao: Marcacao, voltar: Marcacao): Marcacao => html`
  <div class="vazio" role="alert">${svg('atencao')}<p>${esc(motivo)}</p>
    <div class="botoes"><button type="button" class="b claro" data-acao="${voltar}">Voltar</button>
      <button type="button" class="b" data-acao="${acao}">Tentar de novo</button></div></div>`;

/**
 * In place of a list before its first answer: says that it is on its way, or why it has not come. `acao` asks again.
 */
export const semLista = (erro: string | null, acao: Marcacao, buscando = html`Consultando a loja…`): Marcacao =>
  erro === null ? listaBuscando(buscando) : listaFalhou(erro, acao);

/** In the place of an empty list. It needs no phrase where the list beside it says why. */
export const listaVazia = (icone: Icone, frase?: Marcacao): Marcacao =>
  html`<div class="vazio">${svg(icone)}${frase && html`<p role="status">${frase}</p>`}</div>`;

/**
 * An error. Above the rows of an earlier answer it has the action that asks again; beside a button that was refused it
 * has none.
 */
export const linhaDoErro = (erro: string | null | undefined, acao?: Marcacao): Marcacao | null =>
  erro
    ? html`<p class="erro" role="alert">${esc(erro)}</p>${acao && html`<button type="button" class="b claro" data-acao="${acao}">Tentar de novo</button>`}`
    : null;

/**
 * For the button that sends, below an error. Whoever taps on without reading does not press it: it may do something else
 * by now, as pay once more.
 */
export const soDepoisDeLer = (erro: string | null | undefined): Marcacao | null =>
  erro ? html` data-abaixo-de="${esc(erro)}" data-na-hora="pausa"` : null;

/** Under a list that comes in pages. `acao` gets the number of the one to show. */
export const paginas = (
  acao: Marcacao,
  { page, pages }: { page: number; pages: number },
  parado: boolean,
): Marcacao => {
  const botao = (para: number, rotulo: Marcacao) =>
    html`<button type="button" class="b claro pequeno" data-acao="${acao}:${esc(para)}"${(parado || para < 1 || para > pages) && html` disabled`}>${rotulo}</button>`;
  return html`
  <nav class="paginas" aria-label="Páginas">${botao(page - 1, html`‹ Anterior`)}<span>Página ${esc(quantidade(page))} de ${esc(quantidade(pages))}</span>${botao(page + 1, html`Próxima ›`)}</nav>`;
};

const BLOCO = 25;

/**
 * Long lists come in blocks, of which the browser lays out only those in sight. Each row is an `<li>`;
 * `classe` dresses the blocks. Where 25 rows are not about 1100 px high, the feature's style sheet says so
 * in `--bloco`, or the scrollbar jumps. `papel` is for blocks that are no list (kit/planilha.ts).
 */
export const emBlocos = <T>(
  itens: readonly T[],
  linha: (item: T) => Marcacao,
  classe = VAZIO,
  papel?: Marcacao,
): Marcacao[] =>
  Array.from({ length: Math.ceil(itens.length / BLOCO) }, (_, i) => {
    const linhas = itens.slice(i * BLOCO, (i + 1) * BLOCO).map(linha);
    return papel
      ? html`<div class="bloco ${classe}" role="${papel}">${linhas}</div>`
      : html`<ul class="bloco ${classe}">${linhas}</ul>`;
  });
