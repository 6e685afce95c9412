export type Objeto = Readonly<Record<string, unknown>>;

/** A plain record of a parsed JSON text: neither null nor a list. */
export const ehObjeto = (valor: unknown): valor is Objeto =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor);

/** What a JSON text holds; null for a text that is no JSON. */
export const lerJson = (texto: string): unknown => {
  try {
    return JSON.parse(texto);
  } catch {
    return null;
  }
};

/** The record that a JSON text holds; null for any other text. */
export const lerObjeto = (texto: string): Objeto | null => {
  const valor = lerJson(texto);
  return ehObjeto(valor) ? valor : null;
};
