/** The digits of a document, a CEP or a phone number, however it was typed. */
export const soDigitos = (texto: string | null): string => (texto ?? '').replace(/\D/g, '');
