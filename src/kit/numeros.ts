import { html, type Marcacao } from './marcacao';

/** In the place of a figure that the store has not told yet. */
export const A_CAMINHO = html`<span class="lendo">…</span>`;

/** One of several, side by side in `numeros`. */
export const cartaoNumero = (rotulo: Marcacao, valor: Marcacao): Marcacao => html`
  <p class="cartao numero"><small>${rotulo}</small><b>${valor}</b></p>`;

/** The one that a person looks for. */
export const destaque = (rotulo: Marcacao, valor: Marcacao): Marcacao => html`
  <p class="destaque"><small>${rotulo}</small><b>${valor}</b></p>`;
