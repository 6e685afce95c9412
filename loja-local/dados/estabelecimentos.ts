/** A CNPJ of the store: what is sold, collected or paid belongs to one of them. */
export interface Estabelecimento {
  readonly fiscalEstablishmentId: string;
  readonly cnpj: string;
  readonly razaoSocial: string;
}

export const criarEstabelecimentos = (loja: string): Estabelecimento[] => [
  {
    fiscalEstablishmentId: `${loja}-matriz`,
    cnpj: '12345678000195',
    razaoSocial: 'Albuquerque Comércio de Materiais para Construção Ltda.',
  },
  { fiscalEstablishmentId: `${loja}-atacado`, cnpj: '12345678000276', razaoSocial: 'Albuquerque Atacado Ltda.' },
];
