import type { EtiquetaPendente, EtiquetasPendentes } from '../../porta/etiquetas';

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

/** The sheet that confirms by hand that these labels are on the shelf. */
export interface FolhaDasEtiquetas {
  itens: readonly EtiquetaPendente[];
  erro: string | null;
}
