import type { FolhaDoPreco } from '../precos/estado';
import type { CamposDaContagem } from './campos';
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
      /** As last filled in, typed or stepped; null until then. */
      campos: CamposDaContagem | null;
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
  lido: Lido | null;
  /** Newest first. */
  lista: LinhaDaContagem[];
  /** Count lines that the store accepted since this screen opened. */
  leituras: number;
  podeCadastrar: boolean;
  podeProcurar: boolean;
}

export interface BuscaDaColeta {
  termo: string;
  /** Null until answered. */
  itens: ProdutoDaBusca[] | null;
  carregando: boolean;
  erro: string | null;
}

export type TelaDoEstoque =
  { t: 'setores'; lista: Setor[] | null } | { t: 'contagem'; c: EstadoDaContagem } | { t: 'etiquetas' };
export type FolhaDoEstoque = { t: 'scanner' } | FolhaDoPreco | { t: 'busca-coleta'; b: BuscaDaColeta };
