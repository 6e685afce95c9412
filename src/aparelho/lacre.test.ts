/*
 * Plays the store's part against `lacrar`: `abrir` repeats the ECDH, HKDF and AES-GCM steps from
 * the other side and so must reach the same key. One seal is tried under two device ids, then a
 * second seal of the same login is compared with the first.
 */
import { expect, test } from 'vitest';
import { deBase64url } from '../kit/base64';
import { chavePublica } from './chave';
import { lacrar } from './lacre';

const ECDH = { name: 'ECDH', namedCurve: 'P-256' };
const bytes = (texto: string) => new TextEncoder().encode(texto);
test('only the store opens a login, and only as coming from this device', async () => {
  const daLoja = await crypto.subtle.generateKey(ECDH, false, ['deriveBits']);
  const chave = { keyId: 'k1', publicKey: await chavePublica(daLoja) };
  const lacre = await lacrar(chave, 'd1', 'ana', 'sê"nha\\');

  const abrir = async (deviceId: string) => {
    const efemera = await crypto.subtle.importKey('jwk', { ...lacre.ephemeralPublicKey }, ECDH, false, []);
    const segredo = await crypto.subtle.deriveBits({ name: 'ECDH', public: efemera }, daLoja.privateKey, 256);
    const hkdf = await crypto.subtle.importKey('raw', segredo, 'HKDF', false, ['deriveBits']);
    // Thirty-two zero bytes are what an empty salt stands for.
    const derivada = await crypto.subtle.deriveBits(
      { name: 'HKDF', hash: 'SHA-256', salt: new Uint8Array(32), info: bytes('aruve-app-login/1.0') },
      hkdf,
      256,
    );
    const aes = await crypto.subtle.importKey('raw', derivada, 'AES-GCM', false, ['decrypt']);
    const aberto = await crypto.subtle.decrypt(
      { name: 'AES-GCM', iv: deBase64url(lacre.iv), additionalData: bytes(deviceId) },
      aes,
      deBase64url(lacre.ciphertext),
    );
    return new TextDecoder().decode(aberto);
  };
  expect(lacre.keyId).toBe('k1');
  expect(await abrir('d1')).toBe('{"login":"ana","password":"sê\\"nha\\\\"}');
  // The device id is not in the plain text but the GCM tag covers it, so `d2` makes `decrypt`
  // reject.
  await expect(abrir('d2')).rejects.toThrow();

  // Equal input must still give a fresh key pair and a fresh iv at each call.
  const outro = await lacrar(chave, 'd1', 'ana', 'sê"nha\\');
  expect(outro.ephemeralPublicKey.x).not.toBe(lacre.ephemeralPublicKey.x);
  expect(outro.iv).not.toBe(lacre.iv);
});
