/*
 * Draws the photo screen of one product; the step it is in decides the body: the live camera, the
 * wait while the picture is treated, the result, or a picture that came out badly. Each view
 * receives only the fields of its own step, narrowed by the step's tag. The progress of the
 * download is handed in beside the step, since it may show both over the camera and during the
 * treatment. Nothing here handles a tap or starts the camera: the markup only names the actions.
 */
import { AJUDA_FOTO, fotoSegura, identificacaoDoProduto } from '../../kit/foto-de-produto';
import { barra } from '../../kit/graficos';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ajuda, svg } from '../../kit/visoes';
import type { PassoDaFoto, TelaDaFoto } from './estado';
import { FOTO_LADO } from './silhueta';
import type { Andamento } from './tratador';

const AJUDA_RESULTADO = html`O sistema tira o fundo e deixa a foto quadrada, pronta para o catálogo.`;

/**
 * The product's identification stands outside the step, so it stays in view from the camera to the
 * result.
 */
export const telaDaFoto = ({ produto, passo }: TelaDaFoto, andamento: Andamento): Marcacao => html`
  <div class="foto-produto">
    <p class="nota">${identificacaoDoProduto(produto)}</p>
    ${doPasso(passo, andamento)}
  </div>`;

const doPasso = (passo: PassoDaFoto, andamento: Andamento) => {
  switch (passo.t) {
    case 'camera':
      return telaCameraProduto(passo.erro, andamento);
    case 'tratando':
      // The bar and its text appear only while there is progress to tell; otherwise the wait shows
      // just the icon and the sentence. The bar's scale is the total in bytes, so its one part
      // grows towards the full width.
      return html`
      <div class="tratando">${svg('camera', html`class="trabalhando"`)}<p role="status">Tratando a foto…</p>${
        andamento &&
        html`${barra({ escala: andamento.total, partes: [{ valor: andamento.tem }] })}<small>${quantoFalta(andamento)}</small>`
      }</div>`;
    case 'resultado':
      return telaResultadoFoto(passo);
    case 'ruim':
      return telaFotoRuim(passo);
  }
};

/** The first photo of a device waits for a large download. */
const quantoFalta = ({ tem, total }: NonNullable<Andamento>) => {
  // Counts decimal megabytes and rounds them: 12,400,000 of 45,600,000 bytes reads "12 de 46 MB".
  // Less than half a megabyte reads as 0.
  const mega = (bytes: number) => esc(Math.round(bytes / 1_000_000));
  return html`Preparando a primeira foto: ${mega(tem)} de ${mega(total)} MB`;
};

// ---- before the shot ----

/** Where the product goes: the picture's corners, and an upright outline in its middle. */
const GUIA = html`
  <svg viewBox="0 0 312 312" fill="none" aria-hidden="true">
    <path d="M14 42V22a8 8 0 0 1 8-8h20M270 14h20a8 8 0 0 1 8 8v20M298 270v20a8 8 0 0 1-8 8h-20M42 298H22a8 8 0 0 1-8-8v-20"/>
    <rect x="56" y="30" width="200" height="252" rx="24"/>
  </svg>`;

/**
 * The icon must be drawn for a box of 24 by 24, which is the viewBox set here.
 */
const dica = (icone: Marcacao, texto: Marcacao) => html`
  <li><svg viewBox="0 0 24 24" aria-hidden="true">${icone}</svg>${texto}</li>`;

/**
 * Built once, while the module loads. The helper it calls is a const and so has to stand above it,
 * whereas the views are only called later and may stand in any order.
 */
const DICAS = html`
  <ul class="dicas">
    ${dica(html`<rect x="7" y="4" width="10" height="16" rx="2"/><path d="M10 9h4M10 13h4"/>`, html`De frente`)}
    ${dica(html`<rect x="8.5" y="6" width="7" height="14" rx="1.5"/><path d="M4 9v8M20 9v8" stroke-dasharray="1.5 3"/>`, html`Sozinho`)}
    ${dica(html`<path d="M5 4h14v11a4 4 0 0 1-4 4H5z"/><path d="M3 19h10"/>`, html`Fundo liso`)}
  </ul>`;

