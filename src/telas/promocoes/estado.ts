import type { Dia } from '../../kit/dia';
import type { Leitura } from '../../porta/consulta';
import type {
  DetalheDaPromocao,
  EsgotouNaTv,
  EstadoDoAnuncio,
  MeioDeAnuncio,
  OndeVale,
  PreviaDaPromocao,
  ProdutoDaPromocao,
  PromocaoDaLoja,
  TipoDeRegra,
} from './contrato';

export type TelaDasPromocoes = TelaDoCriarPromocao | TelaDasPromocoesDaLoja | TelaDoEsgotou;

/** A list of products that grows with each code that is read. */
export interface ListaLida {
  /** The codes that were read and added no product: whether the store is still being asked, and what is wrong. */
  faltam: ReadonlyMap<string, { lendo: boolean; motivo: string | null }>;
}

// ---- a new promotion ----

/** The new promotion itself is kept by the controller, so a person who leaves this screen goes on with it later. */
export interface TelaDoCriarPromocao {
  t: 'promocoes';
}

export type BuscaDePromocao = { termo: string } & (
  | { fase: 'livre' | 'lendo' | 'buscando' }
  | { fase: 'pronta'; itens: readonly ProdutoDaPromocao[] }
  | { fase: 'falhou'; motivo: string }
);

export interface FolhaDeAprovacao {
  estado: 'PEDINDO' | 'RECUSADO';
  erro: string | null;
}

/** The promotion as the store has saved it. */
export interface PromocaoSalva {
  promocao: PromocaoDaLoja;
  itens: readonly { description: string; from: string | null; to: string | null }[];
  /** An earlier try was saved, whose answer got lost: what the person has changed since then is not in it. */
  deAntes?: boolean;
}

/** A save that has no answer yet. By name, days and products it can be found among the store's promotions. */
export interface PromocaoEnviada {
  name: string;
  startsOn: Dia;
  endsOn: Dia;
  produtos: readonly string[];
  /** The form as it was sent, to tell whether the person has changed it since. */
  forma: string;
}

export interface EstadoDoCriarPromocao extends ListaLida {
  tela: 'produtos' | 'desconto' | 'validade' | 'salva';
  busca: BuscaDePromocao;
  /** The person has tapped "Desconto", and goes on once the store has answered for every code that was read. */
  seguindo: boolean;
  /** The promotion's products, in the order in which they were chosen. */
  escolhidos: readonly ProdutoDaPromocao[];
  regra: TipoDeRegra;
  /** The value of the general discount, as typed. */
  valor: string;
  /** Prices that were typed for one product alone, by product. */
  porItem: ReadonlyMap<string, string>;
  /** The product whose row is open, when there are several. */
  aberto: string | null;
  /**
   * The store's figures, and the form that they were calculated for: they show only while the form is still the same.
   */
  previa: { readonly assinatura: string; readonly dados: PreviaDaPromocao } | null;
  calculando: boolean;
  /** The person has ticked that they know of the products below cost. */
  ciencia: boolean;
  nome: string;
  /** The first and the last day, as the date fields hold them. */
  de: string;
  ate: string;
  onde: OndeVale;
  enviando: boolean;
  /** What went wrong on the current step. */
  erro: string | null;
  /** A save without an answer: the store may have done it. */
  duvida: PromocaoEnviada | null;
  salva: PromocaoSalva | null;
  folha: FolhaDeAprovacao | null;
  /** The box "Tenho estes produtos na loja". */
  tenho: boolean;
  /**
   * What came of that box after the save: a reminder to mark what runs out, or why the store did not take the choice.
   */
  tv: { lembrete: true } | { falhou: string } | null;
}

// ---- the store's promotions ----

export interface EscolhaDoMotivo {
  kind: string | null;
  nota: string;
  /** Whether the old labels are off the shelf already; null until the person has answered. */
  retirada: 'SIM' | 'NAO' | null;
  perguntaEtiqueta: boolean;
}

export interface RascunhoDaEdicao extends ListaLida {
  /**
   * As typed; null for what the person has not touched: that stays as the store has it, also when somebody changes it.
   */
  nome: string | null;
  de: string | null;
  ate: string | null;
  /** The new prices as typed, by product. */
  por: ReadonlyMap<string, string>;
  tirar: ReadonlySet<string>;
  incluir: readonly ProdutoDaPromocao[];
  codigo: string;
  /** The store has refused a price below cost: the form now shows a box to confirm it. */
  pedeCiencia: boolean;
  ciencia: boolean;
  /** What the person answers when the store asks why an announced promotion changes; null while it does not ask. */
  motivo: EscolhaDoMotivo | null;
}

export interface AnunciosAConferir {
  promotionId: string;
  correctionId: string;
  meios: readonly MeioDeAnuncio[];
  estado: ReadonlyMap<MeioDeAnuncio, EstadoDoAnuncio>;
}

/**
 * The step on the screen. Each opening makes a new record: a late answer counts only while its record is still there.
 */
export type PassoDaLoja = PassoDaLista | PassoDoDetalhe | PassoDaEdicao | PassoFeito;
export interface PassoDaLista {
  t: 'lista';
}
export interface PassoDoDetalhe {
  t: 'detalhe';
  promotionId: string;
  detalhe: Leitura<DetalheDaPromocao>;
  /** The reason for the removal that the person is preparing; null while its sheet is closed. */
  excluir: EscolhaDoMotivo | null;
}
export interface PassoDaEdicao {
  t: 'editar';
  detalhe: DetalheDaPromocao;
  rascunho: RascunhoDaEdicao;
}
export interface PassoFeito {
  t: 'feita';
  frase: string;
  anuncios: AnunciosAConferir | null;
}

export interface TelaDasPromocoesDaLoja {
  t: 'promocoes-loja';
  volta: TelaDoCriarPromocao;
  lista: Leitura<readonly PromocaoDaLoja[]>;
  passo: PassoDaLoja;
  /** What went wrong on the screen or sheet in front. */
  erro: string | null;
  aprovacao: FolhaDeAprovacao | null;
}

// ---- offers that ran out ----

export interface TelaDoEsgotou {
  t: 'esgotou';
  volta: TelaDoCriarPromocao;
  lista: Leitura<EsgotouNaTv>;
  /** The store is being asked, also while its earlier answer is still shown. */
  lendo: boolean;
  aviso: string | null;
  erro: string | null;
}
