/**
 * The request screen and the two decision sheets, told apart by t.
 */
export interface TelaDeAprovar {
  t: 'pedido';
  id: string;
}

export type FolhaDeAprovar =
  | { t: 'confirmar'; id: string; lendo: boolean; erro: string | null }
  | { t: 'recusar'; id: string; enviando: boolean; erro: string | null };
