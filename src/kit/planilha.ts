import { emBlocos } from './lista';
import { esc, html, type Marcacao } from './marcacao';
import { remendarFilhos } from './remendo';
import { svg } from './visoes';

/*
 * A table on a wide window, with the chosen row shown beside it. Its rows stand in blocks, for a browser lays out
 * only those in sight; so it is a table by its roles, not by its tags. The feature's style sheet gives the widths
 * of its columns in `--colunas`.
 */

export interface Ordem<C extends string> {
  campo: C;
  dir: 'ASC' | 'DESC';
}

/** The same column turns round. Another one begins ascending, unless it is among `deCima`. */
export const trocarOrdem = <C extends string>(antes: Ordem<C>, campo: C, deCima: readonly C[]): Ordem<C> => {
  const desce = antes.campo === campo ? antes.dir === 'ASC' : deCima.includes(campo);
  return { campo, dir: desce ? 'DESC' : 'ASC' };
};

export interface Titulo {
  rotulo: Marcacao;
  /** Sorts by this column. */
  acao?: string;
  /** How the rows are sorted by it now. */
  dir?: Ordem<string>['dir'] | undefined;
}

/** The titles of the columns that can be sorted by. `acao` gets the one that was tapped. */
export const titulosQueOrdenam =
  <C extends string>(acao: string, { campo, dir }: Ordem<C>) =>
  (coluna: C, rotulo: Marcacao): Titulo => ({
    rotulo,
    acao: `${acao}:${coluna}`,
    dir: coluna === campo ? dir : undefined,
  });

interface Linha {
  celulas: readonly Marcacao[];
  /** Chooses it; without one there is nothing to choose. */
  acao?: string;
  escolhida?: boolean;
  classe?: Marcacao | undefined;
}

interface Planilha<T> {
  nome: Marcacao;
  classe: Marcacao;
  titulos: readonly Titulo[];
  itens: readonly T[];
  linha(item: T): Linha;
  /** A row can be chosen, and the arrows are for that. */
  escolhe?: boolean;
  /** The rows answer an earlier question. */
  carregando?: boolean;
}

const celula = (conteudo: Marcacao) => html`<span role="cell">${conteudo}</span>`;

const escrever = ({ celulas, acao, escolhida, classe }: Linha) => {
  const escolhe =
    acao !== undefined &&
    html` data-acao="${esc(acao)}" tabindex="${escolhida ? html`0` : html`-1`}"${escolhida && html` aria-current="true"`}`;
  return html`<div class="fileira${classe && html` ${classe}`}" role="row"${escolhe}>${celulas.map(celula)}</div>`;
};

const titulo = ({ rotulo, acao, dir }: Titulo) => {
  if (!rotulo) return celula(rotulo);
  const ordenada = dir && html` aria-sort="${dir === 'ASC' ? html`ascending` : html`descending`}"`;
  const dentro = acao === undefined ? rotulo : html`<button type="button" data-acao="${esc(acao)}">${rotulo}</button>`;
  return html`<span role="columnheader"${ordenada}>${dentro}</span>`;
};

export const planilha = <T>({
  nome,
  classe,
  titulos,
  itens,
  linha,
  escolhe,
  carregando,
}: Planilha<T>): Marcacao => html`
  <div class="planilha ${classe}" role="${escolhe ? html`grid` : html`table`}" aria-label="${nome}"${carregando && html` aria-busy="true"`}>
    <div class="titulos" role="row">${titulos.map(titulo)}</div>
    ${emBlocos(itens, i => escrever(linha(i)), html`fileiras`, html`rowgroup`)}
  </div>`;

/**
 * Moves the mark to another row, and shows beside the list what that one is. A redraw does the same, but of five
 * hundred rows it costs ten times the rest of the page, and a held arrow asks for thirty a second. False where
 * only a redraw will do.
 */
export const mostrarEscolhida = (raiz: HTMLElement, acao: string, painel: Marcacao): boolean => {
  const lado = raiz.querySelector('.lado');
  // A button that is being pressed must still be there for its click.
  if (!lado || lado.querySelector(':active')) return false;
  const linha = raiz.querySelector(`.planilha [data-acao="${CSS.escape(acao)}"]`);
  if (!linha) return false;
  const outra = !linha.hasAttribute('aria-current');
  if (outra) {
    // Before anything has changed: afterwards the browser would have to lay out the page for it.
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

/** Whoever comes back to a long list, or turns its page, finds the chosen row in sight; over it, why there is no newer one. */
export const mostrarLinha = (raiz: HTMLElement): void => {
  const linha = raiz.querySelector<HTMLElement>('.planilha [aria-current]');
  if (!linha) return;
  (raiz.querySelector('main .erro') ?? linha).scrollIntoView({ block: 'nearest' });
  // The row or the button that had the focus left with the former page.
  if (document.activeElement === document.body) linha.focus({ preventScroll: true });
};

/** The search above a table. */
export const buscaLarga = (form: Marcacao, valor: string, dica: Marcacao): Marcacao => html`
  <form class="campo busca-larga" data-form="${form}" role="search">
    ${svg('busca')}
    <input type="search" name="q" value="${esc(valor)}" placeholder="${dica}" aria-label="${dica}" maxlength="80" enterkeyhint="search" autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false" data-pc-busca>
    <small>${svg('scanner')}leitor</small>
  </form>`;
