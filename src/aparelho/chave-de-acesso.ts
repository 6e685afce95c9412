import { base64url, deBase64url } from '../kit/base64';
import type { Cofre } from './cofre';
import type { ConfirmacaoLocal } from './contrato';

const LIMITE_MS = 60_000;
const aleatorio = (tamanho: number) => crypto.getRandomValues(new Uint8Array(tamanho));

const reconheceDono = async () => {
  try {
    return await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable();
  } catch {
    return false;
  }
};

/**
 * The owner's face, finger or device code through a passkey; null where the device has none to offer.
 * The check is for this device only: nobody verifies the signature, and the store never hears of it.
 */
export const chaveDeAcessoDoNavegador = async (
  { lerCredencial, guardarCredencial }: Pick<Cofre, 'lerCredencial' | 'guardarCredencial'>,
  nomeDaPessoa: () => Promise<string>,
): Promise<ConfirmacaoLocal | null> => {
  if (!lerCredencial || !guardarCredencial || !(await reconheceDono())) return null;

  const criar = async () => {
    const nome = (await nomeDaPessoa()) || 'ARUVÉ';
    const chave = await navigator.credentials.create({
      publicKey: {
        rp: { name: 'ARUVÉ' },
        user: { id: aleatorio(16), name: nome, displayName: nome },
        challenge: aleatorio(32),
        pubKeyCredParams: [
          { type: 'public-key', alg: -7 },
          { type: 'public-key', alg: -257 },
        ],
        authenticatorSelection: {
          authenticatorAttachment: 'platform',
          userVerification: 'required',
          residentKey: 'discouraged',
        },
        timeout: LIMITE_MS,
        attestation: 'none',
      },
    });
    if (!(chave instanceof PublicKeyCredential)) return false;
    await guardarCredencial(base64url(chave.rawId));
    return true;
  };

  const usar = async (id: string) => {
    const resposta = await navigator.credentials.get({
      publicKey: {
        challenge: aleatorio(32),
        allowCredentials: [{ type: 'public-key', id: deBase64url(id) }],
        userVerification: 'required',
        timeout: LIMITE_MS,
      },
    });
    return resposta !== null;
  };

  return {
    confirmar: async () => {
      try {
        const id = await lerCredencial();
        // The device checks the person while it makes a passkey, so making one is a confirmation too.
        return await (id ? usar(id) : criar());
      } catch {
        return false;
      }
    },
  };
};
