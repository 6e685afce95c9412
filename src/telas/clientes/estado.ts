import type { TelaDeDentro } from '../../casca/contrato';
import type { CadastroDoCliente } from '../../porta/cliente';
import type { Recusa } from '../../porta/resultado';
import type { BloqueioDoCrediario, PedidoDeFoto, PerfilDoCrediario, TipoDoCliente } from './contrato';

type TelaDoModulo = Extract<TelaDeDentro, { t: 'modulo' }>;

// ---- a photo, as form and request take it ----

/** The customer's consent and the camera. A consent holds for one photo only. */
export interface Retrato {
  autorizou: boolean;
  /** The camera is on, or on its way. */
  camera: boolean;
}

// ---- the form ----

/** The fields by their names, as a new form has them. */
export const CAMPOS_VAZIOS = {
  nome: '',
  documento: '',
  telefone: '',
  cep: '',
  rua: '',
  numero: '',
  bairro: '',
  referencia: '',
  trabalho: '',
  cargo: '',
  email: '',
  cidade: '',
  uf: '',
  limite: '',
  'cred-banco': '',
  'cred-dia': '',
  'cred-ref-nome': '',
  'cred-ref-rel': '',
  'cred-ref-tel': '',
};
export type Campos = typeof CAMPOS_VAZIOS;
export type NomeDoCampo = keyof Campos;
export const ehCampoDoCliente = (nome: string): nome is NomeDoCampo => Object.hasOwn(CAMPOS_VAZIOS, nome);

/** The fields under "Mais dados". While that is closed they are hidden, but still part of the form. */
export const CAMPOS_MAIS_DADOS: readonly NomeDoCampo[] = ['email', 'cidade', 'uf', 'limite'];

/** A flat or a block, which no field shows. It belongs to the address with this CEP and to no other. */
export interface Complemento {
  texto: string;
  cep: string;
}

/** What is wrong, in the words that the form shows, and the field concerned. */
export interface Erro {
  frase: string;
  campo?: NomeDoCampo;
}

export interface ClienteEmEdicao {
  readonly customerId: string;
  /** The record that the module screen holds, not a copy: what a save changes counts for the next edit. */
  readonly info: CadastroDoCliente;
}

export interface FormularioDoCliente {
  /** The customer whose record is edited; null for one whom the store doesn't have yet. */
  edita: ClienteEmEdicao | null;
  tipo: TipoDoCliente;
  /** The fields as typed. */
  readonly campos: Campos;
  complemento: Complemento | null;
  /** Set when a write got no answer: finds out whether the store has done it, and so what is left to save. */
  duvida: (() => Promise<Recusa | null>) | null;
  /** An earlier try has already saved a part of the form. */
  salvou: boolean;
  /** In `gravando` the store is changing the customer: only then "Cancelar" is disabled. */
  fase: 'editar' | 'aguardando' | 'gravando';
  /** The lookup that a button has started, until its answer comes. */
  consultando: 'cep' | 'cnpj' | null;
  /** The last CEP that the form has looked up without a tap. */
  cepAutomatico: string;
  erro: Erro | null;
  /** The part "Mais dados" of the form is open. */
  mais: boolean;

  /**
   * The customer's credit data, and whether their credit is blocked. Both are undefined until the store has answered,
   * and null when it gave no data.
   */
  perfil: PerfilDoCrediario | null | undefined;
  bloqueio: BloqueioDoCrediario | null | undefined;
  bloqueando: boolean;

  retrato: Retrato;
  /**
   * The photo as a data URL. A new customer's photo is sent with the form: before that the store has no such customer.
   */
  foto: { readonly url: string; readonly naLoja: boolean } | null;
  enviandoFoto: boolean;
  /** "Remover foto" was tapped once: the next tap deletes the photo. */
  confirmarRemover: boolean;
}

export interface TelaDoCliente {
  t: 'cliente';
  e: FormularioDoCliente;
  volta: TelaDoModulo;
}

// ---- a photo that the back office asks for ----

export interface FotoPedida {
  readonly requestId: string;
  /** Opened from a notice: the customer is waiting, so the camera opens as soon as the consent is ticked. */
  readonly direto: boolean;
  pedido: PedidoDeFoto | null;
  /** Why the request could not be read. */
  falhou: string | null;
  retrato: Retrato;
  enviando: boolean;
}

export interface TelaDaFotoPedida {
  t: 'foto-cliente';
  p: FotoPedida;
  /** The screen that was open before: the person comes back to it. */
  volta: TelaDeDentro | null;
}

export type TelaDosClientes = TelaDoCliente | TelaDaFotoPedida;
