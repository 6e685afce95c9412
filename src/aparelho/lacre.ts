/*
 * Derives an AES key from a fresh key pair and the store's published point, and encrypts the login
 * under it. The result carries the public half of that pair, from which the holder of the store's
 * private key derives the same AES key. `keyId` passes through unchanged.
 */
import { base64url } from '../kit/base64';
import { type ChavePublica, chavePublica } from './chave';

/**
 * Goes into the HKDF, so both sides need the same bytes: one changed character gives another AES
 * key, and opening fails.
 */
export const INFO_DO_LACRE = 'aruve-app-login/1.0';

/** The key that a store publishes for its logins. */
export interface ChaveDeEntrada {
  keyId: string;
  publicKey: Pick<ChavePublica, 'x' | 'y'>;
}
export interface Lacre {
  keyId: string;
  ephemeralPublicKey: ChavePublica;
  iv: string;
  ciphertext: string;
}

const ECDH = { name: 'ECDH', namedCurve: 'P-256' };
const bytes = (texto: string) => new TextEncoder().encode(texto);

/** Seals a login so that only the store's own server opens it, and only as coming from this device. */
export const lacrar = async (
  { keyId, publicKey: { x, y } }: ChaveDeEntrada,
  deviceId: string,
  login: string,
  password: string,
): Promise<Lacre> => {
  const daLoja = await crypto.subtle.importKey('jwk', { kty: 'EC', crv: 'P-256', x, y }, ECDH, false, []);
  const efemera = await crypto.subtle.generateKey(ECDH, false, ['deriveBits']);
  const segredo = await crypto.subtle.deriveBits({ name: 'ECDH', public: daLoja }, efemera.privateKey, 256);
  const chave = await crypto.subtle.deriveKey(
    { name: 'HKDF', hash: 'SHA-256', salt: new Uint8Array(), info: bytes(INFO_DO_LACRE) },
    await crypto.subtle.importKey('raw', segredo, 'HKDF', false, ['deriveKey']),
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt'],
  );
  const iv = crypto.getRandomValues(new Uint8Array(12));
  // The output ends with the 16-byte tag, so `ciphertext` holds that much more than the JSON.
  const cifrado = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv, additionalData: bytes(deviceId) },
    chave,
    bytes(JSON.stringify({ login, password })),
  );
  return {
    keyId,
    ephemeralPublicKey: await chavePublica(efemera),
    iv: base64url(iv),
    ciphertext: base64url(cifrado),
  };
};