/**
 * The video is muted and plays inline because mobile browsers otherwise tend to refuse autoplay or
 * open it full screen. The download is only announced over the picture: the shutter stays enabled,
 * so a photo can be taken before it ends.
 */
const telaCameraProduto = (erro: string | null, andamento: Andamento) => html`
  <div class="visor"><video id="fp-camera" data-camera autoplay playsinline muted></video>${GUIA}
    ${andamento && html`<p class="baixando">${quantoFalta(andamento)}</p>`}<p>Encaixe o produto no contorno</p></div>
  ${linhaDoErro(erro)}
  ${DICAS}
  <div class="disparo">
    <span>Sem a mão</span>
    <button type="button" class="obturador" data-acao="fp-disparo" data-enter aria-label="Tirar a foto"></button>
    <button type="button" class="b claro" data-acao="fp-ajuda" aria-label="Ajuda com exemplo" title="${esc(AJUDA_FOTO)}">?</button>
  </div>`;

// ---- after the shot ----

const depois = (url: string, alternativa: Marcacao, classe?: Marcacao) => html`
  <figure class="tratada ${classe}">${fotoSegura(url, alternativa)}<figcaption>Depois</figcaption></figure>`;

/**
 * Shows the picture as it was taken, beside the treated one, both for a good result and for a bad
 * one, so that the person can compare them.
 */
const antes = (url: string) => html`
  <figure class="tirada">${fotoSegura(url, html`Foto tirada`)}<figcaption>Antes</figcaption></figure>`;

/**
 * While the photo is being saved both buttons are disabled, so it can neither be sent twice nor
 * dropped for a new shot halfway. After a failure the error stands above the buttons and the same
 * photo is still there, ready to be sent again.
 */
const telaResultadoFoto = ({ foto, enviando, erro }: Extract<PassoDaFoto, { t: 'resultado' }>) => html`
  <div class="com-ajuda"><h2>Ficou assim</h2>${ajuda(AJUDA_RESULTADO)}</div>
  ${depois(foto.depois, html`Foto tratada, em fundo branco`)}
  <div class="comparada">
    ${antes(foto.antes)}
    <ul class="qualidades"><li class="selo">Fundo branco</li><li class="selo">Quadrada</li><li class="selo">${esc(FOTO_LADO)} × ${esc(FOTO_LADO)}</li></ul>
  </div>
  ${linhaDoErro(erro)}
  <div class="botoes">
    <button type="button" class="b claro" data-acao="fp-de-novo"${enviando && html` disabled`}>Tirar de novo</button>
    <button type="button" class="b" data-acao="fp-usar" data-enter${enviando && html` disabled aria-busy="true"`}>${enviando ? html`Salvando…` : html`Usar esta`}</button>
  </div>`;

const conselho = (texto: Marcacao) => html`<li>${svg('aprovar')}${texto}</li>`;

/**
 * Offers no button to use the picture: from here one can only shoot again or leave it for now. The
 * treated picture is shown all the same, marked by its own class, so that the defect can be seen.
 * The reason and the advice are fixed texts and do not depend on the step.
 */
const telaFotoRuim = ({ foto }: Extract<PassoDaFoto, { t: 'ruim' }>) => html`
  <h2>Não ficou boa</h2>
  ${depois(foto.depois, html`Foto tratada com defeito`, html`ruim`)}
  <p class="erro" role="alert">O fundo não saiu.</p>
  <div class="comparada">
    ${antes(foto.antes)}
    <ul class="conselhos">${conselho(html`Tire a mão e ponha na mesa`)}${conselho(html`Só 1 produto, de frente`)}</ul>
  </div>
  <p class="nota">Para sair boa: mesa, papel branco atrás, celular reto.</p>
  <div class="botoes">
    <button type="button" class="b texto" data-acao="fp-agora-nao">Agora não</button>
    <button type="button" class="b" data-acao="fp-de-novo" data-enter>Tirar de novo</button>
  </div>`;
