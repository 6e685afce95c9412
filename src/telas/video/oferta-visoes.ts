/*
 * Builds the markup of one offer as a list row, in two forms: one for an offer in the video, where
 * only the box is a button, and one for choosing, where the whole row is. Both share the photo,
 * the wording and the notice, and both send the same `vo-marcar` action with the product id. The
 * rows are worked out from the state and change nothing in it.
 */
import { esc, html, type Marcacao, verdade } from '../../kit/marcacao';
import { ddmmDoDia, svg } from '../../kit/visoes';
import type { OfertaDoVideo } from './contrato';
import type { EstadoDoVideoApp } from './estado';
import { dinheiro, LIMITES_VIDEO, motivoFora, TEXTOS_VIDEO } from './textos';

/** Gives the address of a photo that is here already. */
export type UrlDaFoto = (sha: string | null) => string | undefined;

/**
 * Gives at most one notice. Low stock comes first, so a `LEITE` offer that is running out shows
 * only the amber one. With `naFolha` false the notices about the class are left out.
 */
const aviso = ({ lowStock, onHand, klass }: OfertaDoVideo, naFolha: boolean): Marcacao | null => {
  if (lowStock) return html`<small class="vo-marca ambar">${esc(TEXTOS_VIDEO.t8(onHand ?? 0))}</small>`;
  if (!naFolha) return null;
  if (klass === 'LEITE' || klass === 'TRANSICAO') return html`<small class="vo-marca">${esc(TEXTOS_VIDEO.t7)}</small>`;
  return klass === 'ALCOOL' ? html`<small class="vo-marca">${esc(TEXTOS_VIDEO.t6)}</small>` : null;
};

/** A photo comes into its place when it arrives (`data-vo-foto`), without a redraw. */
const foto = (sha: string | null, urlDaFoto: UrlDaFoto) => {
  // While there is no address the image stands without a `src`, and its checksum in `data-vo-foto`
  // tells which photo belongs there. An offer without a checksum gets an empty frame.
  const url = urlDaFoto(sha);
  return html`<span class="vo-foto">${sha && html`<img data-vo-foto="${esc(sha)}"${url && html` src="${esc(url)}"`} alt="" loading="lazy" decoding="async">`}</span>`;
};

const dizeres = (o: OfertaDoVideo, { opcoes }: EstadoDoVideoApp) => {
  // The earlier price needs both the option and a value. The `?? 0` below therefore never stands
  // in for a missing price; it only satisfies the type.
  const de = opcoes.showFrom && o.fromCents !== null;
  return html`
    <span class="meio"><b>${esc(o.name)}</b>
      <small>${de && html`<span class="inteiro">de R$ ${esc(dinheiro(o.fromCents ?? 0))}</span> · `}<span class="inteiro">até ${ddmmDoDia(o.endsOn)}</span>${o.lotQty !== null && html` · limitada a ${esc(o.lotQty)} unidades`}</small></span>
    <b class="fim">R$ ${esc(dinheiro(o.toCents))}</b>`;
};

/** An offer that is in the video. */
export const ofertaNoVideo = (e: EstadoDoVideoApp, o: OfertaDoVideo, urlDaFoto: UrlDaFoto): Marcacao => html`
  <li class="vo-oferta" data-de="${esc(o.productId)}">
    <div class="linha">
      <button type="button" class="vo-caixa" data-acao="vo-marcar:${esc(o.productId)}" aria-pressed="true" aria-label="Tirar do vídeo: ${esc(o.name)}" data-na-hora><i>${svg('certo')}</i></button>
      ${foto(o.photoSha256, urlDaFoto)}${dizeres(o, e)}
    </div>
    ${aviso(o, false)}
  </li>`;

/** An offer that may be put in or taken out: the whole row is the button. */
export const ofertaParaEscolher = (e: EstadoDoVideoApp, o: OfertaDoVideo, urlDaFoto: UrlDaFoto): Marcacao => {
  // The place counts from 1, and 0 means not chosen: a missing id gives -1 + 1 = 0, the third one
  // 2 + 1 = 3. The same number is shown in the box.
  const lugar = e.escolhidos.indexOf(o.productId) + 1;
  const fora = motivoFora(o, e.opcoes.voice);
  // A full video locks only the offers outside it, for a chosen one must still come out to make
  // room.
  const cheio = !lugar && e.escolhidos.length >= LIMITES_VIDEO.maxOffers;
  // The offer's own obstacle is told before the limit, since taking another offer out would not
  // remove it.
  const faz = fora ?? (cheio ? 'Até 6 ofertas por vídeo.' : lugar ? 'Tirar do vídeo' : 'Pôr no vídeo');
  return html`
  <li><button type="button" class="vo-oferta" data-acao="vo-marcar:${esc(o.productId)}" aria-pressed="${verdade(lugar > 0)}" title="${esc(faz)}"${(fora || cheio) && html` disabled`}>
    <span class="linha"><span class="vo-caixa"><i>${lugar > 0 && esc(lugar)}</i></span>${foto(o.photoSha256, urlDaFoto)}${dizeres(o, e)}</span>
    ${fora ? html`<small class="vo-marca vermelho">${esc(fora)}</small>` : aviso(o, true)}
  </button></li>`;
};
