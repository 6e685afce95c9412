import * as v from 'valibot';
import { lista, seVier, sim, textoOuNada } from './esquemas';
import type { Nuvem } from './nuvem';

const embalagem = v.object({
  nome: v.string(),
  unidade: v.string(),
  /** Base units in one package, decimal text. */
  fator: v.string(),
});
export type Embalagem = v.InferOutput<typeof embalagem>;

const produtoLido = v.object({
  productId: v.string(),
  codigo: v.string(),
  descricao: v.string(),
  unidade: v.string(),
  /** The price that the register charges now. */
  preco: textoOuNada,
  /** The new price, above `preco` while the register waits for its shelf label. Absent when both are the same. */
  catalogPrice: seVier(textoOuNada),
  semPreco: seVier(v.boolean()),
  podeAlterarPreco: sim,
  /** The package the read code belongs to, and the base units that one reading of it adds. */
  apresentacao: seVier(textoOuNada),
  quantidadePorLeitura: v.nullish(v.string()),
  embalagens: seVier(lista(embalagem)),
});
/** A product as one of its codes finds it, and as the store answers its registration. */
export type ProdutoLido = v.InferOutput<typeof produtoLido>;

/** Reads such a product. Its price may be changed where both the store and the person's right to price allow it. */
export const produtoLidoPor = ({ pessoaLida }: Pick<Nuvem, 'pessoaLida'>) =>
  v.pipe(
    produtoLido,
    v.transform((produto): ProdutoLido => {
      const { precificar, scanner } = pessoaLida()?.pessoa ?? {};
      const podePrecificar = precificar ? precificar.canPrice : scanner?.manage === true;
      return { ...produto, podeAlterarPreco: produto.podeAlterarPreco && podePrecificar };
    }),
  );
