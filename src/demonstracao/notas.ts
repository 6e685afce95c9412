/** The supplier's invoice for the carrier bags, and the bill that pays for it. */
export const NOTA_DAS_SACOLAS = { fornecedor: 'Embalagens Primavera Ltda.', numero: '4581', total: '480.00' } as const;
