import { esc, html, type Marcacao } from './marcacao';

/** A choice that is lit when it is the current one. */
export const ficha = (acao: string, rotulo: Marcacao, escolhida: boolean, nome?: Marcacao): Marcacao => html`
  <button type="button" class="ficha" data-acao="${esc(acao)}" aria-pressed="${escolhida ? html`true` : html`false`}"${nome && html` aria-label="${nome}"`}>${rotulo}</button>`;
