/** Fourteen digits as people read them; any other text as it came. */
export const cnpjBR = (cnpj: string): string => cnpj.replace(/^(\d\d)(\d{3})(\d{3})(\d{4})(\d\d)$/, '$1.$2.$3/$4-$5');
