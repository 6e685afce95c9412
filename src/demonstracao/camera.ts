import type { CameraDeLeitura, ParaQueLer } from '../aparelho/contrato';
import { espera } from '../kit/espera';
import { LEITURAS_DEMO } from './estoque';

/** The key of the demo's invoice: 44 digits, the last one checks the others. */
export const CHAVE_DEMO = '13260898765432000198550010000458120000458127';

/** The codes that the camera reads in turn for each purpose. For any other purpose it reads those of the shop floor. */
const LEITURAS: Partial<Record<ParaQueLer, readonly string[]>> = {
  VENDER: ['2000001000137', '2000001000151', '2000001000175', '2000001000182', '2000001000236', '2000001000137'],
  PROMOCAO: ['2000002000011', '2000002000028', '2000002000073', '2000002000042'],
  CHAVE: [CHAVE_DEMO],
};

/** A camera that reads the codes of each purpose in turn, and then from the beginning again. It reads no QR. */
export const criarCameraDemonstracao = (): CameraDeLeitura => {
  const lidas = new Map<readonly string[], number>();
  return {
    ler: async (para, salvo) => {
      await espera(450);
      const lista = (para && LEITURAS[para]) ?? LEITURAS_DEMO;
      const aqui = (vez: number) => lista[vez % lista.length] ?? null;
      let vez = lidas.get(lista) ?? 0;
      if (aqui(vez) === salvo) vez++;
      lidas.set(lista, vez + 1);
      return aqui(vez);
    },
  };
};
