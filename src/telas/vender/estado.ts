import type { Leitura } from '../../porta/consulta';
import type { Orcamento } from '../../porta/orcamento';
import type { ItemParaVender, NovoOrcamento, ValidadeDoOrcamento } from './contrato';

export interface LinhaDoOrcamento {
  item: ItemParaVender;
  /** How much of it is in the quote: decimal text, always above 0, as "2" or "1.25". */
  quantidade: string;
}

/** One line for each presentation, by its id, in the order in which they were added. */
export type Carrinho = Map<string, LinhaDoOrcamento>;

export interface OrcamentoEnviado extends Pick<NovoOrcamento, 'itens'> {
  /** When the quote was sent, by this phone's clock. */
  em: number;
  /** Customer and note. Null when an earlier page sent the quote: the phone never stores what names a customer. */
  resto: Omit<NovoOrcamento, 'itens'> | null;
}

/** The quote that is being made. It outlives its screens, until the store has saved it. */
export interface RascunhoDoOrcamento {
  /** The search as typed. */
  busca: string;
  buscando: boolean;
  /**
   * What the last search found, and for which words; null before the first. `trocada`: these products replaced others
   * by themselves, as the person stopped typing. They may have been about to tap one of the others.
   */
  resultado: { termo: string; itens: readonly ItemParaVender[]; trocada: boolean } | null;
  carrinho: Carrinho;
  validade: ValidadeDoOrcamento | 'nao-veio' | null;
  cliente: { nome: string; telefone: string };
  obs: string;
  erro: string | null;
  enviando: boolean;
  /** The camera is reading a code. */
  lendo: boolean;
  /** The quote as it was last sent. The store may have it, although no answer came. */
  enviado: OrcamentoEnviado | null;
  /** Ids of the quotes saved before. If this one gets no answer, none of them is taken for it, however alike. */
  anteriores: string[];
}

export const FILTROS = ['VALIDOS', 'VENCIDOS', 'FINALIZADOS', 'CANCELADOS'] as const;
export type FiltroDosOrcamentos = (typeof FILTROS)[number];

export interface TelaDoSalvo {
  t: 'orc-salvo';
  q: Orcamento;
  /** The quote was saved just now. */
  novo: boolean;
  /** The file to share. It is made before the tap: a phone lets a page share only right after one. */
  pdf: Uint8Array<ArrayBuffer> | 'fazendo' | 'falhou';
  /**
   * From the tap until the phone's share sheet has closed. Some phones never report that: so it belongs to this screen,
   * and the next quote can be shared all the same.
   */
  compartilhando: boolean;
  /** The list from which the quote was opened. */
  volta?: TelaDosMeus;
}
export interface TelaDosMeus {
  t: 'orc-meus';
  lista: Leitura<readonly Orcamento[]>;
  filtro: FiltroDosOrcamentos;
  /** The id of the quote that is being opened. */
  abrindo: string | null;
}
export type TelaDoVender = { t: 'orc-conferir' } | TelaDoSalvo | TelaDosMeus;

export interface FolhaDoCancelar {
  t: 'orc-cancelar';
  q: Orcamento;
  erro: string | null;
  enviando: boolean;
}
export type FolhaDoVender =
  | { t: 'vender-qtd'; presentationId: string; erro: string | null }
  | FolhaDoCancelar
  /** What the demo shows in the place of the phone's own share sheet. */
  | { t: 'orc-compartilhado'; q: Orcamento };
