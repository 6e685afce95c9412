import { html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';

/** The shortcut on Início and Mais. */
export const botaoPrecificar = (comAprovacao: boolean): Marcacao => html`
  <button type="button" class="cartao toca atalho" data-acao="pn-abrir">
    ${svg('etiqueta')}
    <span class="meio"><b>Precificar pela nota</b><small>Leia a chave do DANFE e revise os preços <span class="inteiro">item a item</span>${comAprovacao && html` · com aprovação`}</small></span>
  </button>`;
