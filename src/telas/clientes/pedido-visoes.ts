/*
 * Draws the store's request for a customer's photo, first as a card to tap and then as a full
 * screen. Both functions turn state into markup and change nothing themselves. Taps leave as
 * `data-acao` names that the handlers in `acoes` answer to, and the request's id travels after the
 * colon in `cr-foto:`.
 */
import { areaDaCamera } from '../../kit/area-da-camera';
import { listaBuscando, listaFalhou } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';
import type { PedidoDeFoto } from './contrato';
import type { FotoPedida } from './estado';

export const cartaoDaFoto = ({ requestId, customerName }: PedidoDeFoto): Marcacao => html`
  <button type="button" class="cartao toca atalho" data-acao="cr-foto:${esc(requestId)}">${svg('camera')}
    <span class="meio"><b>Foto pedida: ${esc(customerName)}</b><small>a loja pediu · toque para tirar</small></span></button>`;

export const telaFotoApp = ({ falhou, pedido, retrato: { autorizou, camera }, enviando }: FotoPedida): Marcacao => {
  // The failure comes first: after a failed fetch `pedido` can be null too, and the screen would
  // go on looking as if it were loading.
  if (falhou) return listaFalhou(falhou, html`cr-foto-buscar`);
  if (!pedido) return listaBuscando(html`Abrindo o pedido da loja…`);
  // Without an open camera the button stays disabled until consent is ticked, and again while a
  // photo is on its way.
  return html`
  <div class="lista cli-pedida" data-de="${esc(pedido.requestId)}">
    <section class="cartao">
      <small>FOTO DO CLIENTE</small>
      <h2>${esc(pedido.customerName)}</h2>
      ${pedido.requestedBy && html`<p class="nota">pedida por ${esc(pedido.requestedBy)}</p>`}
      <label class="cli-marca"><input type="checkbox" name="cr-autorizou"${autorizou && html` checked`}${enviando && html` disabled`}><span>Cliente autorizou a foto</span></label>
    </section>
    ${camera && areaDaCamera('cr-camera', 'cr')}
    ${
      camera
        ? html`<button type="button" class="b largo" data-acao="cr-foto-tirar">Tirar foto</button>`
        : html`<button type="button" class="b largo" data-acao="cr-foto-camera"${(!autorizou || enviando) && html` disabled`}${enviando && html` aria-busy="true"`}>${enviando ? html`Enviando…` : html`Abrir a câmera`}</button>`
    }
    <p class="nota">A foto vai direto para o cadastro na loja. Não fica no celular.</p>
  </div>`;
};
