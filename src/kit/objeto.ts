export type Objeto = Readonly<Record<string, unknown>>;

/** A plain record of a parsed JSON text: neither null nor a list. */
export const ehObjeto = (valor: unknown): valor is Objeto =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor);
