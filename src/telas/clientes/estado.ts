import type { TelaDeDentro } from '../../casca/contrato';
import type { CadastroDoCliente } from '../../porta/cliente';
import type { Recusa } from '../../porta/resultado';
import type { BloqueioDoCrediario, PedidoDeFoto, PerfilDoCrediario, TipoDoCliente } from './contrato';

type TelaDoModulo = Extract<TelaDeDentro, { t: 'modulo' }>;

// ---- a photo, as form and request take it ----

/** The customer's consent is for one photo. */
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

/** They stay in the form while "Mais dados" is closed. */
export const CAMPOS_MAIS_DADOS: readonly NomeDoCampo[] = ['email', 'cidade', 'uf', 'limite'];

/** A flat or a block, which no field shows. It belongs to the address with this CEP and to no other. */
export interface Complemento {
  texto: string;
  cep: string;
}

/** Why it does not go on, and the field that it is about. */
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
  /** Null for a customer whom the store doesn't have yet. */
  edita: ClienteEmEdicao | null;
  tipo: TipoDoCliente;
  /** As typed. */
  readonly campos: Campos;
  complemento: Complemento | null;
  /** Sends again, as it was, what got no answer: only then it is known what is left to save. */
  duvida: (() => Promise<Recusa | null>) | null;
  /** The store has something newer than the screen below, or may have. */
  lojaMudou: boolean;
  /** Part of the form is there already, by an earlier try. */
  salvou: boolean;
  /** `gravando` alone cannot be left by its buttons: the store is changing the customer. */
  fase: 'editar' | 'aguardando' | 'gravando';
  /** What a button has asked for. */
  consultando: 'cep' | 'cnpj' | null;
  /** The CEP that was last looked up by itself. */
  cepAutomatico: string;
  erro: Erro | null;
  /** "Mais dados" is open. */
  mais: boolean;

  /** Undefined until the store has told; null where it doesn't. */
  perfil: PerfilDoCrediario | null | undefined;
  bloqueio: BloqueioDoCrediario | null | undefined;
  bloqueando: boolean;

  retrato: Retrato;
  /** As a data URL. A new customer's goes with the form: the store doesn't have it yet. */
  foto: { readonly url: string; readonly naLoja: boolean } | null;
  enviandoFoto: boolean;
  /** "Remover foto" was tapped once. */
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
  /** Opened from a notice: the customer is waiting, so the camera comes with the consent. */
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
  /** Where the notice found the person. */
  volta: TelaDeDentro | null;
}

export type TelaDosClientes = TelaDoCliente | TelaDaFotoPedida;
