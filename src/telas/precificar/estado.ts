import type { TelaDeDentro } from '../../casca/contrato';
import type { BuscaDeProduto } from '../../kit/busca-de-produto';
import type { NotaParaPrecificar, PrecosSalvos } from './contrato';

export interface TelaDoPrecificar {
  t: 'precificar';
  /** The list of purchases that the invoice was chosen from; absent when its key was read. */
  volta?: Extract<TelaDeDentro, { t: 'compras' }>;
}

/** The new price of one item, decimal text. Null keeps today's price, and those of its packages. */
export interface PrecoNovo {
  readonly price: string | null;
  /** The new prices of the packages by their `presentationId`, only those that change. */
  readonly presentations: Readonly<Record<string, string>>;
}
/** What this person has decided on an item and not saved yet, and what they saw when they decided. */
export interface DecisaoDoItem extends PrecoNovo {
  readonly productId: string;
  /** The prices that the person saw and is replacing: the unit's, then those of its packages. */
  readonly hoje: readonly (string | null)[];
  /** When the item was last reviewed, as an instant. */
  readonly revisto: string | null;
}
/** What was decided, by the item's number. Decisions of an earlier review are not among them: the store has those. */
export type Decisoes = ReadonlyMap<number, DecisaoDoItem>;

export type Filtro = 'TODOS' | 'ALERTA' | 'SEM_VINCULO' | 'PENDENTES';

/** The item's form as it stands on screen. */
export interface RascunhoDoItem {
  venda: string;
  markup: string;
  margem: string;
  /** The prices of the packages as typed, by `presentationId`. */
  apres: Readonly<Record<string, string>>;
  /** Packages with a price typed by hand: they no longer follow the unit's. */
  aMao: ReadonlySet<string>;
  /** What is wrong with a field, by its name. */
  erros: Readonly<Record<string, string>>;
}

export interface ProdutoAchado {
  productId: string;
  sku: string;
  descricao: string;
  preco: string | null;
}

type FolhaDoPrecificar = FolhaEscolher | FolhaDaQueda | FolhaDaAprovacao;
/** Finds the product that an item of the invoice is. */
export interface FolhaEscolher {
  t: 'escolher';
  b: BuscaDeProduto<ProdutoAchado>;
}
export interface FolhaDaQueda {
  t: 'confirmar-queda';
  decisao: PrecoNovo & { readonly price: string };
  antes: string | null;
  abaixoDoCusto: boolean;
}
export interface FolhaDaAprovacao {
  t: 'aprovacao';
  estado: 'PEDINDO' | 'RECUSADO';
  erro: string | null;
}

export interface EstadoDoPrecificar {
  tela: 'chave' | 'nota' | 'item' | 'fim' | 'resultado';
  chave: { valor: string; erro: string | null; fase: 'livre' | 'lendo' | 'buscando' };
  nota: NotaParaPrecificar | null;
  filtro: Filtro;
  /** The open item's place in the invoice. */
  idx: number;
  decisoes: Decisoes;
  rascunho: RascunhoDoItem;
  /** Items whose product is being linked. */
  ligando: ReadonlySet<number>;
  folha: FolhaDoPrecificar | null;
  valer: 'TROCA' | 'AGENDADO';
  /** The device's own date and time, as a field holds it: 2026-10-27T07:00. */
  agendado: string;
  enviando: boolean;
  /** What went wrong, as the item step or the summary shows it. */
  erro: string | null;
  resultado: PrecosSalvos | null;
  compartilhando: boolean;
}
