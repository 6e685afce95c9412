import type { EtiquetaConfirmada } from '../../porta/etiquetas';
import type { TextosDosCampos } from './campos';
import type { ProdutoDaBusca, ProdutoLido, Setor } from './contrato';
import type { FolhaDoPreco } from './preco-estado';

export type ModoDaContagem = 'CONTAGEM' | 'PRECOS';

/** What this count holds of the product read. */
export interface LinhaDoProduto {
  /** The store's total; null while the answer that tells it is missing. */
  contado: number | null;
  /** As they stand on screen; empty while the total is unknown. */
  campos: TextosDosCampos;
  /** Tells that a whole package was read. */
  avisoBipe: string | null;
}

export interface Lido extends Leitura {
  produto: ProdutoLido;
  /** Null in the price check, and where the count does not hold the reading: there is nothing to correct. */
  linha: LinhaDoProduto | null;
  etiqueta: EtiquetaConfirmada | 'enviando' | null;
}
export interface NaoEncontrado {
  codigo: string;
  produto: null;
}

/** Base units on their way into the count: a reading's own, or a correction of what was read. */
export interface Soma {
  lido: Lido;
  delta: number;
  daLeitura: boolean;
}

/** One piece, as the camera, a collector or a person read it. */
export interface Leitura {
  codigo: string;
  daCamera: boolean;
}

/** What a count still owes. It outlives the screen, which may be left in the middle of anything. */
export interface Pendencias {
  /** Where the device keeps them; null where nothing may be stored. */
  readonly chave: string | null;
  /** Its answer has not come: the store may have counted it or not. */
  soma: Soma | null;
  /** Pieces that were read and are not in the count. */
  faltam: Leitura[];
  /** The store was asked to close the count and did not answer. */
  talvezEncerrada?: boolean;
}

export interface LinhaDaContagem {
  productId: string;
  descricao: string;
  qtd: number;
  unidade: string;
}

export interface EstadoDaContagem {
  setor: Setor;
  modo: ModoDaContagem;
  ocupada: 'lendo' | 'enviando' | null;
  /** The one being read and those behind it: a collector does not wait for answers. */
  fila: Leitura[];
  pendencias: Pendencias;
  lido: Lido | NaoEncontrado | null;
  /** Newest first. */
  lista: LinhaDaContagem[];
  /** Count lines that the store accepted since this screen opened. */
  leituras: number;
  podeProcurar: boolean;
}

/** The last reading, if it found a product. */
export const produtoNaTela = (c: EstadoDaContagem | null): Lido | null => (c?.lido?.produto ? c.lido : null);

/** Readings that came to nothing, or were left behind; each is owed until it is read again. */
export const naoContadas = ({ pendencias, fila }: EstadoDaContagem): Leitura[] =>
  pendencias.faltam.filter(l => !fila.includes(l));

/** The search for a product by its name. */
export type BuscaDaColeta = { termo: string } & (
  | { fase: 'digitar' | 'buscando' }
  | { fase: 'pronta'; itens: readonly ProdutoDaBusca[] }
  | { fase: 'falhou'; motivo: string }
);
export interface FolhaDaBusca {
  t: 'busca-coleta';
  b: BuscaDaColeta;
}

export interface EscolhaDoSetor {
  t: 'setores';
  /** Null until answered. */
  lista: Setor[] | null;
  /** The id of the sector that is being opened. */
  abrindo: string | null;
}

export type TelaDaContagem = EscolhaDoSetor | { t: 'contagem'; c: EstadoDaContagem };
export type FolhaDoEstoque = { t: 'scanner' } | FolhaDoPreco | FolhaDaBusca;
