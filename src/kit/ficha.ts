import { esc, html, type Marcacao, verdade } from './marcacao';

/** A choice that is lit when it is the current one. `nome` tells what an icon alone does not. */
export const ficha = (acao: string, rotulo: Marcacao, escolhida: boolean, nome?: Marcacao): Marcacao =>
  html`<button type="button" class="ficha" data-acao="${esc(acao)}" aria-pressed="${verdade(escolhida)}"${nome && html` aria-label="${nome}"`}>${rotulo}</button>`;

/** One of a few choices that share a bar, the `segmentos`. */
export const segmento = (acao: string, rotulo: Marcacao, escolhida: boolean, parado = false): Marcacao =>
  html`<button type="button" data-acao="${esc(acao)}" aria-pressed="${verdade(escolhida)}"${parado && html` disabled`}>${rotulo}</button>`;

/** One of the choices in a `<select>`. */
export const opcao = (valor: string, rotulo: Marcacao, atual: string | undefined): Marcacao =>
  html`<option value="${esc(valor)}"${valor === atual && html` selected`}>${rotulo}</option>`;
