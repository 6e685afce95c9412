import { emBlocos } from './lista';
import { esc, html, type Marcacao } from './marcacao';
import { remendarFilhos } from './remendo';
import { svg } from './visoes';

/*
 * A table on a wide window, with the chosen row shown beside it. Its rows stand in blocks, for a browser lays out
 * only those in sight; so it is a table by its roles, not by its tags. The feature's style sheet gives the widths
 * of its columns in `--colunas`, and finds the cells of one by its name: `[data-coluna="preco"]`.
 */

export interface Ordem<C extends string> {
  campo: C;
  dir: 'ASC' | 'DESC';
}

/** A second tap on a column turns its order round. Another column begins ascending, unless it is among `deCima`. */
export const trocarOrdem = <C extends string>(antes: Ordem<C>, campo: C, deCima: readonly C[]): Ordem<C> => {
  const desce = antes.campo === campo ? antes.dir === 'ASC' : deCima.includes(campo);
  return { campo, dir: desce ? 'DESC' : 'ASC' };
};

/** The title of a column by which the rows can be sorted. */
interface TituloQueOrdena {
  rotulo: Marcacao;
  acao: string;
  /** How the rows are sorted by this column now; undefined when they are sorted by another one. */
  dir: Ordem<string>['dir'] | undefined;
}

/** The titles of the columns that can be sorted by. `acao` gets the one that was tapped. */
export const titulosQueOrdenam =
  <C extends string>(acao: string, { campo, dir }: Ordem<C>) =>
  (coluna: C, rotulo: Marcacao): TituloQueOrdena => ({
    rotulo,
    acao: `${acao}:${coluna}`,
    dir: coluna === campo ? dir : undefined,
  });

type Coluna<T> = readonly [titulo: Marcacao | TituloQueOrdena, celula: (item: T) => Marcacao];

/** A row that can be chosen. */
interface Linha {
  acao: string;
  escolhida: boolean;
  classe?: Marcacao | undefined;
}

export interface Planilha<T> {
  nome: Marcacao;
  classe: Marcacao;
  /**
   * The columns by their names, from left to right. With very large letters the column called `nome` has a line of its
   * own.
   */
  colunas: Readonly<Record<string, Coluna<T>>>;
  itens: readonly T[];
  /** How a row is chosen, also by the arrows. Absent where there is nothing to choose. */
  linha?: (item: T) => Linha;
  /** The rows on the screen still answer an earlier question: a newer one has no answer yet. */
  carregando?: boolean;
}

const escolhe = ({ acao, escolhida }: Linha) =>
  html` data-acao="${esc(acao)}" tabindex="${escolhida ? html`0` : html`-1`}"${escolhida && html` aria-current="true"`}`;

const celula = (coluna: string, conteudo: Marcacao) =>
  html`<span role="cell" data-coluna="${esc(coluna)}">${conteudo}</span>`;

const titulo = (coluna: string, t: Marcacao | TituloQueOrdena) => {
  if (!t) return celula(coluna, t);
  if (typeof t === 'string') return html`<span role="columnheader" data-coluna="${esc(coluna)}">${t}</span>`;
  const { rotulo, acao, dir } = t;
  const ordenada = dir && html` aria-sort="${dir === 'ASC' ? html`ascending` : html`descending`}"`;
  return html`<span role="columnheader" data-coluna="${esc(coluna)}"${ordenada}><button type="button" data-acao="${esc(acao)}">${rotulo}</button></span>`;
};

export const planilha = <T>({ nome, classe, colunas, itens, linha, carregando }: Planilha<T>): Marcacao => {
  const entradas = Object.entries(colunas);
  const fileira = (item: T) => {
    const l = linha?.(item);
    return html`<div class="fileira${l?.classe && html` ${l.classe}`}" role="row"${l && escolhe(l)}>${entradas.map(([coluna, [, conteudo]]) => celula(coluna, conteudo(item)))}</div>`;
  };
  return html`
  <div class="planilha ${classe}" role="${linha ? html`grid` : html`table`}" aria-label="${nome}"${carregando && html` aria-busy="true"`}>
    <div class="titulos" role="row">${entradas.map(([coluna, [t]]) => titulo(coluna, t))}</div>
    ${emBlocos(itens, fileira, html`fileiras`, html`rowgroup`)}
  </div>`;
};

/**
 * Moves the mark to another row, and shows beside the table what that row is about. A redraw does the same, but for
 * five hundred rows it costs ten times as much as for the rest of the page, and a held arrow asks for thirty a second.
 * False where only a redraw will do.
 */
export const mostrarEscolhida = (raiz: HTMLElement, acao: string, painel: Marcacao): boolean => {
  const lado = raiz.querySelector('.lado');
  // A button that is being pressed must still be there for its click.
  if (!lado || lado.querySelector(':active')) return false;
  const linha = raiz.querySelector(`.planilha [data-acao="${CSS.escape(acao)}"]`);
  if (!linha) return false;
  const outra = !linha.hasAttribute('aria-current');
  if (outra) {
    // Scroll before anything has changed: afterwards the browser would have to lay out the page for it.
    lado.scrollTo(0, 0);
    const antes = raiz.querySelector('.planilha [aria-current]');
    antes?.removeAttribute('aria-current');
    antes?.setAttribute('tabindex', '-1');
    linha.setAttribute('aria-current', 'true');
    linha.setAttribute('tabindex', '0');
  }
  const novo = document.createElement('template');
  novo.innerHTML = painel;
  remendarFilhos(lado, novo.content);
  return true;
};

/**
 * Brings the chosen row into sight when the person comes back to a long table or turns its page; or the error above the
 * rows, which says why there are no newer ones.
 */
export const mostrarLinha = (raiz: HTMLElement): void => {
  const linha = raiz.querySelector<HTMLElement>('.planilha [aria-current]');
  if (!linha) return;
  (raiz.querySelector('main .erro') ?? linha).scrollIntoView({ block: 'nearest' });
  // The arrows go on from the chosen row, unless somebody is typing in the search.
  if (!document.activeElement?.matches('input, select')) linha.focus({ preventScroll: true });
};

/** The search above a table. */
export const buscaLarga = (form: Marcacao, valor: string, dica: Marcacao): Marcacao => html`
  <form class="campo busca-larga" data-form="${form}" role="search">
    ${svg('busca')}
    <input type="search" name="q" value="${esc(valor)}" placeholder="${dica}" aria-label="${dica}" maxlength="80" enterkeyhint="search" autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false" data-pc-busca>
    <small>${svg('scanner')}leitor</small>
  </form>`;
