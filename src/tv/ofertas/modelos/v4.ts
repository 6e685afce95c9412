import { diaBR, diaNaLoja } from '../../../kit/dia';
import { esc, html, type Marcacao, VAZIO } from '../../../kit/marcacao';
import { ETIQUETA, emb, imagem, quem, RAIO, raiz } from '../pecas';
import type { TelaDeOfertas } from '../tela';
import { de, etiquetaSetor, frase, nm, type Pagina, por, pts, ultimoDia } from '../textos';

// V4 is the flash offer: one product, and the time that is left for it.

/**
 * The countdown without its figures, which `atualizarRelogios` writes every second: in the markup they would make
 * another screen of each second.
 */
const contagem = (fim: number, inicio: number | null, hoje: boolean) => html`
  <div class="v4-cont" data-fim="${esc(fim)}" data-ini="${inicio !== null && esc(inicio)}">
    <span class="k">ACABA EM</span><div class="v4-rel"></div>
    ${inicio !== null && fim > inicio && html`<div class="v4-barra"><i></i></div>`}
    <span class="v4-ate">${hoje ? html`hoje, até 23h59` : html`até ${esc(diaBR(ultimoDia(fim)))}, 23h59`}</span>
  </div>`;

export const telaV4 = (t: TelaDeOfertas, p: Pagina): Marcacao => {
  const [o] = p.ofertas;
  if (!o || o.fim === null) return VAZIO;
  const hoje = ultimoDia(o.fim) === diaNaLoja(t.agora);
  return raiz(
    'v4',
    { ...t, n: p.ofertas.length },
    1920,
    1080,
    html`
  <div class="v4-listras"></div><div class="v4-raio-g">${RAIO}</div>
  <div class="v4-cab">${quem('v4', t.loja, etiquetaSetor(t))}
    <span class="v4-selo">${RAIO}OFERTA RELÂMPAGO</span></div>
  <div class="v4-main">
    <div class="v4-foto">${o.foto ? imagem(o.foto) : html`<div class="semfoto">${ETIQUETA}</div>`}<span class="v4-badge">${RAIO}</span></div>
    <div class="txt"><h1>${nm(o.nome)}</h1>${emb(o)}
      <div class="v4-lp">${de(t, o)}<div class="v4-bloco">${por(o)}</div></div>
      ${contagem(o.fim, o.inicio, hoje)}</div>
  </div>
  <div class="v4-rod"><span class="val">${frase(t, p, hoje)}</span>${pts(p)}</div>`,
  );
};
