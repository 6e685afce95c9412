import type { ConfirmacaoLocal } from './contrato';
import { temPlugin } from './ponte';

export const temDigital = () => temPlugin('BiometricAuthNative');

/** The phone's own fingerprint, face or device code; null outside the package, and on a phone without a screen lock. */
export const digitalDoAparelho = async (): Promise<ConfirmacaoLocal | null> => {
  if (!(await temDigital())) return null;
  const { BiometricAuth } = await import('@aparajita/capacitor-biometric-auth');
  // A check that fails says nothing about the lock, and must not keep the app from opening.
  const bloqueio = await BiometricAuth.checkBiometry().catch(() => null);
  if (bloqueio?.deviceIsSecure === false) return null;
  return {
    confirmar: async (titulo = 'Confirme que é você') => {
      try {
        await BiometricAuth.authenticate({
          reason: titulo,
          androidTitle: titulo,
          cancelTitle: 'Cancelar',
          allowDeviceCredential: true,
          androidConfirmationRequired: false,
        });
        return true;
      } catch {
        return false;
      }
    },
  };
};
