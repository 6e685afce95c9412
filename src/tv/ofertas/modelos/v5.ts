/*
 * Draws a page of V5: the first offer of the page becomes the large coupon and the others fill the
 * grid beside it. `telaV5` splits the page, picks the form of the small coupons and decides
 * whether the validity seal is drawn and where. The order of the offers thus decides which one is
 * large on each page.
 */
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { comprido, DUAS_LINHAS, dd, ESTRELA, emb, ft, quem, raiz } from '../pecas';
import type { OfertaNaTela, TelaDeOfertas } from '../tela';
import { ate, carimbo, de, etiquetaSetor, frase, nm, type Pagina, por, pts } from '../textos';

// V5 is a page of coupons: a large one, and the others beside it.

const TITULOS = { SEMANA: 'Ofertas da semana', FDS: 'Ofertas do fim de semana', MES: 'Ofertas do mês' };

const titulo = (t: TelaDeOfertas) => {
  const texto = t.mostrar === 'DESTAQUES' ? 'Destaques da loja' : TITULOS[t.v5Titulo];
  // Longer titles get a smaller size, with 84 as the ceiling. 'Ofertas do fim de semana' has 24
  // characters: 1000 / 15.84 rounds down to 63. 'Ofertas da semana', with 17, would come to 89 and
  // stays at 84.
  const tamanho = Math.min(84, Math.floor(1000 / (texto.length * 0.66)));
  return html`<span class="v5-titulo" data-caber data-fs="${esc(tamanho)}">${esc(texto)}</span>`;
};

/** The place that was chosen for the seal, in thousandths; null leaves it at its own. */
const lugarDoSelo = ({ validade }: TelaDeOfertas) => {
  if (!validade) return null;
  const { x, y } = validade;
  // Both ends count as inside. One coordinate out of range, or NaN, discards the pair, so the seal
  // is never placed by half of a choice.
  return [x, y].every(n => n >= 0 && n <= 1000) ? { x: Math.round(x), y: Math.round(y) } : null;
};

const grande = (t: TelaDeOfertas, p: Pagina, o: OfertaNaTela) => html`
  <div class="v5-cupom v5-hero">${ft(o)}<h2>${nm(o.nome)}</h2>${emb(o)}${de(t, o)}${ate(p, o)}
    <div class="v5-estrela">${ESTRELA}<span class="k">${t.mostrar === 'DESTAQUES' ? html`SÓ` : html`POR`}</span>${por(o)}</div></div>`;

const emLinha = (t: TelaDeOfertas, p: Pagina) => (o: OfertaNaTela) =>
  html`
  <div class="v5-cupom v5-c">${ft(o)}<div class="txt"><h3>${nm(o.nome)}</h3>${emb(o)}${de(t, o)}${ate(p, o)}</div>
    <div class="v5-preco">${por(o)}</div></div>`;

const pequeno = (t: TelaDeOfertas, p: Pagina) => (o: OfertaNaTela) =>
  html`
  <div class="v5-cupom v5-c${comprido(o, DUAS_LINHAS)}">${ft(o)}<h3>${nm(o.nome)}</h3>
    <div class="v5-pe">${dd(t, p, o)}<div class="v5-preco">${por(o)}</div></div></div>`;

export const telaV5 = (t: TelaDeOfertas, p: Pagina): Marcacao => {
  const [primeira, ...outras] = p.ofertas;
  const selo = carimbo(t, p);
  // Without a seal there is no place either, so the header doesn't get `val-solto`. A place at 0,
  // 0 still counts, because the object is tested and not its numbers.
  const lugar = selo && lugarDoSelo(t);
  // With '4' the three others are drawn as rows; with any other setting, such as '7' with its six
  // others, they are small coupons.
  const quatro = p.porTela === '4';
  return raiz(
    'v5',
    { ...t, n: p.ofertas.length },
    1920,
    1080,
    html`
  <div class="v5-cab${lugar && html` val-solto`}">${quem('v5', t.loja, etiquetaSetor(t))}${titulo(t)}</div>
  ${selo && html`<div class="v5-carimbo"${lugar && html` data-val-x="${esc(lugar.x)}" data-val-y="${esc(lugar.y)}"`}>${selo}</div>`}
  <div class="v5-corpo">${primeira ? grande(t, p, primeira) : html`<div></div>`}
    <div class="v5-grade${quatro && html` r3`}">${outras.map((quatro ? emLinha : pequeno)(t, p))}</div></div>
  <div class="v5-rod"><span class="val">${frase(t, p)}</span>${pts(p)}</div>`,
  );
};
