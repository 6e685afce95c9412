import type { BuscaDeProduto } from '../../kit/busca-de-produto';
import type { Leitura } from '../../porta/consulta';
import type { EtiquetaConfirmada } from '../../porta/etiquetas';
import type { TextosDosCampos } from './campos';
import type { ProdutoDaBusca, ProdutoLido, Setor } from './contrato';
import type { Devidas, Linha } from './devidas';
import type { FolhaDoPreco } from './preco-estado';

export type ModoDaContagem = 'CONTAGEM' | 'PRECOS';

/** What this count holds of the product read. */
export interface LinhaDoProduto {
  /** The store's total; null while the answer that tells it is missing. */
  contado: number | null;
  /** As they stand on screen; empty while the total is unknown. */
  campos: TextosDosCampos;
  /** Another total than the store's, which the person has made of them. */
  digitada: Linha | null;
  /** Tells that a whole package was read. */
  avisoBipe: string | null;
}

export interface Lido {
  codigo: string;
  em: number;
  daCamera: boolean;
  produto: ProdutoLido;
  /** Null in the price check, and where the count does not hold the reading: there is nothing to correct. */
  linha: LinhaDoProduto | null;
  etiqueta: EtiquetaConfirmada | 'enviando' | null;
}
export interface NaoEncontrado {
  codigo: string;
  produto: null;
}

/** The lines that wait for the person, as they are told. */
export interface NaLista {
  naoContados: readonly string[];
  /** Without an answer for so long that only the product's total tells. */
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
  /** For as long as this screen is open, so that each code is read for what the person had chosen by then. */
  readonly modo: ModoDaContagem;
  ocupada: 'lendo' | 'enviando' | null;
  /** Done once it is not. */
  emCurso: Promise<void>;
  /** What the count screens before this one are still saving: until then this one sends nothing. */
  depoisDe: Promise<unknown>;
  /** The one being read and those behind it: a collector does not wait for answers. */
  fila: Linha[];
  /** When a collector, or whoever types, last gave a code. */
  codigoEm: number;
  devidas: Devidas;
  lido: Lido | NaoEncontrado | null;
  /** Its place among all that was read and typed. */
  lidaEm: number;
  /** What the store has accepted since the sector was opened, also while prices were checked in between. */
  readonly contadas: {
    linhas: number;
    /** Newest first. */
    produtos: LinhaDaContagem[];
  };
  podeProcurar: boolean;
}

/** The last reading, if it found a product. */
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
