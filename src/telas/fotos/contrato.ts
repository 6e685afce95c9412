import * as v from 'valibot';
import { lista, texto, textoOuNada } from '../../porta/esquemas';
import type { FotoDoProduto } from '../../porta/produto';
import type { ResultadoDaPorta } from '../../porta/resultado';

const linha = v.object({
  productId: v.string(),
  sku: texto,
  description: v.string(),
  unit: texto,
  barcode: textoOuNada,
});
export type LinhaSemFoto = v.InferOutput<typeof linha>;

export const paginaSemFoto = v.object({
  /** A page of the products without a photo. Those in stock come first. */
  items: lista(linha),
  page: v.number(),
  pages: v.number(),
  /** How many active products the store has, with or without a photo. */
  total: v.number(),
  withPhoto: v.number(),
  missing: v.number(),
});
export type PaginaSemFoto = v.InferOutput<typeof paginaSemFoto>;

/** A photo that is saved twice only replaces itself, so none of these writes needs a receipt. */
export interface PortaDasFotos {
  ler(productId: string): Promise<ResultadoDaPorta<FotoDoProduto>>;
  gravar(productId: string, foto: FotoDoProduto): Promise<ResultadoDaPorta<unknown>>;
  tirar(productId: string): Promise<ResultadoDaPorta<unknown>>;
  semFoto(page: number): Promise<ResultadoDaPorta<PaginaSemFoto>>;
}
