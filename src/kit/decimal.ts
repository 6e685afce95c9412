/**
 * A typed price as the store takes it: "1.500,50" and "1500.50" are 1500.50. With a comma the points
 * only group thousands. Null for anything else.
 */
export const decimal = (texto: string): string | null => {
  const limpo = texto.replace(/\s/g, '');
  const valor = limpo.includes(',') ? limpo.replaceAll('.', '').replace(',', '.') : limpo;
  return /^\d{1,7}(\.\d{1,4})?$/.test(valor) ? valor : null;
};
