import * as v from 'valibot';
import { lista, seVier, sim, texto, textoOuNada } from '../../porta/esquemas';
import type { EtiquetaConfirmada, PortaDasEtiquetas } from '../../porta/etiquetas';
import type { ResultadoDaPorta } from '../../porta/resultado';

export const setor = v.object({
  id: v.string(),
  nome: v.string(),
  /** One line written by the store: who counts and how far. */
  detalhe: texto,
  situacao: v.picklist(['LIVRE', 'CONTANDO', 'ENCERRADO', 'RECONTAGEM']),
  /** The store's id of this count, once it has begun. */
  countId: seVier(v.string()),
});
export type Setor = v.InferOutput<typeof setor>;

const embalagem = v.object({
  nome: v.string(),
  unidade: v.string(),
  /** Base units in one package, decimal text. */
  fator: v.string(),
});
export type Embalagem = v.InferOutput<typeof embalagem>;

/** A product as one of its codes finds it. */
export const produtoLido = v.object({
  productId: v.string(),
  codigo: v.string(),
  descricao: v.string(),
  unidade: v.string(),
  /** What the till charges now. */
  preco: textoOuNada,
  /** Above `preco` while the till waits for the new shelf label; absent when both are the same. */
  catalogPrice: seVier(textoOuNada),
  semPreco: seVier(v.boolean()),
  podeAlterarPreco: sim,
  /** The package the read code belongs to, and the base units that one reading of it adds. */
  apresentacao: seVier(textoOuNada),
  quantidadePorLeitura: v.nullish(v.string()),
  embalagens: seVier(lista(embalagem)),
});
export type ProdutoLido = v.InferOutput<typeof produtoLido>;

/** What its new label says, though the till may not charge it yet. */
export const precoDeHoje = ({ semPreco, catalogPrice, preco }: ProdutoLido): string | null =>
  semPreco ? null : (catalogPrice ?? preco);

/** Active products only. */
export interface ProdutoDaBusca {
  productId: string;
  sku: string;
  descricao: string;
  unidade: string;
  preco: string | null;
  codigo: string | null;
}

export interface PrecoAlterado {
  antes: string | null;
  depois: string;
  /** What the till charges now. */
  priceNow?: string | null;
  /** The till keeps the old price until the new label is confirmed. */
  holding?: boolean;
  /** A label was sent to the store's printer. */
  printJob?: unknown;
}
export interface ComoAlterarPreco {
  /** What the store had as its price when the person read the product. */
  expectedPrice: string | null;
  printLabel: boolean;
  approvalId?: string;
}

/** Counting, checking prices and changing shelf labels. */
export interface PortaDoEstoque {
  /** False while the store has not switched the count and the price check on. */
  readonly coleta?: boolean;
  setores(): Promise<Setor[]>;
  iniciarSetor?(setor: Setor): Promise<Setor>;
  /** Hands the person's count in; the stock balance stays as it is. */
  encerrarSetor?(setor: Setor): Promise<void>;
  produto(codigo: string): Promise<ProdutoLido | null>;
  /**
   * Adds base units to the product's line, and answers the line's new total. Repeated under the same
   * `operationId` it is done once.
   */
  contar(countId: string, productId: string, delta: number, operationId: string): Promise<number>;
  buscarProdutos?(termo: string): Promise<ProdutoDaBusca[]>;
  /** `visto` names the reading that it rests on: after another one the same change is made again. */
  alterarPreco(
    productId: string,
    preco: string,
    como: ComoAlterarPreco,
    visto: string,
  ): Promise<ResultadoDaPorta<PrecoAlterado>>;
  readonly etiquetas: PortaDasEtiquetas;
  /** Confirms the new label of the product that this code finds. */
  confirmarEtiqueta?(codigo: string): Promise<ResultadoDaPorta<EtiquetaConfirmada>>;
  readonly precificar?: {
    /** Waits for a manager, up to ten minutes; without an id the change was not approved. */
    pedirAprovacao?(motivo: string): Promise<ResultadoDaPorta<{ approvalId: string | null }>>;
  };
}
