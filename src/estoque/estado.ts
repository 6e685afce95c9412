import type { FolhaDoPreco } from '../precos/estado';
import type { TextosDosCampos } from './campos';
import type { EtiquetaConfirmada, ProdutoDaBusca, ProdutoLido, Setor } from './contrato';

export type { Setor } from './contrato';

export type ModoDaContagem = 'CONTAGEM' | 'PRECOS';

/** What this count holds of the product read. */
export type LinhaDoProduto =
  | { fase: 'contando' }
  /** The store refused the reading itself: there is nothing to correct. */
  | { fase: 'recusada' }
  | {
      fase: 'contada';
      /** The store's total; null while the store has not answered for this product yet. */
      contado: number | null;
      /** As they stand on screen; empty while the total is unknown. */
      campos: TextosDosCampos;
      /** Tells that a whole package was read. */
      avisoBipe: string | null;
    };

export interface Lido {
  codigo: string;
  daCamera: boolean;
  /** Null when no product has the code. */
  produto: ProdutoLido | null;
  /** Null in the price check. */
  linha: LinhaDoProduto | null;
  etiqueta: EtiquetaConfirmada | 'enviando' | null;
}

/** A code waiting to be read. */
export interface CodigoNaFila {
  codigo: string;
  /** Entered by someone who saw how the reading before it ended: the same code may be its repetition. */
  deNovo: boolean;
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
  fila: CodigoNaFila[];
  /** The last reading's code, when nothing was counted for it. */
  falhada: string | null;
  /** Earlier ones like it: each stays in sight until it is read again. */
  perdidos: string[];
  lido: Lido | null;
  /** Newest first. */
  lista: LinhaDaContagem[];
  /** Count lines that the store accepted since this screen opened. */
  leituras: number;
  podeProcurar: boolean;
}

export interface BuscaDaColeta {
  termo: string;
  /** Null until answered. */
  itens: ProdutoDaBusca[] | null;
  carregando: boolean;
  erro: string | null;
}

export interface EscolhaDoSetor {
  t: 'setores';
  /** Null until answered. */
  lista: Setor[] | null;
  /** The id of the sector that is being opened. */
  abrindo: string | null;
}

export type TelaDoEstoque = EscolhaDoSetor | { t: 'contagem'; c: EstadoDaContagem } | { t: 'etiquetas' };
export type FolhaDoEstoque = { t: 'scanner' } | FolhaDoPreco | { t: 'busca-coleta'; b: BuscaDaColeta };
