import type { GuardaDaTv } from './contrato';

/** A browser without storage links its TV anew at each opening. */
export const guardaNoNavegador = (chave: string): GuardaDaTv => ({
  ler: () => {
    try {
      return localStorage.getItem(chave);
    } catch {
      return null;
    }
  },
  gravar: texto => {
    try {
      if (texto) localStorage.setItem(chave, texto);
      else localStorage.removeItem(chave);
    } catch {
      // The loop keeps it in memory.
    }
  },
});

export const guardaNaMemoria = (texto: string | null): GuardaDaTv => ({
  ler: () => texto,
  gravar: novo => {
    texto = novo;
  },
});
