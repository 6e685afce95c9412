import type { Leitura } from '../../porta/consulta';
import type { Orcamento } from '../../porta/orcamento';
import type { ItemParaVender, NovoOrcamento, ValidadeDoOrcamento } from './contrato';

export interface LinhaDoOrcamento {
  item: ItemParaVender;
  /** Decimal text, always above 0: "2", "1.25". */
  quantidade: string;
}

/** One line for each presentation, by its id, in the order in which they came in. */
export type Carrinho = Map<string, LinhaDoOrcamento>;

export interface OrcamentoEnviado extends Pick<NovoOrcamento, 'itens'> {
  /** By this phone's clock. */
  em: number;
  /** Null when the page that has sent it is gone: what names the customer went with it. */
  resto: Omit<NovoOrcamento, 'itens'> | null;
}

/** The quote that is being made. It outlives its screens, until the store has saved it. */
export interface RascunhoDoOrcamento {
  /** The search as typed. */
  busca: string;
  buscando: boolean;
  /**
   * The last answer, and what it was asked for; null before the first. `trocada`: it took the place of another
   * because the typing had paused, and somebody may have been reaching for a product there.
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
  /** What was sent last. The store may have it, although no answer came. */
  enviado: OrcamentoEnviado | null;
  /** Ids of the quotes saved before it: none of them is this one, however alike. */
  anteriores: string[];
}

export const FILTROS = ['VALIDOS', 'VENCIDOS', 'FINALIZADOS', 'CANCELADOS'] as const;
export type FiltroDosOrcamentos = (typeof FILTROS)[number];

export interface TelaDoSalvo {
  t: 'orc-salvo';
  q: Orcamento;
  /** Saved just now. */
  novo: boolean;
  /** What is shared: a phone lets a page share only right after the tap, so it must be there before. */
  pdf: Uint8Array<ArrayBuffer> | 'fazendo' | 'falhou';
  /** From the tap until the phone's share sheet has closed. Some phones never tell: the next card knows nothing of it. */
  compartilhando: boolean;
  /** The list that it was chosen from. */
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
