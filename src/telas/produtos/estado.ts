import type { TelaDeDentro } from '../../casca/contrato';
import type { Aviso } from '../../kit/aviso';
import type { CodigoEmUso } from '../../kit/sku';
import type { Unidade } from '../../kit/unidades';
import type { AjusteOferecido } from '../../porta/produto';
import type { CamposDoPreco } from './campos';
import type { AreaInicial, FichaDoProduto, ModoDoAjuste, Sugestao } from './contrato';

/** Why it does not go on: a sentence, perhaps about one field, or whose the code is already. */
export type Falta = { frase: string; campo?: string } | CodigoEmUso;

export type Tela<T extends TelaDeDentro['t']> = Extract<TelaDeDentro, { t: T }>;

/** Back to the module, on this product's sheet as the store has it now. */
export type VerProduto = (tela: Tela<'modulo'>, productId: string, aviso: Aviso | null) => void;

// ---- a new product ----

/** As typed, by the names of the fields. */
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
  /** The code came with the opening, and stays. */
  readonly codigoFixo: boolean;
  temFardo: boolean;
  unidades: readonly Unidade[];
  /** With some there is a fourth step. */
  areas: readonly AreaInicial[];
  /** What a code has brought into the form. */
  sugestao: (Sugestao & { codigo: string }) | null;
  /** Null where nobody tells; undefined until then. */
  skuPrevisto: string | null | undefined;
  /** The last code that the store was asked about, and what is against it. */
  dono: { readonly codigo: string; falta: Falta | null } | null;
  falta: Falta | null;
  ocupado: 'lendo' | 'esperando' | 'cadastrando' | null;
  /** It got no answer. Sent again, it must be the same product, and its code may be its own by now. */
  talvezFeito: boolean;
}

export interface TelaDoCadastro {
  t: 'cadastro';
  c: Cadastro;
  /** The screen below, to which it goes back. */
  volta: Tela<'contagem' | 'modulo'>;
}

// ---- a product's edit ----

/** A package as it stands in the form. Its number is its own for good: the fields of the next one bear another. */
export interface Apresentacao {
  readonly n: number;
  /** Null for a new one. */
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
  /** The person may take another. */
  readonly pode: boolean;
  tem: boolean;
  /** Its data address. Null also while it is on its way. */
  url: string | null;
}

export interface Edicao {
  /** Names this opening: a change that was undone elsewhere since an earlier one is made again. */
  readonly abertura: string;
  /** As last read; what stands in the form and is not in here the person has changed. */
  ficha: FichaDoProduto;
  readonly campos: CamposDaEdicao;
  aps: Apresentacao[];
  /** How many packages the form has had. */
  numeradas: number;
  unidades: readonly Unidade[];
  /** Given before the edit opened, or by a manager who was asked again. */
  approvalId: string | undefined;
  /** Null where the port has no photos. */
  foto: FotoDaEdicao | null;
  /** As sent by a save that got no answer: the store may have it, and the screen below may be older. */
  enviada: Pick<Edicao, 'campos' | 'aps'> | null;
  /** `gravando` alone cannot be left: the store is changing the product. */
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
  /** The place of the chosen one in `info.areas`. */
  area: number;
  modo: ModoDoAjuste;
  /** As typed. */
  quantidade: string;
  motivo: string;
  /** `gravando` alone cannot be left. */
  fase: 'digitar' | 'conferir' | 'aguardando' | 'gravando';
  erro: string | null;
  /** It got no answer. Sent again, it must be the same adjustment, of the balance that the person saw then. */
  talvezFeito: boolean;
}
