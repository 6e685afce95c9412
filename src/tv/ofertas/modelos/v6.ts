/*
 * Builds the portrait screen of 1080 by 1920: a head, a body, a line with the phrase and the page
 * marks, and a strip when `v6Faixa` is set. The body shows the offers of one page in one of three
 * layouts, picked by `porTela`. The strip takes the offers in `todas` instead, so it does not
 * depend on the page.
 */
import { html, type Marcacao } from '../../../kit/marcacao';
import { comprido, daSemana, dd, emb, ft, quem, raiz, selo } from '../pecas';
import type { OfertaNaTela, TelaDeOfertas } from '../tela';
import { ate, de, etiquetaSetor, frase, nm, type Pagina, por, porPeso, pts, reais } from '../textos';

// V6 is the standing TV.

const grande = (t: TelaDeOfertas, p: Pagina, o: OfertaNaTela) => html`
  <div class="v6-hero">${selo(t)}${ft(o)}<h1>${nm(o.nome)}</h1>${emb(o)}
    <div class="lp">${dd(t, p, o)}<div class="v6-bl">${por(o)}</div></div></div>`;

const emLinha = (t: TelaDeOfertas, p: Pagina) => (o: OfertaNaTela) =>
  html`
  <div class="v6-l${comprido(o)}">${ft(o)}<div class="txt"><h2>${nm(o.nome)}</h2>${de(t, o)}${ate(p, o)}</div>
    <div class="cx">${por(o)}</div></div>`;

const linha = (t: TelaDeOfertas, p: Pagina) => (o: OfertaNaTela) =>
  html`
  <div class="lin${comprido(o)}"><span class="nm">${nm(o.nome)}</span>${dd(t, p, o)}<div class="cx">${por(o)}</div></div>`;

const corpo = (t: TelaDeOfertas, p: Pagina): Marcacao => {
  const [primeira, ...outras] = p.ofertas;
  // A page without offers has no `primeira`: it falls through to the list, which is then empty.
  if (p.porTela === '1' && primeira) return grande(t, p, primeira);
  if (p.porTela === '4' && primeira)
    return html`${grande(t, p, primeira)}<div class="v6-linhas">${outras.map(emLinha(t, p))}</div>`;
  return html`<div class="v6-lista">${p.ofertas.map(linha(t, p))}</div>`;
};

/** The strip has all offers twice in a row: when it has moved by one round it begins again, and nobody sees it. */
const faixa = (t: TelaDeOfertas, todas: readonly OfertaNaTela[]) => {
  // Built once and placed twice below, so both rounds have the same items in the same order.
  const volta = todas.map(
    o => html`<span class="it">${nm(o.nome)} <b>R$ ${reais(o.por)}${porPeso(o) && html`/kg`}</b></span>`,
  );
  return html`<div class="v6-faixa"><span class="rot">${t.mostrar === 'DESTAQUES' ? html`DESTAQUES` : html`OFERTAS`}</span>
    <div class="corre"><div class="trilho">${volta}${volta}</div></div></div>`;
};

/**
 * The page's own count goes in as `n`: three offers give the root the class `n3`, and an empty
 * page gives none.
 */
export const telaV6 = (t: TelaDeOfertas, p: Pagina, todas: readonly OfertaNaTela[]): Marcacao =>
  raiz(
    `v6${t.v6Faixa ? '' : ' sem-faixa'}${t.parado ? ' parado' : ''}`,
    { ...t, n: p.ofertas.length },
    1080,
    1920,
    html`
  <div class="v6-cab">${quem('v6', t.loja, daSemana(t))}
    <span class="v6-setor">${etiquetaSetor(t)}</span></div>
  <div class="v6-corpo">${corpo(t, p)}</div>
  <div class="v6-val"><span class="val">${frase(t, p)}</span>${pts(p)}</div>
  ${t.v6Faixa && faixa(t, todas)}`,
  );
