import type { TelaDeDentro } from '../../casca/contrato';
import type { Aviso } from '../../kit/aviso';
import type { CodigoEmUso } from '../../kit/sku';
import type { Unidade } from '../../kit/unidades';
import type { AjusteOferecido } from '../../porta/produto';
import type { CamposDoPreco } from './campos';
import type { AreaInicial, FichaDoProduto, ModoDoAjuste, Sugestao } from './contrato';

/** Why a form cannot go on: a sentence, perhaps about one field, or the product that already has the code. */
export type Falta = { frase: string; campo?: string } | CodigoEmUso;

export type Tela<T extends TelaDeDentro['t']> = Extract<TelaDeDentro, { t: T }>;

/** Back to the module, on this product's sheet as the store has it now. */
export type VerProduto = (tela: Tela<'modulo'>, productId: string, aviso: Aviso | null) => void;

// ---- a new product ----

/** What was typed, by the names of the fields. */
export interface CamposDoCadastro extends CamposDoPreco {
  codigo: string;
  descricao: string;
  unidade: string;
  fracionar: string;
  fardoNome: string;
  fardoFator: string;
  fardoPreco: string;
  ncm: string;
  cest: string;
  origem: string;
  estoque: string;
  estoqueArea: string;
  estoqueCnpj: string;
}

export interface Cadastro {
  passo: 1 | 2 | 3 | 4;
  readonly campos: CamposDoCadastro;
  /** The form was opened for this code: the person cannot change it. */
  readonly codigoFixo: boolean;
  temFardo: boolean;
  unidades: readonly Unidade[];
  /** Where the first stock may go. If there is such a place, the form has a fourth step. */
  areas: readonly AreaInicial[];
  /** What was suggested last, and for which code. */
  sugestao: (Sugestao & { codigo: string }) | null;
  /** The number that the product will get. Undefined while the store is being asked; null when it does not tell. */
  skuPrevisto: string | null | undefined;
  /** The last code that the store was asked about, and why it cannot be used; `falta` is null if it can. */
  dono: { readonly codigo: string; falta: Falta | null } | null;
  falta: Falta | null;
  ocupado: 'lendo' | 'esperando' | 'cadastrando' | null;
  /**
   * The registration was sent and got no answer, so the product may exist by now. A repeat must send the very same one,
   * and if the code has an owner, that may be this product.
   */
  talvezFeito: boolean;
}

export interface TelaDoCadastro {
  t: 'cadastro';
  c: Cadastro;
  /** The screen below the form, to which it goes back. */
  volta: Tela<'contagem' | 'modulo'>;
}

// ---- a product's edit ----

/** A package as it stands in the form. `n` is in the names of its fields, and no later package gets the same number. */
export interface Apresentacao {
  readonly n: number;
  /** The package's id at the store; null for a new one. */
  presentationId: string | null;
  readonly unidade: string;
  nome: string;
  codigo: string;
  fator: string;
  preco: string;
}

export interface CamposDaEdicao extends CamposDoPreco {
  descricao: string;
  unidade: string;
  fracionar: string;
  ncm: string;
  cest: string;
  origem: string;
}

/** The picture above the form. */
export interface FotoDaEdicao {
  /** The person may take another photo. */
  readonly pode: boolean;
  tem: boolean;
  /** The picture's data address. Null also while it is on its way. */
  url: string | null;
}

export interface Edicao {
  /**
   * Different each time the form is opened, and part of what a repeated save is recognised by. So a change that was
   * saved from an earlier form, and undone by somebody since, counts as new and is made again.
   */
  readonly abertura: string;
  /** The product as last read. Where the form says something else, the person has changed it. */
  ficha: FichaDoProduto;
  readonly campos: CamposDaEdicao;
  aps: Apresentacao[];
  /** How many packages the form has had. */
  numeradas: number;
  unidades: readonly Unidade[];
  /** The manager's approval: given before the edit opened, or when he was asked again. */
  approvalId: string | undefined;
  /** The picture above the form; null where the port has no photos. */
  foto: FotoDaEdicao | null;
  /** The form as it was sent by a save that got no answer. The store may have saved it: the screen below may be old. */
  enviada: Pick<Edicao, 'campos' | 'aps'> | null;
  /** The step of the edit. Only `gravando` cannot be left: the store is changing the product. */
  fase: 'editar' | 'relendo' | 'conferir' | 'aguardando' | 'gravando';
  /** The package whose code the camera reads. */
  lendo: number | null;
  falta: Falta | null;
}

export interface TelaDaEdicao {
  t: 'editar';
  e: Edicao;
  volta: Tela<'modulo'>;
}

export type TelaDosProdutos = TelaDoCadastro | TelaDaEdicao;

// ---- its stock ----

export interface FolhaDoAjuste {
  t: 'estoque';
  /** The balances as the person sees them. */
  info: AjusteOferecido;
  /** The index of the chosen place in `info.areas`. */
  area: number;
  modo: ModoDoAjuste;
  /** The quantity as typed. */
  quantidade: string;
  motivo: string;
  /** The step of the adjustment. Only `gravando` cannot be left: the store is changing the balance. */
  fase: 'digitar' | 'conferir' | 'aguardando' | 'gravando';
  erro: string | null;
  /** The adjustment was sent and got no answer. A repeat must be the same one, over the balance that was shown then. */
  talvezFeito: boolean;
}
