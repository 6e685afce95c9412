import * as v from 'valibot';
import { seVier, texto } from '../../porta/esquemas';
import type { EtiquetaConfirmada, PortaDasEtiquetas } from '../../porta/etiquetas';
import type { ProdutoLido } from '../../porta/produto-lido';
import type { ResultadoDaPorta } from '../../porta/resultado';

export const setor = v.object({
  id: v.string(),
  nome: v.string(),
  /** A sentence of the store's about the sector: who counts it, and how far they are. */
  detalhe: texto,
  situacao: v.picklist(['LIVRE', 'CONTANDO', 'ENCERRADO', 'RECONTAGEM']),
  /** The store's id of this count, once it has begun. */
  countId: seVier(v.string()),
});
export type Setor = v.InferOutput<typeof setor>;

/** The id by which the store knows the count of a sector. */
export const contagemDe = ({ id, countId = id }: Setor): string => countId;

/** The price on the product's newest label. The register may still charge the old one. */
export const precoDeHoje = ({ semPreco, catalogPrice, preco }: ProdutoLido): string | null =>
  semPreco ? null : (catalogPrice ?? preco);

/** A product that the search by name has found. Inactive ones are left out. */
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
  /** The price that the register charges now. */
  priceNow?: string | null;
  /** The register keeps the old price until the new label is confirmed. */
  holding?: boolean;
  /** A label was sent to the store's printer. */
  printJob?: unknown;
}
export interface ComoAlterarPreco {
  /** The product's price when the person read it. The store refuses the change if the price is another one by now. */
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
   * Adds base units to what the count holds of the product, and answers the new total. Sent again under the same
   * `operationId`, they are added only once.
   */
  contar(countId: string, productId: string, delta: number, operationId: string): Promise<number>;
  buscarProdutos?(termo: string): Promise<ProdutoDaBusca[]>;
  /**
   * `visto` names the reading of the product that the person saw. The same price sent again after the same reading is a
   * repeat; after a newer reading it is a new change.
   */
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
    /** Asks a manager and waits for the answer, up to ten minutes; without an id the change was not approved. */
    pedirAprovacao?(motivo: string): Promise<ResultadoDaPorta<{ approvalId: string | null }>>;
  };
}
