/*
 * Answers the photo port from memory for the demonstration, without a server. The photos sit in
 * the `fotos` map of the stock data passed in, keyed by product id, so every method works on the
 * same map. A refusal carries its code and the phrase for it.
 */
import type { DadosDaDemo } from '../../demonstracao/dados';
import { cortarPagina } from '../../demonstracao/paginas';
import { compararNomes } from '../../kit/comparar-nomes';
import type { Recusa } from '../../porta/resultado';
import type { PortaDasFotos } from './contrato';
import { FRASES_FOTO_PRODUTO } from './frases';

const POR_PAGINA = 30;

const recusar = (codigo: 'PRODUCT_NOT_FOUND' | 'PHOTO_NOT_FOUND'): Recusa => {
  return { ok: false, codigo, motivo: FRASES_FOTO_PRODUTO[codigo] };
};

export const criarFotosDemonstracao = ({ estoque }: Pick<DadosDaDemo, 'estoque'>): PortaDasFotos => {
  const { fotos, doProduto, procurar } = estoque;
  // A missing photo has two causes: a product without a single stock row is unknown, and one with
  // rows merely has no photo.
  const semEla = (productId: string) => recusar(doProduto(productId).length ? 'PHOTO_NOT_FOUND' : 'PRODUCT_NOT_FOUND');
  return {
    ler: async productId => {
      const foto = fotos.get(productId);
      return foto ? { ok: true, data: foto } : semEla(productId);
    },
    gravar: async (productId, foto) => {
      // This check comes before the write, so that no photo is kept under an id that the stock
      // does not know.
      if (!doProduto(productId).length) return recusar('PRODUCT_NOT_FOUND');
      fotos.set(productId, foto);
      return { ok: true, data: null };
    },
    tirar: async productId => (fotos.delete(productId) ? { ok: true, data: null } : semEla(productId)),
    // The three counts come from one search, so `withPhoto` and `missing` add up to `total`: 50
    // products with 12 missing give 38.
    semFoto: async pedida => {
      const todos = procurar(() => true);
      const faltam = todos
        .filter(p => !fotos.has(p.productId))
        .toSorted((a, b) => compararNomes(a.descricao, b.descricao));
      const { items, page, pages } = cortarPagina(faltam, pedida, POR_PAGINA);
      return {
        ok: true,
        data: {
          items: items.map(p => ({
            productId: p.productId,
            sku: p.sku,
            description: p.descricao,
            unit: p.unidade,
            barcode: p.codigo,
          })),
          page,
          pages,
          total: todos.length,
          withPhoto: todos.length - faltam.length,
          missing: faltam.length,
        },
      };
    },
  };
};
