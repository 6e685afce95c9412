/*
 * Draws a page of V3: a header with the store, the validity stamp and the page marks, and below it
 * a panel with the offers. `corpo` chooses among four layouts by the page setting, and all of them
 * show the price through `etq`, so a change to the tag reaches the whole model. There is no
 * footer, which is why the stamp and the marks stand in the header.
 */
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { comprido, DUAS_LINHAS, dd, emb, ft, raiz, selo } from '../pecas';
import type { OfertaNaTela, TelaDeOfertas } from '../tela';
import { ate, carimbo, de, eco, nm, type Pagina, por, porPeso, pts } from '../textos';

// V3 is the shop's leaflet: a white panel full of red price tags.

const etq = (o: OfertaNaTela) =>
  html`<div class="etq"><span class="vl">${por(o, false)}</span><span class="u">${
    porPeso(o) ? html`KG` : esc(o.unidade.slice(0, 3).toUpperCase() || 'UN')
  }</span></div>`;

/**
 * The tightest layout: it leaves out `emb`, which `quatro` and the single offer do show.
 */
const doze = (t: TelaDeOfertas, p: Pagina) => (o: OfertaNaTela) =>
  html`
  <div class="v3-c${comprido(o, DUAS_LINHAS)}"><h2>${nm(o.nome)}</h2>${ft(o)}${de(t, o)}${etq(o)}${ate(p, o)}</div>`;

const quatro = (t: TelaDeOfertas, p: Pagina) => (o: OfertaNaTela) =>
  html`
  <div class="c4">${ft(o)}<div class="txt"><h2>${nm(o.nome)}</h2>${emb(o)}${de(t, o)}${etq(o)}${ate(p, o)}</div></div>`;

const linha = (t: TelaDeOfertas, p: Pagina) => (o: OfertaNaTela) =>
  html`
  <div class="lin${comprido(o)}"><span class="nm">${nm(o.nome)}</span>${dd(t, p, o)}<div class="cx">${etq(o)}</div></div>`;

/**
 * '12', '4' and '1' have layouts of their own; any other setting, 'LISTA' included, falls through
 * to the rows at the end. A new size therefore needs its own branch before that return.
 */
const corpo = (t: TelaDeOfertas, p: Pagina): Marcacao => {
  const [primeira] = p.ofertas;
  if (p.porTela === '12') return html`<div class="v3-g12">${p.ofertas.map(doze(t, p))}</div>`;
  if (p.porTela === '4') return html`<div class="v3-g4">${p.ofertas.map(quatro(t, p))}</div>`;
  if (p.porTela === '1' && primeira)
    return html`<div class="v3-dest">${ft(primeira)}<div class="txt">${selo(t)}<h1>${nm(primeira.nome)}</h1>${emb(
      primeira,
    )}${de(t, primeira)}${etq(primeira)}${ate(p, primeira)}${eco(t, primeira)}</div></div>`;
  return html`<div class="v3-lista">${p.ofertas.map(linha(t, p))}</div>`;
};

/**
 * Without a background the root also gets the class `cor`. The sector is named only if there is
 * one and `semOferta` is not set.
 */
export const telaV3 = (t: TelaDeOfertas, p: Pagina): Marcacao =>
  raiz(
    t.fundo ? 'v3' : 'v3 cor',
    { ...t, n: p.ofertas.length },
    1920,
    1080,
    html`
  <div class="v3-cab">
    <div class="v3-loja"><span class="v3-logo">${esc(t.loja.sigla)}</span><b>${esc(t.loja.nome)}</b>
      <span class="v3-todas">${t.mostrar === 'DESTAQUES' ? html`Destaques da loja` : html`Ofertas da loja`}</span>
      ${t.setor && !t.semOferta && html`<span class="v3-setor">${esc(t.setor)}</span>`}</div>
    <div class="v3-val">${carimbo(t, p)}<span class="v3-pts">${pts(p)}</span></div>
  </div>
  <div class="v3-painel">${corpo(t, p)}</div>`,
  );
