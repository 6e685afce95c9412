import type { Vista } from './estado';

const CHAVE_VISTA_LOJAS = 'aruve-app-vista-lojas';

const vistaGuardada = (): Vista => {
  try {
    return localStorage.getItem(CHAVE_VISTA_LOJAS) === 'LOJA' ? 'LOJA' : 'TODAS';
  } catch {
    return 'TODAS';
  }
};

/** Outlives the change to another store, which starts the page anew. */
export const criarVista = () => {
  let vista = vistaGuardada();
  return {
    atual: () => vista,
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
