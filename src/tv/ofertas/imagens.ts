import { esc, html, type Marcacao } from '../../kit/marcacao';
import type { ImagemNaTela } from './tela';

/** How many images of its own a store may lay over a screen, whatever its model. */
export const MAX_IMAGENS = 4;

export interface Caixa {
  x: number;
  y: number;
  w: number;
  h: number;
}

const entre = (valor: number, maximo: number) => Math.max(0, Math.min(valor, maximo));

/** Where an image stands, in px of a screen W by H: never outside it. */
export const caixaDaImagem = (i: ImagemNaTela, W: number, H: number): Caixa => {
  const w = Math.min(W, (i.w / 1000) * W);
  const h = Math.min(H, w * (i.ar > 0 ? i.ar : 1));
  return { x: entre((i.x / 1000) * W, W - w), y: entre((i.y / 1000) * H, H - h), w, h };
};

/** Whether one box lies over the other; edge to edge it does not. */
export const bate = (a: Caixa, b: Caixa): boolean =>
  a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;

const porCento = (parte: number, todo: number) => esc(((parte / todo) * 100).toFixed(3));

/** The images are drawn hidden. Which of them cover no price is known only once the screen is measured (encaixe.ts). */
export const camadaDeImagens = (imagens: readonly ImagemNaTela[], W: number, H: number): Marcacao =>
  html`<div class="tv-imgs">${imagens.map(i => {
    const { x, y, w, h } = caixaDaImagem(i, W, H);
    return html`<div class="tv-img${i.logo && html` logo`}" data-x="${porCento(x, W)}" data-y="${porCento(y, H)}"
      data-w="${porCento(w, W)}" data-h="${porCento(h, H)}" hidden><img src="${esc(i.url)}" alt=""></div>`;
  })}</div>`;
