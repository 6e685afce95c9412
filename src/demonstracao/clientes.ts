/*
 * Builds the demo's two customers anew at each call, with null in the fields that are not set, so
 * a change to one list does not show in another.
 */
import type { CadastroDoCliente } from '../porta/cliente';

export interface ClienteDaDemo {
  readonly id: string;
  readonly codigo: string;
  /** CPF or CNPJ, digits only. */
  doc: string | null;
  /** What the customer's form shows and changes. */
  info: CadastroDoCliente & { limit: NonNullable<CadastroDoCliente['limit']> };
}

/**
 * The document itself stays in doc; info tells just whether there is one. With n = 1 the codigo is
 * '00001'.
 */
const cliente = (n: number, name: string, doc: string | null, amount: string): ClienteDaDemo => ({
  id: `demo-cli-${n}`,
  codigo: String(n).padStart(5, '0'),
  doc,
  info: {
    version: 1,
    type: 'INDIVIDUAL',
    name,
    hasDocument: doc !== null,
    phone: null,
    email: null,
    address: {
      zipCode: null,
      street: null,
      number: null,
      complement: null,
      district: null,
      city: 'Manaus',
      state: 'AM',
      reference: null,
    },
    limit: { amount, version: 1 },
    permissao: 'DIRETO',
    limite: 'DIRETO',
  },
});

export const criarClientesDaDemo = (): ClienteDaDemo[] => [
  cliente(1, 'Rosana Prado', '11144477735', '1000'),
  cliente(2, 'Tiago Melo', null, '500'),
];
