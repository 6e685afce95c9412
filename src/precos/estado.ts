import type { EtiquetaPendente, EtiquetasPendentes } from '../estoque/contrato';
import type { Lido } from '../estoque/estado';

/** The sheet that changes the price of the product read. */
export interface FolhaDoPreco {
  t: 'preco';
  /** What the sheet was opened for: a collector may be reading the next product behind it. */
  alvo: Lido;
  /** `gravando` alone cannot be left: the store is changing the price. */
  fase: 'digitar' | 'conferir' | 'aguardando' | 'gravando';
  /** As typed; kept across the steps. */
  valor: string;
  erro: string | null;
  /** A manager has to approve: the person's rule says so, or the store did. */
  comAprovacao: boolean;
}

export interface TelaDasEtiquetas {
  t: 'etiquetas';
}

export interface EstadoDasEtiquetas {
  /** The last list that came, kept through later failures. */
  lista: EtiquetasPendentes | null;
  erro: string | null;
  carregando: boolean;
  enviando: boolean;
  folha: FolhaDasEtiquetas | null;
}

/** Confirms by hand that these labels are on the shelf. */
export interface FolhaDasEtiquetas {
  itens: readonly EtiquetaPendente[];
  erro: string | null;
}
