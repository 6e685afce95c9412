/*
 * Draws the screen that walks a shop through its products without a photo. It keeps no state: all
 * markup follows from the `Mutirao` object and from whether there is a camera, and taps go back as
 * action names with an argument, such as `fp-item` with a product id. Until a first page has
 * arrived there is just a waiting or a failed list. After that the last page stays in view while
 * another one loads or fails.
 */
import { fotoSegura, identificacaoDoProduto } from '../../kit/foto-de-produto';
import { barra } from '../../kit/graficos';
import { linhaDoErro, listaBuscando, listaFalhou, listaVazia, paginas } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { quantidade } from '../../kit/quantidade';
import { svg } from '../../kit/visoes';
import type { PaginaSemFoto } from './contrato';
import type { Mutirao } from './estado';

export const contadorDoMutirao = ({ withPhoto, total }: PaginaSemFoto): string =>
  `${quantidade(withPhoto)} de ${quantidade(total)}`;

export const telaMutirao = (m: Mutirao, temCamera: boolean): Marcacao => {
  if (m.vista) return pagina(m, m.vista, temCamera);
  return m.erro === null ? listaBuscando(html`Consultando a loja…`) : listaFalhou(m.erro, outraVez(m), html`Atualizar`);
};

/**
 * Asks again for the page last requested, which need not be the page in view.
 */
const outraVez = ({ pedida }: Mutirao) => html`fp-pagina:${esc(pedida)}`;

/** A hidden field that takes the codes of a barcode reader: each opens its product, as a code from the camera does. */
const OUVIDO_DO_LEITOR = html`<form data-form="fp-codigo" hidden><input name="codigo" data-leitor="produto"></form>`;

/**
 * The bar's scale is at least 1, so a shop without products does not give a scale of zero. The
 * hidden form stands outside the button's condition: a barcode reader works where there is no
 * camera.
 */
const pagina = (m: Mutirao, vista: PaginaSemFoto, temCamera: boolean) => html`
  <div class="lista mutirao">
    ${OUVIDO_DO_LEITOR}
    <section class="cartao quanto">
      <p class="linha"><b class="meio">${esc(contadorDoMutirao(vista))} com foto</b><small class="fim">faltam ${esc(quantidade(vista.missing))}</small></p>
      ${barra({ escala: Math.max(1, vista.total), partes: [{ valor: vista.withPhoto }] })}
    </section>
    <button type="button" class="bipar" data-acao="fp-bipar"${(m.lendo || !temCamera) && html` disabled`}>
      ${svg('scanner')}<span><b>${m.lendo ? html`Lendo…` : html`Bipar`}</b><small>Bipa, fotografa, próximo</small></span>
    </button>
    ${linhaDoErro(m.erro, outraVez(m))}
    ${produtos(m, vista)}
    ${vista.pages > 1 && paginas(html`fp-pagina`, vista, m.carregando)}
  </div>`;

/**
 * A product done in this drive can still be among the page's items until the list is loaded again,
 * so the set keeps it from showing twice. Done products head page 1 and are left out of the other
 * pages.
 */
const produtos = ({ feitas, carregando }: Mutirao, { items, page }: PaginaSemFoto) => {
  const prontos = new Set(feitas.map(f => f.productId));
  const linhas = [
    ...(page === 1
      ? feitas.map(f => linha(f.productId, f.descricao, identificacaoDoProduto({ ...f, unidade: '' }), f))
      : []),
    ...items
      .filter(l => !prontos.has(l.productId))
      .map(l => linha(l.productId, l.description, identificacaoDoProduto({ codigo: l.barcode, sku: l.sku }))),
  ];
  if (!linhas.length) return listaVazia('camera', html`Todos os produtos têm foto.`);
  return html`<ul class="cartao registros"${carregando && html` aria-busy="true"`}>${linhas}</ul>`;
};

/** "Feita" or "Sem foto" stands under the picture: beside a long name there is no room for it. */
const linha = (id: string, descricao: string, identificacao: Marcacao, feita?: { miniatura: string }) => html`
  <li><button type="button" class="linha abre" data-acao="fp-item:${esc(id)}" data-na-hora>
    <span class="situacao${feita && html` feita`}">${feita ? fotoSegura(feita.miniatura, html``) : svg('camera')}<small>${feita ? html`Feita` : html`Sem foto`}</small></span>
    <span class="meio"><b>${esc(descricao)}</b><small>${identificacao}</small></span>
  </button></li>`;
