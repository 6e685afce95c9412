import { esc, html, type Marcacao, VAZIO } from '../kit/marcacao';
import { comValores } from '../kit/visoes';
import type { Casca } from './casca';
import type { Toast } from './contrato';
import { numeroAprovar } from './permissoes';
import { avisarPedidoNovo } from './som';

const DURA_MS = 9000;

export const criarToast = (c: Casca) => {
  /** The toast that has already dropped in and been read out: neither happens twice. */
  let naTela: Toast | null = null;

  const htmlToast = (): Marcacao => {
    const { toast } = c.estado;
    const parado = toast === naTela;
    naTela = toast;
    return toast
      ? html`<div class="toast${parado && html` fixa`}"${!parado && html` role="alert"`}><button type="button" data-acao="toast">
          <img class="toast-ic" src="./icones/aruve-256.png" width="40" height="40" alt="">
          <span><b>${esc(toast.titulo)}</b><small>${comValores(toast.corpo)}</small></span><em>agora</em>
        </button></div>`
      : VAZIO;
  };

  /** In place: whoever is typing is not disturbed. */
  const atualizarSoAvisos = () => {
    // The one already there stays: a finger may be on it.
    if (c.estado.toast !== naTela) {
      c.raiz.querySelector('.toast')?.remove();
      c.raiz.insertAdjacentHTML('beforeend', htmlToast());
    }
    const aba = c.raiz.querySelector('.nav [data-acao="aba:aprovar"]');
    aba?.querySelector('i')?.remove();
    const numero = numeroAprovar(c);
    if (numero) aba?.querySelector('svg')?.insertAdjacentHTML('afterend', html`<i>${esc(numero)}</i>`);
  };

  const levantarToast = (toast: Toast) => {
    c.estado.toast = toast;
    (c.opcoes.avisarPedido ?? avisarPedidoNovo)();
    setTimeout(() => {
      if (c.estado.toast !== toast) return;
      c.estado.toast = null;
      atualizarSoAvisos();
    }, DURA_MS);
  };

  return { htmlToast, atualizarSoAvisos, levantarToast };
};
