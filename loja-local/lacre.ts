/*
 * Makes the store's key pair, publishes its public half and opens the login boxes sealed for it.
 * The sender uses a one-time key pair; both sides derive the same AES key from their own private
 * and the other's public key. The device's id is bound into the encryption. Whatever goes wrong in
 * opening ends in the same refusal.
 */
import { ehObjeto } from './assinatura.ts';
import { bytesDoTexto, deBase64url } from './bytes.ts';
import { Recusa } from './rotas.ts';

const CURVA = { name: 'ECDH', namedCurve: 'P-256' };

/** The store's private key, with which it opens sealed logins. It is kept between two starts. */
export interface ChaveDaLoja {
  keyId: string;
  /**
   * Holds the public coordinates `x` and `y` as well as the secret part.
   */
  privada: JsonWebKey;
}

export const criarChaveDaLoja = async (): Promise<ChaveDaLoja> => {
  // The key must be extractable, or the export in the next line fails.
  const par = await crypto.subtle.generateKey(CURVA, true, ['deriveBits']);
  return { keyId: crypto.randomUUID(), privada: await crypto.subtle.exportKey('jwk', par.privateKey) };
};

/**
 * Picks out `x` and `y` alone, so the secret part of the key never leaves with them.
 */
export const publicar = ({ keyId, privada: { x, y } }: ChaveDaLoja) => ({
  keyId,
  publicKey: { kty: 'EC', crv: 'P-256', x, y },
});

const abrir = async (chave: ChaveDaLoja, aparelho: string, caixa: Record<string, unknown>): Promise<unknown> => {
  const { ephemeralPublicKey, iv, ciphertext } = caixa;
  if (!ehObjeto(ephemeralPublicKey)) return null;
  const deles = await crypto.subtle.importKey(
    'jwk',
    { kty: 'EC', crv: 'P-256', x: String(ephemeralPublicKey.x), y: String(ephemeralPublicKey.y) },
    CURVA,
    false,
    [],
  );
  const minha = await crypto.subtle.importKey('jwk', chave.privada, CURVA, false, ['deriveBits']);
  const segredo = await crypto.subtle.deriveBits({ name: 'ECDH', public: deles }, minha, 256);
  const material = await crypto.subtle.importKey('raw', segredo, 'HKDF', false, ['deriveKey']);
  // Salt and `info` must equal the sender's, or another key results and decryption fails.
  const aes = await crypto.subtle.deriveKey(
    { name: 'HKDF', hash: 'SHA-256', salt: new Uint8Array(), info: bytesDoTexto('aruve-app-login/1.0') },
    material,
    { name: 'AES-GCM', length: 256 },
    false,
    ['decrypt'],
  );
  // AES-GCM checks `aparelho` along with the ciphertext: another device's id makes this throw.
  const claro = await crypto.subtle.decrypt(
    { name: 'AES-GCM', iv: deBase64url(String(iv)), additionalData: bytesDoTexto(aparelho) },
    aes,
    deBase64url(String(ciphertext)),
  );
  return JSON.parse(new TextDecoder().decode(claro));
};

/**
 * Opens the sealed login and password that the app sends. Refuses what was sealed on another device or for an older
 * key, and what was changed on the way.
 */
export const abrirLacre = async (chave: ChaveDaLoja, aparelho: string, caixa: unknown) => {
  // An older `keyId` is turned away before any decryption, and each error becomes null.
  const aberta =
    ehObjeto(caixa) && caixa.keyId === chave.keyId ? await abrir(chave, aparelho, caixa).catch(() => null) : null;
  if (!ehObjeto(aberta) || typeof aberta.login !== 'string' || typeof aberta.password !== 'string')
    throw new Recusa(400, 'SEALED_BOX_INVALID');
  return { login: aberta.login, senha: aberta.password };
};
