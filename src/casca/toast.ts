import { esc, html, type Marcacao } from '../kit/marcacao';
import { comValores } from '../kit/visoes';
import { avisarPedidoNovo } from '../pagina/som';
import type { Casca } from './casca';
import type { Toast } from './contrato';

const DURA_MS = 9000;

/**
 * `data-de` says what the toast is about. A toast about something else drops in and is read out; the same one, drawn
 * again, does neither.
 */
export const htmlToast = ({ titulo, corpo, acao }: Toast): Marcacao => html`
  <div class="toast" role="alert" data-de="${esc(acao)}" data-sem-foco><button type="button" data-acao="toast" data-na-hora>
    <img class="toast-ic" src="./icones/aruve-256.png" width="40" height="40" alt="">
    <span><b>${comValores(titulo)}</b><small>${comValores(corpo)}</small></span><em>agora</em>
  </button></div>`;

export const criarLevantarToast = (c: Casca) => (toast: Toast) => {
  c.estado.toast = toast;
  (c.opcoes.avisarPedido ?? avisarPedidoNovo)();
  setTimeout(() => {
    if (c.estado.toast !== toast) return;
    c.estado.toast = null;
    c.desenhar();
  }, DURA_MS);
};
