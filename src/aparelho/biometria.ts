import type { ConfirmacaoLocal } from './contrato';
import { temPlugin } from './ponte';

/** The phone's own fingerprint, face or device code; null outside the package. */
export const digitalDoAparelho = async (): Promise<ConfirmacaoLocal | null> => {
  if (!(await temPlugin('BiometricAuthNative'))) return null;
  const { BiometricAuth } = await import('@aparajita/capacitor-biometric-auth');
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
