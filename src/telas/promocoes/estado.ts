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

/** A list that is filled by a reader. */
export interface ListaLida {
  /** Codes whose product is not in it: whether the store is being asked, and why not, once it has answered. */
  faltam: ReadonlyMap<string, { lendo: boolean; motivo: string | null }>;
}

// ---- a new promotion ----

/** What is made there outlives the screen: whoever comes back goes on with it. */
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

/** As the store has it, which after a lost answer may be an earlier try's. */
export interface PromocaoSalva {
  promocao: PromocaoDaLoja;
  itens: readonly { description: string; from: string | null; to: string | null }[];
  /** What the person has changed since is not in it. */
  deAntes?: boolean;
}

/** A save that got no answer, by what it can be known again from among the store's promotions. */
export interface PromocaoEnviada {
  name: string;
  startsOn: Dia;
  endsOn: Dia;
  produtos: readonly string[];
  /** The form as it was then. */
  forma: string;
}

export interface EstadoDoCriarPromocao extends ListaLida {
  tela: 'produtos' | 'desconto' | 'validade' | 'salva';
  busca: BuscaDePromocao;
  /** The person wants to go on to the prices. */
  seguindo: boolean;
  /** In the order chosen. */
  escolhidos: readonly ProdutoDaPromocao[];
  regra: TipoDeRegra;
  /** As typed. */
  valor: string;
  /** Prices of their own, as typed, by product. */
  porItem: ReadonlyMap<string, string>;
  /** The open row of several products. */
  aberto: string | null;
  /** The store's figures, and what they were asked for: they show only while that is on screen. */
  previa: { readonly assinatura: string; readonly dados: PreviaDaPromocao } | null;
  calculando: boolean;
  /** The person knows of what sells below cost. */
  ciencia: boolean;
  nome: string;
  /** As the date fields hold them. */
  de: string;
  ate: string;
  onde: OndeVale;
  enviando: boolean;
  /** Of the current step. */
  erro: string | null;
  /** Sent, and never answered: the store may have saved it. */
  duvida: PromocaoEnviada | null;
  salva: PromocaoSalva | null;
  folha: FolhaDeAprovacao | null;
  /** "Tenho estes produtos na loja". */
  tenho: boolean;
  /** What became of that box: a reminder, or why the store did not take it. */
  tv: { lembrete: true } | { falhou: string } | null;
}

// ---- the store's promotions ----

export interface EscolhaDoMotivo {
  kind: string | null;
  nota: string;
  /** The labels in question are off the shelf; null until answered, where it is asked. */
  retirada: 'SIM' | 'NAO' | null;
  perguntaEtiqueta: boolean;
}

export interface RascunhoDaEdicao extends ListaLida {
  /** As typed. What was not touched is null: it stays as the store has it, whoever else changes it. */
  nome: string | null;
  de: string | null;
  ate: string | null;
  /** New prices as typed, by product. */
  por: ReadonlyMap<string, string>;
  tirar: ReadonlySet<string>;
  incluir: readonly ProdutoDaPromocao[];
  codigo: string;
  /** The store wants to hear that the person knows of prices below cost. */
  pedeCiencia: boolean;
  ciencia: boolean;
  /** Open while the store asks why an announced promotion changes. */
  motivo: EscolhaDoMotivo | null;
}

export interface AnunciosAConferir {
  promotionId: string;
  correctionId: string;
  meios: readonly MeioDeAnuncio[];
  estado: ReadonlyMap<MeioDeAnuncio, EstadoDoAnuncio>;
}

/** What is in front. Each opening is a record of its own, by which a late answer tells whether it still counts. */
export type PassoDaLoja = PassoDaLista | PassoDoDetalhe | PassoDaEdicao | PassoFeito;
export interface PassoDaLista {
  t: 'lista';
}
export interface PassoDoDetalhe {
  t: 'detalhe';
  promotionId: string;
  detalhe: Leitura<DetalheDaPromocao>;
  /** The removal that is being prepared. */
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
  /** Of the screen or sheet in front. */
  erro: string | null;
  aprovacao: FolhaDeAprovacao | null;
}

// ---- offers that ran out ----

export interface TelaDoEsgotou {
  t: 'esgotou';
  volta: TelaDoCriarPromocao;
  lista: Leitura<EsgotouNaTv>;
  /** The store is being asked, also over an earlier answer. */
  lendo: boolean;
  aviso: string | null;
  erro: string | null;
}
