/*
 * Draws one page of offers for both V1 and V2, which share every layout here and differ in a flag
 * that is handed down from `telaV1`. `corpo` picks the layout from the page setting, and the
 * header and the footer stay the same around it. The pieces return markup made by `html`, so that
 * they can be nested.
 */
import { html, type Marcacao } from '../../../kit/marcacao';
import { comprido, daSemana, dd, ETIQUETA, emb, imagem, quem, RAIOS, raiz, selo } from '../pecas';
import type { OfertaNaTela, TelaDeOfertas } from '../tela';
import { ate, de, eco, etiquetaSetor, frase, nm, type Pagina, por, pts } from '../textos';

// V1 sets photo and text on the store's colour. V2 is the same with the photos on white discs.

const foto = (o: OfertaNaTela) =>
  o.foto ? html`<div class="foto">${imagem(o.foto)}</div>` : html`<div class="foto semfoto">${ETIQUETA}</div>`;

const disco = (o: OfertaNaTela) =>
  o.foto ? html`<div class="disco">${imagem(o.foto)}</div>` : html`<div class="semfoto">${ETIQUETA}</div>`;

/**
 * This is the one layout here with room for the seal and for `eco`.
 */
const destaque = (t: TelaDeOfertas, p: Pagina, v2: boolean, o: OfertaNaTela) => {
  // Kept in a variable so that the wrapping div is drawn only when there is an earlier price to
  // put in it.
  const antes = de(t, o);
  return html`
  <div class="m-destaque${v2 && html` b-destaque`}">
    ${v2 ? html`<div class="palco"><div class="raio">${RAIOS}</div>${disco(o)}</div>` : foto(o)}
    <div class="txt">${selo(t)}<h1>${nm(o.nome)}</h1>${emb(o)}${antes && html`<div>${antes}</div>`}
      <div class="bloco-por"><span class="k">${t.mostrar === 'DESTAQUES' ? html`PREÇO` : html`POR`}</span>${por(o)}</div>
      ${ate(p, o)}${eco(t, o)}</div>
  </div>`;
};

/**
 * Takes the page first and the offer second, so that the result can go straight to `map`. Only V1
 * marks a card without a photo with `sf`.
 */
const cartao = (t: TelaDeOfertas, p: Pagina, v2: boolean) => (o: OfertaNaTela) =>
  html`
  <div class="cartao${!v2 && !o.foto && html` sf`}">
    ${v2 ? html`<div class="foto">${disco(o)}</div>` : foto(o)}
    <div class="txt"><h2>${nm(o.nome)}</h2>${emb(o)}${de(t, o)}${
      v2 ? html`<div class="cx-por">${por(o)}</div>` : por(o)
    }${ate(p, o)}</div>
  </div>`;

const linha = (t: TelaDeOfertas, p: Pagina) => (o: OfertaNaTela) =>
  html`
  <div class="lin${comprido(o)}"><span class="nm">${nm(o.nome)}</span>${dd(t, p, o)}<div class="cx">${por(o)}</div></div>`;

/**
 * The choice goes by the setting and not by how many offers the page has: a last page with one
 * offer out of '4' is still a grid. Any setting other than '1' and '4', such as '6' or 'LISTA',
 * becomes a list.
 */
const corpo = (t: TelaDeOfertas, p: Pagina, v2: boolean): Marcacao => {
  const [primeira] = p.ofertas;
  if (p.porTela === '1' && primeira) return destaque(t, p, v2, primeira);
  if (p.porTela === '4')
    return html`<div class="${v2 ? html`b-grade` : html`m-grade`}">${p.ofertas.map(cartao(t, p, v2))}</div>`;
  return html`<div class="m-lista">${p.ofertas.map(linha(t, p))}</div>`;
};

export const telaV1 = (t: TelaDeOfertas, p: Pagina, modelo: 'V1' | 'V2'): Marcacao =>
  raiz(
    `tv ${modelo.toLowerCase()}`,
    { ...t, n: p.ofertas.length },
    1920,
    1080,
    html`
  <div class="tv-cab">${quem('tv', t.loja, daSemana(t))}
    <span class="tv-setor">${etiquetaSetor(t)}</span></div>
  ${corpo(t, p, modelo === 'V2')}
  <div class="tv-rod"><span class="val">${frase(t, p)}</span>${pts(p)}</div>`,
  );
