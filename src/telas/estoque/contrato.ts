import type { EtiquetaConfirmada, PortaDasEtiquetas } from '../../porta/etiquetas';
import type { ResultadoDaPorta } from '../../porta/resultado';

export interface Setor {
  id: string;
  nome: string;
  /** One line written by the store: who counts and how far. */
  detalhe: string;
  situacao: 'LIVRE' | 'CONTANDO' | 'ENCERRADO' | 'RECONTAGEM';
  /** The store's id of this count, once it has begun. */
  countId?: string;
}

export interface Embalagem {
  nome: string;
  unidade: string;
  /** Base units in one package, decimal text. */
  fator: string;
}

/** A product as one of its codes finds it. */
export interface ProdutoLido {
  productId: string;
  codigo: string;
  descricao: string;
  unidade: string;
  /** What the till charges now. */
  preco: string | null;
  /** Above `preco` while the till waits for the new shelf label; absent when both are the same. */
  catalogPrice?: string | null;
  semPreco?: boolean;
  podeAlterarPreco: boolean;
  /** The package the read code belongs to, and the base units that one reading of it adds. */
  apresentacao?: string | null;
  quantidadePorLeitura?: string | null;
  embalagens?: Embalagem[];
}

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
  /** The price the person was shown. */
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
  /** Adds base units to the product's line, and answers the line's new total. */
  contar(countId: string, productId: string, delta: number): Promise<number>;
  buscarProdutos?(termo: string): Promise<ProdutoDaBusca[]>;
  alterarPreco(productId: string, preco: string, como: ComoAlterarPreco): Promise<ResultadoDaPorta<PrecoAlterado>>;
  readonly etiquetas: PortaDasEtiquetas;
  /** Confirms the new label of the product that this code finds. */
  confirmarEtiqueta?(codigo: string): Promise<ResultadoDaPorta<EtiquetaConfirmada>>;
  readonly precificar?: {
    /** Waits for a manager, up to ten minutes; without an id the change was not approved. */
    pedirAprovacao?(motivo: string): Promise<ResultadoDaPorta<{ approvalId: string | null }>>;
  };
}
