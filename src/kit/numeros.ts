import { html, type Marcacao } from './marcacao';

/** In the place of a figure that the store has not told yet. */
export const A_CAMINHO = html`<span class="lendo">…</span>`;

/** One of several figures, side by side in an element with the class `numeros`. */
export const cartaoNumero = (rotulo: Marcacao, valor: Marcacao): Marcacao => html`
  <p class="cartao numero"><small>${rotulo}</small><b>${valor}</b></p>`;

/** The one figure that a person looks for on the screen. */
export const destaque = (rotulo: Marcacao, valor: Marcacao): Marcacao => html`
  <p class="destaque"><small>${rotulo}</small><b>${valor}</b></p>`;
