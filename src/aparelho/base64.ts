/** Base64 with the URL alphabet and without padding, as keys, signatures and credential ids travel. */
export const base64url = (dados: ArrayBuffer | Uint8Array): string =>
  btoa(Array.from(new Uint8Array(dados), b => String.fromCharCode(b)).join(''))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '');

export const deBase64url = (texto: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(texto.replaceAll('-', '+').replaceAll('_', '/')), c => c.charCodeAt(0));
