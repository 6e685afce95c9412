/**
 * Conversions from text to bytes and on to SHA-256 digests in hex.
 */
type Bytes = Uint8Array<ArrayBuffer>;

/**
 * atob accepts missing padding, so only two characters need swapping back.
 */
export const deBase64url = (texto: string): Bytes =>
  Uint8Array.from(atob(texto.replaceAll('-', '+').replaceAll('_', '/')), c => c.charCodeAt(0));

export const bytesDoTexto = (texto: string): Bytes => new Uint8Array(new TextEncoder().encode(texto));

/**
 * Each byte takes two digits: 10 gives 0a.
 */
export const resumoDosBytes = async (bytes: Bytes): Promise<string> =>
  Array.from(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)), b => b.toString(16).padStart(2, '0')).join(
    '',
  );

export const resumoHex = (texto: string): Promise<string> => resumoDosBytes(bytesDoTexto(texto));
