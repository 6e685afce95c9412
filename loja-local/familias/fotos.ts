/*
 * Reads, stores and removes one photo per product, kept in the catalogue's `fotos` under the
 * product object itself, and lists the products that lack one. The list and both POST routes go
 * through the same permission check, while reading a photo does not. An upload has to pass the
 * size and leading-byte checks before it replaces what was stored.
 */
import type { FotoDoProduto } from '../dados/fotos.ts';
import { type Produto, saldo } from '../dados/produtos.ts';
import type { Loja } from '../loja.ts';
import { cortarPagina } from '../paginas.ts';
import { type Atender, type Chamada, comFuncao, Recusa, type Rotas, texto } from '../rotas.ts';

const POR_PAGINA = 30;
/**
 * Counts base64 characters, not bytes: 180,000 characters carry about 135,000 bytes of image.
 */
const MAIOR_FOTO = 180_000;

/** How a file of each kind begins. */
const COMECOS: Readonly<Record<string, RegExp>> = {
  'image/jpeg': /^\xff\xd8\xff/,
  'image/png': /^\x89PNG\r\n/,
  'image/webp': /^RIFF.{4}WEBP/s,
};

const lerFoto = ({ corpo }: Chamada): FotoDoProduto => {
  const imageBase64 = texto(corpo, 'imageBase64');
  const contentType = texto(corpo, 'contentType');
  if (imageBase64.length > MAIOR_FOTO) throw new Recusa(413, 'PHOTO_TOO_LARGE');
  // 24 base64 characters decode to 18 bytes, enough for the longest pattern, WEBP, which needs 12.
  // Latin1 turns each byte into one character, so the patterns can test for bytes such as 0xff.
  const comeco = Buffer.from(imageBase64.slice(0, 24), 'base64').toString('latin1');
  // A type without a pattern, such as image/gif, is refused with the same 422 as a file that
  // begins wrongly.
  if (!COMECOS[contentType]?.test(comeco)) throw new Recusa(422, 'PHOTO_INVALID');
  return { contentType, imageBase64 };
};

/** Only for people who may change products without a manager, because a photo cannot be sent for approval. */
const soQuemAltera = (atender: Atender) =>
  comFuncao('produto.alterar', (chamada, ...ids) => {
    const { altera, comAprovacao } = chamada.pessoa;
    if (!altera || comAprovacao) throw new Recusa(403, altera ? 'APPROVAL_REQUIRED' : 'PERMISSION_DENIED');
    return atender(chamada, ...ids);
  });

/** The products' photos, and the list of products that have none yet. */
export const criarFotos = ({ catalogo }: Loja) => {
  const { produtos, fotos } = catalogo;
  const fotoDe = (p: Produto) => {
    const foto = fotos.get(p);
    if (!foto) throw new Recusa(404, 'PHOTO_NOT_FOUND');
    return foto;
  };
  const ficha = (p: Produto) => {
    // An empty object says that there is a photo without sending its data; null says that there is
    // none.
    return { productId: p.productId, sku: p.sku, description: p.descricao, photo: fotos.has(p) ? {} : null };
  };

  const semFoto = ({ busca }: Chamada) => {
    // Products in stock come first, then the order is by description. If a has stock and b has
    // none, the difference is 0 - 1 = -1, which puts a ahead.
    const faltam = produtos
      .filter(p => !fotos.has(p))
      .toSorted((a, b) => Number(saldo(b) > 0) - Number(saldo(a) > 0) || a.descricao.localeCompare(b.descricao));
    // The page cut affects `items`, but the counts below cover the whole catalogue: 100 products
    // with 70 missing give withPhoto 30 on every page.
    const { items, page, pages } = cortarPagina(faltam, busca, POR_PAGINA);
    return {
      items: items.map(p => ({
        productId: p.productId,
        sku: p.sku,
        description: p.descricao,
        unit: p.unidade.toLowerCase(),
        barcode: p.codigo,
        inStock: saldo(p) > 0,
      })),
      page,
      pages,
      total: produtos.length,
      withPhoto: produtos.length - faltam.length,
      missing: faltam.length,
    };
  };

  const rotas: Rotas = {
    'GET /v1/app/catalog/photos/missing': soQuemAltera(semFoto),
    'GET /v1/catalog/registry/products/:id/photo': (_, id) => {
      const produto = catalogo.doId(id);
      return { productId: id, ...fotoDe(produto) };
    },
    'POST /v1/catalog/registry/products/:id/photo': soQuemAltera((chamada, id) => {
      const produto = catalogo.doId(id);
      // `lerFoto` runs before `set`, so a refused upload leaves the earlier photo in place.
      fotos.set(produto, lerFoto(chamada));
      return ficha(produto);
    }),
    'POST /v1/catalog/registry/products/:id/photo/remove': soQuemAltera((_, id) => {
      const produto = catalogo.doId(id);
      // Called just for its 404: removing a photo that isn't there is an error, not a silent
      // success.
      fotoDe(produto);
      fotos.delete(produto);
      return ficha(produto);
    }),
  };
  return { rotas };
};
