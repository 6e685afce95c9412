export const emBase64 = (dados: ArrayBuffer | Uint8Array): string =>
  btoa(Array.from(new Uint8Array(dados), b => String.fromCharCode(b)).join(''));

/** Base64 with the URL alphabet and without padding, as keys, signatures and credential ids travel. */
export const base64url = (dados: ArrayBuffer | Uint8Array): string =>
  emBase64(dados).replace(/\+/g, '-').replace(/\//g, '_').replace(/=/g, '');

/** Reads Base64 with a plain loop, because a song is a million bytes and more. */
export const deBase64 = (texto: string): Uint8Array<ArrayBuffer> => {
  const binario = atob(texto);
  const bytes = new Uint8Array(binario.length);
  for (let i = 0; i < bytes.length; i++) bytes[i] = binario.charCodeAt(i);
  return bytes;
};

export const deBase64url = (texto: string): Uint8Array<ArrayBuffer> =>
  deBase64(texto.replace(/-/g, '+').replace(/_/g, '/'));
