import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';

export const precosAguardando = (n: number): string =>
  `${n} ${n === 1 ? 'preço' : 'preços'} aguardando a etiqueta na gôndola`;

/** The shortcut on Início and Mais. */
export const botaoEtiquetas = (n: number): Marcacao =>
  n > 0
    ? html`
  <button type="button" class="cartao toca atalho" data-acao="et-abrir">
    ${svg('etiqueta')}
    <span class="meio"><b>${esc(precosAguardando(n))}</b><small>Imprimir ou confirmar a troca à mão: libera no caixa</small></span>
  </button>`
    : VAZIO;
