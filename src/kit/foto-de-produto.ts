import type { FotoDoProduto, ProdutoDaFoto } from '../porta/produto';
import { esc, html, type Marcacao } from './marcacao';

export const AJUDA_FOTO =
  'Ex.: produto de frente, sozinho, em cima de um papel branco. O sistema tira o fundo e deixa quadrada.';

/** A product's barcode, SKU and unit. None of them is broken over two lines. */
export const identificacaoDoProduto = ({ codigo, sku, unidade }: Partial<ProdutoDaFoto>): Marcacao => {
  const partes = [codigo?.trim(), sku?.trim() && `SKU ${sku.trim()}`, unidade?.trim().toUpperCase()].filter(Boolean);
  return html`${partes.map((p = '', i) => html`${i > 0 && html` · `}<span class="inteiro">${esc(p)}</span>`)}`;
};

export const enderecoDaFoto = ({ contentType, imageBase64 }: FotoDoProduto): string =>
  `data:${contentType};base64,${imageBase64}`;

/** A picture that is itself in the text, never an address from which one would be fetched. */
const FOTO = /^data:image\/(jpeg|png|webp);base64,[A-Za-z0-9+/]+={0,2}$/;

/** The picture, ready for the page; null for a text that is no picture. */
export const fotoSegura = (url: string | null, alternativa: Marcacao): Marcacao | null =>
  url !== null && FOTO.test(url) ? html`<img src="${esc(url)}" alt="${alternativa}" decoding="async">` : null;
