import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';

export const precosAguardando = (n: number): string =>
  `${n} ${n === 1 ? 'preço' : 'preços'} aguardando a etiqueta na gôndola`;

const CHAVE = 'aruve-app-etiquetas';

/** Whether labels were waiting the last time. If so, the shortcut keeps its place until the store answers. */
const haviaEtiquetas = () => {
  try {
    return localStorage.getItem(CHAVE) !== 'nenhuma';
  } catch {
    return true;
  }
};

export const lembrarEtiquetas = (n: number) => {
  try {
    localStorage.setItem(CHAVE, n > 0 ? 'ha' : 'nenhuma');
  } catch {
    // Without storage the shortcut always keeps its place.
  }
};

const atalho = (titulo: string) => html`
    ${svg('etiqueta')}
    <span class="meio"><b>${esc(titulo)}</b><small>Imprimir ou confirmar a troca à mão: libera no caixa</small></span>`;

/** The shortcut on Início and Mais; `n` is null while the store is being asked. */
export const botaoEtiquetas = (n: number | null): Marcacao => {
  if (n === null)
    return haviaEtiquetas() ? html`<p class="cartao atalho lendo">${atalho('Conferindo as etiquetas…')}</p>` : VAZIO;
  return n > 0
    ? html`<button type="button" class="cartao toca atalho" data-acao="et-abrir">${atalho(precosAguardando(n))}</button>`
    : VAZIO;
};
