import { html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';

/** The button that leads to the offers video, on the first step of a new promotion. */
export const atalhoVideoOfertas = (): Marcacao => html`
  <button type="button" class="cartao toca abre atalho" data-acao="vo-abrir">
    ${svg('video')}<span class="meio"><b>Vídeo das ofertas</b></span>
  </button>`;
