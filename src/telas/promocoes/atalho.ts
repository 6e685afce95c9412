import { html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';

/** The shortcut to a new promotion, on Início and Mais. */
export const botaoPromocao = (comAprovacao: boolean): Marcacao => html`
  <button type="button" class="cartao toca atalho" data-acao="pr-abrir">
    ${svg('etiqueta')}
    <span class="meio"><b>Criar promoção</b><small>Bipe os produtos, escolha o desconto e a validade${comAprovacao && html` · com aprovação`}</small></span>
  </button>`;
