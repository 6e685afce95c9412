import type { CameraDeLeitura } from '../aparelho/contrato';
import { espera } from '../kit/espera';
import { LEITURAS_DEMO } from '../telas/estoque/demonstracao';

/** Reads the demo's codes in turn, over and over. It reads no QR. */
export const criarCameraDemonstracao = (): CameraDeLeitura => {
  let lidas = 0;
  return {
    ler: async () => {
      await espera(450);
      return LEITURAS_DEMO[lidas++ % LEITURAS_DEMO.length] ?? null;
    },
  };
};
