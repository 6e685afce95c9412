/*
 * Renders the waiting help requests as one block: a heading with their count, an optional refusal
 * text and a card per request. The list function sorts a copy of the requests and passes each to
 * the card function with the current time and the options. No state is kept here, so the caller
 * hands in everything on each call.
 */
import { ajudaUrgente, tituloDaAjuda } from '../../kit/ajuda-do-caixa';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { comValores, hhmm } from '../../kit/visoes';
import type { PedidoDeAjuda } from '../../porta/contrato';
import { haQuanto, ordenarAjudas } from './ajuda';

export interface OpcoesDasAjudas {
  /** Requests whose "Atender" is on its way to the store. */
  atendendo?: ReadonlySet<string>;
  /** The request that a tapped notice asked to show. */
  destaque?: string | null;
  /**
   * Why an "Atender" was refused. It shows only above at least one request: an empty list renders
   * nothing, this text included.
   */
  erro?: string | null;
}

export const listaAjudas = (lista: readonly PedidoDeAjuda[], agora: Date, o: OpcoesDasAjudas = {}): Marcacao =>
  lista.length
    ? html`
  <h2 class="titulo">Pedidos de ajuda <small>${esc(lista.length)}</small></h2>
  ${o.erro && html`<p class="erro" role="alert">${esc(o.erro)}</p>`}
  ${ordenarAjudas(lista).map(p => ajuda(p, agora, o))}`
    : VAZIO;

const ajuda = (p: PedidoDeAjuda, agora: Date, o: OpcoesDasAjudas) => {
  // Comparing with true gives a plain false when no set was passed.
  const indo = o.atendendo?.has(p.requestId) === true;
  return html`
  <article class="cartao ajuda-caixa${ajudaUrgente(p.motivo) && html` urgente`}${o.destaque === p.requestId && html` procurada`}" data-de="${esc(p.requestId)}">
    <p class="linha"><b class="meio" id="ajuda-${esc(p.requestId)}">${comValores(tituloDaAjuda(p))}</b><span class="fim" data-desde="${esc(p.pedidoEm)}">${esc(haQuanto(p.pedidoEm, agora))}</span></p>
    <small>${esc(p.operador)} · ${hhmm(p.pedidoEm)}</small>
    <div class="resposta"><p class="motivo">${esc(p.motivo)}</p>
      <button type="button" class="b" data-acao="ajuda-atender:${esc(p.requestId)}" data-na-hora aria-describedby="ajuda-${esc(p.requestId)}"${indo && html` disabled`}>${indo ? html`Indo…` : html`Atender`}</button></div>
  </article>`;
};
