import { esc, html, type Marcacao, VAZIO } from './marcacao';

/*
 * Drawings beside the figures, never in their place. They are SVG with plain attributes, as the page's
 * policy allows no inline style.
 */

interface Parte {
  valor: number;
  /**
   * The class of the part's colour: `ambar`, `vermelho`, `azul`, `laranja` or `cinza`. Without one the part is green.
   */
  cor?: Marcacao;
}

interface Barra {
  /** The value for which a bar would have the full width. Bars that are compared share it. */
  escala: number;
  /** The value that says how long the bar is; without it the bar has the full width. */
  tamanho?: number;
  /** The parts that fill the bar, one after the other. */
  partes: readonly Parte[];
  /** Ticks on the bar, each at its own value. */
  marcas?: readonly Parte[];
}

const pct = (centesimos: number) => esc(`${Math.round(centesimos * 10) / 10}%`);

export const barra = ({ escala, tamanho, partes, marcas = [] }: Barra): Marcacao => {
  const lugar = (valor: number) => (escala > 0 ? Math.min(100, Math.max(0, (100 * valor) / escala || 0)) : 0);
  const trecho = (de: number, ate: number, classe = VAZIO) =>
    html`<rect class="${classe}" x="${pct(de)}" width="${pct(ate - de)}" height="6" rx="3"/>`;
  const fundo = trecho(0, tamanho === undefined ? 100 : lugar(tamanho), html`fundo`);
  let fim = 0;
  const cheias = partes.map(({ valor, cor }) => {
    const de = lugar(fim);
    fim += valor || 0;
    return trecho(de, lugar(fim), cor);
  });
  const riscos = marcas.map(({ valor, cor }) => {
    const x = pct(lugar(valor));
    return html`<line class="${cor}" x1="${x}" x2="${x}" y1="-3" y2="9"/>`;
  });
  return html`<svg class="barra${marcas.length > 0 && html` marcada`}" width="100%" height="6" aria-hidden="true">${fundo}${cheias}${riscos}</svg>`;
};

export interface Coluna {
  valor: number;
  /** What stands under the column. Where there are many columns, only some have room for it. */
  rotulo?: Marcacao;
  /** What a screen reader tells of the column, where nothing else on the screen does. */
  dito?: Marcacao;
  /** This column is the hour or the day that is now. */
  agora?: boolean;
}

const ALTURA = 64;

/** Columns on one scale; `titulo` is what a screen reader calls them. */
export const grafico = (titulo: Marcacao, colunas: readonly Coluna[]): Marcacao => {
  if (!colunas.length) return VAZIO;
  const maior = Math.max(1, ...colunas.map(c => c.valor || 0));
  const vaga = 100 / colunas.length;
  const dito = colunas.flatMap(c => (c.dito ? [html`${c.dito}. `] : []));
  const coluna = ({ valor, agora }: Coluna, i: number) => {
    // A column without a value still shows a stub.
    const altura = Math.max(2, Math.round((valor / maior || 0) * 60));
    return html`<rect${agora && html` class="agora"`} x="${esc((vaga * (i + 0.18)).toFixed(2))}%" y="${esc(ALTURA - altura)}" width="${esc((vaga * 0.64).toFixed(2))}%" height="${esc(altura)}" rx="3"/>`;
  };
  return html`
  <figure class="grafico">
    <svg width="100%" height="${esc(ALTURA)}" role="img" aria-label="${titulo}">${dito.length > 0 && html`<desc>${dito}</desc>`}${colunas.map(coluna)}</svg>
    <figcaption>${colunas.map(c => html`<span>${c.rotulo}</span>`)}</figcaption>
  </figure>`;
};
