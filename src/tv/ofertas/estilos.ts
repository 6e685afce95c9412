import { claro } from '../../video/pincel';
import { escurecer } from './cores';

// Styles that differ from screen to screen are set here, for the page's content policy forbids them in the markup.

const todos = (raiz: Element, seletor: string) => Array.from(raiz.querySelectorAll<HTMLElement>(seletor));

const TITULO_MINIMO_PX = 34;

/** A title that is wider than its box gets smaller. */
export const caber = (raiz: Element): void => {
  for (const titulo of todos(raiz, '[data-caber]')) {
    let px = Number.parseFloat(titulo.style.fontSize || titulo.dataset.fs || '');
    if (!titulo.offsetWidth || !(px > 0)) continue;
    for (let i = 0; i < 40 && px > TITULO_MINIMO_PX && titulo.scrollWidth > titulo.clientWidth + 1; i++) {
      px -= 2;
      titulo.style.fontSize = `${px}px`;
    }
  }
};

/** The store's own colour, and the tones that the design makes of it. */
const pintar = ({ style, dataset }: HTMLElement) => {
  const { cor = '' } = dataset;
  if (!/^#[0-9A-F]{6}$/.test(cor)) return;
  const clara = claro(cor);
  style.setProperty('--loja', cor);
  style.setProperty('--loja-esc', escurecer(cor, clara ? 0.12 : 0.45));
  style.setProperty(clara ? '--vidro' : '--tinta', escurecer(cor, clara ? 0.6 : 0.8));
};

const VOLTA_S = 40;
/** Faster than this nobody reads a price that passes. */
const LEGIVEL_PX_POR_S = 300;

export const aplicarEstilos = (raiz: Element): void => {
  for (const e of todos(raiz, '[data-bg]')) {
    const url = (e.dataset.bg ?? '').replace(/["\\]/g, '');
    if (url) e.style.backgroundImage = `url("${url}")`;
  }
  for (const e of todos(raiz, '[data-fs]')) e.style.fontSize = `${e.dataset.fs}px`;
  caber(raiz);
  todos(raiz, '[data-cor]').forEach(pintar);
  for (const { style, dataset } of todos(raiz, '.tv-img[data-x]')) {
    style.left = `${dataset.x}%`;
    style.top = `${dataset.y}%`;
    style.width = `${dataset.w}%`;
    style.height = `${dataset.h}%`;
  }
};

/** Where the moving strip stands depends on the time alone, so it runs on when another page takes the screen. */
export const correr = (raiz: Element): void => {
  for (const trilho of todos(raiz, '.trilho')) {
    const volta = Math.max(VOLTA_S, trilho.scrollWidth / 2 / LEGIVEL_PX_POR_S);
    trilho.style.animationDuration = `${volta}s`;
    trilho.style.animationDelay = `${-((performance.now() / 1000) % volta)}s`;
  }
};
