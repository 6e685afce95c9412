import type { Vista } from './estado';

const CHAVE_VISTA_LOJAS = 'aruve-app-vista-lojas';

const vistaGuardada = (): Vista | null => {
  try {
    const guardada = localStorage.getItem(CHAVE_VISTA_LOJAS);
    return guardada === 'LOJA' || guardada === 'TODAS' ? guardada : null;
  } catch {
    return null;
  }
};

/** Whether the Home shows all stores or one. Kept on the device, for opening another store starts the page anew. */
export const criarVista = () => {
  let vista = vistaGuardada();
  return {
    atual: (): Vista => vista ?? 'TODAS',
    /** On an earlier page there was more than one store to choose from. */
    conhecida: () => vista !== null,
    escolher: (nova: Vista) => {
      vista = nova;
      try {
        localStorage.setItem(CHAVE_VISTA_LOJAS, nova);
      } catch {
        // Without storage the choice lasts for this opening.
      }
    },
  };
};
