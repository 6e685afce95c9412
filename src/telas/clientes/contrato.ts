import * as v from 'valibot';
import type { CadastroDoCliente, FotoDoCliente } from '../../porta/cliente';
import { lista, numeroOuNada, seVier, sim, texto, textoOuNada } from '../../porta/esquemas';
import type { ResultadoDaPorta } from '../../porta/resultado';

export type TipoDoCliente = CadastroDoCliente['type'];

/** The store replaces a customer's address as a whole: a part that is left out is cleared. */
export interface EnderecoDoCliente {
  city: string;
  zipCode?: string;
  street?: string;
  number?: string;
  complement?: string;
  district?: string;
  state?: string;
  reference?: string;
}

interface DadosDoCliente {
  document?: string;
  phone?: string;
  email?: string;
  address?: EnderecoDoCliente;
  employerName?: string;
  role?: string;
}
export interface NovoCliente extends DadosDoCliente {
  type: TipoDoCliente;
  name: string;
}
/** What a save changes of a customer's record. An empty text clears what is stored. */
export interface MudancaDoCliente extends DadosDoCliente {
  expectedVersion: number;
  name?: string;
}

export const clienteCadastrado = v.object({ customerId: v.string(), version: v.fallback(v.number(), 1) });
export const clienteSalvo = v.object({ version: v.number() });
export const limiteSalvo = v.object({ amount: textoOuNada, version: v.number() });

export const enderecoDoCep = v.object({
  street: textoOuNada,
  complement: textoOuNada,
  district: textoOuNada,
  city: v.string(),
  state: v.string(),
});
export const empresaDoCnpj = v.object({
  legalName: textoOuNada,
  phone: textoOuNada,
  email: textoOuNada,
  address: v.object({
    street: textoOuNada,
    number: textoOuNada,
    complement: textoOuNada,
    neighborhood: textoOuNada,
    city: textoOuNada,
    state: textoOuNada,
    zipCode: textoOuNada,
  }),
});

// ---- the customer's side of store credit ----

const banco = v.object({ id: v.string(), nome: v.string() });

/** Whether the store runs its credit by bank and pay day, and which banks it knows. */
export const opcaoDoCrediario = v.object({ porBanco: sim, bancos: v.fallback(lista(banco), []) });

/** The customer's photo; null when there is none. When and by whom it was taken is not shown, so that is not read. */
const fotoGuardada = v.fallback(v.nullable(v.object({})), null);
export const fotoGravada = v.object({ photo: fotoGuardada });

export const perfilDoCrediario = v.object({
  ...opcaoDoCrediario.entries,
  bankId: textoOuNada,
  payDay: numeroOuNada,
  /** The store knows a person who helps to find the customer. Their name and phone number are never sent to the app. */
  hasReference: sim,
  photo: fotoGuardada,
});
/**
 * What the store answers to a save of the credit's data. `discarded`: it kept none, for the customer has no store
 * credit.
 */
export const perfilGravado = v.fallback(v.object({ discarded: sim }), { discarded: false });

export const bloqueioDoCrediario = v.object({
  blocked: v.boolean(),
  canManage: sim,
  detail: v.fallback(v.nullable(v.object({ by: v.string(), at: v.string(), reason: seVier(v.string()) })), null),
});

export const pedidoDeFoto = v.object({
  requestId: v.string(),
  customerName: v.string(),
  requestedBy: texto,
  /** The state of the request; it can be answered while this is ABERTO. */
  state: v.string(),
});

export type EnderecoDoCep = v.InferOutput<typeof enderecoDoCep>;
export type EmpresaDoCnpj = v.InferOutput<typeof empresaDoCnpj>;
export type OpcaoDoCrediario = v.InferOutput<typeof opcaoDoCrediario>;
export type PerfilDoCrediario = v.InferOutput<typeof perfilDoCrediario>;
export type BloqueioDoCrediario = v.InferOutput<typeof bloqueioDoCrediario>;
export type PedidoDeFoto = v.InferOutput<typeof pedidoDeFoto>;

export interface MudancaDoPerfil {
  bankId: string | null;
  payDay: number | null;
  reference?: { name: string; relation: string; phone: string };
}

export interface PortaDosClientes {
  cadastrar(novo: NovoCliente): Promise<ResultadoDaPorta<v.InferOutput<typeof clienteCadastrado>>>;
  salvar(
    customerId: string,
    dados: MudancaDoCliente,
    approvalId: string | undefined,
  ): Promise<ResultadoDaPorta<v.InferOutput<typeof clienteSalvo>>>;
  /** An `amount` of null removes the limit. */
  limite(
    customerId: string,
    a: { expectedVersion: number; amount: string | null },
    approvalId: string | undefined,
  ): Promise<ResultadoDaPorta<v.InferOutput<typeof limiteSalvo>>>;
  /** One approval is enough for the data and the limit, if the manager has read the limit's amount in the request. */
  pedirAprovacao(
    customerId: string,
    a: { comLimite: boolean; amount: string | null },
    motivo: string,
  ): Promise<ResultadoDaPorta<{ approvalId: string | null }>>;
  consultarCep(cep: string): Promise<ResultadoDaPorta<EnderecoDoCep>>;
  consultarCnpj(cnpj: string): Promise<ResultadoDaPorta<EmpresaDoCnpj>>;

  readonly crediario: {
    opcao(): Promise<ResultadoDaPorta<OpcaoDoCrediario>>;
    perfil(customerId: string): Promise<ResultadoDaPorta<PerfilDoCrediario>>;
    gravarPerfil(
      customerId: string,
      perfil: MudancaDoPerfil,
    ): Promise<ResultadoDaPorta<v.InferOutput<typeof perfilGravado>>>;
    foto(customerId: string): Promise<ResultadoDaPorta<FotoDoCliente>>;
    /** Replaces the earlier photo, so sending the same one twice does no harm. */
    gravarFoto(customerId: string, foto: FotoDoCliente): Promise<ResultadoDaPorta<v.InferOutput<typeof fotoGravada>>>;
    /** The store deletes the photo for good. */
    removerFoto(customerId: string): Promise<ResultadoDaPorta<v.InferOutput<typeof fotoGravada>>>;
    bloqueio(customerId: string): Promise<ResultadoDaPorta<BloqueioDoCrediario>>;
    bloquear(customerId: string, blocked: boolean): Promise<ResultadoDaPorta<BloqueioDoCrediario>>;
    pedidosFoto(): Promise<ResultadoDaPorta<PedidoDeFoto[]>>;
    enviarFotoPedido(requestId: string, foto: FotoDoCliente): Promise<ResultadoDaPorta<unknown>>;
  };
}
