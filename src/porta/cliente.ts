import * as v from 'valibot';
import { dinheiroOuNada, seVier, textoOuNada } from './esquemas';
import { permissao } from './produto';

const endereco = v.object({
  zipCode: textoOuNada,
  street: textoOuNada,
  number: textoOuNada,
  complement: textoOuNada,
  district: textoOuNada,
  city: v.string(),
  state: textoOuNada,
  reference: textoOuNada,
});
export type EnderecoGuardado = v.InferOutput<typeof endereco>;

const cadastroDoCliente = v.object({
  /** The version of the record. Each change sends it back: the store refuses a change to an older version. */
  version: v.number(),
  type: v.picklist(['INDIVIDUAL', 'COMPANY']),
  name: v.string(),
  /** Whether the store knows the customer's document, which itself never comes to the phone. */
  hasDocument: v.boolean(),
  phone: textoOuNada,
  email: textoOuNada,
  address: v.fallback(v.nullable(endereco), null),
  /**
   * Where the customer works. Absent where the store keeps no employments; null where it knows none of this customer.
   */
  employment: seVier(v.nullable(v.object({ employerName: textoOuNada, role: textoOuNada }))),
  /** The credit limit; an `amount` of null means that the customer has none. */
  limit: seVier(v.nullable(v.object({ amount: dinheiroOuNada, version: v.number() }))),
  permissao,
  limite: permissao,
});
/** A customer's record, for whoever may change it. */
export type CadastroDoCliente = v.InferOutput<typeof cadastroDoCliente>;

/** What the customers' list and a customer's record offer the person to do. */
export const mudancasNosClientes = {
  customerCreate: seVier(v.boolean()),
  customerEdit: seVier(cadastroDoCliente),
};

export const fotoDoCliente = v.object({ mime: v.string(), dataBase64: v.string() });
export type FotoDoCliente = v.InferOutput<typeof fotoDoCliente>;
export const rotaDaFoto = (customerId: string) => `/v1/customers/${encodeURIComponent(customerId)}/photo`;
