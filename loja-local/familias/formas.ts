/*
 * Holds the fixed table of payment methods, serves it whole over one GET route, inactive entries
 * included, and lets other code turn a method id into its display name.
 */
import type { Rotas } from '../rotas.ts';

export const FORMAS = [
  { methodId: 'dinheiro', kind: 'CASH', displayName: 'Dinheiro', active: true },
  { methodId: 'pix', kind: 'PIX', displayName: 'Pix', active: true },
  { methodId: 'debito', kind: 'DEBIT', displayName: 'Cartão de débito', active: true },
  { methodId: 'credito', kind: 'CREDIT', displayName: 'Cartão de crédito', active: true },
  { methodId: 'boleto', kind: 'BANK_SLIP', displayName: 'Boleto', active: true },
  { methodId: 'cheque', kind: 'CHECK', displayName: 'Cheque', active: false },
];

/**
 * An unknown id gives null just as a null id does, and an inactive method such as 'cheque' still
 * gets its name.
 */
export const nomeDaForma = (methodId: string | null): string | null =>
  FORMAS.find(f => f.methodId === methodId)?.displayName ?? null;

/** The ways of payment. The app asks for them wherever it books money. */
export const criarFormas = () => {
  const rotas: Rotas = { 'GET /v1/finance/payment-methods': () => ({ items: FORMAS }) };
  return { rotas };
};
