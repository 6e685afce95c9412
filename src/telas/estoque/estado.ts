import type { BuscaDeProduto } from '../../kit/busca-de-produto';
import type { Leitura } from '../../porta/consulta';
import type { EtiquetaConfirmada } from '../../porta/etiquetas';
import type { ProdutoLido } from '../../porta/produto-lido';
import type { TextosDosCampos } from './campos';
import type { ProdutoDaBusca, Setor } from './contrato';
import type { Devidas, Linha } from './devidas';
import type { FolhaDoPreco } from './preco-estado';

export type ModoDaContagem = 'CONTAGEM' | 'PRECOS';

/** What this count holds of the product read. */
export interface LinhaDoProduto {
  /** The store's total; null while the answer that tells it is missing. */
  contado: number | null;
  /** The texts in the count fields, as they stand on screen. Empty while the store's total is unknown. */
  campos: TextosDosCampos;
  /** The total that the person has typed into the fields and not saved yet, where it is not the store's. */
  digitada: Linha | null;
  /** Tells that a whole package was read. */
  avisoBipe: string | null;
}

export interface Lido {
  codigo: string;
  em: number;
  daCamera: boolean;
  produto: ProdutoLido;
  /**
   * What the count holds of this product. Null in the price check, until the store has answered, and where it refused
   * the piece: there is nothing to correct then.
   */
  linha: LinhaDoProduto | null;
  etiqueta: EtiquetaConfirmada | 'enviando' | null;
}
export interface NaoEncontrado {
  codigo: string;
  produto: null;
}

/** What the screen lists as not counted, in the words that it shows. */
export interface NaLista {
  naoContados: readonly string[];
  /**
   * Codes that were sent more than a day ago without an answer: the person has to read the product and check its total.
   */
  aConferir: readonly string[];
}

export interface LinhaDaContagem {
  productId: string;
  descricao: string;
  qtd: number;
  unidade: string;
}

export interface EstadoDaContagem {
  setor: Setor;
  /**
   * Whether the screen counts or checks prices. It never changes: the other mode is a new screen, so each code is read
   * for the mode in which it was given.
   */
  readonly modo: ModoDaContagem;
  ocupada: 'lendo' | 'enviando' | null;
  /** Resolves when this screen is no longer busy, with the last failure if something could not be done. */
  emCurso: Promise<unknown>;
  /** Resolves when the count screens before this one have saved what was typed there: this one waits for them. */
  depoisDe: Promise<unknown>;
  /** The code that is being read, and those behind it: a barcode reader does not wait for the store's answers. */
  fila: Linha[];
  /** When a code last came from a barcode reader or was typed. */
  codigoEm: number;
  devidas: Devidas;
  lido: Lido | NaoEncontrado | null;
  /** The place of `lido` among all that was read and typed, as in `Linha.em`. */
  lidaEm: number;
  /** What the store has accepted since the sector was opened, also while prices were checked in between. */
  readonly contadas: {
    linhas: number;
    /** The products of this count, the newest first. */
    produtos: LinhaDaContagem[];
  };
  podeProcurar: boolean;
}

/** What was read last, if it is a product. */
export const produtoNaTela = (c: EstadoDaContagem | null): Lido | null => (c?.lido?.produto ? c.lido : null);

export interface FolhaDaBusca {
  t: 'busca-coleta';
  b: BuscaDeProduto<ProdutoDaBusca>;
}

export interface EscolhaDoSetor {
  t: 'setores';
  lista: Leitura<Setor[]>;
  /** The id of the sector that is being opened. */
  abrindo: string | null;
}

export type TelaDaContagem = EscolhaDoSetor | { t: 'contagem'; c: EstadoDaContagem };
export type FolhaDoEstoque = { t: 'scanner' } | { t: 'terminar-contagem' } | FolhaDoPreco | FolhaDaBusca;
