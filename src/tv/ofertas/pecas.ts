import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { temaDaCor } from './cores';
import { camadaDeImagens, MAX_IMAGENS } from './imagens';
import type { ImagemNaTela, Loja, OfertaNaTela, TelaDeOfertas, Tema } from './tela';
import { ate, de, type Pagina, porPeso } from './textos';

// What the layouts share. No markup here carries a style: the page's content policy forbids it, so what
// differs from screen to screen stands in data attributes, and estilos.ts sets it.

export const ETIQUETA = html`<svg class="ic" viewBox="0 0 24 24" aria-hidden="true"><path d="M20.6 13.4 12 4.8A2 2 0 0 0 10.6 4.2H5a.8.8 0 0 0-.8.8v5.6c0 .5.2 1 .6 1.4l8.6 8.6a2 2 0 0 0 2.8 0l4.4-4.4a2 2 0 0 0 0-2.8Z"/><circle cx="8.4" cy="8.4" r="1.5"/></svg>`;
export const RAIO = html`<svg viewBox="0 0 24 24" aria-hidden="true"><path d="M13.8 1 3.6 13.6h6.9L8.6 23 20.4 9.6h-7.3Z"/></svg>`;
/** The rays behind a product. */
export const RAIOS = html`<svg viewBox="-50 -50 100 100" aria-hidden="true">${Array.from(
  { length: 12 },
  (_, i) => html`<path d="M0 0-4-50H4z" transform="rotate(${esc(i * 30)})"/>`,
)}</svg>`;

/** The star behind a price: almost as square as its box, so that the figures have room. */
const pontas = Array.from({ length: 44 }, (_, i) => {
  const angulo = (i * Math.PI) / 22;
  const raio = i % 2 ? 45 : 50;
  return [Math.cos(angulo), Math.sin(angulo)]
    .map(lado => (50 + raio * Math.sign(lado) * Math.abs(lado) ** 0.6).toFixed(1))
    .join();
});
export const ESTRELA = html`<svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true"><polygon points="${esc(
  pontas.join(' '),
)}"/></svg>`;

export const imagem = (url: string): Marcacao => html`<img src="${esc(url)}" alt="">`;

/** The photo, or the icon in its chip. */
export const ft = ({ foto }: OfertaNaTela): Marcacao =>
  foto ? html`<div class="ft">${imagem(foto)}</div>` : html`<div class="ft sf"><span>${ETIQUETA}</span></div>`;

export const emb = (o: OfertaNaTela): Marcacao => html`<span class="emb">${porPeso(o) && html`o quilo`}</span>`;

export const dd = (t: TelaDeOfertas, p: Pagina, o: OfertaNaTela): Marcacao =>
  html`<div class="dd">${de(t, o)}${ate(p, o)}</div>`;

/** Names that fit the one long line of a row, and those that fit the two short lines of a narrow card. */
const UMA_LINHA = /^.{0,32}$/;
export const DUAS_LINHAS = /^.{0,17}(?: .{0,17})?$/;
/** In a box of fixed height a long name gets smaller letters: otherwise it would lose words from its middle. */
export const comprido = ({ nome }: OfertaNaTela, cabe = UMA_LINHA): Marcacao =>
  cabe.test(nome) ? VAZIO : html` comprido`;

/** Who is selling, with a line under the name. */
export const quem = (modelo: 'tv' | 'v4' | 'v5' | 'v6', { nome, sigla }: Loja, linha: Marcacao): Marcacao =>
  html`<span class="${esc(modelo)}-logo">${esc(sigla)}</span>
    <span class="${esc(modelo)}-loja">${esc(nome)}<small>${linha}</small></span>`;

export const daSemana = (t: TelaDeOfertas): Marcacao =>
  t.mostrar === 'DESTAQUES' ? html`Destaques da loja` : html`Ofertas da semana`;

/** "DESTAQUE", or "OFERTA": the word over the one product of a screen. */
export const selo = (t: TelaDeOfertas): Marcacao =>
  html`<span class="selo">${t.mostrar === 'DESTAQUES' ? html`DESTAQUE` : html`OFERTA`}</span>`;

interface Raiz {
  /** How many offers are on the screen: a page that is not full shows them larger. */
  n?: number;
  tema: Tema;
  cor: string | null;
  fundo?: string | null;
  imagens?: readonly ImagemNaTela[];
  comLogo?: boolean | undefined;
}

/** The element that is a whole screen, `w` by `h`, with the store's images as its last child. */
export const raiz = (classe: string, r: Raiz, w: number, h: number, conteudo: Marcacao): Marcacao => {
  const { tema, cor } = temaDaCor(r);
  const imagens = (r.imagens ?? []).slice(0, MAX_IMAGENS);
  const classes = [
    classe,
    // V1 and V2 have the bare name of the theme as their class, and none for red.
    ...(classe.startsWith('tv ') ? (tema === 'VERMELHO' ? [] : [tema.toLowerCase()]) : [`t-${tema.toLowerCase()}`]),
    ...(r.n ? [`n${r.n}`] : []),
    ...(r.fundo ? ['com-fundo'] : []),
    ...(r.comLogo || imagens.some(i => i.logo) ? ['tem-logo'] : []),
  ];
  return html`<div class="${esc(classes.join(' '))}"${cor && html` data-cor="${esc(cor)}"`}${
    r.fundo && html` data-bg="${esc(r.fundo)}"`
  }>${conteudo}${imagens.length ? camadaDeImagens(imagens, w, h) : VAZIO}</div>`;
};
