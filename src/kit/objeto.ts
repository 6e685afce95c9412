export type Objeto = Readonly<Record<string, unknown>>;

/** A plain record of a parsed JSON text: neither null nor a list. */
export const ehObjeto = (valor: unknown): valor is Objeto =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor);

/** The record that a JSON text holds; null for any other text. */
export const lerObjeto = (texto: string): Objeto | null => {
  try {
    const valor: unknown = JSON.parse(texto);
    return ehObjeto(valor) ? valor : null;
  } catch {
    return null;
  }
};
