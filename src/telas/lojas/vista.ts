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

/** Outlives the change to another store, which starts the page anew. */
export const criarVista = () => {
  let vista = vistaGuardada();
  return {
    atual: (): Vista => vista ?? 'TODAS',
    /** There has been more than one store to choose from. */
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
